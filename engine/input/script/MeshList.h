#pragma once

#include <string>

namespace Engine {

/// All meshes that are shown, with where they stand in the world and how they look, as JSON on one line.
/// What only follows the pointer is left out, so programs that show the same say the same.
std::string ListMeshes();

} // namespace Engine
