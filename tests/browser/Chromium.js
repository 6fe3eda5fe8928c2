"use strict";
// A headless Chromium with a page or several, spoken to by its own protocol over two pipes.
const {spawn} = require("child_process"), fs = require("fs"), os = require("os"), path = require("path"), pause = require("./pause.js");

class Chromium {
    // `command` and `words` start it in another way than usual. `settings` are those that its user has changed.
    constructor(width, height, command = ["chromium"], words = [], settings = {}) {
        this.size = {width, height};
        this.waiting = new Map();
        this.pages = new Map(); // by their sessions
        this.said = []; // what the pages complained about
        this.fetched = 0; // bytes that came over the network
        this.profile = fs.mkdtempSync(path.join(os.tmpdir(), "chromium-"));
        fs.mkdirSync(path.join(this.profile, "Default"));
        fs.writeFileSync(path.join(this.profile, "Default/Preferences"), JSON.stringify(settings));
        const asRoot = process.getuid() === 0 ? ["--no-sandbox"] : []; // else it won't start
        this.process = spawn(command[0], [
            ...command.slice(1), "--headless=new", "--use-angle=swiftshader", "--enable-unsafe-swiftshader", "--remote-debugging-pipe", "--hide-scrollbars",
            "--no-first-run", "--disable-background-networking", "--disable-component-update", "--disable-sync",
            `--user-data-dir=${this.profile}`, ...asRoot, ...words, "about:blank",
        ], {stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"]});
        let rest = "";
        this.process.stdio[4].on("data", data => {
            const messages = (rest + data).split("\0");
            rest = messages.pop();
            messages.forEach(message => this.take(JSON.parse(message)));
        });
    }

    take({id, result, error, method, params, sessionId}) {
        if (id) {
            const {done, failed} = this.waiting.get(id);
            this.waiting.delete(id);
            return error ? failed(new Error(error.message)) : done(result);
        }
        if (method === "Target.attachedToTarget" && params.targetInfo.type === "worker") // one of a page's threads
            this.send("Runtime.enable", {}, params.sessionId).catch(() => {}); // it may have ended
        if (method === "Runtime.exceptionThrown")
            this.said.push(params.exceptionDetails.exception?.description ?? params.exceptionDetails.text);
        if (method === "Runtime.consoleAPICalled" && params.type === "error")
            this.said.push(params.args.map(argument => argument.value ?? argument.description).join(" "));
        if (method === "Page.loadEventFired")
            this.pages.get(sessionId).loaded();
        if (method === "Page.fileChooserOpened")
            this.pages.get(sessionId).chooserOpened(params);
        if (method === "Network.loadingFinished")
            this.fetched += params.encodedDataLength;
        if (method === "Inspector.targetCrashed")
            this.said.push("The page has crashed.");
    }

    send(method, params = {}, sessionId = this.session) {
        const id = ++Chromium.last;
        const answer = new Promise((done, failed) => this.waiting.set(id, {done, failed}));
        this.process.stdio[3].write(JSON.stringify({id, method, params, sessionId}) + "\0");
        return answer;
    }

    async open(address) {
        if (!this.session) {
            const {targetInfos} = await this.send("Target.getTargets");
            await this.attach(targetInfos.find(target => target.type === "page").targetId);
        }
        await this.awaitPage(() => this.send("Page.navigate", {url: address}));
    }

    /// Until a page is loaded because of what `act` does.
    async awaitPage(act) {
        const Patience = 120, loaded = new Promise(done => this.loaded = done);
        await act();
        await Promise.race([loaded, pause(Patience).then(() => { throw new Error("No page is loaded"); })]);
    }

    async attach(targetId) {
        this.session = (await this.send("Target.attachToTarget", {targetId, flatten: true})).sessionId;
        this.pages.set(this.session, this);
        for (const domain of ["Runtime", "Page", "Inspector", "Network"])
            await this.send(`${domain}.enable`);
        await this.send("Target.setAutoAttach", {autoAttach: true, waitForDebuggerOnStart: false, flatten: true});
        await this.send("Emulation.setDeviceMetricsOverride", {...this.size, deviceScaleFactor: 1, mobile: false});
    }

    // Another page of the same browser, in a window of its own.
    async another() {
        const page = Object.create(this);
        page.session = undefined;
        await page.attach((await page.send("Target.createTarget", {url: "about:blank", newWindow: true})).targetId);
        return page;
    }

    async click([x, y]) {
        const at = {x, y, button: "left", clickCount: 1};
        await this.send("Input.dispatchMouseEvent", {...at, type: "mouseMoved", button: "none"});
        await pause(0.1);
        await this.send("Input.dispatchMouseEvent", {...at, type: "mousePressed"});
        await pause(0.1);
        await this.send("Input.dispatchMouseEvent", {...at, type: "mouseReleased"});
    }

    async type(text) {
        for (const letter of text) {
            await this.send("Input.dispatchKeyEvent", {type: "keyDown", text: letter, key: letter});
            await this.send("Input.dispatchKeyEvent", {type: "keyUp", key: letter});
        }
    }

    /// A key with a name, as on a keyboard.
    async strike(key, code) {
        for (const type of ["rawKeyDown", "keyUp"])
            await this.send("Input.dispatchKeyEvent", {type, key, code: key, windowsVirtualKeyCode: code});
    }

    async move([x, y]) {
        await this.send("Input.dispatchMouseEvent", {type: "mouseMoved", x, y, button: "none"});
    }

    // Answers the next question for files or a folder.
    async choose(...paths) {
        await this.send("Page.setInterceptFileChooserDialog", {enabled: true});
        const {backendNodeId} = await new Promise(opened => this.chooserOpened = opened);
        await this.send("DOM.setFileInputFiles", {files: paths, backendNodeId});
    }

    async picture() {
        return Buffer.from((await this.send("Page.captureScreenshot")).data, "base64");
    }

    async evaluate(expression) {
        return (await this.send("Runtime.evaluate", {expression, returnByValue: true, awaitPromise: true})).result.value;
    }

    /// As in a slow frame.
    async standStill(seconds) {
        await this.evaluate(`for (const begun = performance.now(); performance.now() - begun < ${seconds * 1000};);`);
    }

    async close() {
        const ended = new Promise(done => this.process.once("exit", done));
        this.send("Browser.close").catch(() => {}); // with all its processes
        await ended;
        fs.rmSync(this.profile, {recursive: true, force: true, maxRetries: 5, retryDelay: 200});
    }
}

Chromium.last = 0; // number of a question

module.exports = {Chromium};
