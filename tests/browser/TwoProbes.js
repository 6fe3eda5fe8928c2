"use strict";
// Ultrasound opens in two pages of one browser, and the probe positions that both save at the same moment are kept.
//     node TwoProbes.js ADDRESS PROGRAM FOLDER
const {Pair, contentOf} = require("./Pair.js"), pause = require("./pause.js");

const Noise = 0.2, Seconds = 300; // the picture's grain differs, and there is a whole body to load

Pair.play("probes", async pair => {
    const {desktop, pages} = pair;
    const click = async target => {
        await pair.click(target, Noise);
        await pause(1);
    };
    await click('"Ultrasound"');
    while (await desktop.play('wait "Probe Positions"').then(() => false, () => true)); // it loads, too
    await click('"Probe Positions"');
    await click('"Save"');
    await click("Body/InputField");
    await pages[0].type("one");
    await pages[1].type("two");
    await click('"Enter"');
    await pause(3);
    const third = await pages[0].another();
    await third.open(pair.address);
    const saved = await contentOf(third, "User/SavedProbePositions", Seconds);
    return ["one", "two"].filter(name => !saved.includes(`<Name>${name}</Name>`))
        .map(name => `The position "${name}" is lost: ${saved}`);
});
