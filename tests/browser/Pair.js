"use strict";
// Two pages of one browser that are used at the same moment, beside the program for desktops.
const path = require("path");
const {Chromium} = require("./Chromium.js"), {Program} = require("./Program.js"), {SideBySide} = require("./SideBySide.js");
const pause = require("./pause.js");

const [address, program, folder] = process.argv.slice(2);

class Pair {
    constructor(name) {
        this.address = address;
        this.browser = new Chromium(1280, 720);
        this.desktop = new Program(program, ["--product", "webgl", "--service", address, "--data", path.join(folder, name)]);
    }

    async open() {
        await this.browser.open(address);
        this.pages = [this.browser, await this.browser.another()];
        await this.pages[1].open(address);
        this.views = this.pages.map(page => new SideBySide(page, this.desktop, folder));
    }

    /// In both pages and in the program, once all show the same, as `SideBySide.catchUp` tells.
    async click(target, most) {
        const place = await this.desktop.placeOf(target);
        for (const view of this.views)
            await view.catchUp(most);
        await this.desktop.play(`click ${place}`);
        await Promise.all(this.pages.map(page => page.click(place)));
    }

    /// Plays with it, which answers with the troubles that it has found, and ends the process.
    static async play(name, play) {
        const pair = new Pair(name), troubles = [];
        try {
            await pair.open();
            troubles.push(...await play(pair));
        } catch (failure) {
            troubles.push(failure.message);
        }
        await Promise.all([pair.browser.close(), pair.desktop.close()]);
        troubles.push(...pair.browser.said);
        troubles.forEach(trouble => console.error(trouble));
        process.exit(troubles.length > 0 ? 1 : 0);
    }
}

/// Of a file, once the page has its files.
async function contentOf(page, file, seconds = 60) {
    for (const begun = Date.now(); Date.now() - begun < seconds * 1000; await pause(0.5)) {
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

module.exports = {Pair, contentOf};
