"use strict";
// What the program shares with its browser (engine/browser/HostPage.cpp): keys, the clipboard, the whole screen, and how
// large the user wants his pages.

// The browser keeps the keys that are its own, and does with them what it always does. So it pastes, too, and types letters
// that need Alt.
class Keys {
    static Modifiers = ["Shift", "Control", "Alt", "Meta"];
    static Edits = ["Enter", "Tab", "Backspace", "Delete", "ArrowLeft", "ArrowRight", "ArrowUp", "ArrowDown", "Home", "End"];

    constructor() {
        addEventListener("keydown", event => this.take(event), true);
        addEventListener("keypress", event => this.isTyped(event) || event.stopImmediatePropagation(), true);
    }

    take(event) {
        if (!this.isForProgram(event))
            event.stopImmediatePropagation();
        else if (event.key.length > 1 && !Module.isWriting)
            event.preventDefault(); // not of letters: the program may be about to open the field that they are for
    }

    // `Module.isWriting` while a field is edited.
    isForProgram({key, code, ctrlKey, altKey, metaKey, shiftKey}) {
        if (Keys.Modifiers.includes(key))
            return true;
        if (!ctrlKey && !altKey && !metaKey)
            return key.length === 1 || ["Escape", "PageUp", "PageDown", ...Keys.Edits].includes(key);
        // On keyboards without Latin letters, the one at the usual place.
        const letter = key.charCodeAt(0) < 128 ? key.toLowerCase() : code.replace("Key", "").toLowerCase();
        if (ctrlKey && ["y", "z", "f5"].includes(letter))
            return true;
        const isEdit = letter === "z" || (!shiftKey && ["a", "c", "x"].includes(letter));
        return Module.isWriting && (Keys.Edits.includes(key) || (!altKey && isEdit));
    }

    isTyped({ctrlKey, altKey, metaKey}) {
        return !metaKey && (!ctrlKey || altKey);
    }
}

class SystemClipboard {
    constructor() {
        document.addEventListener("paste", event => {
            event.preventDefault();
            this.tell("TypeText", event.clipboardData.getData("text/plain"));
        });
    }

    tell(name, text) {
        const Most = 100000; // letters, which go over the stack
        Module.ccall(name, null, ["string"], [text === null ? null : text.slice(0, Most)]);
    }

    keep(text) {
        navigator.clipboard?.writeText(text).catch(failure => console.warn("Nothing is copied:", failure));
    }

    // What the program itself has copied is there without the user's leave.
    async fetch() {
        let text = null;
        try {
            text = await navigator.clipboard.readText();
        } catch {
            // He has said no, or the browser doesn't ask him.
        }
        this.tell("TakeClipboard", text);
    }
}

class WholeScreen {
    follow() {
        document.addEventListener("fullscreenchange", () => this.tell());
    }

    tell() {
        Module._TakeFullScreen(document.fullscreenElement !== null);
    }

    async fill(isWanted) {
        try {
            await (isWanted ? document.documentElement.requestFullscreen() : document.exitFullscreen());
        } catch {
            this.tell(); // it stays as it is
        }
    }
}

// How sharp the screen is, and how much larger than by itself the user wants the page.
class Density {
    static Steps = [1.1, 1.15, 1.25, 1.5, 1.75, 2, 2.5, 3, 4, 5]; // of browsers

    constructor() {
        const {ratio, zoom} = history.state ?? {}; // after a reload
        this.zoom = ratio === devicePixelRatio ? zoom : this.zoomAtStart();
        this.look();
    }

    // Chromium and Safari measure the window around the page in units that don't grow with it. It is also wider where
    // a panel lies beside the page, but hardly by just one of the steps.
    zoomAtStart() {
        const Edges = 20;
        return Density.Steps.find(step => Math.abs(outerWidth - innerWidth * step) < Edges && innerHeight * step < outerHeight + Edges) ?? 1;
    }

    look() {
        Object.assign(this, {ratio: devicePixelRatio, width: innerWidth, height: innerHeight, windowWidth: outerWidth});
    }

    follow() {
        addEventListener("resize", () => this.tell());
        this.tell();
        this.watch();
    }

    // A page may come to a sharper screen without another size.
    watch() {
        matchMedia(`(resolution: ${devicePixelRatio}dppx)`).addEventListener("change", () => {
            dispatchEvent(new UIEvent("resize"));
            this.watch();
        }, {once: true});
    }

    // It makes the page narrower and lower alike, in the same window or, but for Safari, with as many dots as before.
    followZoom() {
        const {ratio, width, height, windowWidth} = this, isOne = factor => Math.abs(factor - 1) < 0.01;
        this.look();
        const sharper = this.ratio / ratio, narrower = width / this.width, lower = height / this.height;
        const hasZoomed = isOne(narrower / lower) && (sharper === 1 ? windowWidth === this.windowWidth : isOne(narrower / sharper));
        if (!hasZoomed)
            return;
        this.zoom *= sharper === 1 ? narrower : sharper;
        history.replaceState({ratio: this.ratio, zoom: this.zoom}, "");
    }

    get enlargement() {
        if (product !== "webgl")
            return 1;
        this.followZoom();
        return Math.round(Math.max(this.zoom, 1) * 10) / 10;
    }

    tell() {
        Module._TakeDensity(UnitsAnInch * devicePixelRatio, this.enlargement);
    }
}

new Keys();
const copied = new SystemClipboard(), wholeScreen = new WholeScreen(), density = new Density();
Module.surroundings = {
    keepCopied: text => copied.keep(text),
    fetchCopied: () => copied.fetch(),
    fillScreen: isWanted => wholeScreen.fill(isWanted),
    // Once the program runs.
    follow() {
        wholeScreen.follow();
        density.follow();
    },
};
