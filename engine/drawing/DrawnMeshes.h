#pragma once

#include "engine/Mesh.h"
#include "engine/drawing/MeshTargets.h"
#include "engine/drawing/SeenMeshes.h"

#include <memory>
#include <mutex>
#include <set>
#include <span>
#include <string>
#include <vector>

namespace Engine {

class Camera;
struct Color;
class DeviceTextures;
struct DrawingStatistics;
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
    struct Level {
        std::size_t firstByte, corners;
    };
    std::vector<Level> levels;
    Vector4 along{0}; // a direction in which the mesh runs from 0 to 1, less where it begins
};

/// Quick pictures are a little coarser while something moves, and new meshes may still be missing.
enum class Effort { Quick, Whole };

/// Draws the meshes that a camera sees into a picture of its own, with depth and smooth edges, and keeps it
/// for as long as it holds.
class DrawnMeshes {
public:
    DrawnMeshes(Shaders& shaders, DeviceTextures& textures);
    ~DrawnMeshes();

    /// Before all cameras of a frame.
    void BeginFrame() { _isShown = false; }
    /// Leaves another target bound. False when nothing is to be seen.
    bool Draw(const Camera& camera, bool upsideDown, Effort effort, DrawingStatistics& statistics);
    /// Lays what was drawn last over the bound target, which has the same size.
    void Compose(const Color& outline);
    /// The last picture was a quick one, and a better one follows without any change.
    bool IsUnfinished() const { return _isShown && (_kept.isCoarse || _kept.isMissingMeshes); }
    /// Frees what no longer has a mesh. Those may go on any thread.
    void FreeReleased();

private:
    /// What the targets hold.
    struct Kept {
        const Camera* camera = nullptr;
        Vector2 size{0};
        bool isUpsideDown = false;
        Matrix4 projection{1};
        Color background;
        std::vector<SeenMesh> seen;
        bool isCoarse = false, isMissingMeshes = false;
        bool hasDepthsWithin = true; // not those of the skin's outline
        int stillFrames = 0;
        std::vector<const MeshRenderer*> hovered;
        Rect outlined; // in pixels of the target
    };
    using Meshes = std::span<SeenMesh* const>;

    void DrawPicture(bool isCoarse, DrawingStatistics& statistics);
    bool DrawDifference(std::span<const SeenMesh> before, DrawingStatistics& statistics);
    void DrawDepthsWithin(DrawingStatistics& statistics);
    void DrawMask(DrawingStatistics& statistics);
    void DrawGlass(Meshes meshes, DrawingStatistics& statistics);
    void DrawAll(Meshes meshes, const std::set<std::string>& keywords, DrawingStatistics& statistics);
    const Mesh::OnDevice* Uploaded(const Mesh& mesh);
    Samples KeptSamples() const { return _kept.isCoarse && _isSoftware ? Samples::One : Samples::Four; }
    Rect PixelsOf(Meshes meshes, float room) const;

    Shaders& _shaders;
    DeviceTextures& _textures;
    std::shared_ptr<ReleasedMeshes> _released;
    const bool _isSoftware;
    MeshTargets _targets;
    Kept _kept;
    bool _isShown = false;                                  // in the present frame
    std::size_t _uploadedBytes = 0, _mostUploadedBytes = 0; // in the present frame
};

} // namespace Engine
