#pragma once

#include <string>

namespace Drawing {

/// A computed tomogram of the head, as the compressed file that volumes are loaded from.
std::string MakeHeadVolume();

} // namespace Drawing
