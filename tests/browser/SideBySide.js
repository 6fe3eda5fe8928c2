"use strict";
// A page and the program for desktops, which must show the same.
const fs = require("fs"), path = require("path"), pause = require("./pause.js"), {difference} = require("./Pictures.js");

class SideBySide {
    /// Pictures go into the folder.
    constructor(browser, desktop, folder) {
        Object.assign(this, {browser, desktop, folder});
    }

    /// But for a share of the pixels.
    async same(name, most = 0.003, seconds = 120) {
        let share = 1;
        for (const begun = Date.now(); Date.now() - begun < seconds * 1000 && share > most; await pause(0.5)) {
            const pictures = await Promise.all([this.browser.picture(), this.desktop.picture(path.join(this.folder, `${name}-desktop.png`))]);
            fs.writeFileSync(path.join(this.folder, `${name}-browser.png`), pictures[0]);
            share = difference(...pictures);
        }
        if (share > most)
            throw new Error(`${name}: ${(share * 100).toFixed(1)} % of the pictures differ`);
    }

    async click(target) {
        const place = await this.desktop.placeOf(target);
        await this.same("before"); // it may still be loading
        await this.desktop.play(`click ${place}`);
        await this.browser.click(place);
        await this.desktop.play(`hover ${SideBySide.Aside}`);
        await this.browser.move(SideBySide.Aside);
    }
}
SideBySide.Aside = [640, 700]; // where nothing lights up below the pointer

module.exports = {SideBySide};
