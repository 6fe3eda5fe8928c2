#include "authoring/drawing/body/Pancreas.h"

#include "authoring/drawing/body/Belly.h"
#include "authoring/drawing/body/Colon.h"
#include "authoring/drawing/body/Kidneys.h"
#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/body/Stomach.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Pipes.h"

namespace Drawing {

namespace {

/// From the head within the duodenum's bend over the spine to the spleen.
const Curve Body{{{-3.5f, 110.4f, 2.0f, 1.35f},
                  {-2.0f, 111.2f, 2.8f, 1.15f},
                  {-0.2f, 112.4f, 2.8f, 0.95f},
                  {2.6f, 113.4f, 2.2f, 1.05f},
                  {5.2f, 114.9f, 0.2f, 0.85f},
                  {7.3f, 116.6f, -0.8f, 0.66f},
                  {8.4f, 117.3f, -1.3f, 0.42f}}};
const std::vector<Curve> Duct{
    {{{-4.6f, 109.4f, 1.8f, 0.2f},
      {-3.2f, 110.4f, 2.1f, 0.2f},
      {-1.8f, 111.3f, 2.6f, 0.19f},
      {-0.2f, 112.4f, 2.6f, 0.18f},
      {2.6f, 113.4f, 1.8f, 0.16f},
      {5.2f, 114.9f, 0.1f, 0.14f},
      {7.1f, 116.4f, -0.75f, 0.09f}}},
    {{{-4.4f, 111.4f, 1.9f, 0.11f}, {-3.0f, 111.3f, 2.3f, 0.13f}, {-1.9f, 111.3f, 2.8f, 0.13f}}},
    {{{-2.6f, 108.4f, 2.6f, 0.09f}, {-2.9f, 109.6f, 2.2f, 0.12f}, {-2.9f, 110.5f, 2.3f, 0.12f}}}};

float DuctSurface(vec3 p) {
    return min(Around(p, Duct[0], 12), min(Around(p, Duct[1], 4), Around(p, Duct[2], 4)));
}

float Pancreas(vec3 p) { return Carve(PancreasSurface(p), DuctSurface(p) - 0.03f, 0.03f); }

/// Thin and bent like the dome that it leans on, with notches in its front edge.
float Spleen(vec3 p) {
    const vec3 q = TurnX(TurnZ(p - vec3(10.0f, 116.6f, -3.0f), -12), -28);
    float spleen = Overlap(Ellipsoid(q, {3.1f, 5.6f, 4.1f}), BellyRoom(p), 0.9f);
    spleen = Overlap(spleen, -1.5f - q.x, 1.2f); // flat towards the other organs
    const float hilum = Rod(q, {-2.6f, -1.8f, 0.4f}, {-2.6f, 2.2f, 0.4f}, 0.55f);
    const float others = min(min(StomachSurface(p), KidneySurface(p)), ColonSurface(p));
    spleen = Carve(Carve(spleen, others - 0.06f, 0.7f), hilum, 0.7f);
    spleen = Carve(spleen, Around(p, Body, 16) - 0.1f, 0.9f);
    for (const float height : {116.6f, 118.3f, 119.6f}) // notches in its front edge
        spleen = Carve(spleen, Rod(p, {7, height, 1.35f}, {13, height - 0.3f, 1.15f}, 0.32f), 0.35f);
    return spleen;
}

} // namespace

float PancreasSurface(vec3 p) {
    const float uncinate = Rod(p, {-3.2f, 108.8f, 2.4f}, {-0.9f, 108.4f, 2.9f}, 1.15f, 0.65f);
    float pancreas = Join(Around(p, Body, 16), uncinate, 0.7f);
    if (pancreas > 1.5f)
        return pancreas;
    pancreas += 0.13f * Furrows(p, 1.25f);
    return Carve(pancreas, min(StomachSurface(p), min(DuodenumSurface(p), KidneySurface(p))) - 0.05f, 0.25f);
}

Parts MakePancreas(float cell) {
    constexpr Organ Organs[] = {{"11430050", Pancreas, {{-5.6f, 106.8f, -3.4f}, {9.2f, 118.6f, 5}}},
                                {"06420010", Spleen, {{4, 109.6f, -9}, {13.5f, 123, 2}}}};
    Parts parts;
    AppendOrgans(parts, Organs, cell * 0.8f);
    parts.push_back({Pipes(Duct, 0.07f), Tissue::Organ, "11430090"});
    return parts;
}

} // namespace Drawing
