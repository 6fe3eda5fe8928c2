"use strict";
// A student opens the address on a phone, signs in with its keyboard, and turns the body with a finger, upright and
// sideways. The program for desktops runs as the same phone and says where everything is.
//     node Handheld.js ADDRESS PROGRAM FOLDER SERVICE
// SERVICE is the address with the programs' credential.
const fs = require("fs"), path = require("path");
const {Chromium} = require("./Chromium.js"), {EmulatedDevice} = require("./EmulatedDevice.js"), {Program} = require("./Program.js");
const {SideBySide} = require("./SideBySide.js"), {difference} = require("./Pictures.js"), pause = require("./pause.js");

const [address, program, folder, service] = process.argv.slice(2), {width, height, density} = EmulatedDevice.Phone;

async function play(browser, desktop) {
    const phone = new EmulatedDevice(browser, EmulatedDevice.Phone), both = new SideBySide(browser, desktop, folder);
    const tap = async target => {
        const place = await desktop.placeOf(target);
        await both.same("before-tap", 0.01);
        await desktop.play(`touch ${place}`);
        await phone.tap(place.map(pixel => pixel / density));
    };
    const write = async (field, text, onDesktop = text) => {
        await tap(field);
        await pause(0.5);
        await desktop.play(`type ${onDesktop}`);
        await browser.send("Input.insertText", {text});
    };
    const shoot = async name => {
        const picture = await browser.picture();
        fs.writeFileSync(path.join(folder, `phone-${name}.png`), picture);
        return picture;
    };

    await phone.connect();
    await browser.open(address);
    await write("EmailField", "pupil@example.org", "other@example.org"); // each makes an account
    await write("PasswordField", "secret");
    for (const answer of ['"Ok"', null]) { // the second sign-in makes the account
        await tap('"Sign in"');
        if (answer)
            await tap(answer);
    }
    await tap('"Anatomy"');
    await desktop.play('wait "Systems"');
    await both.same("phone-anatomy", 0.01, 120);
    const before = await shoot("anatomy");
    await phone.drag([120, 300], [260, 300]);
    await pause(2);
    if (difference(await shoot("turned"), before) < 0.01)
        throw new Error("A finger turns nothing");
    await phone.turn("landscapePrimary");
    await pause(3);
    await shoot("sideways");
}

(async () => {
    const browser = new Chromium(width, height);
    const desktop = new Program(program, ["--product", "android", "--screen", `${width * density}x${height * density}`,
        "--dpi", String(160 * density), "--service", service, "--data", path.join(folder, "phone")]);
    const troubles = await play(browser, desktop).then(() => [], failure => [failure.message]);
    await Promise.all([browser.close(), desktop.close()]);
    troubles.push(...browser.said);
    troubles.forEach(trouble => console.error(trouble));
    process.exit(troubles.length > 0 ? 1 : 0);
})();
