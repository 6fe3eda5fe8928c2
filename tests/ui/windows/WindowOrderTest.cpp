/*
 * Checks how a window's place is chosen from a list of preferred ones, given the room, the areas
 * taken by other windows and the body it should not cover.
 */
#include "ui/windows/WindowOrder.h"

#include <gtest/gtest.h>

using namespace Engine;

// With both places taken up to x = 440, the window goes to 456, leaving a gap of 16. Beside the
// body it goes to 510 - 300 - 16 = 194. An overlap of 3 pixels still counts as touching.
TEST(WindowOrder, AWindowStandsAsNearToItsPlaceAsOthersAllow) {
    const Rect room{0, 0, 1000, 800};
    const Rect home{400, 600, 300, 200}, aside{400, 0, 300, 200};
    const Rect head{510, 400, 100, 400}, legs{510, 0, 100, 400};
    const struct {
        const char* what;
        std::vector<Rect> taken, body;
        std::optional<Vector2> place;
    } cases[] = {
        {"nothing is in the way", {{0, 0, 300, 800}}, {}, home.Position()},
        {"an edge may touch", {{0, 0, 403, 800}}, {}, home.Position()},
        {"another window has its place", {{380, 500, 60, 300}}, {}, aside.Position()},
        {"both places are taken in part", {{380, 500, 60, 300}, {380, 0, 60, 100}}, {}, Vector2(456, 600)},
        {"there is room only between", {{300, 450, 600, 350}, {300, 0, 600, 150}}, {}, Vector2(400, 166)},
        {"it goes beside the body", {}, {head, legs}, Vector2(194, 600)},
        {"it covers the legs rather than the head",
         {{0, 0, 400, 800}, {700, 0, 300, 800}},
         {head, legs},
         aside.Position()},
        {"there is no room at all", {{0, 0, 1000, 700}}, {}, std::nullopt},
    };
    for (const auto& [what, taken, body, place] : cases) {
        const std::optional<Rect> found = WindowOrder::Choose({home, aside}, room, taken, body);
        EXPECT_EQ(bool(found), bool(place)) << what;
        if (found && place)
            EXPECT_EQ(found->Position(), *place) << what;
    }
}

// Hands of 115 reach to 615, over home at 600, and the room ends too soon to move right. A window
// already at home bears these 15 pixels, while a new one goes aside. With hands of 90 home is
// free, and the window returns.
TEST(WindowOrder, AWindowDoesNotGoToAndFroWithTheBodyBesideIt) {
    const Rect room{0, 0, 905, 800};
    const Rect home{600, 500, 300, 200}, aside{600, 0, 300, 200};
    const auto choose = [&](float hands, const std::optional<Rect>& current) {
        return WindowOrder::Choose({home, aside}, room, {{0, 0, 500, 800}},
                                   {{500, 400, 50, 400}, {500, 0, 50, 400}, {500, 400, hands, 200}}, current);
    };
    const std::optional<Rect> withoutHands = choose(90, {}), withHands = choose(115, {});
    EXPECT_EQ(withoutHands, home);
    EXPECT_EQ(withHands, aside);
    EXPECT_EQ(choose(115, home), home);
    EXPECT_EQ(choose(90, aside), home);
}
