"use strict";
// A page and the program for desktops, which must show the same.
const fs = require("fs"), path = require("path"), pause = require("./pause.js"), {difference, largestDifference} = require("./Pictures.js");

const OfEdges = 20; // of 255: other devices draw them a little differently, and a word that lacks makes 30 or more
const Patience = 300; // seconds, in which a page fetches its content

class SideBySide {
    /// Pictures go into the folder.
    constructor(browser, desktop, folder) {
        Object.assign(this, {browser, desktop, folder});
    }

    /// As soon as the program rests, with all of these things in its picture (see `Program.see`).
    async same(name, ...things) {
        await this.desktop.play(`gone LoadingView within ${Patience}`);
        for (const thing of things)
            await this.desktop.see(thing, Patience);
        let before = null;
        await this.compare(name, OfEdges, (page, program) => {
            const isAtRest = before?.equals(program);
            before = program;
            return isAtRest ? largestDifference(page, program) : 255;
        });
    }

    /// Lets the page come as far as the program before the next step. Some things may differ, as what was typed.
    async catchUp(most = 0.003) {
        await this.compare("before", most, difference);
    }

    async compare(name, most, measure) {
        for (const begun = Date.now();; await pause(0.3)) {
            const pictures = await Promise.all([this.browser.picture(), this.desktop.picture(path.join(this.folder, `${name}-desktop.png`))]);
            fs.writeFileSync(path.join(this.folder, `${name}-browser.png`), pictures[0]);
            const measured = measure(...pictures);
            if (measured <= most)
                return;
            if (Date.now() - begun > Patience * 1000)
                throw new Error(`${name}: the pictures differ by ${measured.toFixed(3)}, and not by ${most} or less`);
        }
    }

    /// In both, which show the same by now.
    async click(target) {
        const place = await this.desktop.placeOf(target);
        await this.desktop.play(`click ${place}`);
        await this.browser.click(place);
        await this.desktop.play(`hover ${SideBySide.Aside}`);
        await this.browser.move(SideBySide.Aside);
    }
}
SideBySide.Aside = [640, 700]; // where nothing lights up below the pointer

module.exports = {SideBySide};
