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

/// Flat from front to back; it runs down beside the urethra. Above, its wall closes around the neck of the
/// uterus.
Mesh Vagina() {
    constexpr float Front = 0.197f;                     // the hose's angle there
    static const Curve path{{{0, 91.0f, -1.50f, 1.19f}, // half its width
                             {0, 90.2f, -1.55f, 1.31f},
                             {0, 89.3f, -1.45f, 1.36f},
                             {0, 88.2f, -0.95f, 1.34f},
                             {0, 86.8f, -0.05f, 1.28f},
                             {0, 85.2f, 0.95f, 1.20f},
                             {0, 83.9f, 1.75f, 1.10f},
                             {0, 82.83f, 2.35f, 1.00f}}};
    static const Curve depths{{{1.06f, 0, 0, 0},
                               {1.18f, 0, 0, 0},
                               {1.20f, 0, 0, 0},
                               {0.98f, 0, 0, 0},
                               {0.78f, 0, 0, 0},
                               {0.70f, 0, 0, 0},
                               {0.70f, 0, 0, 0},
                               {0.78f, 0, 0, 0}}};
    const auto relief = [](float t, float angle) {
        const float width = path.At(t).w, depth = depths.At(t).x;
        const vec2 way(std::sin(angle - Front) / width, std::cos(angle - Front) / depth);
        const float toRim = Saturate(1 - min(t, 1 - t) / 0.06f); // round, and sunk into neck and lips
        return width - 1 / length(way) + 0.2f * toRim * toRim;
    };
    return MakeHose({.path = path, .wall = 0.28f, .rings = 44, .around = 28, .relief = relief});
}

/// How the skin is raised there: the mound before the symphysis, which goes on to behind the vagina.
float FemaleMound(vec3 p) {
    const float narrower = mix(0.58f, 0.32f, smoothstep(83.4f, 89.4f, p.y));
    static const Wire lips({{{0, 90.3f, 6.60f, 0.50f},
                             {0, 89.5f, 6.75f, 0.70f},
                             {0, 88.2f, 6.90f, 0.86f},
                             {0, 86.8f, 7.05f, 0.94f},
                             {0, 85.3f, 7.12f, 0.96f},
                             {0, 84.0f, 6.85f, 0.96f},
                             {0, 83.0f, 5.95f, 0.92f},
                             {0, 82.65f, 4.5f, 0.82f},
                             {0, 82.62f, 3.0f, 0.75f},
                             {0, 82.75f, 1.7f, 0.58f},
                             {0, 83.0f, 0.60f, 0.32f}}},
                           36);
    return lips.Distance({p.x * narrower, p.y, p.z});
}

/// Both begin as wide as the bladder's neck, in whose wall they start.
constexpr vec4 StartOfUrethra(BladderNeck + vec3(0, 0.25f, 0.02f), 0.42f),
    BelowNeck(BladderNeck - vec3(0, 0.45f, 0.05f), 0.5f);

const Curve FemaleUrethra{
    {StartOfUrethra, BelowNeck, {0, 86.7f, 1.95f, 0.33f}, {0, 85.3f, 2.75f, 0.28f}, {0, 83.2f, 4.1f, 0.24f}}};

/// The outer organs lie on the pelvic floor, which bends upwards to the symphysis: x to the left, y forwards
/// along it from behind the vagina, z out of it.
vec3 OnPelvicFloor(vec3 p) {
    constexpr float Radius = 7.3f;
    const vec2 fromMiddle(p.z - 0.8f, 89.76f - p.y);
    return {p.x, Radius * std::atan2(fromMiddle.x, fromMiddle.y), length(fromMiddle) - Radius};
}

float OuterLips(vec3 floor) {
    static const Wire lips({{{0.00f, 7.25f, -0.05f, 0.30f},
                             {0.60f, 6.60f, 0.05f, 0.47f},
                             {1.08f, 5.30f, 0.12f, 0.60f},
                             {1.36f, 3.80f, 0.14f, 0.61f},
                             {1.33f, 2.30f, 0.08f, 0.57f},
                             {0.95f, 0.90f, -0.08f, 0.47f},
                             {0.00f, 0.05f, -0.22f, 0.32f}}},
                           30);
    return lips.Distance(WithoutEdge(floor));
}

/// They part around the clitoris and end behind the vagina.
float InnerLips(vec3 floor) {
    static const Wire lips({{{0.00f, 5.95f, 0.12f, 0.17f},
                             {0.13f, 5.35f, 0.24f, 0.17f},
                             {0.32f, 4.60f, 0.26f, 0.14f},
                             {0.44f, 3.60f, 0.26f, 0.13f},
                             {0.47f, 2.50f, 0.22f, 0.13f},
                             {0.42f, 1.50f, 0.12f, 0.12f},
                             {0.10f, 0.80f, 0.00f, 0.11f}}},
                           30);
    return lips.Distance({std::abs(floor.x), floor.y, floor.z * 0.6f}); // higher than thick
}

float Clitoris(vec3 floor) { return Ellipsoid(floor - vec3(0, 5.0f, 0.20f), {0.15f, 0.20f, 0.19f}); }

/// Urethra and vagina open between the inner lips.
float Vulva(vec3 p) {
    const vec3 floor = OnPelvicFloor(p);
    const float bed = Ellipsoid(floor - vec3(0, 3.5f, -0.20f), {1.6f, 3.7f, 0.36f});
    const float urethra = Rod(floor, {0, 3.45f, -1}, {0, 3.45f, 1}, 0.13f);
    const float vagina = Ellipsoid(floor - vec3(0, 1.70f, 0), {0.27f, 0.37f, 3});
    const float rim = Ellipsoid(floor - vec3(0, 3.45f, 0.08f), {0.28f, 0.30f, 0.16f});
    const float ground = Carve(Carve(Join(bed, rim, 0.12f), urethra, 0.08f), vagina, 0.14f);
    const float inner = Join(Join(ground, InnerLips(floor), 0.12f), Clitoris(floor), 0.04f);
    return Join(inner, OuterLips(floor), 0.2f);
}

/// The outer lips are skin.
void PaintVulva(Part& vulva) {
    Paint(vulva, [](vec3 p) {
        const vec3 floor = OnPelvicFloor(p);
        const float skin = smoothstep(0.10f, 0.0f, OuterLips(floor));
        const float inner = smoothstep(0.08f, 0.0f, min(InnerLips(floor), Clitoris(floor)));
        return mix(vec4(0.74f, 0.42f, 0.38f, 0.45f + 0.4f * inner), vec4(0.88f, 0.70f, 0.59f, 0.85f), skin);
    });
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
    // The longest fringe reaches to the ovary, towards which all of them bend.
    static const vec3 onwards = normalize(vec3(-0.42f, -0.85f, 0.18f)),
                      aside = normalize(cross({0, 0, 1}, onwards)), across = cross(onwards, aside);
    const auto fringes = [&](vec2 at) {
        constexpr float Count = 11;
        const float angle = 2 * Pi * at.x, finger = std::pow(std::abs(std::sin(Count * angle / 2)), 0.6f);
        const float uneven = 0.22f * std::sin(3 * angle + 1) + 0.16f * std::sin(5 * angle);
        const float reach = mix(0.45f, 1.15f + uneven, finger), along = at.y * reach;
        const float wave =
            0.09f * at.y * std::sin(Count * angle + 2) + 0.05f * std::sin(9 * along + 4 * angle);
        const float away = 0.47f + 0.75f * along - 0.30f * along * along + wave;
        return Mouth + onwards * (0.80f * along - 0.16f) +
               (aside * std::cos(angle) + across * std::sin(angle)) * away;
    };
    tube.Append(RingLeaf(fringes, 0.08f, 88, 5));
    return tube;
}

/// The fold of peritoneum that hangs from the uterine tube and holds the uterus to the pelvis' side. The
/// ovary lies behind it.
vec3 BroadLigament(vec2 at) {
    static const Curve foot{{{0.75f, 90.2f, -1.3f, 0},
                             {1.9f, 89.4f, -0.5f, 0},
                             {3.3f, 89.3f, 0.0f, 0},
                             {4.6f, 90.2f, -0.4f, 0},
                             {5.4f, 91.9f, -1.2f, 0}}};
    static const Curve upper = [] { // within the tube, then on to the side wall
        Curve rim{{{1.4f, 94.2f, 0.9f, 0}}};
        rim.points.insert(rim.points.end(), TubeCourse.points.begin(), TubeCourse.points.begin() + 5);
        rim.points.push_back({5.9f, 95.4f, -1.7f, 0});
        return rim;
    }();
    const float hanging = std::sin(Pi * at.y), forwards = hanging * (0.20f + 0.45f * std::sin(Pi * at.x));
    const float folds = 0.13f * hanging * (1 + std::sin(15 * at.x + 2 * at.y)); // it hangs in soft folds
    return mix(vec3(foot.At(at.x)), vec3(upper.At(at.x)), at.y) + vec3(0, 0, forwards + folds);
}

constexpr vec3 Nipple(9.6f, 130.2f, 15.4f);
constexpr float Areola = 1.7f; // its radius

/// The gaps between the lobules, 0 to 1 deep. They lie around the nipple like grapes on their stalks, in as
/// many bunches as there are ducts.
float BetweenLobules(vec3 p) {
    constexpr int Lobes = 17;
    constexpr float Length = 1.15f; // of a lobule
    const vec2 way(p.x - Nipple.x, p.y - Nipple.y);
    const float away = length(way), turn = (std::atan2(way.y, way.x) / (2 * Pi) + 0.5f) * Lobes;
    const int lobe = int(turn), row = int(away / Length);
    float nearest = 9, second = 9;
    for (int j = max(row - 1, 0); j <= row + 1; ++j) {
        for (int i = lobe - 1; i <= lobe + 1; ++i) {
            const int own = (i + Lobes) % Lobes;
            const float aside = float(i) + 0.25f + 0.5f * Random(own, j, 1) + (j % 2 ? 0.25f : 0);
            const float out = (float(j) + 0.2f + 0.6f * Random(own, j, 2)) * Length;
            const vec2 apart((turn - aside) * 2 * Pi / Lobes * max(away, 1.0f), away - out);
            const float distance = length(apart);
            second = min(second, max(nearest, distance));
            nearest = min(nearest, distance);
        }
    }
    return smoothstep(0.60f, 0.0f, second - nearest) * smoothstep(Areola, Areola + 0.6f, away);
}

/// How far the muscles reach forwards on which the gland lies. They bend around the side of the chest, and
/// the pectoralis major ends in an edge over the lower ribs.
float FrontOfChest(vec3 p) {
    const float aside = max(p.x - 6.5f, 0.0f), inwards = max(6 - p.x, 0.0f), up = max(p.y - 129, 0.0f);
    const float towardsCollarbone = max(p.y - 134.5f, 0.0f);
    const float edge = 126.5f + 0.42f * max(p.x - 8.5f, 0.0f);
    const float hollow = mix(1.0f, 1.4f, smoothstep(9.0f, 13.0f, p.x)) * smoothstep(5.5f, 8.0f, p.x) *
                         Hill(p.y, edge - 1.3f, 1.1f);
    return 11.9f - 0.079f * aside * aside - 0.06f * inwards * inwards - 0.019f * up * up -
           0.07f * towardsCollarbone * towardsCollarbone - hollow;
}

/// A vaulted disc on the chest's muscle, with a tail towards the armpit.
float MammaryGland(vec3 p) {
    const float disc = Ellipsoid(p - vec3(9.0f, 130.8f, 9.5f), {5.5f, 5.7f, 5.6f});
    const float tail = Rod(p, {11.8f, 133.0f, 11.5f}, {13.2f, 135.4f, 9.3f}, 1.4f, 0.8f);
    const float above = Ellipsoid(p - vec3(9.0f, 134.2f, 10.7f), {4.7f, 3.6f, 2.6f});
    const float behind = 0.75f * (FrontOfChest(p) - p.z);
    const float gland =
        Overlap(Join(Join(disc, above, 2.0f), tail, 1.4f), behind, 0.4f) + 0.13f * BetweenLobules(p);
    const float nipple = Rod(p, Nipple - vec3(0, 0, 1), Nipple - vec3(0, 0, 0.3f), 0.55f, 0.38f);
    return Join(gland, nipple, 0.5f);
}

/// Fat lies between them; nipple and areola are darker.
void PaintGland(Part& gland) {
    Paint(gland, [](vec3 p) {
        const vec3 left = OnLeft(p);
        const float away = length(vec2(left.x - Nipple.x, left.y - Nipple.y));
        if (away < Areola + 0.15f && left.z > 13)
            return vec4(0.62f, 0.36f, 0.30f,
                        (away < 0.5f ? 0.85f : 0.65f) * smoothstep(0.15f, -0.1f, away - Areola));
        return vec4(0.93f, 0.80f, 0.55f, 0.55f * smoothstep(0.3f, 0.9f, BetweenLobules(left)));
    });
}

/// The middle of the shaft.
const Curve Shaft{{{0, 85.0f, 5.0f, 1.1f},
                   {0, 85.6f, 7.0f, 1.15f},
                   {0, 84.6f, 9.0f, 1.2f},
                   {0, 82.0f, 9.9f, 1.2f},
                   {0, 79.4f, 10.1f, 1.18f},
                   {0, 77.4f, 10.1f, 1.05f}}};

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
    static const Curve left = Along({0.52f, 0.28f}, 0.55f,
                                    {{4.5f, 84.3f, -2.4f, 0.34f},
                                     {3.7f, 84.3f, -0.8f, 0.60f},
                                     {2.7f, 84.7f, 1.1f, 0.72f},
                                     {1.4f, 85.0f, 3.2f, 0.66f}},
                                    0.92f);
    return max(Around(OnLeft(p), left, 26), 0.07f - std::abs(p.x));
}

const Curve MaleUrethra = [] {
    Curve course = Along({0, -0.62f}, 0.28f,
                         {StartOfUrethra,
                          BelowNeck,
                          {0, 86.7f, 1.25f, 0.38f},
                          {0, 85.7f, 1.4f, 0.27f},
                          {0, 84.6f, 2.8f, 0.32f}},
                         0.98f);
    course.points.push_back({0, 76.2f, 9.68f, 0.38f}); // wider in the glans
    course.points.push_back({0, 74.95f, 10.0f, 0.22f});
    return course;
}();

/// Its edge stands out over the neck behind it.
float Glans(vec3 p) {
    const float cap = Ellipsoid(p - vec3(0, 77.1f, 10.05f), {1.50f, 2.25f, 1.46f});
    const float rim = 77.75f + 0.45f * (p.z - 10) - 0.25f * std::abs(p.x); // the crown, higher on its back
    return Overlap(cap, p.y - rim, 0.32f);
}

/// From its bulb between the crura around the urethra to the glans.
float SpongyBody(vec3 p) {
    static const Curve body = Along(
        {0, -0.62f}, 0.42f, {{0, 84.6f, 1.0f, 0.6f}, {0, 84.3f, 2.2f, 1.15f}, {0, 84.3f, 3.7f, 0.95f}}, 1);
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
                               {0.25f, -1.60f, -1.15f, 0.36f},
                               {0.10f, -1.95f, -0.70f, 0.34f}}};
    const vec3 q = p - TestisAt;
    const float lobes = 0.035f * std::sin(8 * (q.y + 0.6f * q.z) + 2 * q.x);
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

const Curve DeferentDuct{{{1.75f, 77.5f, 5.7f, 0.20f},
                          {1.45f, 78.3f, 4.9f, 0.18f},
                          {1.55f, 80.4f, 4.7f, 0.17f},
                          {2.0f, 85.0f, 6.2f, 0.17f},
                          {2.4f, 88.0f, 6.85f, 0.17f},
                          {2.6f, 90.1f, 7.2f, 0.17f},
                          {2.95f, 91.2f, 7.1f, 0.17f}, // through the ring beside the pubic tubercle
                          {3.7f, 92.1f, 7.1f, 0.17f},
                          {5.0f, 93.4f, 7.0f, 0.17f}, // above the inguinal ligament
                          {6.1f, 94.8f, 6.55f, 0.17f},
                          {6.3f, 95.8f, 6.1f, 0.17f}, // over the vessels of the leg
                          {5.7f, 96.4f, 5.5f, 0.17f},
                          {4.5f, 96.2f, 4.4f, 0.17f},
                          {3.6f, 95.3f, 2.5f, 0.17f},
                          {3.3f, 93.7f, 0.6f, 0.17f},
                          {2.3f, 91.6f, -0.7f, 0.2f},
                          {1.2f, 90.3f, -1.2f, 0.34f},
                          {0.5f, 89.0f, -1.35f, 0.36f},
                          {0.4f, 88.4f, -0.95f, 0.2f}}};

/// The right testis hangs a little higher, on a shorter cord.
void Raise(Part& right) {
    for (vec3& point : right.mesh.points)
        point.y += 0.7f * smoothstep(88.0f, 82.4f, point.y);
}

/// Like a chestnut: broad below the bladder, its tip down. It leans on the rectum, with a furrow there.
float Prostate(vec3 p) {
    static const Curve body{{{0, 87.75f, -0.70f, 1.05f},
                             {0, 87.25f, -0.15f, 1.60f},
                             {0, 86.50f, 0.60f, 1.25f},
                             {0, 85.80f, 1.15f, 0.55f}}};
    const float furrow = 0.40f * std::exp(-p.x * p.x * 5) * smoothstep(0.0f, -1.0f, p.z);
    const vec3 narrow(p.x * 0.75f, p.y, p.z);
    const float aroundNeck = Ellipsoid(narrow - vec3(0, 87.3f, 1.2f), {1.35f, 1.2f, 1.25f});
    const float gland =
        Carve(Join(Around(narrow, body, 10) + furrow, aroundNeck, 0.6f), BladderSurface(p), 0.1f);
    return Carve(gland, Around(p, MaleUrethra, 30) - 0.02f, 0.05f);
}

/// A long, narrow sac, packed in coils on the bladder's back wall.
float SeminalGland(vec3 p) {
    static const Wire coils(
        [] {
            constexpr int Bends = 16;
            const vec3 start(1.1f, 89.0f, 0), end(3.1f, 90.2f, 0), up(-0.69f, 0.73f, 0);
            Curve course;
            for (int i = 0; i <= Bends; ++i) {
                const float t = float(i) / Bends, turn = 2.2f * float(i);
                const float wide = 0.12f + 0.30f * std::sin(Pi * min(t + 0.15f, 0.9f));
                const vec3 place = mix(start, end, t) + up * (std::cos(turn) * wide);
                const float away = 0.36f + 1.2f * wide * (1 + std::sin(turn));
                course.points.push_back(vec4(Onto(BladderSurface, place, away), 0.31f + 0.05f * t));
            }
            return course;
        }(),
        64);
    return coils.Distance(p);
}

/// All three bodies with what wraps them.
float PenisSurface(vec3 p) {
    static const Wire shaft(Shaft, 24);
    return Join(shaft.Distance(p), Glans(p), 0.3f);
}

/// Around the three bodies from the root to below the edge of the glans, with a furrow on its back and one on
/// both sides of the urethra.
Part PenisFascia() {
    constexpr float Underside = -0.4f; // the hose's angle there
    const auto furrows = [](float t, float angle) {
        const float away = std::abs(std::remainder(angle - Underside, 2 * Pi));
        const float fromRoot = 0.22f * smoothstep(0.14f, 0.0f, t); // it closes around the bodies there
        return 0.17f * Hill(away, 0.85f, 0.28f) + 0.20f * Hill(away, Pi, 0.30f) + fromRoot;
    };
    Curve course = Shaft;
    for (vec4& point : course.points)
        point.w += 0.1f;
    course.points.front().w += 0.18f;
    course.points.push_back({0, 76.8f, 10.1f, 0.85f});
    Part fascia{MakeHose({.path = course, .wall = 0.06f, .rings = 40, .around = 32, .relief = furrows}),
                Tissue::Organ, "13535030"};
    Paint(fascia, [](vec3 p) { return vec4(0.88f, 0.74f, 0.66f, 0.7f * smoothstep(4.8f, 7.4f, p.z)); });
    return fascia;
}

const Organ Organs[] = {
    {"13530020", Uterus, {{-4, 88, -4}, {4, 97, 4}}},
    {"13520020", Ovary, {{1.2f, 91, -2.8f}, {5.4f, 95, 1.1f}}, true},
    {"13535020", SpongyBody, {{-1.8f, 74.2f, 0.4f}, {1.8f, 86.6f, 11.8f}}},
    {"13535010", CavernousBodies, {{-5.2f, 76.4f, -3.2f}, {5.2f, 87.4f, 11.6f}}},
    {"13520040", Testis, {{0, 76.4f, 4}, {3.6f, 82.4f, 8.6f}}, true},
    {"13530010", Prostate, {{-2.5f, 85.0f, -2.0f}, {2.5f, 89.4f, 2.4f}}},
    {"13520010", SeminalGland, {{-0.1f, 87.0f, -2.6f}, {4.6f, 91.8f, 2.6f}}, true},
};
const Organ FineOrgans[] = {
    {"13530040", Vulva, {{-2.4f, 81.2f, -0.6f}, {2.4f, 87.6f, 8.2f}}},
};
const Organ LargeOrgans[] = {
    {"13320010", MammaryGland, {{3, 124.6f, 5}, {15, 138.8f, 16.3f}}, true},
};

} // namespace

float GenitalSkin(vec3 p, Sex sex) {
    if (sex == Sex::Female)
        return FemaleMound(p) - 0.12f;
    const float scrotum = Ellipsoid(p - vec3(0, 80.2f, 6.2f), {3.5f, 3.9f, 2.6f});
    return Join(scrotum, PenisSurface(p) - 0.25f, 0.8f);
}

Parts MakeReproductiveOrgans(float cell) {
    Parts parts;
    AppendOrgans(parts, Organs, min(cell, 0.14f));
    AppendOrgans(parts, FineOrgans, min(cell, 0.07f));
    AppendOrgans(parts, LargeOrgans, cell);
    for (Part& part : parts) {
        if (part.id == "13510020" || part.id == "13520020")
            PaintCord(part);
        if (part.id == "13510040" || part.id == "13520040")
            PaintEpididymis(part);
        if (part.id == "13510040")
            Raise(part);
        if (part.id == "13530040")
            PaintVulva(part);
        if (part.id == "13310010" || part.id == "13320010")
            PaintGland(part);
    }
    parts.push_back({Vagina(), Tissue::Organ, "13530030"});
    AppendPair(parts, {UterineTube(), Tissue::Organ, "13520030"});
    Part ligament{Leaf(BroadLigament, 0.05f, 36, 12), Tissue::Organ, "13520060"};
    Paint(ligament, [](vec3) { return vec4(0.87f, 0.66f, 0.60f, 0.75f); });
    AppendPair(parts, ligament);
    parts.push_back(PenisFascia());
    AppendPair(parts, {Tube(DeferentDuct, 120, 10), Tissue::Organ, "13520050"});
    Raise(parts.back());
    parts.push_back({MakeHose({.path = MaleUrethra, .wall = 0.1f, .rings = 80, .around = 10}), Tissue::Organ,
                     "12530020"});
    parts.push_back({MakeHose({.path = FemaleUrethra, .wall = 0.14f, .rings = 16, .around = 12}),
                     Tissue::Organ, "12530030"});
    return parts;
}

} // namespace Drawing
