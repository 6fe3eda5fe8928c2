"use strict";
// A user with a headset opens every entry of the anatomy's menus, uses it, and closes it by its own button.
//     node HeadsetTour.js PROGRAM FOLDER
// plays it in the program for desktops, with what browsers lack; its pictures are to be looked at.
const fs = require("fs"), path = require("path"), {Program, Femur} = require("./Program.js");

const Ahead = "0,1.6,0 0,0", Down = "0,1.6,0 0,-40", Left = "0,1.6,0 -35,0", Right = "0,1.6,0 15,0";
const header = window => `${window}/Header/I0005`;

/// Where the user looks, and where he looks before and after if not there; what is pressed one after another, and what
/// closes it; `part` is worked on with the grip, and `stop` stands below the model. `shows` is seen there where `close` isn't.
const Entries = [
    {name: "systems", head: Left, presses: ['"Systems"', '"Skeletal"'], close: "CloseSystems"},
    {name: "regional", head: Left, presses: ['"Regional"', "Items/01Elbow"], close: header("Regional/Window")},
    {name: "topographic", head: Left, presses: ['"Topographic"', "Regions/4/4/IS10"], close: header("Topographic")},
    {name: "microscopic", head: Left, presses: ['"Microscopic"', "Items/MI01001000"], close: header("Microscopic/Window")},
    {name: "actions", head: Left, presses: ['"Actions"', '"Walking"', '"Walking"'], stop: "ActionControls/Window/I0072",
     close: header("Actions/Window")},
    {name: "diagram", head: Left, presses: ['"Diagram"', "Node/Head/Box/expend"], close: header("Tree")},
    {name: "settings", head: Right, from: Left, presses: ["Icons/Settings"], close: "Icons/Settings", closeFrom: Left,
     shows: '"Languages"'},
    {name: "scenes", head: Left, presses: ["ScenesTogglePlace/Scenes"], close: header("Scenes"), isLocal: true},
];
const Tools = [
    {name: "selection", presses: ['"Multi-selection"'], close: '"Multi-selection"'},
    ...["Growth", "Spur", "Pain", "Draw"].map(
        name => ({name, presses: [`"${name}"`], part: Femur, close: header("ToolWindows/Settings")})),
    {name: "explode", presses: ['"Explode"', "Buttons/I0094", "Buttons/I0094"], close: header("ToolWindows/Explode")},
    {name: "dissolve", presses: ['"Dissolve"'], part: Femur, close: header("ToolWindows/Dissolve")},
    {name: "share", presses: ['"Share"'], close: "HandPanels/Share/Header/I0120"},
    {name: "search", presses: ['"Search"'], close: "HandPanels/Search/I0005"},
    {name: "record", presses: ['"Record"'], close: header("ToolWindows/Recording"), isLocal: true},
];

/// `user` can `look`, `hold` the left hand somewhere, `press`, `grip` a part, and `see` what stands there.
async function tour(user, isLocal) {
    const open = async ({name, head, from, presses, stop, part, close, closeFrom, shows = close}) => {
        await user.look(from ?? (part || !head ? Ahead : head));
        for (const target of presses)
            await user.press(target);
        if (stop) {
            await user.look(Down);
            await user.press(stop);
        }
        if (part)
            await user.grip(part);
        await user.look(head ?? Ahead);
        await user.see(`headset-tour-${name}`, shows);
        if (closeFrom)
            await user.look(closeFrom);
        await user.press(close);
    };
    const offered = entries => entries.filter(entry => isLocal || !entry.isLocal);
    for (const entry of offered(Entries))
        await open(entry);
    await user.look(Left);
    await user.press('"Systems"');
    await user.press('"Skeletal"');
    await user.look(Ahead);
    await user.hold("-0.1,1.35,0.45 0,20");
    await user.press("HandPanels/Bar/Tools");
    for (const entry of offered(Tools))
        await open(entry);
}

/// Until nothing loads any more, which may begin some frames after a click.
async function rest(program) {
    for (let i = 0; i < 2; ++i) {
        await program.play("frames 40");
        await program.play("gone LoadingView");
    }
}

/// In the program alone.
class Wearer {
    constructor(program, folder) {
        Object.assign(this, {program, folder});
    }
    look(place) { return this.program.play(`head ${place}`); }
    hold(place) { return this.program.play(`hand left ${place},0`); }
    async press(target) {
        await this.program.play(`click ${target}`);
        await rest(this.program);
    }
    async grip(part) {
        await this.program.play(`point right ${await this.program.play(part)}`);
        for (const closed of [1, 0]) {
            await this.program.play(`grip right ${closed}`);
            await this.program.play("sleep 0.2");
        }
    }
    async see(name, thing) {
        await this.program.see(thing);
        await this.program.picture(path.join(this.folder, `${name}.png`));
    }
}

async function main([program, folder]) {
    const data = path.join(folder, "headset-tour-data");
    fs.rmSync(data, {recursive: true, force: true});
    fs.mkdirSync(folder, {recursive: true});
    const desktop = new Program(program, ["--product", "vr_windows", "--screen", "1800x900", "--data", data]);
    try {
        for (const step of [`head ${Ahead}`, "click EmailField", "type me@example.com", "click Close", "click PasswordField",
                            "type Secret1!", "click Close", 'click "Sign in"', 'click "Ok"', 'click "Sign in"',
                            'click "Anatomy"', 'wait "Systems" within 200'])
            await desktop.play(step);
        await tour(new Wearer(desktop, folder), true);
    } finally {
        await desktop.close();
    }
}

module.exports = {tour, rest};
if (require.main === module)
    main(process.argv.slice(2)).catch(failure => {
        console.error(failure.message);
        process.exitCode = 1;
    });
