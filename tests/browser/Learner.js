"use strict";
// Somebody who learns on a phone or tablet in Chromium, with fingers alone. What he sees and where, the page itself
// tells: the program there takes the steps of a script, as those for desktops do, and is only asked.
const fs = require("fs"), path = require("path"), pause = require("./pause.js"), {EmulatedDevice} = require("./EmulatedDevice.js");

// Runs in the page before its own scripts.
function listenForSteps() {
    const letters = [], answers = [];
    window.askProgram = step => new Promise(done => {
        letters.push(...new TextEncoder().encode(step + "\n"));
        answers.push(done);
    });
    let module;
    Object.defineProperty(window, "Module", {configurable: true, get: () => module, set(value) {
        if (module === value)
            return;
        module = value;
        module.words.push("--play", "-");
        module.stdin = () => letters.shift();
        module.print = line => /^(ok|failed)\b/.test(line) && answers.length > 0 ? answers.shift()(line) : console.log(line);
        module.onRuntimeInitialized = () => FS.streams[0].stream_ops = {...FS.streams[0].stream_ops, poll: () => letters.length > 0 ? 1 : 0};
    }});
}

async function until(isTrue, otherwise) {
    for (const begun = Date.now(); !await isTrue(); await pause(0.3)) {
        if (Date.now() - begun > 30000)
            throw new Error(otherwise);
    }
}

class Learner {
    /// Pictures go into the folder, with the name before each.
    constructor(browser, device, folder, name) {
        Object.assign(this, {browser, folder, name, device: new EmulatedDevice(browser, device)});
    }

    async start(address) {
        await this.browser.send("Page.addScriptToEvaluateOnNewDocument", {source: `(${listenForSteps})()`});
        await this.browser.open(address);
    }

    /// With an account that is made for it.
    async signIn(name) {
        await this.writeEmail(`${name}-${Date.now()}@example.org`);
        await this.write("PasswordField", "secret");
        for (const answer of ['"Ok"', '"Anatomy"']) { // the second sign-in makes the account
            await this.tap('"Sign in"');
            await this.ask(`wait ${answer} within 60`);
            if (answer === '"Ok"')
                await this.tap(answer);
        }
    }

    async writeEmail(email) {
        await this.write("EmailField", email);
    }

    async ask(step) {
        const [, result, rest] = /^(\w+) ?(.*)$/s.exec(await this.browser.evaluate(`askProgram(${JSON.stringify(step)})`));
        if (result !== "ok")
            throw new Error(`${step}: ${rest}`);
        return rest;
    }

    async list() {
        return JSON.parse(await this.ask("list"));
    }

    async isInReach(target, seconds = 0.5) {
        return this.ask(`wait ${target} within ${seconds}`).then(() => true, () => false);
    }

    /// In the browser's units, once it stands still there. A part of the body is named "part ID".
    async placeOf(target, seconds = 60) {
        const {density} = this.device, isText = target.startsWith('"');
        if (target.startsWith("part ")) { // the body may be on its way beside a window that has just opened
            let before = "", place = await this.ask(target);
            for (; place !== before; place = await this.ask(target)) {
                before = place;
                await pause(0.3);
            }
            return place.split(",").map(pixel => pixel / density);
        }
        await this.ask(`wait ${target} within ${seconds}`);
        for (let before = "";; await pause(0.2)) {
            const element = await this.find(target);
            if (element && before === String(element.rect)) {
                const [x, y, width, height] = element.rect.map(pixel => pixel / density), Furthest = 60; // a row's text is at its left
                return [x + Math.min(width / 2, isText ? Furthest : Infinity), y + height / 2];
            }
            before = String(element?.rect);
        }
    }

    async find(target) {
        const text = target.replaceAll('"', ""), isText = text !== target;
        return (await this.list()).find(({path, text: own}) => isText ? own === text : `/${path}`.endsWith(`/${text}`));
    }

    async tap(target) {
        await this.device.tap(typeof target === "string" ? await this.placeOf(target) : target);
    }

    /// Taps what may have scrolled out of sight, in a row whose entries have this in their paths.
    async tapInRow(target, row) {
        const {width} = this.device.screen, Edge = 40;
        let swipes = 0;
        for (const begun = Date.now(); Date.now() - begun < 120000;) {
            const [x] = await this.isInReach(target) ? await this.placeOf(target) : [-1];
            if (x > Edge && x < width - Edge)
                return this.tap(target);
            const entry = (await this.list()).find(({path}) => path.includes(row));
            if (!entry)
                continue; // the row is still coming
            const y = (entry.rect[1] + entry.rect[3] / 2) / this.device.density, ends = [width - Edge, width / 4];
            const [from, to] = swipes++ % 12 < 6 ? ends : ends.reverse();
            await this.device.drag([from, y], [to, y]);
            await pause(0.7);
        }
        throw new Error(`${target} isn't in the row`);
    }

    async write(field, text) {
        await this.tap(field);
        await pause(0.5);
        await this.browser.send("Input.insertText", {text});
    }

    async goBack() {
        await this.browser.evaluate("history.back()");
    }

    async shoot(name) {
        const picture = await this.browser.picture();
        fs.writeFileSync(path.join(this.folder, `${this.name}-${name}.png`), picture);
        return picture;
    }
}

module.exports = {Learner, until};
