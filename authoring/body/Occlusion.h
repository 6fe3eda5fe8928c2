#pragma once

#include "engine/Mesh.h"
#include "engine/TriangleTree.h"

namespace Content {

Engine::TriangleTree TreeOf(const std::vector<Engine::MeshRef>& meshes);

/// The mesh with the share of light that reaches each vertex past itself and the skeleton. Both lie in the
/// same space. `isBone`: it is part of the skeleton.
Engine::MeshRef Occluded(const Engine::Mesh& mesh, const Engine::TriangleTree& skeleton, bool isBone);

} // namespace Content
