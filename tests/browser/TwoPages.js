"use strict";
// What is chosen in two pages of one browser at the same moment is kept of both.
//     node TwoPages.js ADDRESS PROGRAM FOLDER
const path = require("path");
const {Chromium} = require("./Chromium.js"), {Program} = require("./Program.js"), {SideBySide} = require("./SideBySide.js");
const pause = require("./pause.js");

const [address, program, folder] = process.argv.slice(2);

async function play(first, desktop) {
    await first.open(address);
    const second = await first.another();
    await second.open(address);
    const pages = [first, second], views = pages.map(page => new SideBySide(page, desktop, folder));
    const clickInBoth = async target => {
        const place = await desktop.placeOf(target);
        for (const view of views)
            await view.same("before");
        await desktop.play(`click ${place}`);
        await desktop.play(`hover ${SideBySide.Aside}`);
        for (const page of pages) {
            await page.click(place);
            await page.move(SideBySide.Aside);
        }
    };
    const clickInEach = async (...targets) => {
        const places = [];
        for (const target of targets)
            places.push(await desktop.placeOf(target));
        await Promise.all(pages.map((page, i) => page.click(places[i])));
        await pause(1);
    };

    await clickInBoth('"Anatomy"');
    await clickInBoth('"Regional"');
    await clickInEach("01SkullFront/Buttons/I0020", "01SkullBack/Buttons/I0020");
    await clickInEach("01SkullLeft/Buttons/I0020", "01SkullRight/Buttons/I0020");
    await clickInEach('"Settings"', '"Settings"');
    await desktop.play('click "Settings"');
    await pause(2);
    await clickInEach("ThemeButton", '"High quality"');
    await pause(2);
    await first.open(address); // as if it had been closed
    return {stars: await contentOf(first, "User/FavoriteRegionals"), settings: await contentOf(first, "settings.json")};
}

/// Of a file, once the page has its files.
async function contentOf(page, file) {
    const Seconds = 60;
    for (const begun = Date.now(); Date.now() - begun < Seconds * 1000; await pause(0.5)) {
        const text = await page.evaluate(`(() => {
            try {
                return new TextDecoder().decode(FS.readFile("/data/${file}"));
            } catch {
                return "";
            }
        })()`);
        if (text)
            return text;
    }
    throw new Error(`There is no ${file}`);
}

(async () => {
    const browser = new Chromium(1280, 720);
    const desktop = new Program(program, ["--product", "webgl", "--service", address, "--data", path.join(folder, "two")]);
    const troubles = [];
    try {
        const {stars, settings} = await play(browser, desktop);
        for (const star of ["01SkullFront", "01SkullBack", "01SkullLeft", "01SkullRight"]) {
            if (!stars.includes(star))
                troubles.push(`The star of ${star} is lost: ${stars}`);
        }
        for (const setting of ["SelectedTheme", '"Quality": 1']) {
            if (!settings.includes(setting))
                troubles.push(`${setting} is lost: ${settings}`);
        }
    } catch (failure) {
        troubles.push(failure.message);
    }
    await Promise.all([browser.close(), desktop.close()]);
    troubles.push(...browser.said);
    troubles.forEach(trouble => console.error(trouble));
    process.exit(troubles.length > 0 ? 1 : 0);
})();
