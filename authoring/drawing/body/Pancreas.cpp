#include "authoring/drawing/body/Pancreas.h"

#include "authoring/drawing/body/Belly.h"
#include "authoring/drawing/body/Colon.h"
#include "authoring/drawing/body/GreatVessels.h"
#include "authoring/drawing/body/Kidneys.h"
#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/body/Stomach.h"
#include "authoring/drawing/body/VesselTables.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Pipes.h"

namespace Drawing {

namespace {

/// From the neck over the spine to the spleen: its upper and its lower edge.
const Curve Body{{{-1.6f, 111.6f, 3.1f, 0.85f},
                  {-0.3f, 112.5f, 3.7f, 0.72f},
                  {1.2f, 113.2f, 3.3f, 0.78f},
                  {3.0f, 114.0f, 2.2f, 0.82f},
                  {5.2f, 115.4f, 0.2f, 0.76f},
                  {7.3f, 117.0f, -0.9f, 0.64f},
                  {8.5f, 117.6f, -1.4f, 0.45f}}},
    LowerEdge{{{-1.8f, 110.6f, 3.1f, 0.9f},
               {-0.4f, 111.6f, 3.7f, 0.7f},
               {1.2f, 112.2f, 3.3f, 0.75f},
               {3.0f, 112.9f, 2.2f, 0.78f},
               {5.2f, 114.3f, 0.2f, 0.7f},
               {7.3f, 116.2f, -0.9f, 0.6f},
               {8.4f, 117.1f, -1.4f, 0.42f}}};
const std::vector<Curve> Duct{
    {{{-4.41f, 109.47f, 2.12f, 0.13f}, // in the wall of the bile duct
      {-3.9f, 109.65f, 2.5f, 0.2f},
      {-2.8f, 110.4f, 3.2f, 0.2f},
      {-1.6f, 111.25f, 3.55f, 0.15f},
      {-0.3f, 112.05f, 3.72f, 0.15f},
      {1.2f, 112.7f, 3.5f, 0.15f},
      {3.0f, 113.4f, 2.35f, 0.14f},
      {5.25f, 114.9f, 0.4f, 0.12f},
      {7.1f, 116.5f, -0.7f, 0.08f}}},
    {{{-4.3f, 111.6f, 2.7f, 0.11f}, {-3.4f, 111.4f, 3.2f, 0.13f}, {-2.1f, 110.9f, 3.35f, 0.13f}}},
    {{{-2.5f, 107.9f, 3.1f, 0.09f}, {-2.8f, 109.3f, 3.0f, 0.12f}, {-2.7f, 110.4f, 3.2f, 0.13f}}}};

float DuctSurface(vec3 p) {
    return min(Around(p, Duct[0], 12), min(Around(p, Duct[1], 4), Around(p, Duct[2], 4)));
}

/// The vessels of the spleen lie in grooves, the artery in its upper border and the vein in its back.
float Pancreas(vec3 p) {
    static const Wire artery(Eased(TrunkOf(BellyArteries(), "04430050"), 4), 40),
        vein(Eased(TrunkOf(BellyVeins(), "05430020"), 4), 40);
    const float grooved = Carve(PancreasSurface(p), min(artery.Distance(p), vein.Distance(p)) - 0.03f, 0.15f);
    return Carve(grooved, DuctSurface(p) - 0.03f, 0.03f);
}

/// Thin and bent like the dome that it leans on, with notches in its front edge.
float Spleen(vec3 p) {
    const vec3 q = TurnX(TurnZ(p - vec3(9.6f, 118.6f, -3.4f), -12), -28);
    // It may lie closer to the ribs than the bowel.
    const float room = max(BellyRoom(p) - 1.2f * smoothstep(113.0f, 119.0f, p.y), BeyondWall(p) + 0.26f);
    float spleen =
        Overlap(Ellipsoid(q, {4.2f, 7.6f, 5.2f}), Overlap(BelowDiaphragm(p) + 0.4f, room, 2.5f), 1.6f);
    spleen = Overlap(spleen, 113.8f - p.y - 0.6f * (p.z + 4.5f), 3.2f); // round below
    spleen = Overlap(spleen, -2.3f - q.x, 1.4f);                        // flat towards the other organs
    if (spleen > 2)
        return spleen;
    const float hilum = Rod(q, {-1.9f, -2.4f, 0.6f}, {-2.1f, 2.2f, 0.4f}, 0.6f);
    spleen = Carve(Carve(spleen, ColonSurface(p) - 0.06f, 1.6f), hilum, 0.7f);
    spleen = Carve(Carve(spleen, StomachSurface(p) - 0.06f, 0.7f), KidneySurface(p) - 0.06f, 1.3f);
    spleen = Carve(spleen, PancreasSurface(p) - 0.1f, 0.9f);
    for (const vec2& notch :
         {vec2(117.4f, 1.6f), vec2(119.2f, 2.1f), vec2(120.8f, 2.4f)}) // in its front edge
        spleen = Carve(spleen, Rod(p, {7, notch}, {13, notch - vec2(0.3f, 0.2f)}, 0.32f), 0.35f);
    return spleen;
}

} // namespace

float PancreasSurface(vec3 p) {
    static const Wire body(Body, 16), lowerEdge(LowerEdge, 16);
    // The head fills the duodenum's bend, and its hook reaches behind the vessels of the bowel.
    const float head = Ellipsoid(TurnZ(p - vec3(-2.9f, 108.8f, 3.1f), -8), {2.3f, 3.5f, 1.2f});
    const float hook = Rod(p, {-2.6f, 107.3f, 2.8f}, {0.2f, 107.3f, 3.0f}, 1.2f, 0.6f);
    float pancreas = Join(Join(body.Distance(p), lowerEdge.Distance(p), 0.6f), Join(head, hook, 0.6f), 0.7f);
    if (pancreas > 1.5f)
        return pancreas;
    pancreas += 0.1f * Furrows(p, 1.1f) + 0.05f * Furrows(p + 9.0f, 0.7f);
    const float vessels = min(Rod(p, {-1.6f, 113.6f, 2.8f}, {-0.8f, 110.8f, 2.8f}, 0.56f),
                              Rod(p, {-0.8f, 110.8f, 2.8f}, {-0.5f, 107.4f, 5.1f}, 0.54f));
    const float great = min(FromWallOfAorta(p), FromWallsOfVenaeCavae(p)) - 0.4f; // small vessels lie on them
    const float others = min(min(StomachSurface(p), great), min(DuodenumSurface(p), KidneySurface(p)));
    return Carve(pancreas, min(others, vessels) - 0.04f, 0.2f);
}

Parts MakePancreas(float cell) {
    constexpr Organ Organs[] = {{"11430050", Pancreas, {{-5.6f, 104.8f, -3.4f}, {9.2f, 118.8f, 5}}},
                                {"06420010", Spleen, {{4, 109, -9}, {13.5f, 125, 3}}}};
    Parts parts;
    AppendOrgans(parts, Organs, cell * 0.8f);
    parts.push_back({Pipes(Duct, 0.07f), Tissue::Organ, "11430090"});
    return parts;
}

} // namespace Drawing
