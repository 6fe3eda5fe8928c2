"use strict";
// A user's steps in the browser and in the program for desktops, side by side: both must show the same.
//     node Scenario.js Chromium|Firefox ADDRESS PROGRAM FOLDER
// Pictures go into the folder.
const fs = require("fs"), path = require("path");
const {Program} = require("./Program.js"), {difference} = require("./Pictures.js");
const {writeSeries} = require("./Series.js");

const [name, address, program, folder] = process.argv.slice(2);
const Browser = require(`./${name}.js`)[name], pause = require("./pause.js");
fs.rmSync(folder, {recursive: true, force: true});
fs.mkdirSync(folder, {recursive: true});

const Aside = [640, 700]; // where nothing lights up below the pointer
const Steps = [
    ["lobby", null],
    ["anatomy", '"Anatomy"'],
    ["bone", "part 01720190"],
    ["muscles", '"Muscular"'],
    ["settings", '"Settings"'],
    ["theme", "ThemeButton"],
];

async function sameIn(browser, desktop, name) {
    const Seconds = 60, Most = 0.003;
    let share = 1;
    for (const begun = Date.now(); Date.now() - begun < Seconds * 1000 && share > Most; await pause(0.5)) {
        const pictures = [await browser.picture(), await desktop.picture(path.join(folder, `${name}-desktop.png`))];
        fs.writeFileSync(path.join(folder, `${name}-browser.png`), pictures[0]);
        share = difference(...pictures);
    }
    if (share > Most)
        throw new Error(`${name}: ${(share * 100).toFixed(1)} % of the pictures differ`);
}

async function clickIn(browser, desktop, target) {
    const place = await desktop.placeOf(target);
    await sameIn(browser, desktop, "before"); // it may still be loading
    await desktop.play(`click ${place}`);
    await browser.click(place);
    await desktop.play(`hover ${Aside}`);
    await browser.move(Aside);
}

// The program for desktops shows folders itself, the browser asks for one.
async function importScan(browser, desktop) {
    const series = path.resolve(folder, "Made scan");
    writeSeries(series);
    for (const [name, target] of [["question", '"DICOM"'], ["viewer", '"Yes"'], ["library", '"Library"']]) {
        await clickIn(browser, desktop, target);
        await sameIn(browser, desktop, name);
    }
    await Promise.all([browser.choose(series), clickIn(browser, desktop, '"Import"')]);
    for (const step of ["click FileBrowser/Path/InputField", "key ctrl+a", `type ${series}`, "key return",
        "click FileBrowser/Buttons/Submit", `hover ${Aside}`])
        await desktop.play(step);
    await sameIn(browser, desktop, "scan");
}

async function play(browser, desktop) {
    await browser.open(address);
    for (const [name, target] of Steps) {
        if (target)
            await clickIn(browser, desktop, target);
        await sameIn(browser, desktop, name);
    }
    // What was chosen is there after a reload.
    await pause(2);
    await browser.open(address);
    await desktop.play('click "Exit"');
    await desktop.play('click "Yes"');
    await desktop.play(`hover ${Aside}`);
    await sameIn(browser, desktop, "reloaded");
    if (browser.choose) // Firefox's protocol reaches no such question
        await importScan(browser, desktop);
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
