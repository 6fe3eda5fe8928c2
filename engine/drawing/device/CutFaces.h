#pragma once

#include "engine/Math.h"

#include <set>
#include <span>
#include <string>
#include <vector>

namespace Engine {

class DeviceMeshes;
class DeviceTextures;
struct DrawingStatistics;
struct SeenMesh;
class Shaders;

/// Where a cut leads through something solid, that gets a face in the cut itself. Its surface has to be
/// closed.
class CutFaces {
public:
    struct View {
        Matrix4 projection;
        Vector2 size; // of the target, in pixels
        bool isCoarse;
    };
    using Meshes = std::span<const SeenMesh* const>;

    CutFaces(Shaders& shaders, DeviceTextures& textures, DeviceMeshes& meshes);

    /// Draws those of all solids to which one of the meshes belongs; the rest of them is among `seen`. Leaves
    /// the stencil buffer as it was: `NoSurface` everywhere.
    void Draw(Meshes meshes, std::span<const SeenMesh> seen, const View& view,
              const std::set<std::string>& keywords, DrawingStatistics& statistics);

    /// Where as many surfaces lead into a solid as out of it. More lead out behind a cut through it.
    static constexpr int NoSurface = 128;

private:
    /// In one of the cuts that go through the solid.
    void DrawFace(Meshes solid, const Vector4& cut, const std::vector<Vector4>& cuts, const View& view,
                  const std::set<std::string>& keywords, DrawingStatistics& statistics);
    void CountSurfaces(Meshes solid, const Vector4& cut, const View& view, float rim,
                       DrawingStatistics& statistics);

    Shaders& _shaders;
    DeviceTextures& _textures;
    DeviceMeshes& _meshes;
};

} // namespace Engine
