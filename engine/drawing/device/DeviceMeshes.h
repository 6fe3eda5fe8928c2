#pragma once

#include "engine/drawing/Mesh.h"

#include <cstddef>
#include <memory>
#include <mutex>
#include <vector>

namespace Engine {

enum class Effort {
    Quick,  // a little coarser while something moves, and new meshes may still be missing
    Better, // as nothing has changed, there is time to go on with what was quick
    Whole   // as good as it gets, at once
};

/// What waits to be freed where the driver may be called.
struct ReleasedMeshes {
    std::mutex access;
    std::vector<unsigned> layouts, buffers;
};

struct Mesh::OnDevice {
    explicit OnDevice(std::shared_ptr<ReleasedMeshes> released) : released(std::move(released)) {}
    ~OnDevice();

    std::shared_ptr<ReleasedMeshes> released;
    unsigned layout = 0, vertices = 0, corners = 0, shares = 0;
    unsigned cornerType = 0;
    struct Level {
        std::size_t firstByte, corners;
    };
    std::vector<Level> levels;
    Vector4 along{0}; // a direction in which the mesh runs from 0 to 1, less where it begins
};

/// The driver's side of our meshes.
class DeviceMeshes {
public:
    /// `keepsCopies`: for a further device.
    explicit DeviceMeshes(bool keepsCopies = false);
    ~DeviceMeshes();

    /// Before the cameras of a frame, which share what may be uploaded in it: less for a headset, whose
    /// frames are shorter.
    enum class For { Screen, Headset };
    void Begin(Effort effort, For device = For::Screen);
    /// Null for a mesh that has to wait for another frame.
    const Mesh::OnDevice* Uploaded(const Mesh& mesh);
    /// Frees what no longer has a mesh. Those may go on any thread.
    void FreeReleased();

private:
    std::shared_ptr<ReleasedMeshes> _released;
    const bool _keepsCopies;
    std::size_t _uploadedBytes = 0, _mostUploadedBytes = 0; // since it began
};

} // namespace Engine
