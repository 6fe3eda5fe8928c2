"use strict";
// A headset in the browser, worn and moved as the scripted one of the program for desktops.
const fs = require("fs");

// "0,1.6,0 10,-5": metres, z ahead; degrees to the right and up
function poseFrom(place) {
    const [[x, y, z], [yaw, pitch] = [0, 0]] = place.split(" ").map(part => part.split(",").map(Number));
    const half = degrees => degrees * Math.PI / 360, a = half(-yaw), b = half(pitch);
    return {
        position: [x, y, -z],
        turn: [Math.cos(a) * Math.sin(b), Math.sin(a) * Math.cos(b), -Math.sin(a) * Math.sin(b), Math.cos(a) * Math.cos(b)],
    };
}

// A controller, as the scripted one: steeper than it aims.
const Steep = Math.SQRT1_2, LiesInFist = JSON.stringify([1, 0, 0, 0, 0, Steep, Steep, 0, 0, -Steep, Steep, 0, 0, -0.016, 0.05, 1]);

class EmulatedHeadset {
    constructor(browser) {
        this.browser = browser;
    }

    /// In pages that are opened from now on. `emulator` is its script.
    async connect(emulator) {
        await this.browser.open("about:blank");
        await this.browser.send("Page.addScriptToEvaluateOnNewDocument", {source: `${fs.readFileSync(emulator)}
            for (const hand of Object.values(IWER.metaQuest3.controllerConfig.layout))
                hand.gripOffsetMatrix = ${LiesInFist};
            window.device = new IWER.XRDevice(IWER.metaQuest3);
            device.installRuntime({forceInstall: true}); // the browser has one without devices
            Object.assign(device, {stereoEnabled: true, visibilityMaskEnabled: false, fovy: Math.PI / 2, ipd: 0.063});`});
    }

    /// "" is the head, "controllers.right." a hand.
    async move(what, place) {
        const {position, turn} = poseFrom(place);
        await this.tell(`device.${what}position.set(${position})`);
        await this.tell(`device.${what}quaternion.set(${turn})`);
    }

    /// What shall happen to the emulator's `device`.
    async tell(change) {
        await this.browser.evaluate(`void (${change})`);
    }
}

module.exports = {EmulatedHeadset};
