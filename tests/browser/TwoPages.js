"use strict";
// What is chosen in two pages of one browser at the same moment is kept of both.
//     node TwoPages.js ADDRESS PROGRAM FOLDER
const {Pair, contentOf} = require("./Pair.js"), {SideBySide} = require("./SideBySide.js"), pause = require("./pause.js");

const Stars = ["01SkullFront", "01SkullBack", "01SkullLeft", "01SkullRight"], Settings = ["SelectedTheme", '"Quality": 1'];

Pair.play("two", async pair => {
    const {desktop, pages} = pair;
    const clickInBoth = async target => {
        await pair.click(target);
        await desktop.play(`hover ${SideBySide.Aside}`);
        for (const page of pages)
            await page.move(SideBySide.Aside);
    };
    const clickInEach = async (...targets) => {
        const places = [];
        for (const target of targets)
            places.push(await desktop.placeOf(target));
        await Promise.all(pages.map((page, i) => page.click(places[i])));
        await pause(1);
    };

    await clickInBoth('"Anatomy"');
    await clickInBoth('"Regional"');
    for (const i of [0, 2])
        await clickInEach(...Stars.slice(i, i + 2).map(view => `${view}/Buttons/I0020`));
    await clickInEach('"Settings"', '"Settings"');
    await desktop.play('click "Settings"');
    await pause(2);
    await clickInEach("ThemeButton", '"High quality"');
    await pause(2);

    await pages[0].open(pair.address); // as if it had been closed
    const stars = await contentOf(pages[0], "User/FavoriteRegionals"), settings = await contentOf(pages[0], "settings.json");
    return [...Stars.filter(star => !stars.includes(star)).map(star => `The star of ${star} is lost: ${stars}`),
        ...Settings.filter(setting => !settings.includes(setting)).map(setting => `${setting} is lost: ${settings}`)];
});
