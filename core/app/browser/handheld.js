"use strict";
// What the browser of a phone or tablet does for the program (engine/browser/HostPage.cpp): its keyboard,
// the gesture that leads back, and a display that stays on.

// The program's fields are drawn, so an unseen one lies over them, into which the device types. What it holds is a
// copy whose changes are passed on; its first letter is there to be erased.
class ScreenKeyboard {
    constructor(canvas) {
        this.canvas = canvas;
        this.isWanted = false;
        this.field = document.createElement("input");
        Object.assign(this.field, {id: "writing", autocomplete: "off", spellcheck: false});
        for (const [name, value] of [["autocapitalize", "off"], ["autocorrect", "off"], ["aria-label", "Text"]])
            this.field.setAttribute(name, value);
        document.body.append(this.field);
        this.field.addEventListener("input", event => this.take(event));
        for (const name of ["keydown", "keypress", "keyup"])
            this.field.addEventListener(name, event => this.filter(event));
        this.passOnTouches();
        // Browsers show a keyboard only as the answer to a touch. Mostly the program knows by then what was touched.
        canvas.addEventListener("touchend", event => {
            this.lastTouch = event;
            if (this.isWanted && !this.isHeld)
                this.bringUp();
        });
        for (const name of ["resize", "scroll"])
            window.visualViewport?.addEventListener(name, () => this.keepInSight());
    }

    // The keyboard covers a part of the page, and the program moves up with its field.
    keepInSight() {
        const Gap = 12, seen = window.visualViewport, {offsetTop, offsetHeight} = this.field;
        if (!seen)
            return;
        const hidden = Math.max(offsetTop + offsetHeight + Gap - seen.offsetTop - seen.height, 0);
        const raised = Math.max(Math.min(hidden, offsetTop - Gap - seen.offsetTop), -seen.offsetTop);
        for (const {style} of [this.canvas, this.field])
            style.translate = this.isWanted && raised ? `0 ${-raised}px` : "";
    }

    begin(x, y, width, height, kind) {
        this.isWanted = true;
        this.field.type = kind === "Password" ? "password" : "text";
        this.field.inputMode = {Email: "email", Number: "decimal"}[kind] ?? "text";
        Object.assign(this.field.style, {left: `${x * 100}%`, top: `${y * 100}%`, width: `${width * 100}%`, height: `${height * 100}%`});
        this.clear();
        this.keepInSight();
        if (document.activeElement !== this.field && this.wasTouched())
            this.bringUp();
    }

    // Before a slow frame has made it a field.
    wasTouched() {
        const Recently = 5000; // milliseconds, for which browsers remember a touch
        if (!this.lastTouch || performance.now() - this.lastTouch.timeStamp > Recently)
            return false;
        const {clientX, clientY} = this.lastTouch.changedTouches[0], {left, right, top, bottom} = this.field.getBoundingClientRect();
        return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
    }

    // Another field may follow at once.
    end() {
        this.isWanted = false;
        setTimeout(() => {
            if (this.isWanted)
                return;
            this.field.blur();
            this.keepInSight();
        }, 300);
    }

    // While it is written in, the field lies before the program, so that a long touch brings the device's menu with "Paste".
    // All else is the program's, which has a caret of its own.
    passOnTouches() {
        const LongTouch = 400; // milliseconds
        let began = 0;
        for (const name of ["touchstart", "touchmove", "touchend", "touchcancel"]) {
            this.field.addEventListener(name, event => {
                if (name === "touchstart") {
                    began = event.timeStamp;
                    this.clear(); // or the device would mark a word of it
                }
                this.isHeld = event.timeStamp - began > LongTouch;
                if (name === "touchend" && !this.isHeld)
                    event.preventDefault();
                const [touches, targetTouches, changedTouches] = [event.touches, event.targetTouches, event.changedTouches].map(list => [...list]);
                this.canvas.dispatchEvent(new TouchEvent(name, {bubbles: true, touches, targetTouches, changedTouches}));
                this.isHeld = false;
            });
        }
        // After a long touch, browsers tell of a mouse, too, which would make a double click of it.
        let isMouse = false;
        for (const name of ["pointerdown", "pointermove"])
            this.field.addEventListener(name, ({pointerType}) => isMouse = pointerType === "mouse");
        for (const name of ["mousedown", "mousemove"]) {
            this.field.addEventListener(name, event => {
                event.preventDefault();
                if (isMouse)
                    this.canvas.dispatchEvent(new MouseEvent(name, event));
            });
        }
    }

    bringUp() {
        const isHidden = window.visualViewport && visualViewport.height * visualViewport.scale > innerHeight - 80;
        if (isHidden && document.activeElement === this.field)
            this.field.blur(); // else the browser believes it to be there
        this.field.focus();
        this.clear();
    }

    clear() {
        this.field.value = this.known = " ";
        this.field.setSelectionRange(1, 1);
    }

    take(event) {
        const replacesAll = event.inputType?.startsWith("insert") && !this.field.value.startsWith(" ");
        const before = Array.from(replacesAll ? this.known.replace(/^ /, "") : this.known), after = Array.from(this.field.value);
        let same = 0;
        while (same < before.length && before[same] === after[same])
            ++same;
        before.slice(same).forEach(() => Module._StrikeKey(8));
        if (same < after.length)
            Module.ccall("TypeText", null, ["string"], [after.slice(same).join("")]);
        this.known = this.field.value;
        if (after.length === 0 && !event.isComposing)
            this.clear();
    }

    // Letters come as changes of the field. All else is the program's alone, whose caret is elsewhere then: also what a
    // keyboard beside the device says with Control, but for what stays the browser's (surroundings.js).
    filter(event) {
        if (event.type === "keyup")
            return;
        const isShortcut = (event.ctrlKey || event.metaKey) && !event.altKey;
        const isForProgram = isShortcut || ["Shift", "Enter", "Escape", "Tab", "ArrowLeft", "ArrowRight", "ArrowUp", "ArrowDown", "Home", "End"].includes(event.key);
        if (!isForProgram || event.isComposing || event.type === "keypress")
            return event.stopPropagation();
        event.preventDefault();
        this.clear();
    }
}

// The gesture that leads back is the program's (ui/services/WayBack.h), which has a few steps of the history for it.
// A browser passes over those that were made without a touch, so each touch makes one.
class WayBack {
    constructor(canvas) {
        const Most = 8;
        this.isLeaving = false;
        canvas.addEventListener("touchend", () => this.steps < Most && history.pushState({steps: this.steps + 1}, ""));
        addEventListener("popstate", () => this.isLeaving ? this.isLeaving = false : Module._StrikeKey(27));
    }

    get steps() {
        return history.state?.steps ?? 0;
    }

    /// False when it does so already.
    letPageGo() {
        this.isLeaving = this.steps > 0;
        if (this.isLeaving)
            history.go(-this.steps);
        return this.isLeaving;
    }
}

class Display {
    constructor() {
        this.isWanted = false;
        document.addEventListener("visibilitychange", () => this.keep()); // a hidden page loses it
    }

    keepOn(isWanted) {
        this.isWanted = isWanted;
        isWanted ? this.keep() : this.lock?.release();
    }

    async keep() {
        if (!this.isWanted || document.hidden || !navigator.wakeLock)
            return;
        try {
            this.lock = await navigator.wakeLock.request("screen");
        } catch {
            // The device saves its battery.
        }
    }
}

// The user's own room behind the program (engine/xr/browser/RoomView.cpp). The browser shows both on the whole
// screen, and the unseen canvas still takes the fingers.
class Room extends Headset {
    constructor(canvas) {
        super(canvas);
        this.isWanted = false;
        this.hits = null; // where the middle of the picture meets a surface
        const getContext = canvas.getContext;
        canvas.getContext = (kind, wishes) => getContext.call(canvas, kind, {...wishes, alpha: true});
    }

    async offer() {
        const isOffered = await navigator.xr.isSessionSupported("immersive-ar").catch(() => false);
        this.mode = isOffered ? "immersive-ar" : "";
    }

    async enter() {
        this.isWanted = true;
        try {
            const session = await navigator.xr.requestSession(this.mode, {
                requiredFeatures: ["local-floor"],
                optionalFeatures: ["plane-detection", "hit-test", "dom-overlay"],
                domOverlay: {root: document.body},
            });
            session.addEventListener("end", () => this.reveal(false));
            await this.begin(session);
            this.hits = await this.findHits(session);
            this.isWanted ? this.reveal(true) : session.end();
        } catch (failure) {
            console.warn("The camera isn't shown:", failure);
            this.isWanted = false;
        }
    }

    leave() {
        this.isWanted = false;
        this.session?.end().catch(() => {});
    }

    reveal(isShown) {
        this.isWanted = isShown;
        document.documentElement.style.background = isShown ? "none" : "";
        this.canvas.style.opacity = isShown && this.layer.framebuffer ? 0 : 1;
    }

    async findHits(session) {
        try {
            return await session.requestHitTestSource({space: await session.requestReferenceSpace("viewer")});
        } catch {
            return null;
        }
    }

    step(frame) {
        super.step(frame);
        if (!this.session || !this.layer.framebuffer)
            return;
        const {gl, layer} = this, {width, height} = this.canvas;
        gl.bindFramebuffer(gl.READ_FRAMEBUFFER, null);
        gl.bindFramebuffer(gl.DRAW_FRAMEBUFFER, layer.framebuffer);
        gl.blitFramebuffer(0, 0, width, height, 0, 0, layer.framebufferWidth, layer.framebufferHeight, gl.COLOR_BUFFER_BIT, gl.LINEAR);
    }

    // Browsers that find no planes still tell where a ray meets something.
    readPlanes(told) {
        const hit = this.frame.detectedPlanes || !this.hits ? null : this.frame.getHitTestResults(this.hits)[0]?.getPose(this.floor);
        if (!hit)
            return super.readPlanes(told);
        const Half = 0.25; // metres
        told.push(1, 1);
        told.pose(hit.transform);
        told.push(-Half, Half, -Half, Half);
        told.text("");
    }
}

const keyboard = new ScreenKeyboard(Module.canvas), display = new Display(), wayBack = new WayBack(Module.canvas);
Module.handheld = {
    showKeyboard: (...place) => keyboard.begin(...place),
    hideKeyboard: () => keyboard.end(),
    keepDisplayOn: isOn => display.keepOn(isOn),
    letPageGo: () => wayBack.letPageGo(),
};
if (navigator.xr)
    Module.headset = Module.room = new Room(Module.canvas);
