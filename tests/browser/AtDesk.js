"use strict";
// Somebody with a mouse and a keyboard opens a scene that was shared on a desktop, by its code. Meanwhile his browser keeps
// its own keys, its full screen and its zoom. It takes no cookies, and so keeps no files, which he is told first.
//     node AtDesk.js ADDRESS PROGRAM FOLDER SERVICE
// SERVICE is the address with the programs' credential.
const fs = require("fs"), path = require("path");
const {Chromium} = require("./Chromium.js"), {Learner, until} = require("./Learner.js"), {Program} = require("./Program.js"), pause = require("./pause.js");

const [address, program, parent, service] = process.argv.slice(2), folder = path.join(parent, "desk");
const Width = 1600, Height = 900, Control = 2; // of the protocol's modifiers

const NothingStored = '"The browser stores nothing for this page, so what you save is lost when you close it. '
    + 'To keep your work, allow cookies and load the page again."';

// Chromium without a display has no window around its pages. Without cookies, others have no channels either.
const MadeWindow = `if (self.window) {
    Object.defineProperties(window, {outerWidth: {get: () => ${Width}}, outerHeight: {get: () => ${Height + 100}}});
    window.BroadcastChannel = class { constructor() { throw new DOMException("", "SecurityError"); } };
}`;

function expect(isTrue, otherwise) {
    if (!isTrue)
        throw new Error(otherwise);
}

/// The body with its muscles, by somebody who signs in. Answers with the code.
async function shareOnDesktop() {
    const desktop = new Program(program, ["--service", service, "--data", path.join(folder, "teacher")]);
    for (const step of [
        "wait EmailField within 60", "click EmailField", `type teacher-${Date.now()}@example.org`, "click PasswordField", "type secret",
        'click "Sign in"', 'click "Ok"', 'click "Sign in"', 'click "Anatomy" within 60', 'wait "Systems" within 120', 'click "Muscular"',
        'click "Scenes"', "click SceneList/Save", "click Body/InputField", "type Muscles", 'click "OK"',
        "click Muscles/Buttons/I0109", "click Muscles/Badges/I0066", 'click "Tools"', 'click "Share"', "click Share/InputField", "key ctrl+v"])
        await desktop.play(step);
    const code = JSON.parse(await desktop.play("list")).find(({path}) => path.endsWith("Share/InputField")).text;
    await desktop.close();
    return code;
}

class Visitor extends Learner {
    constructor(browser) {
        super(browser, {}, folder, "desk");
        this.device = {density: 1, tap: place => browser.click(place)};
    }

    async isOn(text) {
        return (await this.find(`"${text}"`))?.on ?? false; // it may still be covered
    }

    /// With Control. `command` is what the browser itself does then.
    async strike(key, command) {
        const letter = key.toUpperCase(), control = {key: "Control", code: "ControlLeft", windowsVirtualKeyCode: 17};
        const pressed = {key, code: `Key${letter}`, windowsVirtualKeyCode: letter.charCodeAt(0), modifiers: Control};
        for (const event of [{...control, modifiers: Control, type: "rawKeyDown"}, {...pressed, type: "rawKeyDown", commands: command ? [command] : []},
            {...pressed, type: "keyUp"}, {...control, type: "keyUp"}])
            await this.browser.send("Input.dispatchKeyEvent", event);
    }

    /// Clicks there and types at once, while the page stands still.
    async typeInSlowFrame(target, text) {
        const place = await this.placeOf(target), [x, y] = place, {browser} = this, at = {x, y, button: "left", clickCount: 1};
        await browser.move(place);
        await Promise.all([browser.standStill(0.7), ...["mousePressed", "mouseReleased"].map(type => browser.send("Input.dispatchMouseEvent", {...at, type})), browser.type(text)]);
        await until(async () => (await this.find(target)).text === text, "What is typed at once after a click is lost");
    }
}

async function openByCode(visitor, code) {
    const {browser} = visitor;
    await visitor.tap('"Anatomy"');
    await visitor.ask('wait "Muscular" within 120');
    expect(!await visitor.isOn("Muscular"), "There are muscles from the start");
    await visitor.tap('"Tools"');
    await visitor.tap('"Share"');
    await visitor.typeInSlowFrame("Share/InputField", "code");
    await visitor.strike("a");
    await browser.evaluate(`navigator.clipboard.writeText("${code}")`);
    await visitor.strike("v", "paste");
    const isPasted = async () => (await visitor.find("Share/InputField")).text === code;
    await until(isPasted, "The code can't be pasted");
    await visitor.strike("a");
    await visitor.strike("x");
    const isCut = async () => (await visitor.find("Share/InputField")).text === "";
    await until(isCut, "The code can't be cut");
    await visitor.strike("z");
    await until(isPasted, "What was cut can't be brought back");
    await visitor.strike("x");
    await until(isCut, "What is brought back isn't selected as before");
    expect(await browser.evaluate("navigator.clipboard.readText()") === code, "What is copied stays in the page");
    await visitor.strike("v", "paste");
    await until(isPasted, "The code can't be pasted again");
    await visitor.tap("Share/I0096");
    await visitor.tap('"Yes"');
    await until(() => visitor.isOn("Muscular"), "The shared scene doesn't open");
    await visitor.shoot("scene");
}

async function leaveKeys({browser}) {
    const own = ["F5", "F11", "F12", "ctrl+r", "ctrl+l", "ctrl+f", "ctrl+p", "ctrl++", "ctrl+-", "ctrl+0", "alt+ArrowLeft"];
    const taken = await browser.evaluate(`${JSON.stringify([...own, "Escape", "Tab", "ArrowLeft", "ctrl+z"])}.filter(keys => {
        const key = keys.split("+", 2)[1] || keys.at(-1) === "+" && "+" || keys, code = /^[a-z]$/.test(key) ? "Key" + key.toUpperCase() : key;
        return !Module.canvas.dispatchEvent(new KeyboardEvent("keydown",
            {key, code, ctrlKey: keys.startsWith("ctrl"), altKey: keys.startsWith("alt"), bubbles: true, cancelable: true}));
    }).join(" ")`);
    expect(taken === "Escape Tab ArrowLeft ctrl+z", `The program takes ${taken}`);
}

async function fillScreen(visitor) {
    const {browser} = visitor, isFull = () => browser.evaluate("document.fullscreenElement !== null");
    await visitor.tap('"Settings"');
    await visitor.tap('"Full screen"');
    await until(isFull, "The page doesn't fill the screen");
    await visitor.shoot("full-screen");
    await browser.evaluate("document.exitFullscreen()"); // as Escape does
    await until(async () => !await visitor.isOn("Full screen"), "The switch stays on");
    await visitor.shoot("window");
}

async function enlarge(visitor) {
    const widthOf = async () => (await visitor.find('"Full screen"')).rect[2], before = await widthOf(), Panel = 360;
    const resize = async (width, height, deviceScaleFactor) => {
        await visitor.browser.send("Emulation.setDeviceMetricsOverride", {width, height, deviceScaleFactor, mobile: false});
        await until(() => visitor.browser.evaluate(`Module.canvas.width === ${width * deviceScaleFactor}`), `The page isn't ${width} wide`);
        await pause(0.5);
    };
    await resize(Width - Panel, Height, 1);
    expect(await widthOf() <= before, "A panel beside the page enlarges it");
    await resize(Width, Height, 1);
    await resize(Width / 1.25, Height / 1.25, 1.25);
    await until(async () => await widthOf() > before * 1.2, "The browser's zoom enlarges nothing");
    await visitor.shoot("enlarged");
}

/// One of the program's threads fails.
async function stop({browser}) {
    await browser.evaluate(`PThread.unusedWorkers.concat(PThread.runningWorkers)[0].postMessage({cmd: "run"})`);
    await until(() => browser.evaluate("document.body.innerText.includes('The atlas has stopped.')"), "A page that has stopped doesn't say so");
}

(async () => {
    fs.rmSync(folder, {recursive: true, force: true});
    fs.mkdirSync(folder, {recursive: true});
    const browser = new Chromium(Width, Height, undefined, undefined, {profile: {default_content_setting_values: {cookies: 2}}}), visitor = new Visitor(browser), troubles = [];
    try {
        await browser.open("about:blank");
        const code = await shareOnDesktop();
        await browser.send("Browser.grantPermissions", {permissions: ["clipboardReadWrite", "clipboardSanitizedWrite"]});
        await browser.send("Emulation.setFocusEmulationEnabled", {enabled: true});
        await browser.send("Page.addScriptToEvaluateOnNewDocument", {source: MadeWindow});
        await visitor.start(address);
        await visitor.ask(`wait ${NothingStored} within 120`);
        await visitor.shoot("nothing-stored");
        await visitor.tap('"Ok"');
        await openByCode(visitor, code);
        await leaveKeys(visitor);
        await fillScreen(visitor);
        await enlarge(visitor);
        troubles.push(...browser.said.splice(0));
        await stop(visitor);
        await visitor.shoot("stopped");
    } catch (failure) {
        troubles.push(failure.message, ...browser.said);
        await visitor.shoot("trouble");
    }
    await browser.close();
    troubles.forEach(trouble => console.error(trouble));
    process.exit(troubles.length > 0 ? 1 : 0);
})();
