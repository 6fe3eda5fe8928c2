#pragma once

#include "engine/Result.h"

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

/// PNG or JPEG.
Result<Picture> ReadPicture(std::string_view bytes);
std::string ToPng(const Picture& picture);
Picture Scaled(const Picture& picture, int width, int height);

} // namespace Engine
