/*
 * Computes the meshes of hands, controller, ray and dot from a few numbers instead of loading
 * them. Add appends one capsule after another to a Shape, and MeshOf moves the result into a Mesh
 * with a single level. Only the hand has a skin: each joint but the fingertips gets a capsule of
 * its own, tied wholly to that one bone. The ray is a plain open tube, built without capsules.
 */
#include "engine/xr/HandMeshes.h"

#include "engine/drawing/SharedMesh.h"
#include "engine/xr/BareHand.h"

#include <glm/gtc/constants.hpp>

#include <cmath>

namespace Engine {

namespace {

// Corners are indices into the vertices, three to a triangle, and count across all pieces added so
// far.
struct Shape {
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    std::vector<BoneShares> bones; // one a vertex, where there are any
};

/// Between two balls, round at both ends. Flat ones are less high than wide.
struct Capsule {
    // From and to are the middles of the balls, so the whole is longer than their distance by both
    // radii. Flatness scales the height, along the capsule's own y axis.
    Vector3 from{0}, to{0, 0, 1};
    float radius = 1, radiusTo = 1, flatness = 1;
};

// Lays eight rings of vertices along the capsule, four for each end, and joins each to the one
// before. With 14 sides that makes 112 vertices and 196 triangles.
void Add(Shape& shape, const Capsule& capsule, int sides = 14) {
    constexpr int RingsOfEnd = 4;
    const Quaternion turn = LookAlong(capsule.to - capsule.from);
    const auto first = std::uint32_t(shape.vertices.size());
    for (int ring = 0; ring < 2 * RingsOfEnd; ++ring) {
        const bool isFar = ring >= RingsOfEnd;
        // Runs from -1 to 0 over the near rings and from 0 to 1 over the far ones. Rings 3 and 4
        // both get 0, the full width, and the strip between them is the capsule's straight side.
        const float along = float(isFar ? ring - RingsOfEnd : ring - RingsOfEnd + 1) / float(RingsOfEnd - 1);
        const float angle = along * glm::half_pi<float>();
        const float radius = isFar ? capsule.radiusTo : capsule.radius;
        for (int side = 0; side < sides; ++side) {
            const float around = glm::two_pi<float>() * float(side) / float(sides);
            const Vector3 outward(std::cos(angle) * std::cos(around), std::cos(angle) * std::sin(around),
                                  std::sin(angle));
            MeshVertex vertex;
            vertex.position = (isFar ? capsule.to : capsule.from) +
                              turn * (outward * radius * Vector3(1, capsule.flatness, 1));
            // Normals are scaled by the inverse of what the positions are, or they would lean the
            // wrong way on a flattened surface. With flatness 0.5, a normal at 45 degrees rises to
            // about 63.
            vertex.SetNormal(glm::normalize(turn * (outward * Vector3(1, 1 / capsule.flatness, 1))));
            shape.vertices.push_back(vertex);
            if (ring == 0)
                continue;
            // Counts back rings and next sides from the current vertex. The remainder closes the
            // ring: after side 13 of 14 comes side 0 again.
            const auto at = [&](int back, int next) {
                return first + std::uint32_t((ring - back) * sides + (side + next) % sides);
            };
            shape.corners.insert(shape.corners.end(),
                                 {at(1, 0), at(1, 1), at(0, 0), at(1, 1), at(0, 1), at(0, 0)});
        }
    }
}

MeshRef MeshOf(Shape shape, MeshSkin skin = {}) {
    std::vector<Mesh::Level> levels{{std::move(shape.corners)}};
    return std::make_shared<const Mesh>(std::move(shape.vertices), std::move(levels), std::move(skin));
}

/// Each bone has its own piece, which lies there as if its joint weren't turned.
MeshRef MakeHand() {
    // The right hand's joints serve for both sides, as each piece is symmetrical in x and goes
    // where its own bone goes.
    HandJoints joints;
    ShapeHand("open", HandSide::Right, {}, joints);
    Shape shape;
    MeshSkin skin;
    const auto follow = [&](std::size_t bone) {
        // Resizing fills in only the vertices added since the last call, and earlier ones keep
        // their bone. It has to run after each piece, before the next is added; a tip adds none
        // and changes nothing.
        skin.vertices.resize(shape.vertices.size(), {{std::uint8_t(bone)}, {255}});
    };
    for (std::size_t i = 0; i < HandJointCount; ++i) {
        const JointPose& joint = joints[i];
        skin.rests.push_back(joint.position);
        const auto kind = HandJoint(i);
        // True for 5, 10, 15, 20 and 25. A tip ends its finger: the joint at i + 1 would belong to
        // the next finger, or lie past the end of the array.
        const bool isTip =
            kind == HandJoint::ThumbTip || (i > std::size_t(HandJoint::ThumbTip) && (i - 5) % 5 == 0);
        if (kind == HandJoint::Palm)
            Add(shape, {joint.position - Vector3(0, 0.002f, 0.018f),
                        joint.position + Vector3(0, -0.002f, 0.012f), 0.034f, 0.036f, 0.36f});
        else if (kind == HandJoint::Wrist)
            Add(shape, {joint.position - Vector3(0, 0, 0.008f), joint.position + Vector3(0, 0, 0.022f),
                        0.022f, 0.027f, 0.6f});
        else if (!isTip)
            Add(shape, {joint.position,
                        joint.position + Vector3(0, 0, glm::distance(joint.position, joints[i + 1].position)),
                        joint.radius, joints[i + 1].radius});
        follow(i);
    }
    return MeshOf(std::move(shape), std::move(skin));
}

MeshRef MakeController() {
    Shape shape;
    const Quaternion toAim = FromEuler({45, 0, 0}); // the fist's thumb stands up, and the front looks ahead
    // Both ends turn about the origin, where the grip is, so the parts keep their lengths and
    // their places to each other.
    const auto add = [&](Capsule part, int sides) {
        part.from = toAim * part.from;
        part.to = toAim * part.to;
        Add(shape, part, sides);
    };
    add({{0, -0.045f, -0.045f}, {0, -0.004f, 0.012f}, 0.014f, 0.017f}, 20); // the handle
    add({{0, 0.004f, 0.012f}, {0, 0.002f, 0.038f}, 0.022f, 0.020f, 0.62f}, 20);
    add({{0, 0.018f, 0.014f}, {0, 0.024f, 0.013f}, 0.0055f, 0.0065f}, 14); // the stick
    add({{0, -0.014f, 0.036f}, {0, -0.022f, 0.030f}, 0.006f, 0.005f}, 14); // the trigger
    return MeshOf(std::move(shape));
}

// Each side adds two vertices, the near one at an even index and the far one after it, so corners
// are found as side * 2 + end. The far radius of 0.35 makes the ray taper.
MeshRef MakeRay() {
    Shape shape;
    constexpr int Sides = 8;
    for (int side = 0; side < Sides; ++side) {
        const float around = glm::two_pi<float>() * float(side) / Sides;
        const Vector3 outward(std::cos(around), std::sin(around), 0);
        for (const float z : {0.0f, 1.0f}) {
            MeshVertex vertex{.position = outward * (z == 0 ? 0.5f : 0.35f) + Vector3(0, 0, z)};
            vertex.SetNormal(outward);
            shape.vertices.push_back(vertex);
        }
        const auto at = [&](int next, int end) { return std::uint32_t((side + next) % Sides * 2 + end); };
        shape.corners.insert(shape.corners.end(),
                             {at(0, 0), at(1, 0), at(0, 1), at(1, 0), at(1, 1), at(0, 1)});
    }
    return MeshOf(std::move(shape));
}

MeshRef MakeDot() {
    Shape shape;
    // Practically a ball. The ends lie a hair apart because Add needs a direction between them.
    Add(shape, {{}, {0, 0, 1e-4f}});
    return MeshOf(std::move(shape));
}

} // namespace

MeshRef HandMesh() { return SharedMesh<MakeHand>(); }
MeshRef ControllerMesh() { return SharedMesh<MakeController>(); }
MeshRef RayMesh() { return SharedMesh<MakeRay>(); }
MeshRef DotMesh() { return SharedMesh<MakeDot>(); }

} // namespace Engine
