/*
 * Widens a picture by repeating its outermost columns, provided that both are plain enough for the
 * repetition to pass as background.
 */
#include "ui/widgets/FramedPicture.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

using namespace Engine;

namespace {

const std::uint8_t* At(const Picture& picture, int x, int y) {
    return &picture.pixels[4 * (std::size_t(y) * std::size_t(picture.width) + std::size_t(x))];
}

/// What reaches to this column begins with a step.
bool IsPlainAlong(const Picture& picture, int x) {
    // Compares neighbours, not the whole column, so a soft gradient from top to bottom still
    // counts as plain.
    constexpr int Step = 24; // of three times 255
    for (int y = 1; y < picture.height; ++y) {
        const std::uint8_t *one = At(picture, x, y - 1), *next = At(picture, x, y);
        if (std::abs(one[0] - next[0]) + std::abs(one[1] - next[1]) + std::abs(one[2] - next[2]) > Step)
            return false;
    }
    return true;
}

} // namespace

Picture FramedPicture(const Picture& picture, float aspect) {
    const int right = picture.width - 1, bottom = picture.height - 1;
    const int width = int(std::round(aspect * float(picture.height)));
    // Also keeps pictures that are wide enough already, or less than two pixels wide or high.
    if (right < 1 || bottom < 1 || width <= picture.width || !IsPlainAlong(picture, 0) ||
        !IsPlainAlong(picture, right))
        return picture;
    Picture framed{.width = width, .height = picture.height};
    framed.pixels.reserve(4 * std::size_t(width) * std::size_t(picture.height));
    const int aside = (width - picture.width) / 2;
    for (int y = 0; y <= bottom; ++y) {
        for (int x = 0; x < width; ++x) {
            // Columns beyond the sides take the nearest edge pixel. From 100 to 150 columns
            // `aside` is 25: column 10 takes source column 0, and column 140 takes 99.
            const std::uint8_t* pixel = At(picture, std::clamp(x - aside, 0, right), y);
            framed.pixels.insert(framed.pixels.end(), pixel, pixel + 4);
        }
    }
    return framed;
}
