#pragma once

#include "authoring/drawing/pictures/Image.h"
#include "engine/Result.h"

#include <filesystem>

namespace Drawing {

/// As PNG, or as JPEG where the name ends so.
Engine::Result<> Write(const Image& image, const std::filesystem::path& file);

} // namespace Drawing
