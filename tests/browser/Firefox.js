"use strict";
// A Firefox with one page, spoken to by its own protocol on a port of this machine. It draws only with a display.
const {spawn} = require("child_process"), fs = require("fs"), net = require("net"), os = require("os"), path = require("path"), pause = require("./pause.js");

const Port = 2828;

class Firefox {
    constructor(width, height) {
        this.waiting = new Map();
        this.said = [];
        this.profile = fs.mkdtempSync(path.join(os.tmpdir(), "firefox-"));
        fs.writeFileSync(path.join(this.profile, "user.js"), 'user_pref("webgl.force-enabled", true);\n');
        this.size = {width, height};
        this.process = spawn("firefox-esr", ["--marionette", "--profile", this.profile, "about:blank"],
            {stdio: "ignore", env: {...process.env, HOME: this.profile}});
    }

    async connect() {
        for (let tries = 0; !this.socket; ++tries) {
            const socket = net.connect(Port, "127.0.0.1");
            const isOpen = await new Promise(done => socket.once("connect", () => done(true)).once("error", () => done(false)));
            if (isOpen)
                this.socket = socket;
            else if (tries > 60)
                throw new Error("Firefox doesn't answer");
            else
                await pause(0.5);
        }
        let rest = Buffer.alloc(0);
        this.socket.on("data", data => {
            rest = Buffer.concat([rest, data]);
            for (let colon = rest.indexOf(":"); colon > 0; colon = rest.indexOf(":")) {
                const length = Number(rest.toString("latin1", 0, colon));
                if (rest.length < colon + 1 + length)
                    return;
                this.take(JSON.parse(rest.toString("utf8", colon + 1, colon + 1 + length)));
                rest = rest.subarray(colon + 1 + length);
            }
        });
        await this.send("WebDriver:NewSession", {});
        // The window has a frame around the page.
        const [width, height] = await this.evaluate("[outerWidth - innerWidth, outerHeight - innerHeight]");
        await this.send("WebDriver:SetWindowRect", {width: this.size.width + width, height: this.size.height + height});
    }

    take(message) {
        if (!Array.isArray(message))
            return; // its greeting
        const [, id, error, result] = message, {done, failed} = this.waiting.get(id);
        this.waiting.delete(id);
        error ? failed(new Error(error.message)) : done(result);
    }

    send(command, parameters) {
        const id = (this.last = (this.last ?? 0) + 1), text = JSON.stringify([0, id, command, parameters]);
        const answer = new Promise((done, failed) => this.waiting.set(id, {done, failed}));
        this.socket.write(`${Buffer.byteLength(text)}:${text}`);
        return answer;
    }

    async open(address) {
        if (!this.socket)
            await this.connect();
        await this.send("WebDriver:Navigate", {url: address});
    }

    point(steps) {
        return this.send("WebDriver:PerformActions", {actions: [{type: "pointer", id: "mouse", parameters: {pointerType: "mouse"}, actions: steps}]});
    }

    async click([x, y]) {
        const wait = {type: "pause", duration: 100};
        await this.point([{type: "pointerMove", x, y}, wait, {type: "pointerDown", button: 0}, wait, {type: "pointerUp", button: 0}]);
    }

    async move([x, y]) {
        await this.point([{type: "pointerMove", x, y}]);
    }

    async picture() {
        return Buffer.from((await this.send("WebDriver:TakeScreenshot", {full: false})).value, "base64");
    }

    async evaluate(expression) {
        return (await this.send("WebDriver:ExecuteScript", {script: `return ${expression}`, args: []})).value;
    }

    async close() {
        const ended = new Promise(done => this.process.once("exit", done));
        this.process.kill();
        await ended;
        fs.rmSync(this.profile, {recursive: true, force: true, maxRetries: 5, retryDelay: 200});
    }
}

module.exports = {Firefox};
