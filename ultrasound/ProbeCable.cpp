/*
 * Draws a cable as a tube along a curve from the probe's end to this object's own origin. After
 * each frame's updates it compares the probe's matrix with the one it last drew for, and builds a
 * new mesh only if they differ. Nothing is drawn until Follow has named a probe.
 */
#include "ultrasound/ProbeCable.h"

#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"
#include "ultrasound/PlainSurface.h"

#include <cmath>
#include <vector>

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

constexpr int Pieces = 48, Sides = 8;
constexpr float Radius = 0.0035f;

/// Between the second and the third of four points; it leaves them towards the others.
Vector3 Along(const std::array<Vector3, 4>& points, float share) {
    // A cubic Bézier curve: share 0 gives points[0] and share 1 gives points[3], while the two
    // between only pull it towards themselves.
    const float rest = 1 - share;
    return rest * rest * rest * points[0] + 3 * rest * rest * share * points[1] +
           3 * rest * share * share * points[2] + share * share * share * points[3];
}

MeshRef Tube(const std::array<Vector3, 4>& points) {
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    for (int piece = 0; piece <= Pieces; ++piece) {
        const float share = float(piece) / Pieces;
        // The direction comes from two places close by on either side. At the ends one of them
        // lies slightly outside 0 to 1, where the formula still holds.
        const Vector3 way = glm::normalize(Along(points, share + 0.01f) - Along(points, share - 0.01f));
        // The fixed vector lies along no axis, so a cable running straight along x, y or z still
        // gives a usable cross product.
        const Vector3 right = glm::normalize(glm::cross(Vector3(0.1f, 0.2f, 1), way)),
                      up = glm::cross(way, right);
        for (int side = 0; side < Sides; ++side) {
            const float angle = glm::radians(360.0f / Sides * float(side));
            const Vector3 outward = right * std::cos(angle) + up * std::sin(angle);
            vertices.push_back({.position = Along(points, share) + outward * Radius});
            vertices.back().SetNormal(outward);
            if (piece == Pieces)
                continue;
            const auto low = std::uint32_t(piece * Sides + side);
            // The remainder closes the ring: after side 7 comes side 0 again.
            const auto next = std::uint32_t(piece * Sides + (side + 1) % Sides);
            for (const std::uint32_t corner : {low, next, low + Sides, next, next + Sides, low + Sides})
                corners.push_back(corner);
        }
    }
    return std::make_shared<const Mesh>(std::move(vertices), std::move(corners));
}

} // namespace

void ProbeCable::OnCreated() { Object().Add<MeshRenderer>().SetMaterial(PlainSurface(color, 0.5f)); }

void ProbeCable::OnLateUpdate(float) {
    constexpr float Tail = 0.13f, Stiff = 0.16f; // along the probe, and how far it goes on like that
    // The zero matrix at the start differs from that of a placed probe, so the first update draws.
    // If only this object moves, the mesh stays as it was.
    if (!_probe || _probe->WorldMatrix() == _drawnFor)
        return;
    _drawnFor = _probe->WorldMatrix();
    const Vector3 start = Transform().PointToLocal(_probe->PointToWorld({0, 0, Tail}));
    const Vector3 further = Transform().PointToLocal(_probe->PointToWorld({0, 0, Tail + Stiff}));
    // The second point lies further along the probe and 0.08 higher, so the cable leaves nearly
    // straight and bends afterwards.
    Object().Get<MeshRenderer>()->SetMesh(
        Tube({start, further + Vector3(0, 0.08f, 0), Vector3(0.03f, 0.75f, start.z * 0.4f), Vector3(0)}));
}

} // namespace Brantor::Ultrasound
