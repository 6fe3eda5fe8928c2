"use strict";
// A user enters VR from the page, and leaves it again. Both eyes must show what the program for desktops shows with
// a scripted headset.
//     node Headset.js ADDRESS PROGRAM FOLDER EMULATOR [lesson] [tour]
// With these words, a whole lesson follows, and a tour of all windows.
const fs = require("fs"), path = require("path");
const {Chromium} = require("./Chromium.js"), {EmulatedHeadset} = require("./EmulatedHeadset.js"), {Program, Femur} = require("./Program.js");
const {tour, rest} = require("./HeadsetTour.js"), {SideBySide} = require("./SideBySide.js"), pause = require("./pause.js"), {difference} = require("./Pictures.js");

const [address, program, folder, emulator, ...more] = process.argv.slice(2);

const AtCard = "-0.3,1.2,0.3 0,30", Away = "0.25,1,-0.3 80,0", Beside = "0.1,1.5,0.1 -10,-5";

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
    const pull = async (value, what = "trigger") => {
        await headset.tell(`device.controllers.right.updateButtonValue("${what === "grip" ? "squeeze" : what}", ${value})`);
        await desktop.play(`${what} right ${value}`);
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
    await both.same("headset-lobby", '"Anatomy"'); // the page fetches its content first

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
    await both.same("headset", '"Anatomy"');
    await pull(1);
    await pull(0);
    await desktop.play('gone "Anatomy"'); // it was hit
    await moveHand("right", Away);
    await both.same("headset-anatomy", '"Systems"'); // its windows stand before the head, so that rests until they do

    const press = async (target, what) => {
        await both.catchUp(0.015); // it may still be loading, and the body may move
        const place = await desktop.play(`point right ${target}`);
        await headset.move("controllers.right.", place);
        await pull(1, what);
        await pull(0, what);
        await rest(desktop); // loading screens all look the same
    };
    for (const target of ['"Systems"', '"Skeletal"'])
        await press(target);
    await moveHead(Beside);

    // Taken off and put on again, it goes on where it was, and brings the windows before the user.
    await headset.tell("device.activeSession.end()");
    await desktop.play("head away");
    await pause(2); // the page waits for more frames
    await enter();
    await desktop.play(`head ${Beside}`);
    await both.same("headset-again", '"Skeletal"', Femur);

    const moveRight = async place => {
        await headset.move("controllers.right.", place);
        await desktop.play(`hand right ${place}`);
    };
    const teach = async () => {
        await moveRight("0.2,1.25,0.3 0,30,0");
        await both.same("headset-menu", '"Muscular"');
        for (const target of ['"Muscular"', "Levels/I0094", "Levels/I0094", "Levels/I0094"])
            await press(target);
        await both.same("headset-muscles", "part N03610010");
        const deltoid = await desktop.play("part N03610010");
        const [, turn] = (await desktop.play(`point right ${deltoid}`)).split(" ");
        await moveRight(`0.2,1.25,0.3 ${turn}`);
        await pull(1);
        await moveRight(`0.5,1.3,0 ${turn}`);
        await pull(0);
        await both.same("headset-deltoid", "HidePart");
        await press("HidePart");
        await both.same("headset-hidden", Femur);

        const before = await browser.picture();
        const push = async x => {
            await headset.tell(`device.controllers.right.updateAxes("thumbstick", ${x}, 0)`);
            await desktop.play(`stick right ${x},0`);
        };
        await push(1);
        await pause(1);
        await push(0);
        const turned = await browser.picture();
        fs.writeFileSync(path.join(folder, "headset-turned.png"), turned);
        if (difference(turned, before) < 0.003)
            throw new Error("The stick doesn't turn the body");

        await desktop.play("wait CloseSystems");
        await moveRight((await desktop.play("point right CloseSystems")));
        await pull(1);
        await pull(0);
        await press("Pin");
        await moveHand("left", "-0.25,1.3,0.45 20,20");
        await both.same("headset-pinned", "Pin");
        await press("Environment");
        await press("Environment");
        await both.same("headset-stars", "Environment");
    };
    const leave = async () => {
        await press("Exit");
        await press('"Yes"');
        await both.same("headset-left", '"Anatomy"');
    };
    const visit = () => tour({
        look: moveHead,
        hold: place => moveHand("left", place),
        press: target => press(target),
        grip: async part => press(await desktop.play(part), "grip"),
        see: (name, thing) => both.same(name, thing),
    }, false);

    if (more.length === 0)
        return;
    await moveHead("0,1.6,0 0,0");
    await (more.includes("lesson") ? teach() : press("CloseSystems"));
    await leave();
    if (more.includes("tour")) {
        await moveHand("left", Away);
        await press('"Anatomy"');
        await desktop.play('wait "Systems"');
        await visit();
    }
}

(async () => {
    const data = path.join(folder, "headset-data");
    fs.rmSync(data, {recursive: true, force: true}); // the browser remembers nothing either
    const browser = new Chromium(1280, 720);
    const desktop = new Program(program, ["--product", "vr_webgl", "--service", address, "--data", data]);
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
