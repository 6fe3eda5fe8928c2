"use strict";
// The program for desktops without a window, played step by step.
const {spawn} = require("child_process"), fs = require("fs"), readline = require("readline"), pause = require("./pause.js");

const Femur = "part N01720190"; // in many pictures

class Program {
    constructor(program, words, settings = {}) {
        this.process = spawn(program, [...words, "--headless", "--play", "-"],
            {stdio: ["pipe", "pipe", "ignore"], env: {...process.env, ...settings}});
        this.waiting = [];
        readline.createInterface(this.process.stdout).on("line", line => this.waiting.shift()?.(line));
        this.process.on("exit", () => this.waiting.forEach(done => done("failed The program has ended.")));
    }

    async play(step) {
        const answer = new Promise(done => this.waiting.push(done));
        this.process.stdin.write(step + "\n");
        const [, result, rest] = /^(\w+) ?(.*)$/.exec(await answer);
        if (result !== "ok")
            throw new Error(`${step}: ${rest}`);
        return rest;
    }

    /// Where a user would click it.
    async placeOf(target) {
        if (target.startsWith("part ")) {
            await this.play('wait "Systems"'); // the body is there with the menu
            return (await this.play(target)).split(",").map(Number);
        }
        await this.play(`wait ${target}`);
        const shown = JSON.parse(await this.play("list"));
        const text = target.replaceAll('"', ""), isText = text !== target;
        const element = shown.find(({path, text: own}) => isText ? own === text : path.endsWith(text));
        const [x, y, width, height] = element.rect;
        return [Math.round(x + width / 2), Math.round(y + height / 2)];
    }

    /// Waits until it is in the picture: what can be clicked, a part, or a model that `meshes` tells of, as "model Volume".
    async see(thing, seconds = 30) {
        const [kind, name] = thing.split(" ");
        const isSeen = {
            part: async () => await this.play(thing) !== "hidden",
            model: async () => (await this.play("meshes")).includes(`/${name}"`),
        }[kind];
        if (!isSeen)
            return this.play(`wait ${thing} within ${seconds}`);
        for (const begun = Date.now(); !await isSeen(); await pause(0.2)) {
            if (Date.now() - begun > seconds * 1000)
                throw new Error(`${thing} isn't seen`);
        }
    }

    async picture(file) {
        await this.play(`shot ${file}`);
        return fs.readFileSync(file);
    }

    async close() {
        if (this.process.exitCode === null) // its user may have left it
            await this.play("quit").catch(() => {});
    }
}

module.exports = {Program, Femur};
