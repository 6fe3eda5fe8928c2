#include "authoring/drawing/body/DeepBrain.h"

#include "authoring/drawing/body/Gyri.h"
#include "authoring/drawing/body/Hemisphere.h"
#include "authoring/drawing/body/Insula.h"
#include "authoring/drawing/shapes/Leaf.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

/// The corpus callosum's middle line, seen from the side, from the rostrum over the genu to the splenium.
const Curve CallosumLine{{{0, -1.42f, 1.9f, 0.08f},
                          {0, -0.98f, 3.00f, 0.20f},
                          {0, -0.10f, 3.48f, 0.46f},
                          {0, 0.70f, 3.00f, 0.40f},
                          {0, 1.29f, 1.70f, 0.30f},
                          {0, 1.51f, -0.25f, 0.28f},
                          {0, 1.28f, -2.20f, 0.28f},
                          {0, 0.72f, -3.45f, 0.39f},
                          {0, 0.16f, -3.72f, 0.48f}}};

float Callosum(vec3 p) {
    const float halfWidth = HalfWidthOfCallosum(p), aside = std::abs(p.x);
    const float lower = 0.08f * aside * aside * smoothstep(0.0f, 1.0f, p.y); // the trunk's sides
    const float line = Around(vec3(0, p.y + lower, p.z), CallosumLine, 30);
    // Towards the hemispheres, but for its thin beak.
    const float thinner =
        0.1f * smoothstep(0.3f * halfWidth, halfWidth, aside) * smoothstep(-1.1f, -0.3f, p.y);
    return Plate(line + thinner, aside - halfWidth, 0.18f);
}

/// From the hippocampus over the thalamus, beside its neighbour below the callosum, and down to the
/// mammillary body.
const Curve FornixLine{{{2.35f, -2.25f, 0.2f, 0.08f},
                        {2.45f, -1.85f, -1.2f, 0.12f},
                        {2.05f, -0.95f, -2.6f, 0.14f},
                        {1.10f, 0.30f, -2.80f, 0.15f},
                        {0.30f, 0.92f, -1.6f, 0.18f},
                        {0.14f, 1.00f, -0.2f, 0.17f},
                        {0.14f, 0.62f, 1.05f, 0.16f},
                        {0.35f, -0.35f, 1.45f, 0.13f},
                        {0.36f, -1.30f, 1.10f, 0.12f},
                        {0.26f, -2.10f, 0.55f, 0.10f}}};

float Fornix(vec3 p) { return Around(OnLeft(p), FornixLine, 30); }

float BetweenThalami(vec3 p) { return Ellipsoid(p - vec3(0, -0.60f, -0.25f), {0.4f, 0.20f, 0.27f}); }

/// An egg with its blunt end behind, below which the two geniculate bodies hang.
float Thalamus(vec3 left) {
    const float body = Ellipsoid(TurnY(left - vec3(0.86f, -0.67f, -0.45f), -20), {0.78f, 0.72f, 1.62f});
    const float pulvinar = Ellipsoid(left - vec3(1.36f, -0.74f, -1.60f), {0.76f, 0.60f, 0.82f});
    const float tubercle = Ellipsoid(left - vec3(0.50f, -0.42f, 0.62f), {0.36f, 0.34f, 0.50f});
    const float geniculates = min(Ellipsoid(left - vec3(1.80f, -1.24f, -1.42f), {0.26f, 0.20f, 0.36f}),
                                  Ellipsoid(left - vec3(1.24f, -1.32f, -1.86f), {0.25f, 0.18f, 0.27f}));
    const float all = Join(Join(Join(body, pulvinar, 0.6f), tubercle, 0.45f), geniculates, 0.12f);
    // Its flat inner face is the wall of the third ventricle, in which both sides meet at one place.
    return Join(Overlap(all, 0.14f - left.x, 0.06f), max(BetweenThalami(left), 0.005f - left.x), 0.06f);
}

const Curve CaudateLine{{{1.05f, -0.35f, 2.75f, 0.50f},
                         {1.15f, 0.10f, 2.10f, 0.68f},
                         {1.45f, 0.62f, 0.70f, 0.42f},
                         {1.85f, 0.72f, -0.90f, 0.25f},
                         {2.35f, 0.20f, -2.30f, 0.17f},
                         {2.85f, -0.75f, -2.40f, 0.13f},
                         {2.95f, -1.55f, -1.30f, 0.11f},
                         {2.65f, -1.85f, 0.30f, 0.10f}}};

float Caudate(vec3 left) { return Around(left, CaudateLine, 25); }

float Putamen(vec3 left) {
    return Ellipsoid(TurnY(TurnZ(left - vec3(2.62f, -0.30f, 0.95f), 12), -8), {0.42f, 1.15f, 1.85f});
}

float Pallidus(vec3 left) {
    const float cone = Ellipsoid(TurnY(left - vec3(2.10f, -0.62f, 0.75f), -8), {0.52f, 0.72f, 1.25f});
    return max(cone, 0.04f - Putamen(left));
}

/// Its fibres draw furrows on it. Bridges of grey matter lead to the caudate nucleus, whose head it meets.
float PutamenWithBridges(vec3 left) {
    const float lines = std::abs(std::sin(4.2f * left.z + 1.2f * left.y));
    float shape = Putamen(left) + 0.04f * (1 - lines) * (1 - lines);
    for (const float z : {2.05f, 1.5f, 0.95f, 0.4f, -0.15f})
        shape = Join(shape, Rod(left, {2.45f, 0.55f, z}, {1.55f, 0.55f, z + 0.25f}, 0.10f, 0.07f), 0.14f);
    shape = Join(shape, Rod(left, {1.45f, -0.45f, 2.60f}, {2.35f, -0.60f, 1.95f}, 0.32f, 0.40f), 0.3f);
    return max(shape, 0.01f - min(Caudate(left), Pallidus(left)));
}

/// An almond.
float Amygdala(vec3 left) {
    const float front = Ellipsoid(left - vec3(2.10f, -1.92f, 1.78f), {0.54f, 0.48f, 0.56f});
    return Join(front, Ellipsoid(left - vec3(2.28f, -2.02f, 1.25f), {0.44f, 0.34f, 0.50f}), 0.3f);
}

/// Its head has the shape of a paw, and a row of small teeth runs along its inner side.
float Hippocampus(vec3 left) {
    static const Curve line{{{2.25f, -2.70f, 1.15f, 0.42f},
                             {2.50f, -2.55f, 0.30f, 0.44f},
                             {2.65f, -2.32f, -0.80f, 0.36f},
                             {2.45f, -1.85f, -1.90f, 0.30f},
                             {1.95f, -1.15f, -2.75f, 0.18f}}};
    const float toes = 0.08f * std::cos(left.x * 11) * smoothstep(0.3f, 0.9f, left.z);
    const float inside = smoothstep(2.45f, 2.15f, left.x + 0.1f * left.z) * smoothstep(0.6f, 0.2f, left.z);
    const float teeth = 0.035f * inside * std::cos(left.z * 16);
    return max(Around(left, line, 20) + toes + teeth, 0.04f - Amygdala(left));
}

/// Between thalamus, callosum and caudate nucleus, which bulge into it; with horns to the front, back and
/// down.
float AroundVentricle(vec3 left) {
    static const Curve main{{{0.62f, 0.15f, 3.05f, 0.26f},
                             {0.62f, 0.72f, 1.90f, 0.32f},
                             {0.68f, 1.02f, 0.40f, 0.26f},
                             {0.95f, 0.95f, -1.30f, 0.28f},
                             {1.70f, 0.45f, -3.00f, 0.46f},
                             {2.45f, -0.45f, -3.45f, 0.52f},
                             {3.00f, -1.35f, -2.50f, 0.36f},
                             {3.10f, -1.90f, -0.90f, 0.22f},
                             {2.85f, -2.10f, 0.60f, 0.16f}}};
    static const Curve back{
        {{2.10f, -0.10f, -3.60f, 0.42f}, {2.05f, -0.15f, -4.80f, 0.28f}, {1.75f, -0.25f, -6.10f, 0.10f}}};
    return Join(Around(left, main, 27), Around(left, back, 6), 0.3f);
}

float LateralVentricle(vec3 left) {
    const float room = AroundVentricle(left);
    if (room > 0.5f)
        return room;
    const float around = min(Caudate(left), min(Hippocampus(left), Thalamus(left)));
    return Carve(room, around - 0.03f, 0.08f);
}

float ThirdVentricle(vec3 p) {
    const vec2 side(p.z, p.y);
    const float outline = min(length((side - vec2(0.1f, -0.75f)) / vec2(1.6f, 0.85f)) - 1,
                              length((side - vec2(0.95f, -1.55f)) / vec2(0.6f, 0.75f)) - 1);
    return Carve(Plate(outline * 0.75f, std::abs(p.x) - 0.11f, 0.08f), BetweenThalami(p), 0.04f);
}

/// A tent between pons and cerebellum, with recesses to both sides.
float FourthVentricle(vec3 p) {
    const vec3 left = OnLeft(p);
    const float floor = min(Rod(p, {0, -3.05f, -2.25f}, {0, -4.50f, -2.61f}, 0.16f, 0.12f),
                            Rod(p, {0, -4.50f, -2.61f}, {0, -5.70f, -3.55f}, 0.12f, 0.08f));
    const float roof = Ellipsoid(p - vec3(0, -4.10f, -2.72f), {0.62f, 0.85f, 0.36f});
    const float recess = Rod(left, {0.2f, -4.55f, -2.70f}, {1.30f, -4.78f, -2.65f}, 0.16f, 0.08f);
    return Join(Join(floor, roof, 0.2f), recess, 0.15f);
}

float Mammillary(vec3 p) { return Ball(OnLeft(p) - vec3(0.22f, -2.27f, 0.42f), 0.24f); }

/// The third ventricle's floor in the middle, from the commissure in front of the fornix over the funnel to
/// the midbrain.
const Curve FloorLine{{{0, -0.95f, 1.74f, 0.14f},
                       {0, -1.35f, 1.76f, 0.06f},
                       {0, -2.10f, 1.66f, 0.06f},
                       {0, -2.42f, 1.30f, 0.08f},
                       {0, -2.42f, 1.05f, 0.11f},
                       {0, -2.26f, 0.72f, 0.13f},
                       {0, -1.98f, 0.30f, 0.13f},
                       {0, -1.80f, -0.25f, 0.15f}}};

/// The walls of the third ventricle below the thalami: widest behind the optic tracts, they come together in
/// front and above the midbrain, and hang down into the funnel of the pituitary gland.
float Hypothalamus(vec3 p) {
    const vec3 left = OnLeft(p);
    const float middle = Ellipsoid(TurnX(left - vec3(0.16f, -1.38f, 0.78f), 24), {0.56f, 0.76f, 1.08f});
    const float front = Ellipsoid(left - vec3(0.10f, -1.50f, 1.22f), {0.34f, 0.82f, 0.60f});
    const float behind = Rod(left, {0.24f, -1.45f, 0.10f}, {0.24f, -1.40f, -1.15f}, 0.42f, 0.18f);
    const float wall = Join(Join(middle, front, 0.2f), behind, 0.3f);
    const float floor = Plate(Around(vec3(0, p.y, p.z), FloorLine, 30), left.x - 0.20f, 0.06f);
    const float funnel = min(Rod(p, {0, -1.95f, 1.08f}, {0, -2.50f, 1.15f}, 0.40f, 0.17f),
                             Rod(p, {0, -2.50f, 1.15f}, {0, -3.15f, 1.35f}, 0.17f, 0.09f));
    const float all = Join(Join(Overlap(wall, 0.13f - left.x, 0.03f), floor, 0.2f), funnel, 0.15f);
    constexpr float Within = 0.06f; // the thalami
    return max(max(all, -Within - Thalamus(left)), 0.02f - ThirdVentricle(p));
}

/// In the saddle of the sphenoid bone, with its small hind lobe.
float Pituitary(vec3 p) {
    return Join(Ellipsoid(p - vec3(0, -3.33f, 1.50f), {0.62f, 0.32f, 0.34f}),
                Ellipsoid(p - vec3(0, -3.31f, 1.20f), {0.42f, 0.27f, 0.20f}), 0.05f);
}

float Pineal(vec3 p) {
    const float body = Ellipsoid(TurnX(p - vec3(0, -1.02f, -2.02f), 25), {0.22f, 0.20f, 0.36f});
    return Join(body, Rod(p, {0, -1.04f, -1.75f}, {0, -1.02f, -1.35f}, 0.07f), 0.08f);
}

/// Reaches a little into the folds and the callosum, so that no gap stays between them.
float WhiteMatter(vec3 left) {
    constexpr float Within = 0.08f, AroundCallosum = 0.25f;
    const float below = BelowCortex(left) - 0.25f;
    if (below > 0.6f)
        return below;
    const float callosum = Callosum(left);
    const float middle = min(max(BelowCallosum(left), AroundCallosum - callosum), callosum + Within + 0.02f);
    const float insula = min(BesideInsula(left), Insula(left));
    return max(below, 0.02f - min(min(DeepNuclei(left), AroundVentricle(left)), min(insula, middle)));
}

constexpr struct {
    const char* id;
    float (*shape)(vec3);
    Bounds bounds;
    float cell;
    Tissue tissue = Tissue::Brain;
} Middle[] =
    {
        {"07130110", Callosum, {{-1.7f, -1.8f, -4.6f}, {1.7f, 2.1f, 4.3f}}, 0.09f},
        {"07130130", Fornix, {{-2.8f, -2.5f, -3.2f}, {2.8f, 1.2f, 2}}, 0.09f},
        {"07130140", Hypothalamus, {{-1, -3.5f, -1.7f}, {1, -0.6f, 2.2f}}, 0.06f},
        {"07130150", Mammillary, {{-0.7f, -2.7f, 0}, {0.7f, -1.8f, 0.9f}}, 0.09f},
        {"07130160", Ventricles, {{-3.6f, -5.8f, -6.5f}, {3.6f, 1.6f, 3.6f}}, 0.10f},
        {"10130010", Pituitary, {{-0.9f, -3.9f, 0.4f}, {0.9f, -2.9f, 1.9f}}, 0.09f, Tissue::Organ},
        {"10130020", Pineal, {{-0.5f, -1.6f, -2.5f}, {0.5f, -0.7f, -1.4f}}, 0.08f, Tissue::Organ},
},
  Left[] = {
      {"07120230", Insula, {{1.9f, -2, -1.8f}, {4.6f, 1.9f, 3.5f}}, 0.11f},
      {"07120310", WhiteMatter, {{0, -4.8f, -8.6f}, {6.6f, 6.6f, 7.8f}}, 0.17f},
      {"07120320", Thalamus, {{-0.1f, -2, -2.7f}, {2.5f, 0.5f, 1.5f}}, 0.12f},
      {"07120330", Caudate, {{0, -2.3f, -2.9f}, {3.4f, 1.4f, 3.6f}}, 0.11f},
      {"07120340", PutamenWithBridges, {{1.0f, -1.8f, -1.3f}, {3.6f, 1.2f, 3.2f}}, 0.08f},
      {"07120350", Pallidus, {{1.2f, -1.7f, -0.9f}, {2.8f, 0.4f, 2.3f}}, 0.11f},
      {"07120360", Hippocampus, {{1.4f, -3.4f, -3.1f}, {3.4f, -0.8f, 1.8f}}, 0.11f},
      {"07120370", Amygdala, {{1.2f, -2.6f, 0.7f}, {3, -1.2f, 2.5f}}, 0.12f},
};

/// Between the front of the callosum and the fornix.
Mesh Septum() {
    const auto surface = [](vec2 at) {
        const vec4 callosum = CallosumLine.At(mix(0.17f, 0.69f, at.y));
        const vec4 fornix = FornixLine.At(mix(0.76f, 0.47f, at.y));
        const vec3 toMiddle(0, 1, 1), below = vec3(fornix) * toMiddle;
        const vec3 towards = vec3(callosum) * toMiddle - below;
        const float whole = length(towards), first = 0.85f * fornix.w / whole,
                    last = max(1 - 0.9f * callosum.w / whole, first + 0.01f);
        return below + towards * mix(first, last, at.x);
    };
    return Leaf(surface, 0.05f, 10, 24);
}

} // namespace

float DeepNuclei(vec3 left) {
    return min(min(min(Thalamus(left), Caudate(left)), min(Putamen(left), Pallidus(left))),
               min(Hippocampus(left), Amygdala(left)));
}

float Ventricles(vec3 p) {
    const vec3 left = OnLeft(p);
    const float foramen = Rod(left, {0, -0.25f, 1.15f}, {0.62f, 0.62f, 1.35f}, 0.10f);
    const float aqueduct = Rod(p, {0, -1.25f, -1.35f}, {0, -3.1f, -2.25f}, 0.09f);
    const float upper = Join(min(LateralVentricle(left), ThirdVentricle(p)), foramen, 0.06f);
    return Join(min(upper, FourthVentricle(p)), aqueduct, 0.06f);
}

Parts MakeDeepBrain(float cell) {
    const mat4 head = glm::translate(mat4(1), HeadAt);
    const auto draw = [&](const auto& piece) {
        Mesh mesh = Polygonise(piece.shape, piece.bounds, min(cell, piece.cell), 2.0f);
        mesh.DropCrumbs();
        return Part{mesh.Transformed(head), piece.tissue, piece.id};
    };
    Parts parts;
    for (const auto& piece : Middle)
        parts.push_back(draw(piece));
    for (const auto& piece : Left)
        AppendPair(parts, draw(piece));
    parts.push_back({Septum().Transformed(head), Tissue::Brain, "07130120"});
    return parts;
}

} // namespace Drawing
