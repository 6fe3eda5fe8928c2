"use strict";
// Somebody with a phone in the browser. The program for desktops runs as the same phone and says where everything is.
const fs = require("fs"), path = require("path");
const {EmulatedDevice} = require("./EmulatedDevice.js"), {Program, Femur} = require("./Program.js"), {SideBySide} = require("./SideBySide.js");
const pause = require("./pause.js");

/// A phone and the program, worked in the same way.
class Pupil {
    /// `service` is the address with the programs' credential, and `settings` go into the program's environment.
    constructor(browser, {program, folder, service, density = 1, settings = {}}) {
        const {width, height} = EmulatedDevice.Phone;
        Object.assign(this, {browser, folder});
        this.phone = new EmulatedDevice(browser, {...EmulatedDevice.Phone, density});
        this.desktop = new Program(program, ["--product", "android", "--screen", `${width * density}x${height * density}`,
            "--dpi", String(160 * density), "--service", service, "--data", path.join(folder, "phone")], settings);
        this.both = new SideBySide(browser, this.desktop, folder);
    }

    /// `raised`: how much higher than usual the page shows it.
    async tap(target, raised = 0) {
        const place = await this.desktop.placeOf(target);
        if (!raised)
            await this.both.catchUp(0.02); // names differ, too
        await this.desktop.play(`touch ${place}`);
        const [x, y] = place.map(pixel => pixel / this.phone.density);
        await this.phone.tap([x, y - raised]);
    }

    async write(field, text, onDesktop = text, raised = 0) {
        await this.tap(field, raised);
        await pause(0.5);
        await this.desktop.play(`type ${onDesktop}`);
        await this.browser.send("Input.insertText", {text});
    }

    /// With two accounts that are made for it.
    async signIn(name = "pupil", onDesktop = "other") {
        await this.write("EmailField", `${name}@example.org`, `${onDesktop}@example.org`);
        await this.write("PasswordField", "secret");
        for (const answer of ['"Ok"', null]) { // the second sign-in makes the account
            await this.tap('"Sign in"');
            if (answer)
                await this.tap(answer);
        }
    }

    async scrollMenuToEnd() {
        for (let i = 0; i < 4; ++i) {
            await this.phone.drag([340, 800], [20, 800]);
            await this.desktop.play("drag 340,800 to 20,800");
        }
    }

    async goBack() {
        await this.desktop.play("key escape");
        await this.browser.evaluate("history.back()");
    }

    async openAnatomy(name) {
        await this.tap('"Anatomy"');
        await this.both.same(name, '"Systems"', Femur);
    }

    async shoot(name) {
        const picture = await this.browser.picture();
        fs.writeFileSync(path.join(this.folder, `phone-${name}.png`), picture);
        return picture;
    }
}

module.exports = {Pupil};
