#pragma once

#include "engine/Prefetch.h"
#include "engine/drawing/Mesh.h"

#include <cstddef>
#include <memory>
#include <mutex>
#include <span>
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
    const ReleasedMeshes* released; // by which devices are told apart
    unsigned layout, cornerType;
    struct Level {
        std::size_t firstByte, corners;
    };
    std::span<const Level> levels;
    Vector4 along; // a direction in which the mesh runs from 0 to 1, less where it begins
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
    /// As many of them as the frame has time for, the first ones first.
    void Upload(std::span<const Mesh* const> meshes);
    /// Null for a mesh that isn't there yet.
    const Mesh::OnDevice* Find(const Mesh& mesh) const {
        return mesh._device && mesh._device->released == _released.get() ? mesh._device.get() : nullptr;
    }
    static void Prefetch(const Mesh& mesh) { Engine::Prefetch(mesh._device.get()); }
    /// Frees what no longer has a mesh. Those may go on any thread.
    void FreeReleased();

private:
    struct Pack;
    void UploadTogether(std::span<const Mesh* const> meshes);

    std::shared_ptr<ReleasedMeshes> _released;
    const bool _keepsCopies;
    std::size_t _uploadedBytes = 0, _mostUploadedBytes = 0; // since it began
};

} // namespace Engine
