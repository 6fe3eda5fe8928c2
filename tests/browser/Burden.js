"use strict";
// What the atlas asks of a phone: the memory that its page holds with the whole body and with a scan, the pixels that it
// draws while the body turns and at rest, and what it fetches when it is opened again. Prints a line for each.
//     node Burden.js ADDRESS FOLDER [SERIES]
// SERIES is a folder with a scan; without one, a small one is made.
const fs = require("fs"), path = require("path");
const {Chromium} = require("./Chromium.js"), {EmulatedDevice} = require("./EmulatedDevice.js"), {Learner} = require("./Learner.js");
const {writeSeries} = require("./Series.js"), pause = require("./pause.js");

const [address, folder, ownSeries] = process.argv.slice(2), series = path.resolve(ownSeries ?? path.join(folder, "Made scan"));
const Million = 1e6;

/// Megabytes of the browser's processes that show pages and draw. What several share counts in parts.
function processes(profile) {
    const sums = {};
    for (const id of fs.readdirSync("/proc").filter(name => /^\d+$/.test(name))) {
        try {
            const words = fs.readFileSync(`/proc/${id}/cmdline`, "utf8"), kind = /--type=(renderer|gpu-process)/.exec(words)?.[1];
            if (!kind || !words.includes(profile))
                continue;
            const [, kilobytes] = /^Pss:\s+(\d+)/m.exec(fs.readFileSync(`/proc/${id}/smaps_rollup`, "utf8"));
            sums[kind] = Math.round((sums[kind] ?? 0) + kilobytes / 1024);
        } catch {
            // It has ended.
        }
    }
    return Object.entries(sums).map(([kind, megabytes]) => `${kind} ${megabytes}`).join(", ");
}

// Chromium counts the program's memory once for the page and once more for a worker that shares it.
async function tellMemory({browser}, state) {
    const [told, again, program, files] = JSON.parse(await browser.evaluate(`(async () => {
        const sizeOf = ({contents}) => contents?.length ?? Object.values(contents ?? {}).reduce((sum, one) => sum + sizeOf(one), 0);
        const {bytes, breakdown} = await performance.measureUserAgentSpecificMemory(), program = wasmMemory.buffer.byteLength;
        const again = breakdown.filter(({bytes, attribution: [owner]}) => /Worker/.test(owner?.scope) && bytes >= program).length * program;
        return JSON.stringify([bytes, again, program, sizeOf(FS.root)]);
    })()`)).map(bytes => Math.round(bytes / Million));
    console.log(`${state}: the page holds ${told - again} MB, ${told} as the browser counts; of these the program ${program}, `
        + `files ${files}; processes: ${processes(browser.profile)}`);
}

async function tellPace(learner, state) {
    const measure = async () => JSON.parse(await learner.ask("stats")), inMillions = ({pixels}) => (pixels / Million).toFixed(2);
    const {width, height} = learner.device.screen, asked = [], Seconds = 15;
    await pause(5);
    const before = await measure();
    await learner.device.touch("touchStart", [width * 0.3, height * 0.3]);
    const begun = Date.now();
    for (let i = 1; Date.now() - begun < Seconds * 1000; ++i) { // the finger never rests
        await learner.device.touch("touchMove", [width * (0.3 + 0.2 * Math.sin(i / 10)), height * 0.3 + i % 2 * 2]);
        if (Date.now() - begun > (asked.length + 1) * 1000)
            asked.push(measure());
    }
    const turning = await Promise.all(asked);
    await learner.device.touch("touchEnd");
    await pause(5);
    const pictures = (turning.at(-1).drawnFrames - before.drawnFrames) / Seconds;
    const own = turning.map(({drawMs}) => drawMs).sort((a, b) => a - b)[turning.length >> 1];
    console.log(`${state}, turning: ${turning.map(inMillions).join(" ")} million pixels, at rest ${inMillions(before)} before and `
        + `${inMillions(await measure())} after; ${pictures.toFixed(1)} pictures a second, each ${own} ms of the page's own drawing`);
}

async function showWholeBody(learner) {
    const {width, height} = learner.device.screen, Row = /Systems\/Scroll\/Content\/(Muscles\/Holder\/)?IS/;
    const systems = (await learner.list()).filter(({path, text}) => Row.test(path) && text !== "Skeletal").reverse();
    for (const {text} of systems) {
        while (!await learner.isInReach(`"${text}"`))
            await learner.device.drag([width - 60, height * 0.6], [width - 60, height * 0.4]);
        await learner.tap(`"${text}"`);
        for (let layer = 1; text === "Muscular" && layer < 4; ++layer)
            await learner.tap("Levels/I0094");
    }
    await pause(15);
}

async function openAgain({browser}) {
    const before = browser.fetched;
    await browser.open(address);
    while (await browser.evaluate("!!document.getElementById('arrival')"))
        await pause(0.5);
    await pause(5);
    console.log(`opened again: fetches ${((browser.fetched - before) / 1000).toFixed(0)} KB`);
}

async function showScan(learner) {
    if (!ownSeries)
        writeSeries(series);
    await learner.tap('"DICOM"');
    await learner.tap('"Yes"');
    await learner.tapInRow('"Library"', "Menu/Scroll/Items/");
    await Promise.all([learner.browser.choose(series), learner.tap('"Import"')]);
    await pause(20);
}

(async () => {
    fs.mkdirSync(folder, {recursive: true});
    const browser = new Chromium(800, 800), learner = new Learner(browser, EmulatedDevice.Phone, folder, "burden");
    try {
        await learner.device.connect();
        await learner.start(address);
        await learner.signIn("burden");
        await learner.tap('"Anatomy"');
        await learner.ask('wait "Systems" within 120');
        await tellPace(learner, "skeleton");
        await showWholeBody(learner);
        await tellMemory(learner, "whole body");
        await learner.shoot("body");
        await tellPace(learner, "whole body");
        await openAgain(learner);
        await showScan(learner);
        await tellMemory(learner, "scan");
        await learner.shoot("scan");
    } catch (failure) {
        browser.said.push(failure.message);
        await learner.shoot("trouble").catch(() => {});
    }
    await browser.close();
    browser.said.forEach(trouble => console.error(trouble));
    process.exit(browser.said.length > 0 ? 1 : 0);
})();
