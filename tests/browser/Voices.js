"use strict";
// A page on a phone and two programs talk in a room, until the page leaves it.
//     node Voices.js ADDRESS PROGRAM FOLDER SERVICE
// SERVICE is the address with the programs' credential.
const fs = require("fs"), path = require("path");
const {Chromium} = require("./Chromium.js"), {EmulatedDevice} = require("./EmulatedDevice.js"), {Program} = require("./Program.js"), {Pupil} = require("./Pupil.js");
const {PageSound, SoundFiles, writeWave} = require("./Sound.js"), pause = require("./pause.js");

const [address, program, parent, service] = process.argv.slice(2), folder = path.join(parent, "voices");
const Tones = {page: 440, host: 660, member: 880}, Loud = 0.02, Quiet = 0.001;

async function until(what, isSo, seconds = 30) {
    for (const begun = Date.now(); !await isSo(); await pause(0.3)) {
        if (Date.now() - begun > seconds * 1000)
            throw new Error(`Not so: ${what}`);
    }
}

class Host {
    constructor(sound) {
        this.program = new Program(program, ["--screen", "1280x720", "--service", service, "--data", path.join(folder, "host")], sound.settings);
    }

    async play(...steps) {
        for (const step of steps)
            await this.program.play(step);
    }

    async createRoom() {
        await this.play('wait "Sign in" within 120', "click EmailField", "type talking.host@example.org", "click PasswordField", "type secret",
            'click "Sign in"', 'click "Ok"', 'click "Sign in"', 'click "Rooms" within 120', "sleep 3", "click Header/Create",
            "click Form/Name", "type Talk", "click Modules/Dicom", "click Create/Form/Create", "wait Members/Header within 120");
    }

    /// Of whoever came into the room as that one; the host is the first.
    async switchVoice(number) {
        const shown = JSON.parse(await this.program.play("list"));
        const switches = shown.filter(element => element.path.endsWith("Toggles/Voice")).map(element => element.rect).sort((one, other) => one[1] - other[1]);
        const [x, y, width, height] = switches[number];
        await this.play(`click ${Math.round(x + width / 2)},${Math.round(y + height / 2)}`);
    }
}

async function talk(host, pupil, ofHost, inPage) {
    await Promise.all([host.createRoom(), (async () => {
        await pupil.phone.connect();
        await inPage.connect();
        await pupil.browser.open(address);
        await pupil.signIn("talking.page", "talking.member");
    })()]);
    await pupil.tap('"Rooms"');
    await pupil.both.same("rooms", '"Join"');
    const join = await pupil.desktop.placeOf('"Join"');
    await pupil.phone.tap(join);
    await until("the page hears the room", async () => await inPage.openDevices() === 1, 60);
    await pupil.desktop.play(`touch ${join}`);
    await pupil.desktop.play("wait Members/Header within 120");
    if (await inPage.openMicrophones() > 0)
        throw new Error("The page has a microphone before anybody wants it");

    const permit = setting => pupil.browser.send("Browser.setPermission", {permission: {name: "microphone"}, setting, origin: address});
    await permit("denied");
    await host.switchVoice(1);
    await until("the page knows that it may not listen", async () => await inPage.refusals() === 1);
    await pause(2);
    await pupil.shoot("refused");
    await permit("granted");
    await until("the host hears the page as soon as it may", () => ofHost.loudness(Tones.page) > Loud);
    await host.switchVoice(0);
    await until("the page hears the host", async () => await inPage.loudness(Tones.host) > Loud);
    await host.switchVoice(2);
    await until("the page hears both", async () => await inPage.loudness(Tones.host) > Loud && await inPage.loudness(Tones.member) > Loud);
    await host.switchVoice(0);
    await host.switchVoice(1);
    await until("the host no longer hears the page", () => ofHost.loudness(Tones.page) < Quiet);
    await until("the page hears the member alone", async () => await inPage.loudness(Tones.host) < Quiet && await inPage.loudness(Tones.member) > Loud);
    await until("the page has let the microphone go", async () => await inPage.openMicrophones() === 0);

    await host.switchVoice(1);
    await until("the host hears the page again", () => ofHost.loudness(Tones.page) > Loud);
    await pupil.goBack();
    await pupil.tap('"Yes"');
    await until("no device is left open behind the room", async () => await inPage.openDevices() === 0 && await inPage.openMicrophones() === 0);
    await until("the host hears the page no longer", () => ofHost.loudness(Tones.page) < Quiet);
}

(async () => {
    fs.rmSync(folder, {recursive: true, force: true});
    const ofHost = new SoundFiles(path.join(folder, "host")), ofMember = new SoundFiles(path.join(folder, "member")), said = path.join(folder, "page.wav");
    ofHost.say(Tones.host, 120);
    ofMember.say(Tones.member, 120);
    writeWave(said, Tones.page);
    const {width, height} = EmulatedDevice.Phone, troubles = [];
    const browser = new Chromium(width, height, undefined, ["--use-fake-device-for-media-stream",
        `--use-file-for-fake-audio-capture=${said}`, "--disable-audio-output"]);
    const host = new Host(ofHost), pupil = new Pupil(browser, {program, folder, service, settings: ofMember.settings});
    await talk(host, pupil, ofHost, new PageSound(browser)).catch(failure => troubles.push(failure.message));
    await Promise.all([host.program.close(), pupil.desktop.close(), browser.close()]);
    troubles.push(...browser.said);
    troubles.forEach(trouble => console.error(trouble));
    process.exit(troubles.length > 0 ? 1 : 0);
})();
