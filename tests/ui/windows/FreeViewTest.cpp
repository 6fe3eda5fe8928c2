/*
 * Checks the geometry that finds a place on the screen for a figure made of rectangles, beside the
 * windows that take up room. FindFreeView stays near a wished point, FindMiddleView goes to the
 * middle of the free room, and both may make the figure smaller. FindWayToFree and FindWayBack
 * work on pixels instead and give the way by which something has to move. Most expectations are
 * ranges, which leave the margins beside windows open.
 */
#include "ui/windows/FreeView.h"

#include <gtest/gtest.h>

using namespace Engine;
using Areas = std::vector<Rect>;

namespace {

// At size 1 a figure's unit is half the screen's height, here 400 pixels, so the arms of Body are
// 0.8 * 400 = 320 wide and its trunk 120. Y grows upwards.
const Vector2 Desktop(1200, 800);
const Vector2 Middle(600, 400);

/// Trunk, then arms.
const Areas Body{{-0.15f, -0.9f, 0.3f, 1.8f}, {-0.4f, -0.1f, 0.8f, 0.6f}};

// Positive only if the common part has both width and height, so a shared edge does not count as
// covering.
float Overlap(const Rect& one, const Rect& other) {
    const Rect common = one.Intersection(other);
    return std::min(common.width, common.height);
}

} // namespace

// Above the card 500 of 800 pixels are left for a body 720 high, which gives a size of at most 500
// / 720 = 0.69. Windows are held against each piece, not against a box around all: the trunk fits
// into the gap of 160 between the low windows, while the arms begin at 360, above their upper edge
// at 300. Where the windows fill the whole screen, the last in the list is the one to be covered.
TEST(FreeView, FindsRoomForAWholeBody) {
    const struct {
        const char* what;
        Areas taken;
        Vector2 low, high; // between which its middle is
        float least, most; // sizes
    } cases[] = {
        {"nothing is in the way", {}, Middle, Middle, 1, 1},
        {"the middle is free", {{0, 0, 350, 800}, {1000, 0, 200, 800}}, Middle, Middle, 1, 1},
        {"just beside a column", {{0, 0, 500, 800}}, {675, 400}, {690, 400}, 1, 1},
        {"between two", {{0, 0, 500, 800}, {840, 0, 360, 800}}, {655, 400}, {665, 400}, 1, 1},
        {"above a card", {{0, 0, 1200, 300}}, {600, 540}, {600, 560}, 0.6f, 0.7f},
        {"below one", {{0, 600, 1200, 200}}, {600, 290}, {600, 310}, 0.75f, 0.85f},
        {"arms reach over a low window", {{0, 0, 520, 300}, {680, 0, 520, 300}}, Middle, Middle, 1, 1},
        {"no wider than the gap", {{0, 0, 500, 800}, {750, 0, 450, 800}}, {620, 380}, {630, 420}, 0.7f, 0.8f},
        {"rather the arms are covered",
         {{0, 0, 530, 800}, {650, 0, 550, 800}},
         {585, 380},
         {595, 420},
         0.75f,
         1},
        {"in a strip beside a list, arms may go beyond the screen",
         {{110, 0, 1090, 800}},
         {40, 300},
         {80, 500},
         0.3f,
         0.8f},
        {"the last window is given up",
         {{0, 0, 500, 800}, {500, 0, 700, 500}, {500, 500, 700, 300}},
         {500, 500},
         {1200, 800},
         0.35f,
         1},
    };
    for (const auto& [what, taken, low, high, least, most] : cases) {
        const FreeView view = FindFreeView(Body, Desktop, taken, {Middle});
        EXPECT_GE(view.middle.x, low.x) << what;
        EXPECT_GE(view.middle.y, low.y) << what;
        EXPECT_LE(view.middle.x, high.x) << what;
        EXPECT_LE(view.middle.y, high.y) << what;
        EXPECT_GE(view.size, least) << what;
        EXPECT_LE(view.size, most) << what;
        // Some cases can only be solved by covering something. Where the view claims to cover
        // nothing, each piece is held against each window.
        if (view.covered == 0) {
            for (const Rect& window : taken) {
                for (const Rect& piece : Body)
                    EXPECT_LE(Overlap(view.PlaceOf(piece, Desktop), window), 0) << what;
            }
        }
    }
}

// Beside a list that ends at 450 the room's middle is (450 + 1200) / 2 = 825. Between lists ending
// at 200 and beginning at 1030 it would be 615, but so close to the screen's middle the latter is
// taken.
TEST(FreeView, WhatWasChosenStandsInTheMiddleOfItsRoom) {
    const Areas small{{-0.2f, -0.4f, 0.4f, 0.8f}};
    const struct {
        const char* what;
        Areas form, taken;
        Vector2 middle;
    } cases[] = {
        {"the whole screen", small, {}, Middle},
        {"beside a list, where the screen's middle is free", small, {{0, 0, 450, 800}}, {825, 400}},
        {"between two lists", small, {{0, 0, 50, 800}, {850, 0, 350, 800}}, {450, 400}},
        {"about in the screen's middle", small, {{0, 0, 200, 800}, {1030, 0, 170, 800}}, Middle},
        {"above a card", small, {{0, 0, 1200, 300}}, {600, 550}},
        {"rather beside a list than in the strip above",
         {{-0.7f, -0.2f, 1.4f, 0.4f}},
         {{0, 0, 750, 640}},
         {975, 400}},
        {"rather between two windows than below them",
         {{-0.5f, -0.5f, 1, 1}},
         {{100, 420, 280, 300}, {900, 420, 260, 330}},
         Middle},
        {"a body beside a list", Body, {{0, 0, 450, 800}}, {825, 400}},
    };
    for (const auto& [what, form, taken, middle] : cases) {
        const FreeView view = FindMiddleView(form, Desktop, taken, 0.25f);
        // The tolerance has to stay below the 15 pixels between 615 and 600, or the fourth case
        // would show nothing.
        EXPECT_LT(glm::distance(view.middle, middle), 8)
            << what << ": " << view.middle.x << ", " << view.middle.y;
    }
}

// The figure is 320 wide and reaches down to y = 40, so it overlaps the small handle by 10 pixels.
// To clear it, its middle would have to go left to 420. It stays at 504, where only the window is
// avoided.
TEST(FreeView, NoHandleSendsItFurther) {
    const Areas large{{-0.4f, -0.9f, 0.8f, 1.8f}};
    const Rect handle{580, 0, 40, 50}, window{700, 0, 500, 800};
    const FreeView view = FindFreeView(large, Desktop, {handle, window}, {Middle, 1, 0.02f});
    EXPECT_NEAR(view.middle.x, 700 - 160 - 0.09f * 400, 1); // beside the window, still over the handle
}

// The gap from 370 to 840 is 470 wide, just too narrow for 480, so a size of 0.9 in the middle
// wins over full size further off. A figure of 640 would have to shrink to less than 0.74 there,
// and goes below the right window at full size.
TEST(FreeView, RatherSlightlySmallerBetweenWindowsThanAtTheEdge) {
    const Areas scan{{-0.6f, -0.4f, 1.2f, 0.8f}}; // 480 pixels
    const Rect left{0, 100, 370, 700}, right{840, 450, 360, 350};
    const FreeView view = FindFreeView(scan, Desktop, {left, right}, {Middle});
    EXPECT_LT(glm::distance(view.middle, Middle), 20);
    EXPECT_NEAR(view.size, 0.9f, 0.01f);
    const FreeView wider = FindFreeView({{-0.8f, -0.4f, 1.6f, 0.8f}}, Desktop, {left, right}, {Middle});
    EXPECT_EQ(wider.size, 1) << "there is room of its size below";
}

TEST(FreeView, FitsAnUprightScreen) {
    const Vector2 phone(390, 844);
    const Areas wide{{-0.9f, -0.2f, 1.8f, 0.4f}};
    const FreeView view = FindFreeView(wide, phone, {}, {phone / 2.0f});
    // The width is the limit here: 364.68 of the 759.6 pixels needed at size 1 give a size of
    // about 0.48.
    const float besideHandles = 390 - 2 * 0.03f * 422; // of lists that have slid away
    EXPECT_NEAR(view.size, besideHandles / (1.8f * 422), 0.01f);
    EXPECT_EQ(view.middle, phone / 2.0f);
}

// One free piece is enough, and otherwise the piece with the shortest way decides. A piece from
// 350 to 450 has to go at least 50 to leave a window that ends at 400, and up to 15 more for a
// margin. A piece already free gets no margin, even 2 pixels from the window. What is 500 wide
// cannot fit between 400 and 800 and is centred: from 250 to 600.
TEST(FreeView, APartGoesTheLeastWayToWhereItIsFree) {
    const struct {
        const char* what;
        Areas pieces, taken;
        Vector2 low, high; // between which the way is
    } cases[] = {
        {"it is free", {{500, 300, 100, 100}}, {{0, 0, 400, 800}}, {0, 0}, {0, 0}},
        {"it is free close to a window", {{402, 300, 100, 100}}, {{0, 0, 400, 800}}, {0, 0}, {0, 0}},
        {"out of a window", {{350, 300, 100, 100}}, {{0, 0, 400, 800}}, {50, 0}, {65, 0}},
        {"into the picture", {{1150, 300, 100, 100}}, {}, {-65, 0}, {-50, 0}},
        {"above a card", {{500, 200, 100, 100}}, {{0, 0, 1200, 250}}, {0, 50}, {0, 65}},
        {"the nearest piece", {{0, 0, 100, 100}, {350, 300, 100, 100}}, {{0, 0, 400, 800}}, {50, 0}, {65, 0}},
        {"a free piece", {{0, 0, 100, 100}, {500, 300, 100, 100}}, {{0, 0, 400, 800}}, {0, 0}, {0, 0}},
        {"into the middle of what is too narrow",
         {{0, 300, 500, 100}},
         {{0, 0, 400, 800}, {800, 0, 400, 800}},
         {345, 0},
         {355, 0}},
    };
    for (const auto& [what, pieces, taken, low, high] : cases) {
        const Vector2 way = FindWayToFree(pieces, Desktop, taken);
        EXPECT_GE(way.x, low.x - 0.2f) << what;
        EXPECT_GE(way.y, low.y - 0.2f) << what;
        EXPECT_LE(way.x, high.x + 0.2f) << what;
        EXPECT_LE(way.y, high.y + 0.2f) << what;
    }
}

// What fits on the screen has to come back whole: from 300 to 600 on a width of 390 it goes 210 to
// the left. What is larger only has to reach the given middle, so an edge at 500 goes to 195,
// which is 305, and one already at 195 stays.
TEST(FreeView, WhatWasMovedAsideComesBackAsFarAsTheScreenNeeds) {
    const Vector2 phone(390, 844), middle(195, 400);
    const struct {
        const char* what;
        Rect thing;
        Vector2 way;
    } cases[] = {
        {"it is seen", {80, 50, 300, 700}, {0, 0}},
        {"to the right", {300, 50, 300, 700}, {-210, 0}},
        {"to the left and up", {-400, 400, 300, 700}, {400, -256}},
        {"it began at the edge", {-20, 50, 430, 700}, {0, 0}},
        {"the end of what is enlarged lies in the middle", {195, -1000, 2000, 3000}, {0, 0}},
        {"what is enlarged lies beside the screen", {500, -1000, 2000, 3000}, {-305, 0}},
    };
    for (const auto& [what, thing, way] : cases)
        EXPECT_EQ(FindWayBack(thing, middle, phone), way) << what;
}
