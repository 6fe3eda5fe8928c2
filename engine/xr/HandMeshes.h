#pragma once

#include "engine/drawing/Mesh.h"

namespace Engine {

/// Follows the 26 joints of a hand as its bones.
MeshRef HandMesh();
/// Held at the grip, pointing along z.
MeshRef ControllerMesh();
/// From the origin to z = 1, and 1 thick at its beginning.
MeshRef RayMesh();
/// Of radius 1.
MeshRef DotMesh();

} // namespace Engine
