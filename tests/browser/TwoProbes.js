"use strict";
// Ultrasound opens in two pages of one browser, and the probe positions that both save at the same moment are kept.
//     node TwoProbes.js ADDRESS PROGRAM FOLDER
const path = require("path");
const {Chromium} = require("./Chromium.js"), {Program} = require("./Program.js"), {SideBySide} = require("./SideBySide.js");
const pause = require("./pause.js");

const [address, program, folder] = process.argv.slice(2);
const Noise = 0.2, Seconds = 300; // the picture's grain differs, and there is a whole body to load

async function play(first, desktop) {
    await first.open(address);
    const second = await first.another();
    await second.open(address);
    const pages = [first, second], views = pages.map(page => new SideBySide(page, desktop, folder));
    const click = async target => {
        const place = await desktop.placeOf(target);
        for (const view of views)
            await view.same("probe", Noise, Seconds);
        await desktop.play(`click ${place}`);
        await Promise.all(pages.map(page => page.click(place)));
        await pause(1);
    };
    await click('"Ultrasound"');
    while (await desktop.play('wait "Probe Positions"').then(() => false, () => true)); // it loads, too
    await click('"Probe Positions"');
    await click('"Save"');
    await click("Body/InputField");
    await first.type("one");
    await second.type("two");
    await click('"Enter"');
    await pause(3);
    const third = await first.another();
    await third.open(address);
    for (const begun = Date.now(); Date.now() - begun < Seconds * 1000; await pause(1)) {
        const saved = await third.evaluate(`(() => {
            try {
                return new TextDecoder().decode(FS.readFile("/data/User/SavedProbePositions"));
            } catch {
                return "";
            }
        })()`);
        if (saved)
            return saved;
    }
    throw new Error("No position was saved");
}

(async () => {
    const browser = new Chromium(1280, 720);
    const desktop = new Program(program, ["--product", "webgl", "--service", address, "--data", path.join(folder, "probes")]);
    const troubles = [];
    try {
        const saved = await play(browser, desktop);
        for (const name of ["one", "two"]) {
            if (!saved.includes(`<Name>${name}</Name>`))
                troubles.push(`The position "${name}" is lost: ${saved}`);
        }
    } catch (failure) {
        troubles.push(failure.message);
    }
    await Promise.all([browser.close(), desktop.close()]);
    troubles.push(...browser.said);
    troubles.forEach(trouble => console.error(trouble));
    process.exit(troubles.length > 0 ? 1 : 0);
})();
