#pragma once

#include "engine/Box.h"
#include "engine/Math.h"
#include "engine/drawing/Material.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace Engine {

class Camera;
struct CameraView;
class MeshRenderer;
class SceneObject;

struct SeenMesh {
    const MeshRenderer* renderer;
    std::uint64_t shape, look; // numbers that no other mesh and material, or properties, have had
    Matrix4 toView;
    Box extent;                     // before that
    std::vector<glm::mat3x4> bones; // the rows of the same for what each bone moves
    float distance;                 // of its nearest point
    float detail;                   // the error of a level, in metres, that shows as one pixel
    DrawingPass pass;
    std::vector<Vector4> cuts; // the camera's view of planes that go through it, two at most
    const SceneObject* solid;  // whose surface it closes, alone or with others
    bool isDrawn = false;      // in the kept picture
};

/// Whether a box lies wholly beyond one side of each picture.
bool IsOutside(const Box& box, std::span<const CameraView> views, const Matrix4& toCamera);

/// The area of a target in which they lie, and some room around it.
Rect PixelsOf(std::span<const SeenMesh* const> meshes, const Matrix4& projection, const Vector2& size,
              float room);

/// Which level of its mesh is fine enough.
std::size_t LevelOf(const SeenMesh& seen, bool isCoarse);

/// What a camera sees of its scene with any of its eyes, in no order that means anything, but in the same one
/// each time.
std::vector<SeenMesh> MeshesSeenBy(const Camera& camera, std::span<const CameraView> views);

enum class MeshChange {
    None,     // other looks and further meshes at most
    Movement, // at least of one of them
    Other
};
MeshChange Compare(std::span<const SeenMesh> before, std::span<const SeenMesh> now);

} // namespace Engine
