#pragma once

#include "engine/Runtime.h"
#include "engine/drawing/Mesh.h"

namespace Engine {

/// What `Make` makes, once for all who show it. It goes with the runtime, as does the device that keeps it.
template <MeshRef (*Make)()> MeshRef SharedMesh() {
    struct Kept : Tracked {
        MeshRef mesh = Make();
    };
    return Runtime::Current().Single<Kept>()->mesh;
}

} // namespace Engine
