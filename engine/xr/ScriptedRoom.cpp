/*
 * Stands in for a device's view of a room by drawing one and reporting the planes in it. Begin
 * builds the room from boxes under a single object, which End destroys; between them Update
 * reports the scripted device as the head, with the floor and the table. Picture and planes are
 * made from the same constants, so a change to one of those moves both.
 */
#include "engine/xr/ScriptedRoom.h"

#include "engine/Runtime.h"
#include "engine/drawing/MeshRenderer.h"

namespace Engine {

namespace {

constexpr float Floor = -1.4f, TableTop = -0.65f; // below where the device was first
const Vector2 FloorSize{5, 5}, TableSize{1.4f, 0.8f};
const Vector3 TablePlace{0, TableTop, 1.5f};

/// From low to high, seen from outside, or from within a room.
enum class Seen { Outside, Within };
// Each of the six faces gets four vertices of its own, 24 in all, since a corner shared by three
// faces couldn't hold three normals. From within, both the normals and the order of the corners
// are reversed.
MeshRef BoxOf(const Vector3& low, const Vector3& high, Seen seen) {
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    const float side = seen == Seen::Outside ? 1.0f : -1.0f;
    for (const int axis : {0, 1, 2}) {
        for (const float end : {-1.0f, 1.0f}) {
            const auto first = std::uint32_t(vertices.size());
            Vector3 outward(0);
            outward[axis] = end;
            for (const Vector2& corner : {Vector2(0, 0), Vector2(1, 0), Vector2(0, 1), Vector2(1, 1)}) {
                Vector3 share(0);
                share[axis] = end > 0 ? 1.0f : 0.0f;
                // `share` picks low or high for each axis. With axis 1, end 1 and corner (1, 0) it
                // is (0, 1, 1), which gives (low.x, high.y, high.z).
                share[(axis + 1) % 3] = corner.x;
                share[(axis + 2) % 3] = corner.y;
                MeshVertex vertex{.position = glm::mix(low, high, share)};
                vertex.SetNormal(outward * side);
                vertices.push_back(vertex);
            }
            // The two remaining axes follow in cyclic order, so the same four corners run the
            // opposite way round when seen from the box's other end. One of the two ends therefore
            // needs its triangles turned.
            const bool isTurned = (end > 0) == (seen == Seen::Outside);
            for (const std::uint32_t corner : isTurned ? std::array<std::uint32_t, 6>{0, 1, 2, 1, 3, 2}
                                                       : std::array<std::uint32_t, 6>{0, 2, 1, 1, 2, 3})
                corners.push_back(first + corner);
        }
    }
    return std::make_shared<const Mesh>(std::move(vertices), std::move(corners));
}

void AddBox(SceneObject& room, const Vector3& low, const Vector3& high, const Color& color,
            Seen seen = Seen::Outside) {
    Material material("surface");
    material.Set("color", color);
    material.Set("roughness", 0.9f);
    MeshRenderer& box = room.Scene().Create("Box", &room.Transform()).Add<MeshRenderer>();
    box.SetMesh(BoxOf(low, high, seen));
    box.SetMaterial(std::make_shared<const Material>(std::move(material)));
}

} // namespace

void ScriptedRoom::Begin() {
    _isShown = true;
    _picture = Runtime::Current().Scene().Create("Room");
    const Vector2 half = FloorSize / 2.0f, table = TableSize / 2.0f;
    constexpr float Height = 2.6f, Thickness = 0.04f, Leg = 0.05f;
    AddBox(*_picture, {-half.x, Floor, -half.y}, {half.x, Floor + Height, half.y}, {0.72f, 0.69f, 0.64f, 1},
           Seen::Within);
    const Color wood{0.45f, 0.31f, 0.2f, 1};
    AddBox(*_picture, TablePlace - Vector3(table.x, Thickness, table.y),
           TablePlace + Vector3(table.x, 0, table.y), wood);
    // The legs stay flush with the edge of the top: along x they begin at -0.7 and at 0.7 - 0.05 =
    // 0.65. They reach from the floor at -1.4 up to the underside at -0.69.
    for (const float x : {-table.x, table.x - Leg}) {
        for (const float z : {-table.y, table.y - Leg})
            AddBox(*_picture, {x, Floor, TablePlace.z + z},
                   {x + Leg, TableTop - Thickness, TablePlace.z + z + Leg}, wood);
    }
}

void ScriptedRoom::End() {
    _isShown = false;
    // Null when nothing has begun yet.
    if (_picture)
        _picture->Destroy();
}

void ScriptedRoom::Update(HeadsetReport& report) {
    report.isWorn = report.isTracked = true;
    report.head = device;
    // The ids stay the same in each frame, so that a plane can be known again. Each pose is the
    // middle of its plane.
    report.planes = {{.id = 1, .pose = {{0, Floor, 0}}, .size = FloorSize, .kind = "floor"},
                     {.id = 2, .pose = {TablePlace}, .size = TableSize, .kind = "table"}};
}

} // namespace Engine
