#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/picking/TriangleTree.h"

namespace Content {

Engine::TriangleTree TreeOf(const std::vector<Engine::MeshRef>& meshes);

/// How far shadows fall, in metres. Bones leave room between them, into which one looks.
constexpr float ShadowsOfBones = 0.12f, ShadowsOfTissue = 0.03f;

/// The mesh with the share of light that reaches each vertex past its own folds. Neighbours, of which the
/// mesh may be one, take only some of it, and only from so far: a part that is shown without them keeps the
/// colour of its tissue.
Engine::MeshRef Occluded(const Engine::Mesh& mesh, const Engine::TriangleTree& neighbours, float fromSoFar);

} // namespace Content
