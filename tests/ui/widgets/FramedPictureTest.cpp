/*
 * Checks when FramedPicture widens a picture to the ratio asked for. At ratio 2, 20 by 20 becomes
 * 40 by 20, except where something bright reaches one side, as the arm does; a picture filled from
 * edge to edge is widened all the same.
 */
#include "ui/widgets/FramedPicture.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(FramedPicture, GoesOnWhereNothingReachesToItsEdges) {
    constexpr int Side = 20;
    const struct {
        const char* what;
        int left, top, right, bottom; // of something bright on dark ground
        int width;                    // for a frame of twice its height
    } cases[] = {
        {"a body", 8, 1, 12, 18, 40},
        {"an arm that runs on to the side", 0, 8, 12, 12, 20},
        {"a leg that runs on below", 8, 8, 12, 19, 40},
        {"a skull that fills it", 0, 0, 19, 19, 40},
    };
    for (const auto& [what, left, top, right, bottom, width] : cases) {
        Picture picture{Side, Side, std::vector<std::uint8_t>(4 * Side * Side, 20)};
        for (int y = top; y <= bottom; ++y) {
            for (int x = left; x <= right; ++x)
                picture.pixels[std::size_t(4 * (y * Side + x))] = 220;
        }
        const Picture framed = FramedPicture(picture, 2);
        EXPECT_EQ(framed.width, width) << what;
        EXPECT_EQ(framed.height, Side) << what;
        EXPECT_EQ(framed.pixels.size(), 4u * unsigned(width * Side)) << what;
        // The added width is split evenly. For the body, aside is (40 - 20) / 2 = 10, so its
        // middle column 10 has to turn up at column 20.
        const int middle = (top + bottom) / 2, aside = (width - Side) / 2;
        EXPECT_EQ(framed.pixels[std::size_t(4 * (middle * width + aside + (left + right) / 2))], 220) << what;
    }
}
