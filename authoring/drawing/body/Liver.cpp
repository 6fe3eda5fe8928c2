#include "authoring/drawing/body/Liver.h"

#include "authoring/drawing/body/Belly.h"
#include "authoring/drawing/body/Colon.h"
#include "authoring/drawing/body/Kidneys.h"
#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/body/Stomach.h"
#include "authoring/drawing/shapes/Hose.h"
#include "authoring/drawing/shapes/Leaf.h"
#include "authoring/drawing/shapes/Pipes.h"

namespace Drawing {

namespace {

constexpr Bounds Room{{-13.5f, 107, -8.5f}, {9, 125, 10}};
constexpr vec3 Porta(-2.6f, 115.3f, 2.2f);

/// The lower edge in front, which runs up from the right to the left.
float EdgeHeight(float x) {
    constexpr float From = -13, To = 8.2f;
    static const Curve edge{{{110.8f, 0, 0, 0},
                             {109.2f, 0, 0, 0},
                             {110.2f, 0, 0, 0},
                             {112.0f, 0, 0, 0},
                             {113.9f, 0, 0, 0},
                             {116.2f, 0, 0, 0},
                             {120.2f, 0, 0, 0}}};
    return edge.At((x - From) / (To - From)).x;
}

/// The underside is hollow: it rises from the edge to the porta and sinks again behind it.
float AboveUnderside(vec3 p) {
    const float slope = p.z > 2 ? 0.42f : 0.16f;
    const float rise = 2.5f + slope * (1 - std::sqrt((p.z - 2) * (p.z - 2) + 1));
    return (EdgeHeight(p.x) + rise - p.y) * 0.85f;
}

/// Bowel and kidney lie there, and leave the lobe a sharp edge.
float BelowRightLobe(vec3 p) { return Ellipsoid(p - vec3(-5.6f, 106.0f, -0.6f), {5.8f, 8.0f, 7.8f}); }

/// Between the hollow vein and the cleft beside the left lobe.
float CaudateLobe(vec3 p) {
    return Join(Ellipsoid(p - vec3(-0.5f, 117.4f, 0.4f), {1.3f, 2.7f, 1.3f}),
                Rod(p, {-1.0f, 116.8f, 0.6f}, {-3.6f, 117.6f, 0.4f}, 0.8f), 0.6f);
}

/// The clefts around quadrate and caudate lobe, like an H.
float Clefts(vec3 p) {
    const float teres = Rod(p, {0.9f, 114.8f, 8.6f}, {0.1f, 116.4f, 2.6f}, 0.32f, 0.42f);
    static const Curve venosum{{{0.2f, 116.6f, 2.0f, 0.32f},
                                {0.9f, 118.0f, 0.7f, 0.32f},
                                {1.2f, 120.4f, 0.3f, 0.3f},
                                {1.2f, 123.4f, 0.1f, 0.25f}}};
    const float porta = Rod(p, Porta - vec3(0.9f, 0, 0.1f), {0.0f, 116.0f, 2.3f}, 0.8f, 0.55f);
    return min(min(teres, Around(p, venosum, 8)), porta);
}

float HollowVein(vec3 p) {
    static const Curve vein{
        {{-1.75f, 124.5f, 1.1f, 1.25f}, {-2.1f, 120.5f, 0.5f, 1.2f}, {-1.9f, 113, 1.2f, 1.15f}}};
    return Around(p, vein, 6);
}

const Curve Gallbladder{{{-3.3f, 115.0f, 3.4f, 0.35f},
                         {-3.9f, 114.4f, 4.2f, 0.6f},
                         {-4.9f, 113.1f, 5.2f, 0.95f},
                         {-5.8f, 111.8f, 6.1f, 1.12f},
                         {-6.4f, 110.8f, 6.7f, 0.92f}}};

/// Both hepatic ducts, the common one with the bile duct behind the duodenum, and the gallbladder's.
const std::vector<Curve> Ducts{
    {{{-4.9f, 109.6f, 1.7f, 0.27f},
      {-4.0f, 110.8f, 1.5f, 0.28f},
      {-3.0f, 113.2f, 1.7f, 0.3f},
      {-2.9f, 115.2f, 2.3f, 0.28f},
      {-3.8f, 116.4f, 2.0f, 0.22f},
      {-5.6f, 117.4f, 1.4f, 0.14f}}},
    {{{-2.9f, 115.0f, 2.3f, 0.24f}, {-1.9f, 116.2f, 2.5f, 0.22f}, {0.2f, 117.2f, 3.0f, 0.14f}}},
    {{{-3.0f, 113.8f, 1.9f, 0.2f},
      {-2.8f, 114.5f, 2.7f, 0.18f},
      {-3.1f, 114.9f, 3.2f, 0.2f},
      {-3.5f, 114.8f, 3.7f, 0.2f}}}};

constexpr float BetweenLobes = 0.7f; // where the ligament leaves the liver's front

/// The ligament leaves a soft crease.
float Crease(vec3 p) { return 0.2f * Hill(p.x, BetweenLobes, 0.24f) * smoothstep(1.0f, 4.0f, p.z); }

float Liver(vec3 p) {
    constexpr float Gap = 0.05f;
    const float dome = BellyRoom(p);
    float liver = Overlap(dome, AboveUnderside(p), mix(0.35f, 1.6f, smoothstep(2.0f, 7.0f, p.x)));
    // Kidney, adrenal gland and the muscles of the loin.
    const float loin = Ellipsoid(p - vec3(-5.8f, 111.4f, -6.2f), {5.2f, 7.0f, 4.6f});
    liver = Carve(liver, min(BelowRightLobe(p), loin), 0.6f);
    const float besideSpine = max(-2.4f - p.x - 0.55f * max(-p.z - 1.2f, 0.0f), p.z - 0.3f);
    liver = Carve(liver, besideSpine, 1.2f);
    liver = Join(liver, max(CaudateLobe(p), dome), 0.4f);
    const float oesophagus = Rod(p, {2.3f, 119.9f, -1.3f}, {1.3f, 122.6f, -2.2f}, 0.95f);
    const float left = min(StomachSurface(p), min(ColonSurface(p), DuodenumSurface(p)));
    liver = Carve(Carve(liver, min(left, KidneySurface(p)) - Gap, 1.0f), GallbladderSurface(p) - Gap, 0.45f);
    return Carve(liver, min(min(HollowVein(p), oesophagus), Clefts(p)) - Gap, 0.3f) + Crease(p);
}

/// From the liver to the wall of the belly, down to the navel.
vec3 Ligament(vec2 at) {
    const float height = mix(107.0f, 123.2f, at.y);
    // In its lower edge it holds a cord that enters the liver's cleft.
    const float reach = height < 115 ? mix(0.2f, 2.0f, smoothstep(107.0f, 114.5f, height)) : 0.2f;
    return {BetweenLobes, height, FrontOfBelly(BetweenLobes, height) - reach * at.x};
}

} // namespace

float GallbladderSurface(vec3 p) { return Around(p, Gallbladder, 14); }

Parts MakeLiver(float cell) {
    constexpr Organ Organs[] = {{"11430010", Liver, Room}};
    Parts parts;
    AppendOrgans(parts, Organs, cell);
    parts.push_back(
        {MakeHose({.path = Gallbladder, .wall = 0.16f, .rings = 26, .around = 18, .isBlindAtEnd = true}),
         Tissue::Organ, "11430060"});
    parts.push_back({Pipes(Ducts, 0.09f), Tissue::Organ, "11430070"});
    parts.push_back({Leaf(Ligament, 0.07f, 3, 30), Tissue::Ligament, "11430080"});
    return parts;
}

} // namespace Drawing
