/*
 * Feeds a pace with a simulated clock, on which a frame costs time in proportion to the square of
 * the density, as pixels do. The density has to fall under load, return to 1 afterwards and stay
 * there while pictures come seldom.
 */
#include "engine/drawing/DrawingPace.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(DrawingPaceTest, ASlowDeviceDrawsFewerPixelsUntilItKeepsUp) {
    DrawingPace pace;
    DrawingPace::Clock::time_point now;
    const auto move = [&](float secondsForAllPixels) {
        for (int frame = 0; frame < 200; ++frame) {
            pace.Follow(true, now);
            const float seconds = std::max(1 / 60.0f, secondsForAllPixels * pace.Density() * pace.Density());
            now += std::chrono::microseconds(int(seconds * 1e6f));
        }
        return pace.Density();
    };
    EXPECT_EQ(move(0.015f), 1);
    const float slow = move(0.1f);
    // At full density a frame takes 0.1 s here; the bound of 1/28 s asks for a density below about
    // 0.6.
    EXPECT_LT(0.1f * slow * slow, 1 / 28.0f);
    EXPECT_GT(slow, 0.45f); // and no fewer than needed
    EXPECT_EQ(move(0.015f), 1);

    for (int frame = 0; frame < 50; ++frame) { // pictures now and then are no movement
        pace.Follow(frame % 2 == 0, now);
        now += std::chrono::seconds(1);
    }
    EXPECT_EQ(pace.Density(), 1);
}
