"use strict";
// A user's steps in the browser and in the program for desktops, side by side: both must show the same.
//     node Scenario.js Chromium|Firefox ADDRESS PROGRAM FOLDER
// Pictures go into the folder.
const fs = require("fs"), path = require("path");
const {Program, Femur} = require("./Program.js"), {SideBySide} = require("./SideBySide.js"), {writeSeries} = require("./Series.js");

const [name, address, program, folder] = process.argv.slice(2);
const Browser = require(`./${name}.js`)[name], pause = require("./pause.js");
fs.rmSync(folder, {recursive: true, force: true});
fs.mkdirSync(folder, {recursive: true});

const MostForLobby = 6e6; // bytes that a first visit fetches until then
// Each step with what is clicked, and what that brings.
const Steps = [
    ["anatomy", '"Anatomy"', Femur],
    ["bone", Femur, '"Left femur"'],
    ["muscles", '"Muscular"', "part N03520010"],
    ["settings", '"Settings"', '"Languages"'],
    ["theme", "ThemeButton", '"Languages"'],
    ["installed", "Chinese simplified/Installed", "Chinese simplified/Primary"],
    ["chinese", "Chinese simplified/Primary", '"语言"'],
];
const StepsToScans = [ // in Chinese by now
    ["question", '"DICOM"', '"是"'],
    ["viewer", '"是"', '"资料库"'],
    ["library", '"资料库"', '"导入"'],
];

// The program for desktops shows folders itself, the browser asks for one.
async function importScan(browser, desktop, both) {
    const series = path.resolve(folder, "Made scan");
    writeSeries(series);
    await take(both, StepsToScans);
    await Promise.all([browser.choose(series), both.click('"导入"')]);
    for (const step of ["click FileBrowser/Path/InputField", "key ctrl+a", `type ${series}`, "key return",
        "click FileBrowser/Buttons/Submit", `hover ${SideBySide.Aside}`])
        await desktop.play(step);
    await both.same("scan", "model Volume");
}

async function take(both, steps) {
    for (const [name, target, thing] of steps) {
        await both.click(target);
        await both.same(name, thing);
    }
}

async function play(browser, desktop) {
    const both = new SideBySide(browser, desktop, folder);
    await browser.open(address);
    await both.same("lobby", '"Anatomy"');
    if (browser.fetched > MostForLobby)
        throw new Error(`The lobby takes ${(browser.fetched / 1e6).toFixed(1)} MB`);
    await take(both, Steps);
    // What was chosen is there after a reload.
    await pause(2);
    await browser.open(address);
    for (const step of ['click "退出"', 'click "是"', `hover ${SideBySide.Aside}`])
        await desktop.play(step);
    await both.same("reloaded", '"解剖"');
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
