"use strict";
// A user's steps in the browser and in the program for desktops, side by side: both must show the same.
//     node Scenario.js Chromium|Firefox ADDRESS PROGRAM FOLDER
// Pictures go into the folder.
const fs = require("fs"), path = require("path");
const {Program} = require("./Program.js"), {SideBySide} = require("./SideBySide.js"), {writeSeries} = require("./Series.js");

const [name, address, program, folder] = process.argv.slice(2);
const Browser = require(`./${name}.js`)[name], pause = require("./pause.js");
fs.rmSync(folder, {recursive: true, force: true});
fs.mkdirSync(folder, {recursive: true});

const MostForLobby = 6e6; // bytes that a first visit fetches until then
const Steps = [
    ["lobby", null],
    ["anatomy", '"Anatomy"'],
    ["bone", "part 01720190"],
    ["muscles", '"Muscular"'],
    ["settings", '"Settings"'],
    ["theme", "ThemeButton"],
];

// The program for desktops shows folders itself, the browser asks for one.
async function importScan(browser, desktop, both) {
    const series = path.resolve(folder, "Made scan");
    writeSeries(series);
    for (const [name, target] of [["question", '"DICOM"'], ["viewer", '"Yes"'], ["library", '"Library"']]) {
        await both.click(target);
        await both.same(name);
    }
    await Promise.all([browser.choose(series), both.click('"Import"')]);
    for (const step of ["click FileBrowser/Path/InputField", "key ctrl+a", `type ${series}`, "key return",
        "click FileBrowser/Buttons/Submit", `hover ${SideBySide.Aside}`])
        await desktop.play(step);
    await both.same("scan");
}

async function play(browser, desktop) {
    const both = new SideBySide(browser, desktop, folder);
    await browser.open(address);
    for (const [name, target] of Steps) {
        if (target)
            await both.click(target);
        await both.same(name);
        if (name === "lobby" && browser.fetched > MostForLobby)
            throw new Error(`The lobby takes ${(browser.fetched / 1e6).toFixed(1)} MB`);
    }
    // What was chosen is there after a reload.
    await pause(2);
    await browser.open(address);
    await desktop.play('click "Exit"');
    await desktop.play('click "Yes"');
    await desktop.play(`hover ${SideBySide.Aside}`);
    await both.same("reloaded");
    if (browser.choose) // Firefox's protocol reaches no such question
        await importScan(browser, desktop, both);
}

(async () => {
    const browser = new Browser(1280, 720);
    const desktop = new Program(program, ["--product", "webgl", "--service", address, "--data", path.join(folder, "data")]);
    let trouble = null;
    try {
        await play(browser, desktop);
    } catch (failure) {
        trouble = failure;
    }
    await Promise.all([browser.close(), desktop.close()]);
    if (trouble || browser.said.length > 0) {
        console.error([trouble?.message, ...browser.said].filter(Boolean).join("\n"));
        process.exit(1);
    }
    process.exit(0);
})();
