#pragma once

#include "engine/Record.h"
#include "engine/drawing/Mesh.h"

namespace Brantor::Tools {

/// A lump with a diameter of about 1, whose z axis leads away from what it grows on.
struct MarkShape {
    float lumps = 0;  // how uneven it is, as a share of its radius
    float length = 1; // along z
    float taper = 0;  // 1: it ends in a point
    RECORD(MarkShape, lumps, length, taper)

    Engine::MeshRef MakeMesh() const;
};

} // namespace Brantor::Tools
