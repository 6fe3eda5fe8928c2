"use strict";
// A user enters VR from the page, and leaves it again. Both eyes must show what the program for desktops shows with
// a scripted headset.
//     node Headset.js ADDRESS PROGRAM FOLDER EMULATOR
const fs = require("fs"), path = require("path");
const {Chromium} = require("./Chromium.js"), {EmulatedHeadset} = require("./EmulatedHeadset.js"), {Program} = require("./Program.js");
const {SideBySide} = require("./SideBySide.js"), pause = require("./pause.js"), {difference} = require("./Pictures.js");

const [address, program, folder, emulator] = process.argv.slice(2);

const AtCard = "-0.3,1.2,0.3 0,30", Away = "0.25,1,-0.3 80,0", Beside = "0.2,1.5,0.1 15,-10";

async function until(what, holds) {
    for (const begun = Date.now(); Date.now() - begun < 60000; await pause(0.5)) {
        if (await holds())
            return;
    }
    throw new Error(`For a minute, ${what}`);
}

async function play(browser, desktop) {
    const headset = new EmulatedHeadset(browser), both = new SideBySide(browser, desktop, folder);
    const moveHead = place => Promise.all([headset.move("", place), desktop.play(`head ${place}`)]);
    const moveHand = (side, place) =>
        Promise.all([headset.move(`controllers.${side}.`, place), desktop.play(`hand ${side} ${place},0`)]);
    const pull = async value => {
        await headset.tell(`device.controllers.right.updateButtonValue("trigger", ${value})`);
        await desktop.play(`trigger right ${value}`);
        await pause(1);
    };
    const placeOfButton = () => browser.evaluate(`(() => {
        const {x, y, width, height} = document.querySelector("#headset button").getBoundingClientRect();
        return width > 0 ? [x + width / 2, y + height / 2] : null;
    })()`);
    const enter = async () => {
        await until("the page offers no headset", placeOfButton);
        await browser.click(await placeOfButton());
        await until("no session begins", async () => !await placeOfButton());
    };

    await headset.connect(emulator);
    await browser.open(`${address}?product=vr_webgl`);
    await enter();
    await moveHead("0,1.6,0 0,0");
    await moveHand("left", Away);
    await moveHand("right", Away);
    await both.same("headset-lobby");

    // Bare hands: a pinch opens the card.
    await headset.move("hands.left.", Away);
    await headset.move("hands.right.", "-0.01,1.49,0.45 0,30");
    await headset.tell(`device.primaryInputMode = "hand"`);
    await pause(1);
    const lobby = await browser.picture();
    fs.writeFileSync(path.join(folder, "headset-fingers.png"), lobby);
    for (const pinch of [1, 0]) {
        await headset.tell(`device.hands.right.updatePinchValue(${pinch})`);
        await pause(1);
    }
    await until("a pinch opens nothing", async () => difference(await browser.picture(), lobby) > 0.06);

    // Controllers.
    await browser.open(`${address}?product=vr_webgl`);
    await enter();
    await moveHead("0,1.6,0 0,0");
    await moveHand("left", Away);
    await moveHand("right", AtCard);
    await both.same("headset");
    await pull(1);
    await pull(0);
    await desktop.play('gone "Anatomy"'); // it was hit
    await moveHand("right", Away);
    await moveHead(Beside);
    await desktop.play("gone LoadingView");
    await both.same("headset-anatomy");

    // The program goes on where it was.
    await headset.tell("device.activeSession.end()");
    await enter();
    await both.same("headset-again");
}

(async () => {
    const browser = new Chromium(1280, 720);
    const desktop = new Program(program, ["--product", "vr_webgl", "--service", address, "--data", path.join(folder, "headset-data")]);
    const troubles = [];
    try {
        await play(browser, desktop);
    } catch (failure) {
        troubles.push(failure.message);
    }
    await Promise.all([browser.close(), desktop.close()]);
    troubles.push(...browser.said);
    troubles.forEach(trouble => console.error(trouble));
    process.exit(troubles.length > 0 ? 1 : 0);
})();
