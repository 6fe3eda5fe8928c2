"use strict";
// A student's first lesson on a phone or tablet: the body, its systems and parts, the tools, a question of the quiz, a scan
// and the ultrasound, with fingers alone. Pictures of each step go into the folder, to be looked at.
//     node Lesson.js ADDRESS FOLDER Phone|Tablet upright|sideways [CHAPTER...]
// The chapter "table" puts the body on the student's own one. It comes alone, and needs ROOM, the folders of `iwer` and
// `@iwer/sem`.
const fs = require("fs"), path = require("path");
const {Chromium} = require("./Chromium.js"), {EmulatedDevice} = require("./EmulatedDevice.js"), {Learner, until} = require("./Learner.js"), {Femur} = require("./Program.js");
const {EmulatedHeadset} = require("./EmulatedHeadset.js"), {difference} = require("./Pictures.js"), {writeSeries} = require("./Series.js"), pause = require("./pause.js");

const [address, folder, kind, way, ...wanted] = process.argv.slice(2), isPhone = kind === "Phone";
const Menu = "Menu/Scroll/Items/", Tools = "Tools/Scroll/Items/"; // on a phone both are rows that scroll
const isAtTable = wanted.includes("table");

class Student extends Learner {
    /// Does something that must show.
    async see(name, act) {
        const before = await this.browser.picture();
        await act();
        await pause(2);
        if (difference(await this.shoot(name), before) === 0)
            throw new Error(`${name}: nothing has changed`);
        await this.checkPlaces(name);
    }

    /// Whatever one could tap is on the screen; what scrolls is cut off there.
    async checkPlaces(name) {
        const {width, height} = this.device.screen, {density} = this.device, Slack = 1;
        for (const {path, kind, rect: [x, y, w, h]} of await this.list()) {
            if (!["image", "text"].includes(kind) && (x < -Slack || y < -Slack || x + w > width * density + Slack || y + h > height * density + Slack)
                && !/Scroll|Content|Items/.test(path))
                throw new Error(`${name}: ${path} is partly off the screen`);
        }
    }

    /// Its middle is typed. The ends come from the device's menu for a field, after a long touch behind the middle, and
    /// where the beginning has been tapped, or a tablet's own keyboard has gone there.
    async writeEmail(email) {
        const third = email.length / 3 | 0, parts = [email.slice(0, third), email.slice(third, 2 * third), email.slice(2 * third)], Edge = 12;
        await Promise.all([this.browser.standStill(0.5), this.device.tap(await this.placeOf("EmailField"))]);
        await pause(0.5);
        await this.browser.send("Input.insertText", {text: parts[1]});
        const {rect} = await this.find("EmailField"), [x, y, width, height] = rect.map(pixel => pixel / this.device.density);
        await this.device.tap([x + width - Edge, y + height / 2], 0.7);
        await this.paste(parts[2]);
        if (isPhone)
            await this.device.tap([x + Edge, y + height / 2]);
        else
            await this.browser.strike("Home", 36);
        await this.paste(parts[0].slice(0, -1));
        await this.browser.send("Input.insertText", {text: parts[0].slice(-1)});
        await pause(0.5);
        const {text} = await this.find("EmailField");
        if (text !== email)
            throw new Error(`${text} stands there in place of ${email}`);
    }

    async paste(text) {
        await pause(0.5);
        await this.browser.evaluate(`(() => {
            const clipboardData = new DataTransfer();
            clipboardData.setData("text/plain", "${text}");
            document.activeElement.dispatchEvent(new ClipboardEvent("paste", {clipboardData, bubbles: true, cancelable: true}));
        })()`);
    }

    /// The files that the browser has stored, but for content.
    async storedFiles() {
        return JSON.parse(await this.browser.evaluate(`new Promise(done => storage.transaction("files").objectStore("files").getAllKeys().onsuccess
            = ({target}) => done(JSON.stringify(target.result.filter(path => !isContent(path)))))`));
    }

    /// Chromium looks how much room there is when it last did so half a minute ago.
    async fillStorage(isFull) {
        await this.browser.send("Storage.overrideQuotaForOrigin", {origin: new URL(address).origin, ...isFull && {quotaSize: 1}});
    }

    async menu(name) {
        await this.tapInRow(`"${name}"`, Menu);
    }

    async tool(name) {
        await this.tapInRow(`"${name}"`, Tools);
    }

    async open(module) {
        await this.tap(`"${module}"`);
    }

    async leave() {
        await this.menu("Exit");
        await this.tap('"Yes"');
        await this.ask('wait "Quiz" within 60');
    }

    async stroke(from, by) {
        await this.device.drag(from, from.map((start, axis) => start + by[axis]));
    }
}

/// A view is marked and a scene saved while the browser's storage is full. Both are stored when it has room again.
async function saveInFullStorage(student, before) {
    const Sentence = "There is no room left on this device, so not everything could be saved.";
    const isTold = async () => (await student.list()).some(({text}) => text === Sentence);
    const hasScene = async () => (await student.storedFiles()).some(path => path.endsWith("/Scenes/Skull"));
    if (!(await student.list()).some(({path}) => path.includes("01SkullBack"))) // on a narrow screen the list has given way
        await student.menu("Regional");
    await until(async () => {
        await student.tap("01SkullBack/Buttons/I0020");
        return isTold();
    }, "Nobody says that a marked view couldn't be stored");
    await student.shoot("full-storage");
    await student.menu("Scenes");
    await student.tap("SceneList/Save");
    await student.write("Body/InputField", "Skull");
    await student.tap('"OK"');
    await until(() => student.browser.evaluate("refused.flat().some(path => path.endsWith('/Scenes/Skull'))"), "A full storage takes a scene");
    const stored = await student.storedFiles(), lost = before.filter(path => !stored.includes(path));
    if (lost.length > 0 || await hasScene())
        throw new Error(`A full storage has lost ${lost.join(", ") || "nothing, and has taken a scene"}`);
    await student.fillStorage(false);
    await student.browser.evaluate("askAgain()"); // as it does by itself, now and then
    await until(hasScene, "What had no room isn't stored later");
    await student.browser.open(address); // as if it had been closed
    await student.ask('wait "Quiz" within 120');
    if (!await hasScene())
        throw new Error("The scene is lost");
}

const Chapters = {
    async body(student) {
        await student.open("Anatomy");
        await student.ask('wait "Systems" within 120');
        await pause(3);
        const stored = await student.storedFiles();
        await student.fillStorage(true);
        await student.see("muscles", () => student.tap('"Muscular"'));
        await student.see("bones", () => student.tap('"Muscular"'));
        if (isPhone)
            await student.tap("Systems/Arrow/I0004");
        await pause(2);
        await student.see("part", () => student.tap(Femur));
        await student.see("isolated", () => student.tap('"Isolate"'));
        await student.see("with-others", () => student.tap('"Isolate"'));
        await student.see("hidden", () => student.tap('"Hide"'));
        await student.see("reset", () => student.menu("Reset"));
        if (!isPhone) {
            await student.see("found", () => student.write("Systems/Search/InputField", "humerus"));
            await student.see("humerus", () => student.tap('"Left humerus"'));
            await student.see("reset-again", () => student.menu("Reset"));
        }
        await student.see("regions", () => student.menu("Regional"));
        await student.see("region", () => student.tap('"Skull, front"'));
        await saveInFullStorage(student, stored);
    },
    async tools(student) {
        await student.open("Anatomy");
        await student.ask('wait "Systems" within 120');
        if (isPhone)
            await student.tap("Systems/Arrow/I0004");
        await pause(3);
        await student.see("tools", () => student.menu("Tools"));
        await student.tool("Growth");
        await pause(2);
        await student.see("growth", () => student.tap(Femur));
        await student.tool("Draw");
        await pause(2);
        await student.see("line", async () => student.stroke(await student.placeOf(Femur), [0, 30]));
        await student.tool("Dissolve");
        await pause(2);
        await student.see("cut", async () => {
            const [x, y] = await student.placeOf(Femur);
            await student.stroke([x - 60, y], [120, 0]);
        });
        await student.see("spread", async () => {
            await student.tool("Explode");
            await pause(1);
            for (let i = 0; i < 3; ++i)
                await student.tap("Buttons/I0094");
        });
        await student.leave();
    },
    async settings(student) {
        await student.open("Anatomy");
        await student.ask('wait "Systems" within 120');
        await student.see("settings", () => student.menu("Settings"));
        if (isPhone)
            await student.see("themes", () => student.tap('"Themes"'));
        await student.see("theme", () => student.tap("ThemeButton"));
        if (isPhone)
            await student.see("languages", () => student.tap('"Languages"'));
        await student.see("french", async () => {
            await student.tap("Content/French/Installed");
            await pause(3);
            await student.tap("Content/French/Primary");
            await student.ask('wait "Langues" within 30');
        });
        await student.tap("Content/English/Primary");
        await student.ask('wait "Languages" within 30');
        await student.see("without-settings", () => student.goBack());
        await student.leave();
    },
    async quiz(student) {
        await student.open("Quiz");
        await student.see("quiz", () => student.tap('"Skeletal"'));
        await student.see("length", async () => {
            for (const what of ["Questions", "Time"]) {
                while (!await student.isInReach(`Choices/${what}/Slider`)) {
                    const {width, height} = student.device.screen;
                    await student.stroke([width / 2, height * 0.7], [0, -height * 0.3]);
                }
                const {rect} = await student.find(`Choices/${what}/Slider`), [x, y, w, h] = rect.map(pixel => pixel / student.device.density);
                await student.stroke([x + w * 0.04, y + h / 2], [w / 2, 0]);
            }
        });
        await student.see("question", async () => {
            await student.tap('"Start"');
            await student.ask('wait "Apply" within 120');
        });
        await student.see("next-question", () => student.tap('"Next"'));
        await student.tap('"Submit"');
        await student.see("results", () => student.tap('"Yes"'));
        await student.browser.open(address);
        await student.ask('wait "Quiz" within 120');
    },
    async scan(student) {
        const series = path.resolve(folder, "Made scan");
        writeSeries(series);
        await student.open("DICOM");
        await student.tap('"Yes"');
        await student.see("library", () => student.menu("Library"));
        await student.see("scan", async () => {
            await Promise.all([student.browser.choose(series), student.tap('"Import"')]);
            await pause(10);
        });
        await student.see("slicing", () => student.menu("Slicing"));
        await student.see("scan-turned", () => student.stroke(student.device.screen.width > student.device.screen.height
            ? [student.device.screen.width * 0.8, 120] : [student.device.screen.width * 0.6, 200], [60, 20]));
        await student.leave();
    },
    async table(student) {
        const {width, height} = student.device.screen, hand = new EmulatedHeadset(student.browser);
        await student.open("Anatomy");
        await student.ask('wait "Systems" within 120');
        await pause(3);
        await student.see("room", () => student.menu("AR"));
        await student.see("surfaces", () => hand.move("", "0.26,1.4,-0.6 37,-34"));
        await student.see("on-table", () => student.device.tap([width / 2, height / 2]));
        await student.see("around-table", () => hand.move("", "1.3,1.5,-1.6 0,-20"));
        await student.see("without-room", () => student.menu("AR"));
        await student.leave();
    },
    async ultrasound(student) {
        await student.open("Ultrasound");
        await student.ask('wait "Probe Positions" within 120');
        await pause(3);
        await student.see("linear", () => student.tap('"Linear"'));
        await student.see("places", () => student.tap('"Probe Positions"'));
        await student.browser.open(address);
        await student.ask('wait "Quiz" within 120');
    },
};

(async () => {
    fs.mkdirSync(folder, {recursive: true});
    const browser = new Chromium(800, 800), device = isAtTable ? {...EmulatedDevice[kind], density: 1} : EmulatedDevice[kind]; // the emulator knows no other
    const student = new Student(browser, device, folder, `${kind.toLowerCase()}-${way}`);
    const troubles = [];
    try {
        await student.device.connect();
        if (isAtTable)
            await student.device.holdInRoom(...process.env.ROOM.split(" "));
        await student.start(address);
        await student.device.turn(way === "upright" ? "portraitPrimary" : "landscapePrimary");
        await student.signIn(`${kind}-${way}`);
        for (const name of wanted.length > 0 ? wanted : Object.keys(Chapters).filter(name => name !== "table"))
            await Chapters[name](student);
    } catch (failure) {
        troubles.push(`${kind} ${way}: ${failure.message}`);
        await student.shoot("trouble").catch(() => {});
    }
    await browser.close();
    troubles.push(...browser.said);
    troubles.forEach(trouble => console.error(trouble));
    process.exit(troubles.length > 0 ? 1 : 0);
})();
