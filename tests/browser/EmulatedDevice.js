"use strict";
// A phone or tablet in Chromium, with fingers and without a mouse.
const fs = require("fs"), path = require("path"), pause = require("./pause.js");

class EmulatedDevice {
    /// Its screen in the browser's units, upright.
    constructor(browser, {width, height, density, userAgent}) {
        Object.assign(this, {browser, width, height, density, userAgent});
    }

    async connect() {
        await this.browser.open("about:blank");
        await this.browser.send("Emulation.setTouchEmulationEnabled", {enabled: true, maxTouchPoints: 5});
        await this.browser.send("Emulation.setUserAgentOverride", {userAgent: this.userAgent});
        await this.turn("portraitPrimary");
    }

    /// In pages that are opened from now on, the camera sees a living room. `emulators` are the folders of `iwer` and
    /// `@iwer/sem`. EmulatedHeadset.js moves the device there.
    async holdInRoom(iwer, sem) {
        const read = file => fs.readFileSync(file, "utf8");
        await this.browser.send("Page.addScriptToEvaluateOnNewDocument", {source: `
            ${read(path.join(iwer, "build/iwer.min.js"))}
            ${read(path.join(sem, "build/iwer-sem.min.js"))}
            window.device = new IWER.XRDevice({...IWER.metaQuest3, supportedSessionModes: ["inline", "immersive-ar"],
                interactionMode: "screen-space", userAgent: navigator.userAgent});
            device.installRuntime({forceInstall: true});
            Object.assign(device, {stereoEnabled: false, visibilityMaskEnabled: false, fovy: Math.PI / 3});
            device.installSEM(IWER_SEM.SyntheticEnvironmentModule);
            device.sem.loadEnvironment(${read(path.join(sem, "captures/living_room.json"))});`});
    }

    async turn(type) {
        const isUpright = type.startsWith("portrait");
        const [width, height] = isUpright ? [this.width, this.height] : [this.height, this.width];
        this.screen = {width, height};
        await this.browser.send("Emulation.setDeviceMetricsOverride",
            {width, height, deviceScaleFactor: this.density, mobile: true, screenOrientation: {type, angle: isUpright ? 0 : 90}});
    }

    /// Where each finger is; none: they have left the screen.
    async touch(type, ...points) {
        await this.browser.send("Input.dispatchTouchEvent", {type, touchPoints: points.map(([x, y], id) => ({x, y, id}))});
    }

    /// The page is told how long the finger stayed, however slow all else is.
    async tap([x, y], seconds = 0.1) {
        const began = Date.now() / 1000, tell = (type, touchPoints, timestamp) => this.browser.send("Input.dispatchTouchEvent", {type, touchPoints, timestamp});
        const told = tell("touchStart", [{x, y, id: 0}], began);
        await pause(seconds);
        await Promise.all([told, tell("touchEnd", [], began + seconds)]);
    }

    async drag(from, to, steps = 10) {
        await this.touch("touchStart", from);
        for (let i = 1; i <= steps; ++i) {
            await this.touch("touchMove", from.map((start, axis) => start + (to[axis] - start) * i / steps));
            await pause(0.03);
        }
        await this.touch("touchEnd");
    }
}

EmulatedDevice.Phone = {width: 390, height: 844, density: 3, userAgent:
    "Mozilla/5.0 (Linux; Android 10; K) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/147.0.0.0 Mobile Safari/537.36"};
EmulatedDevice.Tablet = {width: 834, height: 1194, density: 2, userAgent:
    "Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/147.0.0.0 Safari/537.36"}; // as it says by itself

module.exports = {EmulatedDevice};
