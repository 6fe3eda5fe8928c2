#pragma once

#include "engine/Result.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// Pixels in memory: four bytes each (red, green, blue, opacity), the top row first.
struct Picture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;
};

/// PNG or JPEG. Refuses a larger one; by default, what is more than any screen or camera needs.
Result<Picture> ReadPicture(std::string_view bytes, std::size_t mostPixels = 1 << 27);
std::string ToPng(const Picture& picture);
Picture Scaled(const Picture& picture, int width, int height);

} // namespace Engine
