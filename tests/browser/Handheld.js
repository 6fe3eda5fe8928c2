"use strict";
// A student opens the address on a phone, signs in with its keyboard, and turns the body with a finger, upright and
// sideways. The gesture back closes what is open. Later the body stands on the user's own table. The program for desktops
// runs as the same phone and says where everything is.
//     node Handheld.js ADDRESS PROGRAM FOLDER SERVICE IWER SEM
// SERVICE is the address with the programs' credential; the last two are the folders of an emulator.
const fs = require("fs"), path = require("path");
const {Chromium} = require("./Chromium.js"), {EmulatedDevice} = require("./EmulatedDevice.js"), {Pupil} = require("./Pupil.js");
const {EmulatedHeadset} = require("./EmulatedHeadset.js"), {Femur} = require("./Program.js"), {until} = require("./Learner.js");
const {difference} = require("./Pictures.js"), pause = require("./pause.js");

const [address, program, folder, service, iwer, sem] = process.argv.slice(2), {width, height} = EmulatedDevice.Phone;

async function learn(pupil) {
    const {phone, both, desktop} = pupil;
    await phone.connect();
    await pupil.browser.open(address);
    await pupil.signIn();
    await pupil.openAnatomy("phone-anatomy");
    await pupil.goBack();
    await both.same("phone-leaving", '"Yes"');
    await pupil.goBack();
    await desktop.play('gone "Yes"');
    await both.same("phone-staying", Femur);
    const before = await pupil.shoot("anatomy");
    await phone.drag([120, 300], [260, 300]);
    await pause(2);
    if (difference(await pupil.shoot("turned"), before) < 0.01)
        throw new Error("A finger turns nothing");
    await phone.turn("landscapePrimary");
    await pause(3);
    await pupil.shoot("sideways");
}

/// The same pupil comes again, and is still known.
async function learnAtTable(pupil) {
    const {phone, both, desktop} = pupil, device = new EmulatedHeadset(pupil.browser);
    await phone.connect();
    await phone.holdInRoom(iwer, sem);
    await pupil.browser.open(address);
    await desktop.play("device 0,0,0 0,0");
    await pupil.openAnatomy("phone-anatomy-again");
    await pupil.scrollMenuToEnd();
    await pause(2);
    const [x, y] = await desktop.placeOf('"AR"');
    await both.same("phone-menu", Femur);
    await phone.tap([x, y]);
    await pause(3);
    await device.move("", "0.26,1.4,-0.6 45,-34");
    await pause(2);
    const surfaces = await pupil.shoot("surfaces");
    await until(async () => {
        await phone.tap([100, 430]); // which counts as one only while the page isn't too slow
        await pause(2);
        return difference(await pupil.shoot("on-table"), surfaces) > 0.05;
    }, "A tap on the table brings no body there");
    await device.move("", "1.3,1.5,-1.6 0,-20");
    await pause(2);
    await pupil.shoot("around-table");
    await phone.tap([x, y]);
    await both.same("phone-without-room", Femur);
}

(async () => {
    fs.rmSync(path.join(folder, "phone"), {recursive: true, force: true});
    const browser = new Chromium(width, height), troubles = [];
    for (const [lesson, density] of [[learn, EmulatedDevice.Phone.density], [learnAtTable, 1]]) { // the emulator knows no other
        const pupil = new Pupil(browser, {program, folder, service, density});
        await lesson(pupil).catch(failure => troubles.push(failure.message));
        await pupil.desktop.close();
    }
    await browser.close();
    troubles.push(...browser.said);
    troubles.forEach(trouble => console.error(trouble));
    process.exit(troubles.length > 0 ? 1 : 0);
})();
