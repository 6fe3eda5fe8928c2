#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// Files of the project's folders `content/` and `shaders/`, by their path ("shaders/paint.glsl"). They are
/// built in; where the sources lie beside, the file itself is read, so that a change shows at the next start.
std::optional<std::string> ReadEmbedded(std::string_view path);
/// Paths of all that lie below a folder, sorted.
std::vector<std::string> EmbeddedIn(std::string_view folder);

} // namespace Engine
