#include "authoring/drawing/body/ReproductiveOrgans.h"

#include "authoring/drawing/body/Kidneys.h"
#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/shapes/Hose.h"
#include "authoring/drawing/shapes/Leaf.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Polygoniser.h"

namespace Drawing {

namespace {

/// Leans forwards over the bladder.
float UterusSurface(vec3 p) {
    static const Curve body{{{0, 89.3f, -1.55f, 0.86f},
                             {0, 90.3f, -1.55f, 0.98f},
                             {0, 91.2f, -1.35f, 0.90f},
                             {0, 91.9f, -1.0f, 0.94f}, // the waist above its neck
                             {0, 92.7f, -0.4f, 1.22f},
                             {0, 93.4f, 0.5f, 1.38f},
                             {0, 93.9f, 1.2f, 1.42f}}};
    const float wide = smoothstep(91.6f, 93.4f, p.y + 0.35f * p.z); // the neck is round, the body flat
    const vec3 narrow(p.x * mix(0.86f, 0.60f, wide), p.y, p.z);
    const float horns = Rod(OnLeft(p), {1.2f, 94.0f, 0.8f}, {2.4f, 94.35f, 0.6f}, 0.62f, 0.24f);
    return Join(Around(narrow, body, 16), horns, 0.7f);
}

/// The cavity is a flat triangle; a canal leads from it through the neck.
float Uterus(vec3 p) {
    const vec3 left = OnLeft(p);
    float cavity = Rod(p, {0, 88, -1.5f}, {0, 92.2f, -1.0f}, 0.15f, 0.15f);
    for (const float aside : {0.0f, 0.5f, 1.0f, 1.5f})
        cavity = Join(cavity, Rod(left, {0, 92.2f, -1.0f}, {aside, 94.1f, 1.2f}, 0.15f), 0.15f);
    return Carve(UterusSurface(p), cavity, 0.08f);
}

/// Flat from front to back, and folded inside.
float Vagina(vec3 p) {
    static const Curve tube{{{0, 89.6f, -1.6f, 1.34f},
                             {0, 88.5f, -1.4f, 1.10f},
                             {0, 86.8f, -0.6f, 0.66f},
                             {0, 84.4f, 0.8f, 0.60f},
                             {0, 82.2f, 2.1f, 0.56f},
                             {0, 80.7f, 2.8f, 0.54f}}};
    const vec3 narrow(p.x * mix(0.68f, 0.46f, Hill(p.y, 86, 2.6f)), p.y, p.z);
    const float folds = 0.05f * Noise(vec3(p.x * 2.4f, p.y * 0.7f, p.z * 2.4f), 72);
    const float outside = (Around(narrow, tube, 16) + folds) * 0.9f;
    const float lumen =
        min(outside + 0.3f + 0.07f * std::sin(p.y * 5), Rod(p, {0, 82, 2.2f}, {0, 79.5f, 3.4f}, 0.26f));
    // Above, a collar holds the neck of the uterus.
    const float uterus = UterusSurface(p), collar = Overlap(uterus - 0.22f, p.y - 90.7f - 0.3f * p.z, 0.2f);
    const float wall = Join(Carve(outside, lumen, 0.08f), max(collar, 89.4f - p.y), 0.5f);
    return Carve(wall, uterus - 0.01f, 0.05f);
}

/// The outer and inner lips, and the clitoris with its limbs along the pubic bones.
float Vulva(vec3 p) {
    // Lips are thin and high: they are followed in spaces that are wider and lower.
    constexpr vec3 Lower(1, 0.5f, 1);
    static const Curve outer{
        {vec4(vec3(0.35f, 84.5f, 7.9f) * Lower, 0.52f), vec4(vec3(1.05f, 82.7f, 6.4f) * Lower, 0.74f),
         vec4(vec3(1.20f, 81.7f, 3.6f) * Lower, 0.76f), vec4(vec3(1.05f, 81.2f, 1.2f) * Lower, 0.6f),
         vec4(vec3(0.3f, 81.0f, -0.8f) * Lower, 0.36f)}};
    constexpr vec3 Scale(1.6f, 0.7f, 1);
    static const Curve inner{
        {vec4(vec3(0.1f, 83.1f, 7.2f) * Scale, 0.15f), vec4(vec3(0.34f, 81.6f, 5.6f) * Scale, 0.2f),
         vec4(vec3(0.42f, 80.9f, 3.6f) * Scale, 0.2f), vec4(vec3(0.24f, 80.7f, 1.6f) * Scale, 0.14f)}};
    static const Curve clitoris{
        {{0, 82.5f, 7.1f, 0.28f}, {0, 83.6f, 7.2f, 0.28f}, {0, 84.5f, 6.4f, 0.36f}, {0, 84.4f, 5.4f, 0.36f}}};
    const vec3 left = OnLeft(p);
    static const Curve limb{{{0.25f, 84.4f, 5.5f, 0.36f},
                             {0.85f, 84.1f, 4.3f, 0.44f},
                             {1.6f, 83.7f, 2.7f, 0.46f},
                             {2.1f, 83.4f, 1.5f, 0.34f}}};
    const float lips = min(Around(WithoutEdge(p) * Lower, outer, 18), Around(left * Scale, inner, 12) * 0.7f);
    static const Curve bulb{
        {{0.25f, 83.7f, 6.0f, 0.26f}, {0.95f, 83.1f, 4.3f, 0.62f}, {1.05f, 82.7f, 1.6f, 0.76f}}};
    const float erectile = Join(Around(p, clitoris, 8), Around(left, limb, 12), 0.2f);
    return Join(lips, Join(erectile, Around(left, bulb, 10), 0.3f), 0.3f);
}

constexpr vec3 OvaryAt(4.1f, 93.1f, -1.2f);

/// An almond whose follicles bulge.
float OvaryBody(vec3 p) {
    const vec3 q = TurnX(TurnZ(p - OvaryAt, 32), 12);
    return Ellipsoid(q, {0.70f, 1.55f, 0.92f}) + 0.20f * (Noise(p * 2.2f, 71) - 0.5f);
}

/// With the cord that holds it to the uterus.
float Ovary(vec3 p) {
    static const Curve cord{
        {{2.05f, 94.0f, 0.15f, 0.2f}, {2.8f, 93.2f, -0.35f, 0.18f}, {3.5f, 92.5f, -0.95f, 0.22f}}};
    return Join(OvaryBody(p), Around(p, cord, 8), 0.3f);
}

/// Only the ovary itself is pale.
void PaintCord(Part& ovary) {
    static constexpr vec3 Flesh(0.78f, 0.50f, 0.42f);
    Paint(ovary, [](vec3 p) { return vec4(Flesh, smoothstep(0.06f, 0.30f, OvaryBody(OnLeft(p)))); });
}

/// Narrow and straight at first, then wide and winding; it opens like a trumpet, whose fringes lie around the
/// ovary.
Mesh UterineTube() {
    constexpr vec3 Mouth(5.25f, 93.5f, -2.0f);
    Mesh tube = MakeHose({.path = {{{2.2f, 94.4f, 0.6f, 0.22f},
                                    {3.0f, 94.75f, 0.45f, 0.19f},
                                    {3.7f, 95.2f, -0.1f, 0.25f},
                                    {4.4f, 95.05f, -0.75f, 0.33f},
                                    {5.0f, 95.3f, -1.2f, 0.40f},
                                    {5.5f, 94.8f, -1.75f, 0.44f},
                                    {5.45f, 94.1f, -2.0f, 0.50f},
                                    {Mouth.x, Mouth.y, Mouth.z, 0.86f}}},
                          .wall = 0.13f,
                          .rings = 56,
                          .around = 14});
    const auto fringes = [&](vec2 at) {
        constexpr float Count = 11;
        const float angle = 2 * Pi * at.x, finger = 0.5f - 0.5f * std::cos(Count * angle);
        const float length = at.y * mix(0.35f, 1.0f, finger) * (0.85f + 0.3f * std::sin(3 * angle + 1));
        const float aside = 0.72f + 0.55f * length + 0.10f * at.y * std::sin(2 * Count * angle);
        return Mouth +
               vec3(aside * std::cos(angle) - 0.12f * length, 0.1f - 1.0f * length, aside * std::sin(angle));
    };
    tube.Append(Leaf(fringes, 0.1f, 66, 4));
    return tube;
}

/// The fold of peritoneum that hangs from the uterine tube and holds the uterus to the pelvis' side. The
/// ovary lies behind it.
vec3 BroadLigament(vec2 at) {
    static const Curve tube{{{1.35f, 94.0f, 0.5f, 0},
                             {2.2f, 94.4f, 0.6f, 0},
                             {3.0f, 94.7f, 0.45f, 0},
                             {3.7f, 95.1f, -0.05f, 0},
                             {4.4f, 95.0f, -0.65f, 0},
                             {5.2f, 95.1f, -0.9f, 0},
                             {6.1f, 95.3f, -0.9f, 0}}},
        foot{{{0.75f, 90.0f, -1.3f, 0},
              {2.0f, 89.6f, -1.1f, 0},
              {3.4f, 89.7f, -1.0f, 0},
              {4.8f, 90.6f, -1.0f, 0},
              {5.7f, 91.8f, -1.0f, 0}}};
    const float forwards = std::sin(Pi * at.y) * (0.25f + 0.55f * std::sin(Pi * at.x));
    const float waves = 0.10f * std::sin(11 * at.x + 2 * at.y) * at.y * (1 - at.y) * 4;
    return mix(vec3(foot.At(at.x)), vec3(tube.At(at.x)), at.y) + vec3(0, 0, forwards + waves);
}

constexpr vec3 Nipple(9.6f, 127.0f, 15.7f);

/// Lobes that lie around the nipple like petals, each with its duct.
float MammaryGland(vec3 p) {
    constexpr int Lobes = 16;
    const vec3 way = p - Nipple;
    const float angle = std::atan2(way.y, way.x), nearest = std::round(angle * Lobes / (2 * Pi));
    float gland = 1e3f;
    for (int beside = -1; beside <= 1; ++beside) {
        const int lobe = (int(nearest) + beside + Lobes) % Lobes;
        const float towards = 2 * Pi * (float(lobe) + 0.25f * (Random(lobe, 0, 1) - 0.5f)) / Lobes;
        const vec3 aside(std::cos(towards), std::sin(towards), 0), back(0, 0, -1);
        const float shorter =
            1 - 0.26f * max(-aside.y, 0.0f) - 0.08f * max(aside.x, 0.0f); // below, and outside
        const float reach = (3.3f + 0.9f * Random(lobe, 0, 2)) * shorter;
        const float duct = Rod(p, Nipple + back * 0.7f, Nipple + aside * 1.7f + back * 1.2f, 0.13f, 0.2f);
        const float tissue = Rod(p, Nipple + aside * 1.9f + back * 1.3f, Nipple + aside * reach + back * 2.6f,
                                 0.36f, 0.4f + 0.1f * reach);
        gland = Join(gland, Join(duct, tissue + 0.2f * Furrows(p, 0.9f), 0.2f), 0.06f);
    }
    const float breast = Ellipsoid(p - vec3(8.9f, 127.7f, 10.3f), {5.3f, 4.8f, 5.0f}); // without skin and fat
    const float nipple = Rod(p, Nipple - vec3(0, 0, 1), Nipple - vec3(0, 0, 0.3f), 0.5f, 0.36f);
    return Join(Overlap(gland, breast, 0.4f), nipple, 0.2f);
}

/// The middle of the shaft.
const Curve Shaft{{{0, 85.0f, 5.0f, 1.1f},
                   {0, 85.6f, 7.0f, 1.15f},
                   {0, 84.6f, 9.0f, 1.2f},
                   {0, 82.0f, 9.9f, 1.2f},
                   {0, 79.4f, 10.1f, 1.2f},
                   {0, 77.4f, 10.1f, 1.15f}}};

/// Beside the shaft's middle line: to the left, and towards its back, which looks to the front.
vec4 InShaft(float t, vec2 beside, float radius) {
    const vec3 along = Shaft.Direction(t), dorsal(0, along.z, -along.y);
    return vec4(vec3(Shaft.At(t)) + vec3(beside.x, 0, 0) + dorsal * beside.y, radius);
}

Curve Along(vec2 beside, float radius, std::vector<vec4> before, float end) {
    Curve course{std::move(before)};
    for (const float part : {0.1f, 0.3f, 0.5f, 0.7f, 0.85f, 1.0f})
        course.points.push_back(InShaft(part * end, beside, radius));
    return course;
}

/// Side by side in the shaft; behind they part and lie against the pubic bones.
float CavernousBodies(vec3 p) {
    static const Curve left =
        Along({0.52f, 0.28f}, 0.55f,
              {{2.9f, 83.6f, -0.7f, 0.3f}, {2.2f, 84.1f, 0.9f, 0.5f}, {1.3f, 84.8f, 2.8f, 0.58f}}, 0.92f);
    return max(Around(OnLeft(p), left, 26), 0.07f - std::abs(p.x));
}

const Curve MaleUrethra = [] {
    Curve course = Along(
        {0, -0.62f}, 0.2f,
        {vec4(BladderNeck, 0.3f), {0, 87.2f, 1.7f, 0.28f}, {0, 85.7f, 1.8f, 0.2f}, {0, 84.6f, 2.9f, 0.22f}},
        0.98f);
    course.points.push_back({0, 76.2f, 9.9f, 0.24f});
    course.points.push_back({0, 74.95f, 10.0f, 0.2f});
    return course;
}();

float Glans(vec3 p) {
    const float cap = Ellipsoid(p - vec3(0, 76.9f, 10.05f), {1.42f, 2.0f, 1.42f});
    return Overlap(cap, p.y - (77.9f - 0.35f * (p.z - 10)), 0.35f);
}

/// From its bulb between the crura around the urethra to the glans.
float SpongyBody(vec3 p) {
    static const Curve body = Along({0, -0.62f}, 0.42f, {{0, 84.5f, 1.6f, 0.7f}, {0, 84.4f, 3.0f, 0.9f}}, 1);
    const float outside = Join(Around(p, body, 26), Glans(p), 0.3f);
    return Carve(max(outside, 0.03f - CavernousBodies(p)), Around(p, MaleUrethra, 30) - 0.02f, 0.03f);
}

float Testis(vec3 p) {
    const vec3 q = p - vec3(1.75f, 79.4f, 6.6f);
    const float ball = Ellipsoid(q, {1.25f, 2.0f, 1.4f});
    static const Curve epididymis{{{0.3f, 2.1f, -0.4f, 0.5f},
                                   {0.3f, 1.2f, -1.5f, 0.4f},
                                   {0.2f, -0.8f, -1.5f, 0.36f},
                                   {0.1f, -1.9f, -0.8f, 0.34f}}};
    return min(ball, Around(q, epididymis, 10));
}

const Curve FemaleUrethra{
    {vec4(BladderNeck, 0.32f), {0, 87.0f, 2.1f, 0.3f}, {0, 84.2f, 3.2f, 0.28f}, {0, 81.3f, 4.6f, 0.26f}}};

const Curve DeferentDuct{{{1.8f, 77.6f, 5.7f, 0.17f},
                          {2.3f, 80.4f, 4.9f, 0.17f},
                          {2.7f, 85.0f, 6.6f, 0.17f},
                          {4.2f, 89.8f, 7.3f, 0.17f},
                          {5.4f, 92.6f, 7.1f, 0.17f},
                          {6.1f, 94.4f, 6.0f, 0.17f},
                          {6.0f, 95.0f, 4.4f, 0.17f},
                          {5.3f, 94.5f, 2.4f, 0.17f},
                          {4.1f, 93.2f, 0.4f, 0.17f},
                          {2.4f, 91.8f, -0.9f, 0.2f},
                          {0.8f, 89.6f, -0.6f, 0.26f},
                          {0.4f, 88.2f, 0.8f, 0.15f}}};

/// Like a chestnut, with a furrow behind and the urethra through it.
/// Like a chestnut: broad below the bladder, its tip down, with a furrow behind.
float Prostate(vec3 p) {
    const float base = Ellipsoid(p - vec3(0, 87.75f, 1.35f), {2.05f, 1.05f, 1.35f});
    const float tip = Ellipsoid(p - vec3(0, 86.7f, 1.6f), {1.05f, 1.25f, 0.95f});
    const float gland =
        Join(base, tip, 0.8f) + 0.26f * std::exp(-p.x * p.x * 3) * smoothstep(1.4f, 0.3f, p.z);
    return Carve(gland, Around(p, MaleUrethra, 30) - 0.02f, 0.05f);
}

float SeminalGland(vec3 p) {
    const float gland = Rod(p, {0.8f, 88.4f, -0.3f}, {3.2f, 90.4f, -0.9f}, 0.4f, 0.62f);
    return gland + 0.16f * Furrows(p, 0.6f);
}

/// All three bodies with what wraps them.
float PenisSurface(vec3 p) { return Join(Around(p, Shaft, 24), Glans(p), 0.3f); }

/// Around the three bodies from the root to below the edge of the glans, with a furrow on its back and one on
/// both sides of the urethra.
Part PenisFascia() {
    constexpr float Underside = -0.4f; // the hose's angle there
    const auto furrows = [](float, float angle) {
        const float away = std::abs(std::remainder(angle - Underside, 2 * Pi));
        return 0.10f * Hill(away, 0.85f, 0.22f) + 0.07f * Hill(away, Pi, 0.2f);
    };
    Curve course = Shaft;
    for (vec4& point : course.points)
        point.w += 0.1f;
    course.points.front().w += 0.18f;
    course.points.push_back({0, 76.8f, 10.1f, 1.0f});
    Part fascia{MakeHose({.path = course, .wall = 0.06f, .rings = 40, .around = 32, .relief = furrows}),
                Tissue::Organ, "13535030"};
    Paint(fascia, [](vec3) { return vec4(0.88f, 0.74f, 0.66f, 0.7f); });
    return fascia;
}

const Organ Organs[] = {
    {"13530020", Uterus, {{-4, 88, -4}, {4, 97, 4}}},
    {"13530030", Vagina, {{-2.5f, 79.8f, -3.5f}, {2.5f, 92.5f, 4}}},
    {"13530040", Vulva, {{-3.2f, 79.6f, -1.6f}, {3.2f, 85.4f, 8.8f}}},
    {"13520020", Ovary, {{1.7f, 91, -2.8f}, {5.4f, 95, 0.8f}}, true},
    {"13535020", SpongyBody, {{-1.8f, 74.2f, 0.4f}, {1.8f, 86.6f, 11.8f}}},
    {"13535010", CavernousBodies, {{-3.4f, 76.4f, -1.3f}, {3.4f, 87.4f, 11.6f}}},
    {"13520040", Testis, {{0, 76.4f, 4}, {3.6f, 82.4f, 8.6f}}, true},
    {"13530010", Prostate, {{-2.5f, 85.4f, -0.4f}, {2.5f, 89.2f, 3.6f}}},
    {"13520010", SeminalGland, {{-0.1f, 87.4f, -2.2f}, {4.4f, 91.6f, 0.8f}}, true},
};
const Organ LargeOrgans[] = {
    {"13320010", MammaryGland, {{3.6f, 121.8f, 11}, {14.8f, 133, 16.6f}}, true},
};

} // namespace

float MaleGenitalSkin(vec3 p) {
    const float scrotum = Ellipsoid(p - vec3(0, 80.2f, 6.2f), {3.5f, 3.9f, 2.6f});
    return Join(scrotum, PenisSurface(p) - 0.25f, 0.8f);
}

Parts MakeReproductiveOrgans(float cell) {
    Parts parts;
    AppendOrgans(parts, Organs, min(cell, 0.14f));
    AppendOrgans(parts, LargeOrgans, cell);
    for (Part& part : parts) {
        if (part.id == "13510020" || part.id == "13520020")
            PaintCord(part);
    }
    AppendPair(parts, {UterineTube(), Tissue::Organ, "13520030"});
    Part ligament{Leaf(BroadLigament, 0.08f, 26, 12), Tissue::Organ, "13520060"};
    Paint(ligament, [](vec3) { return vec4(0.87f, 0.66f, 0.60f, 0.75f); });
    AppendPair(parts, ligament);
    parts.push_back(PenisFascia());
    AppendPair(parts, {Tube(DeferentDuct, 120, 10), Tissue::Organ, "13520050"});
    parts.push_back({MakeHose({.path = MaleUrethra, .wall = 0.1f, .rings = 80, .around = 10}), Tissue::Organ,
                     "12530020"});
    parts.push_back({MakeHose({.path = FemaleUrethra, .wall = 0.14f, .rings = 16, .around = 12}),
                     Tissue::Organ, "12530030"});
    return parts;
}

} // namespace Drawing
