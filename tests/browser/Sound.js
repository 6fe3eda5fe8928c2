"use strict";
// Tones, in the files that programs use as microphones and speakers, and in a page's own sound.
const fs = require("fs"), path = require("path");

const Rate = 16000;

class SoundFiles {
    constructor(folder) {
        Object.assign(this, {folder, said: path.join(folder, "said"), heard: path.join(folder, "heard")});
        fs.mkdirSync(folder, {recursive: true});
    }

    /// What makes a program use them.
    get settings() {
        return {SDL_AUDIODRIVER: "disk", SDL_DISKAUDIOFILEIN: this.said, SDL_DISKAUDIOFILE: this.heard};
    }

    say(hertz, seconds) {
        fs.writeFileSync(this.said, samplesOf(hertz, seconds));
    }

    /// Of what was heard in the last moment, from 0 to 1.
    loudness(hertz) {
        const Part = Rate; // bytes: half a second
        const size = fs.existsSync(this.heard) ? fs.statSync(this.heard).size & ~1 : 0;
        if (size < Part)
            return 0;
        const file = fs.openSync(this.heard), bytes = Buffer.alloc(Part);
        fs.readSync(file, bytes, 0, Part, size - Part);
        fs.closeSync(file);
        let real = 0, imaginary = 0;
        for (let i = 0; i < Part / 2; ++i) {
            const sample = bytes.readInt16LE(i * 2) / 32768, angle = 2 * Math.PI * hertz * i / Rate;
            real += sample * Math.cos(angle);
            imaginary += sample * Math.sin(angle);
        }
        return Math.hypot(real, imaginary) * 4 / Part;
    }
}

function samplesOf(hertz, seconds) {
    const samples = new Int16Array(Rate * seconds);
    samples.forEach((_, i) => samples[i] = 8000 * Math.sin(2 * Math.PI * hertz * i / Rate));
    return Buffer.from(samples.buffer);
}

/// As browsers take it in place of a microphone, again and again. What sounds all the time is noise to them.
function writeWave(file, hertz) {
    const sound = samplesOf(hertz, 1), head = Buffer.alloc(44), Part = Rate / 4; // bytes
    for (let i = Part; i < sound.length; i += 2 * Part)
        sound.fill(0, i, i + Part);
    head.write("RIFF", 0);
    head.writeUInt32LE(36 + sound.length, 4);
    head.write("WAVEfmt ", 8);
    head.writeUInt32LE(16, 16);
    head.writeUInt16LE(1, 20);
    head.writeUInt16LE(1, 22);
    head.writeUInt32LE(Rate, 24);
    head.writeUInt32LE(Rate * 2, 28);
    head.writeUInt16LE(2, 32);
    head.writeUInt16LE(16, 34);
    head.write("data", 36);
    head.writeUInt32LE(sound.length, 40);
    fs.writeFileSync(file, Buffer.concat([head, sound]));
}

/// Listens to a page that is opened afterwards, and counts its microphones.
class PageSound {
    constructor(browser) {
        this.browser = browser;
    }

    async connect() {
        await this.browser.send("Page.addScriptToEvaluateOnNewDocument", {source: `
            window.listeners = [];
            window.microphones = [];
            window.refusals = 0;
            const connect = AudioNode.prototype.connect, ask = MediaDevices.prototype.getUserMedia;
            AudioNode.prototype.connect = function(to, ...rest) {
                if (to === this.context.destination) {
                    const listener = new AnalyserNode(this.context, {fftSize: 8192, smoothingTimeConstant: 0});
                    connect.call(this, listener);
                    listeners.push(listener);
                }
                return connect.call(this, to, ...rest);
            };
            MediaDevices.prototype.getUserMedia = async function(wishes) {
                const stream = await ask.call(this, wishes).catch(failure => {
                    ++refusals;
                    throw failure;
                });
                microphones.push(...stream.getTracks());
                return stream;
            };`});
    }

    /// From 0 to 1.
    loudness(hertz) {
        return this.browser.evaluate(`Math.max(0, ...listeners.filter(({context}) => context.state === "running").map(listener => {
            const levels = new Float32Array(listener.frequencyBinCount);
            listener.getFloatFrequencyData(levels);
            const place = Math.round(${hertz} * listener.fftSize / listener.context.sampleRate);
            return 10 ** (Math.max(...levels.slice(place - 1, place + 2)) / 20);
        }))`);
    }

    openMicrophones() {
        return this.browser.evaluate('microphones.filter(track => track.readyState === "live").length');
    }

    refusals() {
        return this.browser.evaluate("refusals");
    }

    openDevices() {
        return this.browser.evaluate('listeners.filter(({context}) => context.state !== "closed").length');
    }
}

module.exports = {SoundFiles, PageSound, writeWave};
