#include "ui/widgets/FramedPicture.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

using namespace Engine;

namespace {

const std::uint8_t* At(const Picture& picture, int x, int y) {
    return &picture.pixels[4 * (std::size_t(y) * std::size_t(picture.width) + std::size_t(x))];
}

/// Along an edge from one corner to another; what reaches to it begins with a step.
bool IsPlain(const Picture& picture, int fromX, int fromY, int toX, int toY) {
    constexpr int Step = 24; // of three times 255
    const int length = std::max(toX - fromX, toY - fromY);
    for (int i = 1; i <= length; ++i) {
        const std::uint8_t* one =
            At(picture, fromX + (toX - fromX) * (i - 1) / length, fromY + (toY - fromY) * (i - 1) / length);
        const std::uint8_t* next =
            At(picture, fromX + (toX - fromX) * i / length, fromY + (toY - fromY) * i / length);
        if (std::abs(one[0] - next[0]) + std::abs(one[1] - next[1]) + std::abs(one[2] - next[2]) > Step)
            return false;
    }
    return true;
}

} // namespace

Picture FramedPicture(const Picture& picture, float aspect, float below) {
    const int right = picture.width - 1, bottom = picture.height - 1;
    if (right < 1 || bottom < 1 || !(aspect > 0) || !(below >= 0 && below < 1))
        return picture;
    const bool endsBelow = IsPlain(picture, 0, bottom, right, bottom),
               endsAside = IsPlain(picture, 0, 0, 0, bottom) && IsPlain(picture, right, 0, right, bottom);
    Picture framed;
    framed.height = endsBelow ? int(std::round(float(picture.height) / (1 - below))) : picture.height;
    framed.width =
        endsAside ? std::max(picture.width, int(std::round(aspect * float(framed.height)))) : picture.width;
    framed.pixels.reserve(4 * std::size_t(framed.width) * std::size_t(framed.height));
    const int aside = (framed.width - picture.width) / 2;
    for (int y = 0; y < framed.height; ++y) {
        for (int x = 0; x < framed.width; ++x) {
            const std::uint8_t* pixel = At(picture, std::clamp(x - aside, 0, right), std::min(y, bottom));
            framed.pixels.insert(framed.pixels.end(), pixel, pixel + 4);
        }
    }
    return framed;
}
