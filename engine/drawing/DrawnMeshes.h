#pragma once

#include "engine/Mesh.h"

#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace Engine {

class Camera;
class DeviceTextures;
struct DrawingStatistics;
class MeshRenderer;
class Shaders;

/// What waits to be freed where the driver may be called.
struct ReleasedMeshes {
    std::mutex access;
    std::vector<unsigned> layouts, buffers;
};

struct Mesh::OnDevice {
    explicit OnDevice(std::shared_ptr<ReleasedMeshes> released) : released(std::move(released)) {}
    ~OnDevice();

    std::shared_ptr<ReleasedMeshes> released;
    unsigned layout = 0, vertices = 0, corners = 0;
    unsigned cornerType = 0;
    std::vector<std::size_t> firstBytes; // of each level
};

/// Draws the meshes that a camera sees into a picture of its own, with depth and smooth edges.
class DrawnMeshes {
public:
    DrawnMeshes(Shaders& shaders, DeviceTextures& textures);
    ~DrawnMeshes();

    /// Leaves another target bound. False when nothing is to be seen.
    bool Draw(const Camera& camera, bool upsideDown, DrawingStatistics& statistics);
    /// Lays what was drawn last over the bound target, which has the same size.
    void Compose();
    /// Frees what no longer has a mesh. Those may go on any thread.
    void FreeReleased();

private:
    struct Seen {
        const MeshRenderer* renderer;
        Matrix4 toView;
        float distance; // of its nearest point
        std::size_t level;
    };
    std::vector<Seen> SeenBy(const Camera& camera) const;
    void DrawAll(std::span<const Seen> all, const Matrix4& projection, DrawingStatistics& statistics);
    const Mesh::OnDevice& Uploaded(const Mesh& mesh);
    void Resize(int width, int height);
    void FreeTargets();

    Shaders& _shaders;
    DeviceTextures& _textures;
    std::shared_ptr<ReleasedMeshes> _released;
    int _width = 0, _height = 0;
    unsigned _sampled = 0, _colors = 0, _depths = 0; // the framebuffer with 4 samples a pixel
    unsigned _resolved = 0, _picture = 0;            // and the one with their mean
};

} // namespace Engine
