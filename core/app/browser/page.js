"use strict";
// What the program finds in a browser: its files, its fonts, and what is shown until it is there.

const addressOf = name => new URL(`page/${name}?${versions[name].hash}`, location).href; // for workers too
const arrival = document.getElementById("arrival");

// The first reason counts, since others follow from it.
function fail(sentence) {
    if (!arrival.querySelector("progress"))
        return;
    arrival.querySelector("progress").remove();
    arrival.querySelector("p").textContent = sentence;
    arrival.style.opacity = 1;
    document.body.append(arrival); // again, if it has gone
    Module?.headset?.session?.end().catch(() => {}); // the sentence is on the page
}

// Of a thread that ends the program the browser tells nobody else.
function stopWith({error}) {
    const isOfThread = error instanceof ErrorEvent;
    if (isOfThread || error instanceof WebAssembly.RuntimeError || error instanceof WebAssembly.Exception)
        fail("The atlas has stopped. Please load the page again.");
}

// ---- what a browser may lack

const Needed = {
    "WebGL 2": () => document.createElement("canvas").getContext("webgl2"),
    "threads": () => window.crossOriginIsolated,
    "WebAssembly's exceptions": () => WebAssembly.validate(
        new Uint8Array([0, 97, 115, 109, 1, 0, 0, 0, 1, 4, 1, 96, 0, 0, 3, 2, 1, 0, 10, 8, 1, 6, 0, 6, 64, 25, 11, 11])),
    "WebAssembly's tail calls": () => WebAssembly.validate(
        new Uint8Array([0, 97, 115, 109, 1, 0, 0, 0, 1, 4, 1, 96, 0, 0, 3, 2, 1, 0, 10, 6, 1, 4, 0, 18, 0, 11])),
};

// ---- how much has arrived

const progress = {arrived: 0, expected: 0};

async function fetchCounted(name) {
    progress.expected += versions[name].size;
    const reply = await fetch(addressOf(name));
    if (!reply.ok)
        throw new Error(`${name}: ${reply.status}`);
    count(reply.clone());
    return reply;
}

// The reply itself is left to the browser, which then keeps the program as compiled.
async function count(reply) {
    const reader = reply.body.getReader();
    for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
        progress.arrived += piece.value.length;
        arrival.querySelector("progress").value = progress.arrived / progress.expected;
    }
}

// ---- files that outlive the page

const Folder = "/data";

let storage = null; // none: nothing is remembered
const openStorage = () => new Promise(found => {
    try {
        const request = indexedDB.open("vitrane", 1);
        request.onupgradeneeded = () => request.result.createObjectStore("files");
        request.onsuccess = () => {
            storage = request.result;
            storage.onclose = () => { // browsers lose it now and then
                storage = null;
                openStorage();
            };
            found();
        };
        request.onerror = found;
    } catch {
        found();
    }
});
const opened = openStorage();

async function restoreFiles() {
    FS.mkdirTree(Folder);
    await opened;
    Module.keepsFiles = storage !== null;
    if (!storage)
        return;
    await new Promise(done => {
        const reading = storage.transaction("files");
        reading.objectStore("files").openCursor().onsuccess = event => {
            const found = event.target.result;
            if (!found)
                return;
            FS.mkdirTree(found.key.slice(0, found.key.lastIndexOf("/")));
            FS.writeFile(found.key, found.value);
            found.continue();
        };
        reading.oncomplete = reading.onerror = reading.onabort = done;
    });
    followFiles();
}

// The program moves what is complete into its place. All that has changed goes into the storage at once, or
// nothing of it.
const changed = new Set();
const onTheirWay = new Map(); // into the storage: each path with its last writing
let isOwnDoing = false, follows = false;

function followFiles() {
    follows = true;
    const note = path => {
        if (isOwnDoing || !path.startsWith(Folder + "/"))
            return;
        if (changed.size === 0)
            setTimeout(keepFiles);
        changed.add(path);
    };
    FS.trackingDelegate.onMovePath = (from, to) => {
        note(from);
        note(to);
    };
    FS.trackingDelegate.onDeletePath = note;
    takeFiles([...toTake]);
}

function quietly(work) {
    isOwnDoing = true;
    try {
        return work();
    } finally {
        isOwnDoing = false;
    }
}

const isUnfinished = path => /\.[0-9a-f]{12}\.new$/.test(path);
const isContent = path => path.startsWith(Folder + "/content/"); // which each page fetches as it needs it

function keepFiles() {
    const paths = [...changed];
    changed.clear();
    keepAll(paths, keepChanges);
}

// What has no room keeps nothing else out.
function keepAll(paths, keepShared) {
    const whole = paths.filter(path => !isUnfinished(path)), own = whole.filter(path => !isContent(path));
    keep(own.filter(path => !isShared(path)), keepFile);
    keep(own.filter(isShared), keepShared);
    keep(whole.filter(isContent), keepFile);
}

function keep(paths, keepOne) {
    if (paths.length === 0)
        return;
    let writing = null, why = null;
    const end = isStored => {
        paths.filter(path => onTheirWay.get(path) === writing).forEach(path => onTheirWay.delete(path));
        paths.filter(isShared).forEach(path => Module.ccall("EndStoring", null, ["string", "boolean"], [path, isStored]));
    };
    try {
        if (!storage)
            throw new Error("The browser has closed its storage.");
        writing = storage.transaction("files", "readwrite");
        writing.oncomplete = () => {
            end(true);
            forgetRefused(paths);
            pages.postMessage(paths);
        };
        writing.onabort = () => {
            end(false);
            refuse(paths, why ?? writing.error);
        };
        paths.forEach(path => onTheirWay.set(path, writing));
        paths.forEach(path => keepOne(writing.objectStore("files"), path));
        if (keepOne === keepFile)
            writing.commit(); // the page may be on its way out
    } catch (failure) {
        why = failure;
        writing ? writing.abort() : refuse(paths, failure);
    }
}

function keepFile(files, path) {
    const found = FS.analyzePath(path);
    if (!found.exists)
        files.delete(path);
    else if (FS.isFile(found.object.mode))
        files.put(FS.readFile(path), path);
}

// ---- what the browser refuses, as when its storage is full

const Soon = 10000; // milliseconds
let refused = []; // each with the paths that go together
let again = 0, pause = Soon;

// The program tells the user, once for each file, and the browser is asked again.
function refuse(paths, why) {
    if (paths.every(isContent)) // the next visit fetches it
        return;
    if (!paths.every(path => refused.flat().includes(path))) {
        console.warn("The browser keeps no more files:", why);
        refused.push(paths);
        Module.ccall("TakeUnkept", null, ["boolean", "string"], [why?.name === "QuotaExceededError", String(why?.message)]);
    }
    again ||= setTimeout(askAgain, pause);
}

async function askAgain() {
    if (!storage)
        await openStorage();
    again = 0;
    pause = Math.min(pause * 2, 60 * Soon); // each time costs as much as the files are large
    refused.forEach(paths => keepAll(paths, keepChanges));
}

function forgetRefused(stored) {
    const left = refused.map(paths => paths.filter(path => !stored.includes(path))).filter(paths => paths.length > 0);
    if (left.length < refused.length)
        pause = Soon;
    refused = left;
}

// ---- other pages, which have the same files

const pages = openChannel();

// Without cookies there is neither storage nor a way to other pages.
function openChannel() {
    try {
        return new BroadcastChannel("vitrane files");
    } catch {
        return {postMessage() {}};
    }
}

const toTake = new Set(); // what they have stored while this page was reading its files
pages.onmessage = event => follows && storage ? takeFiles(event.data) : event.data.forEach(path => toTake.add(path));

const isShared = path => FS.analyzePath(path).exists && Module.ccall("IsSharedFile", "boolean", ["string"], [path]);

// What this page has changed in the file goes into what the others have stored.
function keepChanges(files, path) {
    files.get(path).onsuccess = event => {
        const Stored = "/stored", stored = event.target.result;
        quietly(() => {
            if (stored)
                FS.writeFile(Stored, stored);
            Module.ccall("ChangeStoredFile", null, ["string", "string"], [path, Stored]);
            if (stored)
                FS.unlink(Stored);
        });
        keepFile(files, path);
    };
}

// When the page goes, nothing that it asks is answered any more. It has taken what others have stored, so its files
// go as they are.
function keepFilesAtOnce() {
    const paths = [...changed, ...[...onTheirWay.keys()].filter(isShared)];
    changed.clear();
    [paths, ...refused].forEach(paths => keepAll(paths, keepFile));
}

// The program writes what it still has when the page is hidden, which comes before or after the page goes.
function keepFilesWhenHidden() {
    let isLeaving = false;
    addEventListener("pageshow", () => isLeaving = false);
    addEventListener("pagehide", () => {
        isLeaving = true;
        keepFilesAtOnce();
    });
    document.addEventListener("visibilitychange", () => isLeaving ? keepFilesAtOnce() : keepFiles());
}

// Content is left out: each page fetches what it needs.
function takeFiles(paths) {
    const files = storage.transaction("files").objectStore("files");
    for (const path of paths.filter(path => !path.startsWith(Folder + "/content/"))) {
        files.get(path).onsuccess = event => {
            if (!changed.has(path) && !onTheirWay.has(path) && !refused.some(paths => paths.includes(path)))
                quietly(() => takeFile(path, event.target.result));
        };
    }
}

function takeFile(path, bytes) {
    const Fresh = "/fresh", found = FS.analyzePath(path);
    if (bytes) {
        FS.mkdirTree(path.slice(0, path.lastIndexOf("/")));
        FS.writeFile(Fresh, bytes); // whoever reads the old one just now does so to its end
        FS.rename(Fresh, path);
    } else if (found.exists && FS.isFile(found.object.mode)) {
        FS.unlink(path);
    }
}

// ---- fonts

const AtOnce = ["materialdesignicons-webfont.ttf", "Inter-Regular.otf", "Inter-Medium.otf", "Inter-SemiBold.otf", "Inter-Bold.otf"];

async function bringFont(name) {
    const reply = await fetchCounted("fonts/" + name);
    FS.writeFile("/fonts/" + name, new Uint8Array(await reply.arrayBuffer()));
}

const asked = new Set();

function fetchFont(file) {
    const name = file.slice(file.lastIndexOf("/") + 1);
    if (asked.has(name))
        return;
    asked.add(name);
    bringFont(name).then(() => ++Module.arrivedFonts, () => setTimeout(() => asked.delete(name), 5000));
}

// ---- the program

function before(name, work) {
    addRunDependency(name);
    work.then(() => removeRunDependency(name), failure => fail(`The atlas didn’t arrive whole (${failure.message}). Please load the page again.`));
}

const Products = ["webgl", "vr_webgl", "android", "ios", "vr_android"];

function productOfDevice() {
    const {userAgent} = navigator;
    if (/OculusBrowser|Quest|Pico|Wolvic|\bVR\b/i.test(userAgent)) // they name their system, too
        return "vr_webgl";
    // Tablets often pretend to be desktops.
    const isTouched = matchMedia("(hover: none) and (pointer: coarse)").matches;
    return isTouched || /Android|iPhone|iPad/.test(userAgent) ? "android" : "webgl";
}

const wanted = new URLSearchParams(location.search).get("product");
const product = Products.includes(wanted) ? wanted : productOfDevice();
const isHandheld = product === "android" || product === "ios", isHeadset = product.startsWith("vr_");
const UnitsAnInch = isHandheld ? 160 : 96;

var Module = {
    canvas: document.getElementById("canvas"),
    words: ["--product", product, "--data", Folder, "--service", location.origin, "--dpi", String(UnitsAnInch * devicePixelRatio)],
    threads: Math.max(2, Math.min(navigator.hardwareConcurrency || 4, isHandheld ? 4 : 8)), // each takes some 10 MB
    arrivedFonts: 0,
    keepsFiles: true,
    fetchFont,
    mainScriptUrlOrBlob: addressOf("vitrane.js"),
    locateFile: addressOf,
    onShown() {
        arrival.style.opacity = 0;
        setTimeout(() => arrival.style.opacity === "0" && arrival.remove(), 300);
        Module.canvas.focus();
        Module.surroundings.follow();
        keepFilesWhenHidden(); // behind the program's own listener
        Module.headset?.offer();
    },
    // All that the program had goes with its page: memory, threads, its place in a room.
    onEnded() {
        const leave = () => {
            history.replaceState({hasLeft: true}, "");
            location.reload();
        };
        Module.handheld?.letPageGo() ? addEventListener("popstate", leave) : leave();
    },
    instantiateWasm(imports, done) {
        fetchCounted("vitrane.wasm")
            .then(reply => WebAssembly.instantiateStreaming(reply, imports))
            .then(({instance, module}) => done(instance, module))
            .catch(failure => fail(`The atlas can’t start (${failure.message}).`));
        return {};
    },
    preRun: [() => {
        FS.mkdirTree("/fonts");
        before("files", restoreFiles());
        before("fonts", Promise.all(AtOnce.map(bringFont)));
    }],
    onAbort: () => fail("The atlas has stopped. Please load the page again."),
};

function offerReturn() {
    history.replaceState(null, ""); // whoever loads the page himself returns, too
    fail("You have left the atlas.");
    const button = document.createElement("button");
    button.textContent = "Open it again";
    button.onclick = () => location.reload();
    arrival.append(button);
}

const lacking = Object.keys(Needed).filter(name => !Needed[name]());
if (history.state?.hasLeft) {
    offerReturn();
} else if (lacking.length > 0) {
    fail(`This browser can’t show the atlas, as it lacks ${lacking.join(" and ")}.`);
} else {
    const ofDevice = isHandheld ? ["headset.js", "handheld.js"] : isHeadset ? ["headset.js"] : [];
    addEventListener("error", stopWith);
    for (const name of ["surroundings.js", ...ofDevice, "vitrane.js"]) {
        const script = document.createElement("script");
        script.src = addressOf(name);
        script.async = false; // one after the other
        script.onerror = () => fail("The atlas didn’t arrive. Please load the page again.");
        document.body.append(script);
    }
}
Module.canvas.addEventListener("contextmenu", event => event.preventDefault());
