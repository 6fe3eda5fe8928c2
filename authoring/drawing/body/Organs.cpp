#include "authoring/drawing/body/Organs.h"

namespace Drawing {

namespace {

constexpr vec3 HeartAt(1.9f, 130.3f, 3.6f);

/// A shallow trench where `distance` is 0.
float Groove(float distance) { return std::exp(-distance * distance * 5); }

} // namespace

void AppendOrgans(Parts& parts, std::span<const Organ> organs, float cell) {
    for (const Organ& organ : organs) {
        Mesh mesh = Polygonise(organ.shape, organ.bounds, cell, 2.5f);
        mesh.Polish(2);
        const Part part{mesh, Tissue::Organ, organ.id};
        if (organ.isPair)
            AppendPair(parts, part);
        else
            parts.push_back(part);
    }
}

float UprightHeart(vec3 q) {
    float heart = Ellipsoid(q - vec3(0, -0.6f, 0.3f), {3.9f, 5.2f, 3.4f});
    heart = Join(heart, Ellipsoid(q - vec3(0.4f, -3.6f, 0.5f), {2.1f, 2.6f, 2.0f}), 1.8f);
    heart = Join(heart, Ellipsoid(q - vec3(-2.2f, 2.9f, -0.6f), {2.5f, 2.6f, 2.6f}), 1.2f);
    heart = Join(heart, Ellipsoid(q - vec3(2.0f, 3.1f, -1.2f), {2.3f, 2.2f, 2.3f}), 1.2f);
    const float betweenChambers = q.x + 0.5f + 0.22f * q.y - 0.25f * std::sin(q.y * 0.9f);
    const float belowAtria = q.y - 1.7f + 0.15f * q.x;
    heart += 0.16f * Groove(betweenChambers) * Saturate(q.z) + 0.18f * Groove(belowAtria);
    return heart * 0.85f;
}

vec3 InChest(vec3 p) { return HeartAt + TurnZ(TurnY(p, -25), 38); }

Part MakeHeart(float cell) {
    const auto heart = [](vec3 p) { return UprightHeart(TurnY(TurnZ(p - HeartAt, -38), 25)); };
    return {Polygonise(heart, {HeartAt - 8.0f, HeartAt + 8.0f}, cell), Tissue::Heart, "08330010"};
}

Parts MakeAirway() {
    const Curve pipe{{{0, 151, 3.3f, 0.82f}, {0, 145, 1.9f, 0.82f}, {0, 139.5f, 0.4f, 0.82f}}};
    Parts parts = {{Tube(pipe), Tissue::Airway, "09330010"}};
    constexpr int Rings = 13, Pieces = 12;
    Mesh rings;
    for (int i = 0; i < Rings; ++i) {
        Curve ring; // open at the back
        for (int k = 0; k <= Pieces; ++k) {
            const float angle = glm::radians(-130 + 260.0f * k / Pieces);
            const float depth = mix(3.2f, 0.6f, i / float(Rings - 1));
            ring.points.push_back(
                {0.95f * std::sin(angle), 150.0f - i * 0.82f, depth + 0.95f * std::cos(angle), 0.30f});
        }
        rings.Append(Tube(ring, 30, 10));
    }
    parts.push_back({rings, Tissue::Cartilage, "09330020"});
    return parts;
}

} // namespace Drawing
