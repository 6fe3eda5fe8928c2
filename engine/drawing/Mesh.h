#pragma once

#include "engine/Box.h"
#include "engine/Result.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {

struct MeshVertex {
    static constexpr float AcrossFibres = 0.0012f; // metres where the muscle is widest

    Vector3 position{0};
    std::array<std::int16_t, 3> normal{}; // 32767 is a length of 1
    std::uint8_t occlusion = 255;         // 255: open to all sides
    std::array<std::uint8_t, 4> paint{};  // over the material's colour; the last says how much it covers
    std::uint8_t fibre = 0; // where it lies across a muscle's fibres, in `AcrossFibres`; 0: they run along it

    Vector3 Normal() const { return Vector3(normal[0], normal[1], normal[2]) / 32767.0f; }
    void SetNormal(const Vector3& direction);
};

/// Which bones move a vertex, and how much each of them counts. Their shares are 255 together.
struct BoneShares {
    std::array<std::uint8_t, 4> bones{}, shares{255, 0, 0, 0};
};

/// How a mesh follows bones.
struct MeshSkin {
    static constexpr std::size_t MostBones = 64;

    std::vector<Vector3> rests; // where each stands, unturned, while the mesh has its own shape
    std::vector<BoneShares> vertices;
};

/// Triangles that can be drawn, in metres. Seen from outside, the only side that shows, their corners run
/// clockwise.
class Mesh {
public:
    struct Level {
        std::vector<std::uint32_t> corners; // three vertices a triangle
        float error = 0;                    // how far it may lie beside the finest, in metres
    };

    /// The finest level comes first; each names existing vertices. Smooth normals are computed where all are
    /// missing.
    Mesh(std::vector<MeshVertex> vertices, std::vector<Level> levels, MeshSkin skin = {});
    /// With one level.
    Mesh(std::vector<MeshVertex> vertices, std::vector<std::uint32_t> corners)
        : Mesh(std::move(vertices), std::vector<Level>{{std::move(corners)}}) {}
    ~Mesh();

    /// Once the mesh has been drawn only the device has its vertices, and the levels' corners.
    const std::vector<MeshVertex>& Vertices() const { return _vertices; }
    const std::vector<Level>& Levels() const { return _levels; }
    const Box& Extent() const { return _bounds; }
    /// Without bones for most meshes. It keeps their rests.
    const MeshSkin& Skin() const { return _skin; }
    /// What a bone moves, as the mesh lies there. May be empty.
    const Box& ExtentOf(std::size_t bone) const { return _boneBounds[bone]; }
    /// The direction in which it is longest, and where it begins: `dot(place, xyz) - w` runs from 0 to 1.
    const Vector4& Along() const { return _along; }
    /// The coarsest one that is as exact as this, or else the finest.
    std::size_t LevelWithin(float error) const;

private:
    friend class DeviceMeshes;
    struct OnDevice;

    void ComputeNormals();
    Vector4 LongestWay() const;

    mutable std::vector<MeshVertex> _vertices;
    mutable std::vector<Level> _levels;
    mutable MeshSkin _skin;
    Box _bounds;
    Vector4 _along{0};
    std::vector<Box> _boneBounds;
    mutable std::shared_ptr<const OnDevice> _device;
};
using MeshRef = std::shared_ptr<const Mesh>;

/// The mesh of a binary glTF file's first node, brought into our left-handed world. Its vertices may have a
/// byte `_OCCLUSION`, four bytes `_PAINT` and a byte `_FIBRE` each. Coarser levels use the same vertices and
/// stand in the mesh's `extras`, as do the places of the bones that `JOINTS_0` and `WEIGHTS_0` name, both
/// bytes:
///     {"levels": [{"indices": 3, "error": 0.0004}, ...], "bones": [0.2, 1.1, 0, ...]}
Result<MeshRef> ReadMesh(std::string_view file);

} // namespace Engine
