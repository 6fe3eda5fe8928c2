"use strict";
// What browsers of phones do to a page: their keyboard covers a half of it, they take the graphics device from it while it
// sleeps, and many have no view of the user's room. A page that is opened again has almost everything already. Many have few
// cores, and are looked at now and then while the first content comes.
//     node PhoneHabits.js ADDRESS PROGRAM FOLDER SERVICE
const fs = require("fs"), path = require("path");
const {Chromium} = require("./Chromium.js"), {EmulatedDevice} = require("./EmulatedDevice.js"), {Pupil} = require("./Pupil.js");
const {difference} = require("./Pictures.js"), {Femur} = require("./Program.js"), pause = require("./pause.js");

const [address, program, parent, service] = process.argv.slice(2), {width, height} = EmulatedDevice.Phone;
const folder = path.join(parent, "habits");
fs.rmSync(folder, {recursive: true, force: true});
fs.mkdirSync(folder, {recursive: true});
const browser = new Chromium(width, height), pupil = new Pupil(browser, {program, folder, service}), {phone, desktop, both} = pupil;

function expect(isTrue, otherwise) {
    if (!isTrue)
        throw new Error(otherwise);
}

// Chromium has no keyboard to show, so its page sees a made view.
const MadeView = `
    const view = Object.assign(new EventTarget(), {offsetTop: 0, offsetLeft: 0, scale: 1, width: ${width}, height: ${height}});
    Object.defineProperty(window, "visualViewport", {value: view});
    window.cover = height => { view.height = ${height} - height; view.dispatchEvent(new Event("resize")); };`;

const TwoCoresAndOtherThings = `
    let isHidden = false;
    Object.defineProperty(navigator, "hardwareConcurrency", {value: 2});
    Object.defineProperty(document, "hidden", {get: () => isHidden});
    Object.defineProperty(document, "visibilityState", {get: () => isHidden ? "hidden" : "visible"});
    window.hide = hides => { isHidden = hides; document.dispatchEvent(new Event("visibilitychange")); };`;

async function lookNowAndThen() {
    const Looks = 50;
    for (let i = 0; i < Looks; ++i) {
        await browser.evaluate(`hide(${i % 2 === 0})`);
        await pause(0.1);
    }
}

async function signInAboveKeyboard() {
    const Keyboard = 500, place = "document.getElementById('writing').getBoundingClientRect()";
    const [own, other] = ["pupil", "other"].map(name => `${name}-${Date.now()}@example.org`); // each makes an account
    await pupil.write("EmailField", own, other);
    await browser.evaluate(`cover(${Keyboard})`);
    const raised = -await browser.evaluate("Module.canvas.getBoundingClientRect().top");
    expect(raised > 0, "The keyboard covers the field");
    await pupil.write("PasswordField", "secret", "secret", raised);
    await pause(0.5);
    const {top, bottom} = JSON.parse(await browser.evaluate(`JSON.stringify(${place})`));
    expect(top > 0 && bottom < height - Keyboard, `The next field is at ${top} to ${bottom}`);
    await browser.evaluate("cover(0)");
    expect(await browser.evaluate("Module.canvas.getBoundingClientRect().top") === 0, "The page stays raised");
    await pupil.tap('"Sign in"');
    await pupil.tap('"Ok"');
    await pupil.tap('"Sign in"');
}

async function sleep() {
    const awake = await browser.picture();
    await browser.evaluate("window.device = Module.canvas.getContext('webgl2').getExtension('WEBGL_lose_context'), device.loseContext()");
    await pause(1);
    expect(difference(await browser.picture(), awake) > 0.05, "The device wasn't taken away");
    await browser.evaluate("device.restoreContext()");
    await both.same("awake-again", Femur);
}

async function leaveAndReturn() {
    for (const target of ['"Settings"', '"Exit"'])
        await pupil.tap(target);
    await browser.awaitPage(() => pupil.tap('"Yes"'));
    expect((await browser.evaluate("document.body.innerText")).includes("You have left the atlas."), "The user can't leave");
    await pupil.shoot("left");
    const Most = 200e3, before = browser.fetched;
    await browser.awaitPage(() => browser.evaluate("document.querySelector('#arrival button').click()"));
    while (await browser.evaluate("!!document.getElementById('arrival')"))
        await pause(0.5);
    await pause(5);
    expect(browser.fetched - before < Most, `Opened again, it fetches ${browser.fetched - before} bytes`);
}

(async () => {
    const troubles = [];
    try {
        await phone.connect();
        await browser.send("Page.addScriptToEvaluateOnNewDocument",
            {source: `Object.defineProperty(navigator, "xr", {value: undefined}); ${MadeView} ${TwoCoresAndOtherThings}`});
        await browser.open(address);
        await lookNowAndThen();
        await signInAboveKeyboard();
        await pupil.openAnatomy("anatomy");
        await sleep();
        await pupil.scrollMenuToEnd(); // where others have "AR"
        await both.same("menu", '"Exit"');
        await leaveAndReturn();
    } catch (failure) {
        troubles.push(failure.message);
    }
    await desktop.close();
    await browser.close();
    troubles.push(...browser.said);
    troubles.forEach(trouble => console.error(trouble));
    process.exit(troubles.length > 0 ? 1 : 0);
})();
