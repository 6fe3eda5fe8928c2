#include "authoring/drawing/body/ReproductiveOrgans.h"

#include "authoring/drawing/body/Kidneys.h"
#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/shapes/Hose.h"
#include "authoring/drawing/shapes/Leaf.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Polygoniser.h"

namespace Drawing {

namespace {

/// Bent forwards over the bladder, at a right angle to the vagina.
float UterusSurface(vec3 p) {
    static const Curve body{{{0, 89.3f, -1.45f, 0.80f},
                             {0, 90.2f, -1.60f, 1.00f},
                             {0, 91.1f, -1.45f, 0.98f},
                             {0, 91.9f, -1.0f, 0.90f}, // the waist above its neck
                             {0, 92.8f, -0.3f, 1.12f},
                             {0, 93.6f, 0.7f, 1.28f},
                             {0, 94.15f, 1.6f, 1.30f}}};
    const float wide = smoothstep(91.6f, 93.8f, p.y + 0.35f * p.z); // the neck is round, the body flat
    const vec3 narrow(p.x * mix(0.88f, 0.56f, wide), p.y, p.z);
    const float horns = Rod(OnLeft(p), {1.2f, 94.2f, 1.1f}, {2.5f, 94.6f, 0.85f}, 0.70f, 0.22f);
    return Join(Around(narrow, body, 20), horns, 0.9f);
}

/// The cavity is a flat triangle; a canal leads from it through the neck.
float Uterus(vec3 p) {
    const vec3 left = OnLeft(p);
    float cavity = Rod(p, {0, 88, -1.5f}, {0, 92.2f, -1.0f}, 0.15f, 0.15f);
    for (const float aside : {0.0f, 0.5f, 1.0f, 1.5f})
        cavity = Join(cavity, Rod(left, {0, 92.2f, -1.0f}, {aside, 94.3f, 1.5f}, 0.15f), 0.15f);
    return Carve(UterusSurface(p), cavity, 0.08f);
}

/// Flat from front to back, and folded inside. It runs down beside the urethra.
float Vagina(vec3 p) {
    static const Curve tube{{{0, 89.5f, -1.45f, 0.92f},
                             {0, 88.5f, -1.05f, 0.84f},
                             {0, 86.8f, -0.05f, 0.64f},
                             {0, 85.2f, 0.95f, 0.56f},
                             {0, 84.2f, 1.55f, 0.54f},
                             {0, 83.5f, 1.95f, 0.48f}}};
    const vec3 narrow(p.x * mix(0.74f, 0.46f, Hill(p.y, 85.6f, 2.6f)), p.y, p.z);
    const float outside = Around(narrow, tube, 20) * 0.9f;
    const float folds = 0.06f * std::sin(p.y * 5);
    const float lumen = min(outside + 0.28f + folds, Rod(p, {0, 84.0f, 1.7f}, {0, 81.5f, 3.1f}, 0.26f));
    // Above, it grows around the neck of the uterus and passes into it.
    const float uterus = UterusSurface(p), up = p.y - 0.3f * p.z;
    const float collar = Overlap(uterus - 0.14f, max(up - 90.9f, 89.2f - p.y), 0.1f);
    return Carve(Join(Carve(outside, lumen, 0.08f), collar, 0.6f), uterus + 0.12f, 0.03f);
}

/// The outer lips are cushions with a cleft between; in it the inner ones run from the clitoris' hood around
/// the vestibule.
float Vulva(vec3 p) {
    // Lips are higher than wide: they are followed in spaces that are lower.
    constexpr vec3 Lower(1, 0.8f, 1);
    static const Curve outer{
        {vec4(vec3(0.32f, 85.5f, 6.3f) * Lower, 0.38f), vec4(vec3(0.84f, 84.6f, 5.5f) * Lower, 0.62f),
         vec4(vec3(1.00f, 83.9f, 4.0f) * Lower, 0.72f), vec4(vec3(0.92f, 83.5f, 2.3f) * Lower, 0.63f),
         vec4(vec3(0.30f, 83.4f, 0.9f) * Lower, 0.34f)}};
    constexpr vec3 Scale(1.6f, 0.7f, 1);
    static const Curve inner{
        {vec4(vec3(0.08f, 84.5f, 5.8f) * Scale, 0.24f), vec4(vec3(0.22f, 83.6f, 4.9f) * Scale, 0.27f),
         vec4(vec3(0.30f, 83.2f, 3.6f) * Scale, 0.27f), vec4(vec3(0.24f, 83.2f, 2.0f) * Scale, 0.22f)}};
    const vec3 left = OnLeft(p);
    const float cushions = Around(left * Lower, outer, 18), folds = Around(left * Scale, inner, 12) * 0.7f;
    const float clitoris = Rod(p, {0, 84.1f, 5.75f}, {0, 85.0f, 5.8f}, 0.20f, 0.32f);
    // The vestibule, into which urethra and vagina open.
    const float vestibule = Ellipsoid(TurnX(p - vec3(0, 84.2f, 3.5f), 20), {1.1f, 0.42f, 2.8f});
    const float mouths = min(Rod(p, {0, 85.2f, 3.2f}, {0, 82.9f, 4.1f}, 0.13f),
                             Rod(p, {0, 85.0f, 1.2f}, {0, 82.4f, 2.7f}, 0.36f));
    const float outside = Join(Join(cushions, vestibule, 0.5f), clitoris, 0.25f);
    return Carve(min(outside, folds), mouths, 0.1f);
}

constexpr vec3 OvaryAt(4.1f, 93.1f, -1.2f);

/// An almond whose follicles bulge.
float OvaryBody(vec3 p) {
    const vec3 q = TurnX(TurnZ(p - OvaryAt, 32), 12);
    const float bulges = std::sin(q.x * 2.6f + 1) * std::sin(q.y * 2.9f) * std::sin(q.z * 2.7f + 0.6f);
    return Ellipsoid(q, {0.72f, 1.55f, 0.92f}) - 0.07f * bulges;
}

/// With the cord that holds it to the uterus.
float Ovary(vec3 p) {
    static const Curve cord{
        {{1.60f, 93.9f, 0.55f, 0.2f}, {2.8f, 93.2f, -0.35f, 0.18f}, {3.5f, 92.5f, -0.95f, 0.22f}}};
    return Join(OvaryBody(p), Around(p, cord, 8), 0.3f);
}

/// Only the ovary itself is pale.
void PaintCord(Part& ovary) {
    static constexpr vec3 Flesh(0.78f, 0.50f, 0.42f);
    Paint(ovary, [](vec3 p) { return vec4(Flesh, smoothstep(0.06f, 0.30f, OvaryBody(OnLeft(p)))); });
}

/// Narrow and straight at first, then wide and winding; it opens like a trumpet, whose fringes lie around the
/// ovary.
constexpr vec3 Mouth(5.25f, 93.6f, -2.0f);
const Curve TubeCourse{{{2.3f, 94.6f, 0.85f, 0.22f},
                        {3.0f, 94.85f, 0.55f, 0.18f},
                        {3.7f, 95.15f, 0.0f, 0.22f},
                        {4.4f, 95.05f, -0.65f, 0.30f},
                        {5.0f, 95.2f, -1.15f, 0.38f},
                        {5.5f, 94.8f, -1.75f, 0.43f},
                        {5.45f, 94.2f, -2.0f, 0.46f},
                        {Mouth.x, Mouth.y, Mouth.z, 0.60f}}};

Mesh UterineTube() {
    Mesh tube = MakeHose({.path = TubeCourse, .wall = 0.13f, .rings = 64, .around = 16});
    const auto fringes = [&](vec2 at) {
        constexpr float Count = 13;
        const float angle = 2 * Pi * at.x, finger = std::pow(std::abs(std::sin(Count * angle / 2)), 0.7f);
        const float toOvary = Hill(std::abs(std::remainder(angle - Pi, 2 * Pi)), 0, 0.4f);
        const float reach = mix(0.40f, 1.15f + 0.25f * std::sin(5 * angle) + 0.3f * toOvary, finger);
        const float along = at.y * reach, curl = 0.10f * at.y * std::sin(Count * angle + 2);
        const float aside = 0.48f + 0.66f * along - 0.32f * along * along + curl;
        return Mouth + vec3(aside * std::cos(angle), 0.16f - 0.85f * along, aside * std::sin(angle));
    };
    tube.Append(Leaf(fringes, 0.08f, 104, 5));
    return tube;
}

/// The fold of peritoneum that hangs from the uterine tube and holds the uterus to the pelvis' side. The
/// ovary lies behind it.
vec3 BroadLigament(vec2 at) {
    static const Curve foot{{{0.75f, 90.4f, -1.35f, 0},
                             {2.0f, 89.9f, -1.1f, 0},
                             {3.4f, 89.9f, -1.0f, 0},
                             {4.6f, 90.8f, -1.1f, 0},
                             {5.2f, 92.2f, -1.3f, 0}}};
    static const Curve upper = [] { // within the tube, then on to the side wall
        Curve rim{{{1.4f, 94.2f, 0.9f, 0}}};
        rim.points.insert(rim.points.end(), TubeCourse.points.begin(), TubeCourse.points.begin() + 5);
        rim.points.push_back({5.9f, 95.4f, -1.7f, 0});
        return rim;
    }();
    const float forwards = std::sin(Pi * at.y) * (0.20f + 0.45f * std::sin(Pi * at.x));
    return mix(vec3(foot.At(at.x)), vec3(upper.At(at.x)), at.y) + vec3(0, 0, forwards);
}

constexpr vec3 Nipple(9.6f, 127.0f, 15.7f);

/// The gaps between the lobes, which lie around the nipple like the pieces of an orange and fall apart into
/// lobules further out; 0 to 1 deep.
float BetweenLobes(vec3 p) {
    constexpr float Lobes = 14;
    const vec3 way = p - Nipple;
    const float angle = std::atan2(way.y, way.x), away = length(vec2(way));
    const float across = std::sin((angle + 0.10f * std::sin(3 * angle)) * Lobes / 2);
    const float lobes = std::exp(-across * across * away * away * 0.5f) * smoothstep(0.7f, 2.4f, away);
    return max(lobes, 0.6f * Furrows(p, 1.9f) * smoothstep(1.4f, 3.0f, away));
}

/// A vaulted disc on the chest's muscle, with a tail towards the armpit.
float MammaryGland(vec3 p) {
    const float disc = Ellipsoid(p - vec3(9.1f, 127.4f, 11.8f), {4.9f, 4.4f, 3.5f});
    const float tail = Rod(p, {11.5f, 129.2f, 12.3f}, {13.2f, 131.2f, 10.9f}, 1.3f, 0.6f);
    const float gland = Overlap(Join(disc, tail, 1.2f), 12.0f - p.z, 0.5f) + 0.34f * BetweenLobes(p);
    const float nipple = Rod(p, Nipple - vec3(0, 0, 1), Nipple - vec3(0, 0, 0.3f), 0.55f, 0.38f);
    return Join(gland, nipple, 0.5f);
}

/// Fat lies between the lobes.
void PaintGland(Part& gland) {
    Paint(gland, [](vec3 p) {
        return vec4(0.93f, 0.80f, 0.55f, 0.7f * smoothstep(0.35f, 0.9f, BetweenLobes(OnLeft(p))));
    });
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
              {{3.8f, 84.0f, -1.2f, 0.28f}, {3.0f, 84.3f, 0.5f, 0.50f}, {1.7f, 84.8f, 2.6f, 0.60f}}, 0.92f);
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

constexpr vec3 TestisAt(1.75f, 79.4f, 6.6f);

float TestisBody(vec3 p) { return Ellipsoid(TurnX(p - TestisAt, -8), {1.22f, 2.05f, 1.42f}); }

/// Sits on the testis like a comma: its head above, its body along the back, with a cleft between, and its
/// tail below, which bends up into the deferent duct.
float Epididymis(vec3 p) {
    static const Curve course{{{0.20f, 2.12f, 0.45f, 0.46f},
                               {0.25f, 2.18f, -0.1f, 0.60f},
                               {0.38f, 1.70f, -0.95f, 0.52f},
                               {0.46f, 0.75f, -1.50f, 0.33f},
                               {0.42f, -0.55f, -1.52f, 0.28f},
                               {0.25f, -1.60f, -1.15f, 0.38f},
                               {0.10f, -1.98f, -0.70f, 0.36f}}};
    const vec3 q = p - TestisAt;
    const float lobes = 0.05f * std::sin(6.5f * (q.y + 0.5f * q.z)) * smoothstep(0.8f, 1.6f, std::abs(q.y));
    return Around(q, course, 16) + lobes;
}

float Testis(vec3 p) { return Join(TestisBody(p), Epididymis(p), 0.08f); }

/// The testis shines white through its coat.
void PaintEpididymis(Part& testis) {
    Paint(testis, [](vec3 p) {
        const vec3 left = OnLeft(p);
        return vec4(0.80f, 0.53f, 0.42f, 0.75f * smoothstep(0.06f, 0.0f, Epididymis(left)));
    });
}

const Curve FemaleUrethra{
    {vec4(BladderNeck, 0.32f), {0, 87.0f, 2.25f, 0.3f}, {0, 85.4f, 3.0f, 0.28f}, {0, 84.0f, 3.7f, 0.26f}}};

const Curve DeferentDuct{{{1.75f, 77.5f, 5.7f, 0.20f},
                          {1.45f, 78.3f, 4.9f, 0.18f},
                          {1.55f, 80.4f, 4.7f, 0.17f},
                          {2.4f, 85.0f, 6.4f, 0.17f},
                          {4.2f, 89.8f, 7.3f, 0.17f},
                          {5.4f, 92.6f, 7.1f, 0.17f},
                          {6.1f, 94.4f, 6.0f, 0.17f},
                          {6.0f, 95.0f, 4.4f, 0.17f},
                          {5.3f, 94.5f, 2.4f, 0.17f},
                          {4.1f, 93.2f, 0.4f, 0.17f},
                          {2.4f, 91.8f, -0.9f, 0.2f},
                          {0.8f, 89.6f, -0.6f, 0.26f},
                          {0.4f, 88.2f, 0.8f, 0.15f}}};

/// Like a chestnut: broad below the bladder, its tip down, with a furrow behind.
float Prostate(vec3 p) {
    static const Curve body{{{0, 87.95f, 1.45f, 0.98f},
                             {0, 87.45f, 1.40f, 1.26f},
                             {0, 86.70f, 1.50f, 1.02f},
                             {0, 85.95f, 1.75f, 0.55f}}};
    const float furrow = 0.32f * std::exp(-p.x * p.x * 3) * smoothstep(1.4f, 0.3f, p.z);
    const float gland = Around({p.x * 0.60f, p.y, p.z}, body, 10) + furrow;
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
    {"13530040", Vulva, {{-3.8f, 79.6f, -1.6f}, {3.8f, 86.4f, 8.8f}}},
    {"13520020", Ovary, {{1.2f, 91, -2.8f}, {5.4f, 95, 1.1f}}, true},
    {"13535020", SpongyBody, {{-1.8f, 74.2f, 0.4f}, {1.8f, 86.6f, 11.8f}}},
    {"13535010", CavernousBodies, {{-4.4f, 76.4f, -1.8f}, {4.4f, 87.4f, 11.6f}}},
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
        if (part.id == "13510040" || part.id == "13520040")
            PaintEpididymis(part);
        if (part.id == "13310010" || part.id == "13320010")
            PaintGland(part);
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
