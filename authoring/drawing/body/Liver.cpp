#include "authoring/drawing/body/Liver.h"

#include "authoring/drawing/body/Belly.h"
#include "authoring/drawing/body/Colon.h"
#include "authoring/drawing/body/Diaphragm.h"
#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/body/Stomach.h"
#include "authoring/drawing/shapes/Hose.h"
#include "authoring/drawing/shapes/Leaf.h"
#include "authoring/drawing/shapes/LeanTube.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Pipes.h"

namespace Drawing {

namespace {

constexpr Bounds Room{{-13.5f, 107, -8.5f}, {9, 128, 10.5f}};
constexpr float BetweenLobes = 0.7f; // where the ligament leaves the liver's front

/// The lower edge in front, which runs up from the right to the left.
float EdgeHeight(float x) {
    constexpr float From = -13, To = 8.2f;
    static const Curve edge{{{110.6f, 0, 0, 0},
                             {109.0f, 0, 0, 0},
                             {109.7f, 0, 0, 0},
                             {110.9f, 0, 0, 0},
                             {111.9f, 0, 0, 0},
                             {114.1f, 0, 0, 0},
                             {121.6f, 0, 0, 0}}};
    return edge.At((x - From) / (To - From)).x;
}

/// The underside is hollow: it rises from the edge to the porta and sinks again behind it. On the right it
/// lies on bowel and kidney, and on the left it bulges beside the stomach.
float AboveUnderside(vec3 p) {
    const float slope = p.z > 2 ? 0.42f : 0.16f, hollow = mix(1.1f, 2.5f, smoothstep(-6.5f, -3.5f, p.x));
    const float rise = hollow + slope * (1 - std::sqrt((p.z - 2) * (p.z - 2) + 1));
    const float quadrate = 0.9f * Hill(p.x, -1.6f, 1.7f) * Hill(p.z, 5.2f, 1.6f);
    const float bulge = 0.7f * Hill(p.x, 2.2f, 1.0f) * Hill(p.z, 2.6f, 1.4f);
    const float notches =
        1.3f * Hill(p.x, -5.3f, 1.4f) * smoothstep(3.5f, 6.0f, p.z) + 0.2f * Hill(p.x, BetweenLobes, 0.8f);
    return (EdgeHeight(p.x) + rise + notches - quadrate - bulge - p.y) * 0.85f;
}

/// The clefts around quadrate and caudate lobe, like an H: the round ligament's opens below and in front,
/// that of the closed vein to the back, and the porta lies between them.
float Clefts(vec3 p) {
    const float height = -AboveUnderside(p);
    const float beside = p.x - BetweenLobes - 0.12f * std::sin(1.1f * p.z);
    const float round =
        max(std::abs(beside) - 0.3f + mix(0.26f, 0.6f, smoothstep(4.5f, 7.0f, p.z)) * height, 2.6f - p.z);
    const float bend = 0.6f + 0.1f * (p.y - 117) + 0.15f * std::sin(0.9f * p.y);
    const float narrow = 0.36f - 0.08f * max(p.z, 0.0f) - 0.2f * max(p.y - 119.5f, 0.0f);
    const float closed = max(std::abs(p.x - bend) - narrow, p.z - 2.1f);
    const vec3 open(p.x, max(p.y, 116.2f - 0.1f * p.x), p.z);
    const float porta =
        min(Rod(open, {-3.8f, 116.5f, 2.6f}, {0.3f, 116.2f, 3.0f}, 0.7f, 0.6f),
            Rod(open, {-2.7f, 116.4f, 3.7f}, {0.3f, 116.2f, 3.2f}, 0.65f, 0.6f)); // before the vein
    return min(min(round, closed), porta);
}

/// Caudate and left lobe end before the spine and the stomach's entry. The former bulges; the latter is a
/// wedge.
float BehindMiddle(vec3 p) {
    const float caudate =
        0.05f + 0.7f * std::pow(std::abs(p.x + 0.1f), 2.0f) + 0.25f * Hill(p.y, 117.6f, 0.8f);
    const float left = 1.3f + 0.36f * (p.x - 1.2f);
    const float back = mix(min(caudate, 1.2f), left, smoothstep(0.5f, 1.3f, p.x));
    return Overlap(-2.6f - p.x - 0.5f * max(-p.z - 0.8f, 0.0f), p.z - back, 0.8f);
}

float HollowVein(vec3 p) {
    static const Curve vein{
        {{-1.75f, 124.5f, 1.1f, 1.25f}, {-2.1f, 120.5f, 0.5f, 1.2f}, {-1.9f, 113, 1.2f, 1.15f}}};
    return Around(p, vein, 6);
}

/// Its neck bends back to the cystic duct.
const Curve Gallbladder{{{-4.25f, 115.45f, 3.7f, 0.22f},
                         {-4.5f, 115.75f, 4.2f, 0.32f},
                         {-5.0f, 115.2f, 4.9f, 0.56f},
                         {-5.3f, 113.8f, 5.5f, 0.8f},
                         {-5.4f, 112.0f, 5.8f, 1.02f},
                         {-5.5f, 109.9f, 6.1f, 0.84f}}};

/// The common hepatic duct from where the right one begins, with the bile duct behind the duodenum, which
/// takes up the pancreas's, widens and ends as a papilla in there; the left one; and the gallbladder's, which
/// goes down beside the common one before it joins it.
const std::vector<Curve> Ducts{
    {{{-4.85f, 108.75f, 2.1f, 0.24f},
      {-4.65f, 109.15f, 2.1f, 0.34f},
      {-4.4f, 109.7f, 2.0f, 0.31f},
      {-3.95f, 110.8f, 1.65f, 0.27f},
      {-3.3f, 112.3f, 1.85f, 0.3f},
      {-3.0f, 113.5f, 2.45f, 0.28f},
      {-3.0f, 114.8f, 3.3f, 0.26f},
      {-2.95f, 116.3f, 3.75f, 0.25f},
      {-3.9f, 117.3f, 3.3f, 0.2f},
      {-5.6f, 118.1f, 2.6f, 0.14f}}},
    {{{-2.95f, 116.2f, 3.75f, 0.22f}, {-2.2f, 117.0f, 4.1f, 0.2f}, {0.2f, 118.0f, 4.0f, 0.14f}}},
    {{{-3.3f, 112.3f, 1.85f, 0.18f},
      {-3.75f, 113.0f, 1.95f, 0.17f},
      {-4.15f, 114.0f, 2.4f, 0.17f},
      {-4.25f, 114.8f, 3.05f, 0.17f},
      {-4.25f, 115.45f, 3.7f, 0.18f}}}};

/// The liver covers gallbladder and cystic duct from above only.
float GallbladderBed(vec3 p) {
    constexpr vec3 Duct(-4.2f, 115.6f, 3.0f), Neck(-4.5f, 115.6f, 4.1f), Body(-5.3f, 113.2f, 5.6f);
    const vec3 open(p.x, max(p.y, mix(Neck.y, Body.y, Saturate((p.z - Neck.z) / (Body.z - Neck.z)))), p.z);
    return min(GallbladderSurface(p),
               min(Rod(open, Duct, Neck, 0.25f, 0.35f), Rod(open, Neck, Body, 0.35f, 0.8f)));
}

/// Nothing but the diaphragm lies on its upper side: a dome that is highest on the right and runs out to the
/// left.
float BelowVault(vec3 p) {
    const float height = p.y - 112; // over its widest place
    const vec3 apart(p.x + 1.6f + 0.22f * height, height, p.z - 0.4f - 0.1f * height);
    const float longer = 0.18f * (std::sqrt(apart.x * apart.x + 6) - 2.5f); // to the left
    return Ellipsoid({0.765f * apart.x - longer, apart.y, apart.z}, {8.5f, 13.8f, 8.7f});
}

/// The ligament leaves a soft crease.
float Relief(vec3 p) {
    const float crease = 0.08f * Hill(p.x, BetweenLobes, 0.28f) * smoothstep(1.0f, 4.0f, p.z);
    return crease + 0.16f * (Noise(p * vec3(0.22f, 0.34f, 0.22f), 61) - 0.4f);
}

float Liver(vec3 p) {
    constexpr float Gap = 0.05f;
    const float toFront =
        smoothstep(-3.0f, 0.5f, p.z) * smoothstep(110.0f, 116.0f, p.y) * smoothstep(119.0f, 114.0f, p.y);
    const float room = max(BellyRoom(p) - 1.5f * toFront, BeyondWall(p) + 0.26f);
    const float vault = Overlap(BelowVault(p), room, 0.8f);
    const float thick = smoothstep(2.0f, 7.0f, p.x) + smoothstep(-5.5f, -9.5f, p.x); // at both ends
    float liver = Overlap(vault, AboveUnderside(p), mix(0.5f, 2.4f, thick));
    if (liver > 2)
        return liver;
    // Kidney, adrenal gland and the muscles of the loin.
    const float loin = Ellipsoid(p - vec3(-6.9f, 110.0f, -7.6f), {6.8f, 9.2f, 7.3f}),
                kidney = Ellipsoid(p - vec3(-7.4f, 110.6f, -2.0f), {3.2f, 5.6f, 2.5f}),
                gland = Rod(p, {-4.9f, 116.5f, -2.5f}, {-5.6f, 117.0f, -8.0f}, 1.5f, 3.2f);
    liver = Carve(liver, Join(Join(loin, kidney, 1.5f), gland, 2.0f), 1.6f);
    liver = Carve(liver, BehindMiddle(p), 0.9f);
    const vec3 open(p.x, max(p.y, 115.4f), p.z);                                     // below
    const float arteries = Rod(open, {1.1f, 115.4f, 0}, {1.4f, 115.4f, 2.8f}, 0.7f); // from the aorta
    liver = Carve(liver, min(StomachSurface(p), DuodenumSurface(p)) - Gap, 0.7f);
    liver = Carve(liver, ColonSurface(p) - Gap, 1.2f);
    liver = Carve(liver, GallbladderBed(p) - Gap, 0.4f);
    liver = Carve(liver, Clefts(p), 0.7f);
    liver = Carve(liver, arteries - Gap, 1.1f);
    return Carve(liver, min(HollowVein(p), OesophagusSurface(p)) - Gap, 0.45f) + Relief(p);
}

/// From the liver's upper side to diaphragm and belly wall, like a sickle.
vec3 Ligament(vec2 at) {
    static const Curve along{{{BetweenLobes, 113.0f, 8.7f, 0},
                              {BetweenLobes, 114.5f, 8.8f, 0},
                              {BetweenLobes, 117.0f, 8.4f, 0},
                              {BetweenLobes, 119.8f, 7.3f, 0},
                              {BetweenLobes, 122.0f, 5.8f, 0},
                              {BetweenLobes, 123.6f, 3.9f, 0}}};
    constexpr float Step = 0.1f, Furthest = 4, Widest = 2.6f;
    vec3 hold = Onto(Liver, vec3(along.At(at.y)), -0.12f);
    hold.x = BetweenLobes;
    const vec3 out = normalize(SlopeOf(Liver, hold) * vec3(0, 1, 1));
    float room = 0.3f;
    while (room < Furthest && max(BellyRoom(hold + room * out), BelowDiaphragm(hold + room * out)) < -0.1f)
        room += Step;
    const float sickle = Widest * std::sqrt(1 - at.y * at.y * at.y) + 0.1f;
    const float width = room * sickle / std::pow(std::pow(room, 4.0f) + std::pow(sickle, 4.0f), 0.25f);
    hold.y -= 0.45f * smoothstep(0.08f, 0.0f, at.y); // it ends in its cord
    return hold + width * (1 - at.x) * out;
}

/// What is left of the umbilical vein: a cord along the belly wall, and in its cleft to the porta. As where
/// that wall is opened, it ends shortly below the liver.
Mesh RoundLigament() {
    constexpr float Thickness = 0.2f, Gap = 0.04f;
    Curve cord;
    for (const float height : {109.8f, 111.2f, 112.7f}) {
        const float front = FrontOfBelly(BetweenLobes, height) - Gap - Thickness;
        cord.points.push_back({BetweenLobes, height, front, Thickness});
    }
    cord.points.insert(cord.points.end(), {{BetweenLobes, 113.0f, 7.5f, Thickness},
                                           {BetweenLobes, 113.6f, 6.2f, Thickness},
                                           {BetweenLobes, 114.8f, 4.4f, Thickness}});
    return MakeLeanTube({.path = cord, .around = 7, .exactness = 2});
}

} // namespace

float GallbladderSurface(vec3 p) { return Around(p, Gallbladder, 14); }

Parts MakeLiver(float cell) {
    constexpr Organ Organs[] = {{"11430010", Liver, Room}};
    Parts parts;
    AppendOrgans(parts, Organs, cell * 0.8f);
    parts.push_back(
        {MakeHose({.path = Gallbladder, .wall = 0.16f, .rings = 80, .around = 18, .isBlindAtEnd = true}),
         Tissue::Organ, "11430060"});
    parts.push_back({Pipes(Ducts, 0.09f), Tissue::Organ, "11430070"});
    parts.push_back({Leaf(Ligament, 0.1f, 3, 24), Tissue::Ligament, "11430080"});
    parts.back().mesh.Append(RoundLigament());
    return parts;
}

} // namespace Drawing
