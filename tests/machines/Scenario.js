"use strict";
// A room between two machines, and the page on the second one.
//     node Scenario.js ADDRESS NAMESPACE FOLDER PICTURES
// The address is what `./run --service` takes, and the second machine is a network namespace.
const fs = require("fs"), path = require("path");
const {Chromium} = require("../browser/Chromium.js"), {Program} = require("../browser/Program.js"), pause = require("../browser/pause.js");
const {SideBySide} = require("../browser/SideBySide.js");

const [address, namespace, folder, pictures] = process.argv.slice(2);
const program = "build/release/vitrane", there = ["ip", "netns", "exec", namespace];

async function signIn(user, name) {
    for (const step of ["wait EmailField within 120", "click EmailField", `type ${name}@example.org`, "click PasswordField",
        "type secret", "key return", 'wait "Ok"', 'click "Ok"', "sleep 1", 'click "Sign in"', 'wait "Anatomy" within 60', 'click "Rooms"'])
        await user.play(step);
}

async function shareRoom(host, member) {
    await Promise.all([signIn(host, "host"), signIn(member, "member")]);
    for (const step of ["wait List/Header/Create", "click List/Header/Create", "click Form/Name", "type Lesson", "click Form/Create",
        'wait "Systems" within 120'])
        await host.play(step);
    for (const step of ['wait "Lesson"', 'click "Join"', 'wait "Systems" within 120'])
        await member.play(step);
    const bones = await untilBothShow(host, member);
    await host.play('click "Muscular"');
    await untilBothShow(host, member, bones);
    await host.picture(path.join(pictures, "host.png"));
    await member.picture(path.join(pictures, "member.png"));
}

/// The same parts, twice in a row, and more than there were.
async function untilBothShow(host, member, before = 0) {
    const Seconds = 120;
    const partsOf = async user => JSON.parse(await user.play("meshes")).map(mesh => mesh.path).sort().join();
    for (let begun = Date.now(), latest = ""; Date.now() - begun < Seconds * 1000; await pause(1)) {
        const [parts, others] = await Promise.all([host, member].map(partsOf));
        const count = parts.split(",").length;
        if (parts === others && parts === latest && count > before)
            return count;
        latest = parts;
    }
    throw new Error("The member doesn't show what the host shows");
}

async function openPage(desktop) {
    const fingerprint = address.split("#")[1], page = address.replace(/\/\/.*@/, "//").split("#")[0];
    const browser = new Chromium(1280, 720, [...there, "chromium"], [`--ignore-certificate-errors-spki-list=${fingerprint}`]);
    const both = new SideBySide(browser, desktop, pictures);
    try {
        await browser.open(page);
        await both.click('"Anatomy"');
        await desktop.play('wait "Systems" within 300'); // else both may show that they load
        await both.same("page", undefined, 300);
    } finally {
        await browser.close();
    }
    return browser.said;
}

(async () => {
    const words = name => ["--service", address, "--data", path.join(folder, name)];
    const host = new Program(program, words("host"));
    const member = new Program(there[0], [...there.slice(1), program, ...words("member")]);
    const desktop = new Program(program, [...words("desktop"), "--product", "webgl"]);
    let said = [];
    try {
        await shareRoom(host, member);
        said = await openPage(desktop);
    } catch (failure) {
        said.push(failure.message);
    }
    await Promise.all([host, member, desktop].map(user => user.close()));
    if (said.length > 0)
        console.error(said.join("\n"));
    process.exit(said.length > 0 ? 1 : 0);
})();
