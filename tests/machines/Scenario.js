"use strict";
// A room between two machines, and the page on the second one.
//     node Scenario.js ADDRESS NAMESPACE FOLDER PICTURES
// The address is what `./run --service` takes, and the second machine is a network namespace.
const fs = require("fs"), path = require("path");
const {Chromium} = require("../browser/Chromium.js"), {Program} = require("../browser/Program.js"), pause = require("../browser/pause.js");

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
    for (const step of ['wait "Lesson"', 'click "Join"', 'wait "Systems" within 120', "sleep 10"])
        await member.play(step);
    for (const step of ['click "Muscular"', "sleep 20"])
        await host.play(step);
    await host.picture(path.join(pictures, "host.png"));
    await member.picture(path.join(pictures, "member.png"));
}

async function openPage() {
    const fingerprint = address.split("#")[1], page = address.replace(/\/\/.*@/, "//").split("#")[0];
    const browser = new Chromium(1280, 720, [...there, "chromium"], [`--ignore-certificate-errors-spki-list=${fingerprint}`]);
    await browser.open(page);
    while (await browser.evaluate('document.getElementById("arrival") !== null'))
        await pause(0.5);
    await pause(30);
    await browser.click([275, 360]); // Anatomy
    await pause(60);
    fs.writeFileSync(path.join(pictures, "page.png"), await browser.picture());
    await browser.close();
    return browser.said;
}

(async () => {
    const words = name => ["--service", address, "--data", path.join(folder, name)];
    const host = new Program(program, words("host"));
    const member = new Program(there[0], [...there.slice(1), program, ...words("member")]);
    let said = [];
    try {
        await shareRoom(host, member);
        said = await openPage();
    } catch (failure) {
        said.push(failure.message);
    }
    await Promise.all([host.close(), member.close()]);
    if (said.length > 0)
        console.error(said.join("\n"));
    process.exit(said.length > 0 ? 1 : 0);
})();
