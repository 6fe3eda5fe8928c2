#include "authoring/drawing/body/Kidneys.h"

#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Pipes.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

/// The left kidney's own space: x away from the spine, y along it, z to the front. It leans on the psoas, so
/// that its hilum looks inwards and to the front, and its upper end lies further back.
const mat4& ToKidney() {
    static const mat4 inverse = [] {
        mat4 place = glm::translate(mat4(1), vec3(7.4f, 112.1f, -2.1f));
        place = glm::rotate(place, glm::radians(-18.0f), vec3(1, 0, 0));
        place = glm::rotate(place, glm::radians(38.0f), vec3(0, 1, 0));
        return glm::inverse(glm::rotate(place, glm::radians(13.0f), vec3(0, 0, 1)));
    }();
    return inverse;
}
vec3 InKidney(vec3 p) { return vec3(ToKidney() * vec4(p, 1)); }

/// Below the liver there is less room: the right kidney lies lower than the left one's mirror image, further
/// down along the psoas.
constexpr vec3 LowerOnRight(-0.2f, -1.5f, 0.3f);

/// Where the same place of the left kidney lies.
vec3 OfLeftKidney(vec3 p) { return OnLeft(p.x < 0 ? p - LowerOnRight : p); }

void AppendKidneys(Parts& parts, const Part& left) {
    AppendPair(parts, left);
    for (vec3& point : parts.back().mesh.points)
        point += LowerOnRight;
}

float Bean(vec3 q) {
    static const Curve middle{{{-0.65f, 3.35f, 0, 1.8f},
                               {0.2f, 1.75f, 0, 2.2f},
                               {0.45f, 0, 0, 2.25f},
                               {0.2f, -1.75f, 0, 2.15f},
                               {-0.55f, -3.35f, 0, 1.85f}}};
    return Around(vec3(q.x, q.y, q.z * 1.22f), middle, 10) * 0.95f;
}

/// The hollow that opens at the hilum.
float Sinus(vec3 q) {
    return Join(Ellipsoid(q - vec3(-0.6f, 0, 0), {1.15f, 2.7f, 0.75f}),
                Rod(q, {-4, 0, 0.2f}, {-0.8f, 0, 0.1f}, 1.4f, 0.95f), 0.6f);
}

/// Tip and base of a pyramid.
struct Pyramid {
    vec3 tip, base;
    float radius;
};
const Pyramid Pyramids[] = {{{-0.6f, 2.6f, 0}, {-1.0f, 5.0f, 0}, 1.7f},
                            {{0.0f, 2.05f, 0.12f}, {1.1f, 4.3f, 0.2f}, 1.7f},
                            {{0.4f, 1.25f, -0.12f}, {2.5f, 2.6f, -0.2f}, 1.7f},
                            {{0.55f, 0.42f, 0.12f}, {2.95f, 0.85f, 0.2f}, 1.7f},
                            {{0.55f, -0.42f, -0.12f}, {2.95f, -0.85f, -0.2f}, 1.7f},
                            {{0.4f, -1.25f, 0.12f}, {2.5f, -2.6f, 0.2f}, 1.7f},
                            {{0.0f, -2.05f, -0.12f}, {1.1f, -4.3f, -0.2f}, 1.7f},
                            {{-0.6f, -2.6f, 0}, {-1.0f, -5.0f, 0}, 1.7f}};

/// With columns of cortex between them.
float AllPyramids(vec3 q) {
    constexpr float HalfColumn = 0.11f;
    float nearest = 1e9f, next = 1e9f;
    for (const auto& [tip, base, radius] : Pyramids) {
        const float pyramid = Rod(q, tip, base, 0.2f, radius);
        next = min(next, max(pyramid, nearest));
        nearest = min(nearest, pyramid);
    }
    return max(nearest, (nearest - next) / 2 + HalfColumn);
}

/// Each pyramid has a pale tip and a dark base.
vec4 ColorOfPyramid(vec3 p) {
    const vec3 q = InKidney(p);
    float nearest = 1e9f, along = 0;
    for (const auto& [tip, base, radius] : Pyramids) {
        const vec3 axis = base - tip;
        const float away = Rod(q, tip, base, 0.2f, radius);
        if (away < nearest)
            along = Saturate(dot(q - tip, axis) / dot(axis, axis));
        nearest = min(nearest, away);
    }
    return {mix(vec3(0.86f, 0.55f, 0.45f), vec3(0.50f, 0.16f, 0.14f), smoothstep(0.0f, 0.6f, along)), 0.9f};
}

/// Smooth, but for faint borders between its lobes, and hollow where it leans on the psoas.
float Outside(vec3 p) {
    const float psoas = Rod(p, {3.7f, 115, -3.3f}, {4.9f, 106, -1.1f}, 1.35f, 1.95f);
    return Carve(Bean(InKidney(p)), psoas, 1.2f) + 0.06f * (Noise(p * 0.6f, 53) - 0.5f);
}

float Medulla(vec3 p) { return Overlap(AllPyramids(InKidney(p)), Outside(p) + 0.6f, 0.3f); }

float Cortex(vec3 p) {
    return Carve(Carve(Outside(p), Medulla(p) - 0.02f, 0.05f), Sinus(InKidney(p)), 0.35f);
}

constexpr vec3 EndOfPelvis(-2.9f, -2.8f, 0.1f); // in the kidney's space

/// The pelvis with a calyx over each pyramid's tip, and the ureter's beginning.
std::vector<Curve> Pelvis() {
    const mat4 place = glm::inverse(ToKidney());
    const auto at = [&](vec3 q, float radius) { return vec4(vec3(place * vec4(q, 1)), radius); };
    std::vector<Curve> courses{
        {{at(EndOfPelvis, 0.26f), at({-2.4f, -1.7f, 0.1f}, 0.4f), at({-1.7f, -0.4f, 0.05f}, 0.6f),
          at({-1.05f, 0.8f, -0.1f}, 0.4f), at({-0.85f, 1.7f, 0}, 0.3f)}},
        {{at({-1.7f, -0.3f, 0.05f}, 0.5f), at({-1.05f, -0.9f, -0.1f}, 0.4f), at({-0.85f, -1.7f, 0}, 0.3f)}}};
    for (const auto& [tip, base, radius] : Pyramids) {
        const vec3 from(-0.9f, clamp(tip.y, -1.6f, 1.6f) * 0.9f, 0);
        courses.push_back(
            {{at(from, 0.22f), at(mix(from, tip, 0.5f), 0.2f), at(mix(tip, base, 0.02f), 0.36f)}});
    }
    return courses;
}

/// A trunk of the renal vessels in the kidney's space, and the gaps between pyramids that it serves: it goes
/// on into the first one. It begins within the artery or vein and leaves it in the same direction.
struct Segment {
    Curve course;
    std::vector<std::size_t> gaps;
    float side = 1; // 1: before the pelvis, -1: behind it
};
const std::vector<Segment> ArteriesOfSegments{{{{{-2.75f, 0.52f, 0.15f, 0.19f},
                                                 {-2.3f, 0.6f, 0.38f, 0.17f},
                                                 {-1.85f, 1.0f, 0.6f, 0.14f},
                                                 {-1.4f, 1.55f, 0.68f, 0.12f},
                                                 {-1.0f, 2.0f, 0.66f, 0.1f},
                                                 {-0.7f, 2.35f, 0.6f, 0.08f}}},
                                               {0, 1}},
                                              {{{{-2.7f, 0.52f, 0.17f, 0.18f},
                                                 {-2.25f, 0.54f, 0.45f, 0.16f},
                                                 {-1.75f, 0.48f, 0.78f, 0.14f},
                                                 {-1.2f, 0.42f, 0.8f, 0.12f},
                                                 {-0.5f, 0.55f, 0.7f, 0.08f}}},
                                               {2, 4}},
                                              {{{{-2.75f, 0.5f, 0.15f, 0.19f},
                                                 {-2.35f, 0.4f, 0.45f, 0.17f},
                                                 {-2.05f, -0.05f, 0.85f, 0.15f},
                                                 {-1.75f, -0.6f, 0.9f, 0.13f},
                                                 {-1.35f, -1.25f, 0.78f, 0.11f},
                                                 {-0.85f, -1.95f, 0.62f, 0.08f}}},
                                               {6, 5}},
                                              {{{{-3.0f, 0.5f, 0.05f, 0.13f},
                                                 {-2.6f, 0.6f, -0.1f, 0.12f},
                                                 {-2.15f, 0.75f, -0.35f, 0.11f},
                                                 {-1.5f, 0.72f, -0.68f, 0.1f},
                                                 {-0.7f, 0.2f, -0.62f, 0.08f}}},
                                               {3},
                                               -1}};
const std::vector<Segment> VeinsOfSegments{{{{{-2.8f, -0.14f, 0.78f, 0.27f},
                                              {-2.3f, 0.0f, 0.98f, 0.24f},
                                              {-1.85f, 0.35f, 1.02f, 0.2f},
                                              {-1.5f, 0.9f, 0.98f, 0.17f},
                                              {-1.15f, 1.5f, 0.9f, 0.13f},
                                              {-0.8f, 2.1f, 0.8f, 0.09f}}},
                                            {0, 1, 2}},
                                           {{{{-2.8f, -0.14f, 0.78f, 0.27f},
                                              {-2.3f, -0.12f, 0.98f, 0.24f},
                                              {-1.9f, -0.45f, 1.02f, 0.2f},
                                              {-1.5f, -0.95f, 0.98f, 0.17f},
                                              {-1.15f, -1.5f, 0.88f, 0.13f},
                                              {-0.8f, -2.1f, 0.8f, 0.09f}}},
                                            {6, 5, 4, 3}}};

/// Where a course comes nearest to a place.
float NearestOn(const Curve& course, vec3 place) {
    float nearest = 0;
    for (float t = 0; t <= 1; t += 0.05f) {
        if (distance(vec3(course.At(t)), place) < distance(vec3(course.At(nearest)), place))
            nearest = t;
    }
    return nearest;
}

/// Runs along with its trunk before it parts from it there, and goes on over these places. It thins out
/// evenly.
Curve BranchOf(const Curve& trunk, float from, const std::vector<vec3>& places, float radius,
               float endRadius) {
    constexpr float Alongside = 0.22f;
    const float begin = max(from - Alongside, 0.0f);
    const vec4 start = trunk.At(begin), beside = trunk.At(mix(begin, from, 0.6f));
    Curve branch{{vec4(vec3(start), min(0.9f * start.w, 1.4f * radius)),
                  vec4(mix(vec3(beside), places.front(), 0.12f), radius)}};
    for (std::size_t i = 0; i < places.size(); ++i)
        branch.points.emplace_back(places[i], mix(radius, endRadius, float(i + 1) / float(places.size())));
    return branch;
}

/// From a vessel over a pyramid's base to the cortex.
void AppendRays(std::vector<Curve>& vessels, const Curve& arch, float from, float radius) {
    constexpr float Height = 0.2f; // below the kidney's surface
    for (const float along : {0.2f, 0.5f, 0.8f}) {
        const vec4 start = arch.At(mix(from, 1.0f, along));
        const vec3 forwards = 0.16f * arch.Direction(mix(from, 1.0f, along));
        const vec3 end = Onto(Bean, vec3(start) + 1.5f * forwards, -Height);
        vessels.push_back(
            {{vec4(vec3(start), radius), vec4(mix(vec3(start) + forwards, end, 0.4f), 0.8f * radius),
              vec4(end, 0.3f * radius)}});
    }
}

/// One through each gap, so far before the pyramids' middle. It parts there and arches over the bases beside
/// it.
void AppendBranches(std::vector<Curve>& vessels, const Segment& segment, float before, float radius) {
    constexpr float Depth = 0.52f; // of the border between cortex and pyramids
    constexpr int Smoothness = 4;
    for (const std::size_t gap : segment.gaps) {
        const Pyramid &above = Pyramids[gap], &below = Pyramids[gap + 1];
        const vec3 tip = (above.tip + below.tip) / 2.0f, base = (above.base + below.base) / 2.0f;
        float length = 0.5f; // from tip to border, in parts of the whole way
        while (length < 1 && Bean(mix(tip, base, length)) < -Depth)
            length += 0.02f;
        const auto within = [&](float along, float z) {
            return vec3(vec2(mix(tip, base, along * length)), segment.side * (z + before));
        };
        const auto over = [&](const Pyramid& pyramid, std::vector<vec3> way) {
            for (const float along : {0.22f, 0.5f, 0.85f})
                way.push_back(Onto(Bean, mix(within(1, 0), pyramid.base, along), -Depth));
            return way;
        };
        const std::vector<vec3> through{within(0.05f, 0.48f), within(0.45f, 0.18f), within(0.85f, 0.01f)};
        const bool isUpwards = gap < 3;
        const std::vector<vec3> way = over(isUpwards ? above : below, through);
        Curve one = segment.course;
        if (gap == segment.gaps.front()) {
            const float end = one.points.back().w;
            for (std::size_t i = 0; i < way.size(); ++i)
                one.points.emplace_back(way[i], mix(end, 0.3f * radius, float(i + 1) / float(way.size())));
        } else {
            one = BranchOf(one, NearestOn(one, way.front()), way, radius, 0.3f * radius);
        }
        one = Eased(one, Smoothness);
        const float parting = NearestOn(one, within(0.8f, 0.03f));
        const Curve other =
            Eased(BranchOf(one, parting, over(isUpwards ? below : above, {}), 0.7f * radius, 0.3f * radius),
                  Smoothness);
        AppendRays(vessels, one, parting, 0.35f * radius);
        AppendRays(vessels, other, 0.3f, 0.35f * radius);
        vessels.insert(vessels.end(), {one, other});
    }
}

/// Folded like a leaf over the kidney's upper end: its ridge in front, a limb on each side.
float FoldedGland(vec3 q, const std::vector<vec2>& outline, vec2 from, vec2 to) {
    const vec2 way = vec2(q) - from, ridge = to - from;
    const float along = Saturate(dot(way, ridge) / dot(ridge, ridge)), away = length(way - ridge * along);
    const float beside = std::sqrt(away * away + 0.06f) - 0.25f;
    const float halfThickness = 0.2f + 0.22f * Hill(away, 0, 0.5f);
    const float gland =
        Plate(Polygon(vec2(q), outline), std::abs(q.z + 0.4f * beside) - halfThickness, 0.19f);
    return gland * 0.85f + 0.1f * (Noise(q * 2.2f, 51) - 0.5f);
}

/// The right one is a pyramid, the left one a half moon beside the upper end, which reaches down to the
/// hilum.
float AdrenalGland(vec3 p) {
    static const std::vector<vec2> right = Rounded({{-1.3f, -1.1f},
                                                    {-1.2f, 0.2f},
                                                    {-0.5f, 1.6f},
                                                    {0.2f, 1.5f},
                                                    {1.3f, 0.3f},
                                                    {2.0f, -0.8f},
                                                    {0.6f, -0.7f},
                                                    {-0.6f, -1.4f},
                                                    {-1.3f, -1.1f}}),
                                   left = Rounded({{-1.1f, -2.6f},
                                                   {-1.65f, -1.3f},
                                                   {-1.5f, 0.0f},
                                                   {-0.8f, 0.9f},
                                                   {0.4f, 0.95f},
                                                   {1.6f, 0.35f},
                                                   {0.7f, -0.4f},
                                                   {0.1f, -0.8f},
                                                   {-0.3f, -1.9f},
                                                   {-1.1f, -2.6f}});
    const vec3 place = OfLeftKidney(p);
    const vec3 q = TurnX(place - (p.x < 0 ? vec3(5.3f, 117.5f, -2.5f) : vec3(5.1f, 117.3f, -2.3f)), 6);
    if (dot(q, q) > 36)
        return length(q) - 3;
    const float gland = p.x < 0 ? FoldedGland(q, right, {-0.9f, -0.8f}, {0.0f, 1.1f})
                                : FoldedGland(q, left, {-1.0f, -1.6f}, {0.2f, 0.7f});
    return Carve(gland, Bean(InKidney(place)) - 0.06f, 0.15f);
}

/// It goes on as the pelvis ends, and lies on the psoas.
Curve Ureter(vec3 ofKidney) {
    const auto belowPelvis = [&](float along) {
        const vec3 place(glm::inverse(ToKidney()) * vec4(EndOfPelvis - along * vec3(0.25f, 1, 0), 1));
        return vec4(place + ofKidney, 0.24f);
    };
    return {{belowPelvis(-0.15f),
             belowPelvis(0.5f),
             {5.7f, 105.4f, 1.2f, 0.22f},
             {5.1f, 102.4f, 2.1f, 0.22f},
             {4.5f, 99.8f, 2.8f, 0.2f},
             {4.0f, 98.6f, 2.9f, 0.2f},
             {3.3f, 97.3f, 1.9f, 0.2f},
             {3.2f, 95.8f, 0.1f, 0.2f},
             {3.3f, 94.0f, -2.4f, 0.2f},
             {3.7f, 92.3f, -2.6f, 0.2f},
             {3.5f, 91.3f, -1.5f, 0.2f},
             {2.8f, 90.7f, -0.5f, 0.2f},
             {1.8f, 90.3f, 0.55f, 0.18f}}};
}

/// Its inner coat is folded, but for the triangle between the ureters and the way out.
float Bladder(vec3 p) {
    const float trigone = Ellipsoid(p - vec3(0, 89.4f, 0.65f), {1.9f, 1.2f, 1.2f});
    const float folds =
        0.22f * smoothstep(0.5f, 0.75f, Noise(p * 1.5f, 52)) * smoothstep(0.0f, 0.5f, trigone);
    const float lumen =
        min(BladderSurface(p) + 0.38f + folds, Rod(p, {0, 90, 1.9f}, BladderNeck - vec3(0, 1, 0), 0.24f));
    const float entries = Rod(OnLeft(p), {2.2f, 90.45f, 0.05f}, {1.2f, 90.05f, 1.25f}, 0.2f);
    return Carve(Carve(BladderSurface(p), lumen, 0.1f), entries, 0.03f);
}

} // namespace

float BladderSurface(vec3 p) {
    const float body = Ellipsoid(p - vec3(0, 90.6f, 2.25f), {3.0f, 1.95f, 2.05f});
    const float base = Ellipsoid(p - vec3(0, 89.6f, 1.4f), {2.6f, 1.4f, 1.55f});
    const float tip = Rod(p, {0, 90.9f, 2.9f}, {0, 91.8f, 4.3f}, 1.4f, 0.75f);
    const float neck = Rod(p, {0, 89.4f, 1.8f}, BladderNeck, 1.3f, 0.6f);
    return Join(Join(Join(body, base, 1.2f), tip, 1.6f), neck, 0.6f);
}

std::vector<Curve> VesselsInKidney(Tissue tissue, bool isRight) {
    const bool isVein = tissue == Tissue::Vein;
    std::vector<Curve> vessels;
    for (const Segment& segment : isVein ? VeinsOfSegments : ArteriesOfSegments)
        AppendBranches(vessels, segment, isVein ? 0.2f : 0, isVein ? 0.075f : 0.06f);
    const mat4 toBody = glm::inverse(ToKidney());
    for (Curve& vessel : vessels) {
        for (vec4& point : vessel.points) {
            const vec3 onLeft(toBody * vec4(vec3(point), 1));
            point = vec4(isRight ? onLeft * vec3(-1, 1, 1) + LowerOnRight : onLeft, point.w);
        }
    }
    return vessels;
}

float KidneySurface(vec3 p) { return min(Bean(InKidney(OfLeftKidney(p))), AdrenalGland(p)); }

Parts MakeKidneys(float cell) {
    constexpr Bounds Kidney{{3.4f, 105.9f, -6}, {11, 118.3f, 1.4f}};
    constexpr Organ Organs[] = {{"12530010", Bladder, {{-3.6f, 87.4f, -0.4f}, {3.6f, 95.0f, 6.4f}}}},
                    Glands[] = {{"10420010", AdrenalGland, {{2.4f, 114.4f, -5}, {8, 119.8f, 0.4f}}},
                                {"10410010", AdrenalGland, {{-8.4f, 113, -5}, {-2.4f, 119, 0.6f}}}},
                    Left[] = {{"12420010", Cortex, Kidney}};
    Parts parts, left;
    AppendOrgans(parts, Organs, cell * 0.8f);
    AppendOrgans(parts, Glands, cell * 0.6f);
    AppendOrgans(left, Left, cell * 0.8f);
    Part medulla{Polygonise(Medulla, Kidney, cell * 0.6f, 2.5f), Tissue::Organ, "12420030"};
    medulla.mesh.Polish(2);
    Paint(medulla, ColorOfPyramid);
    left.push_back(std::move(medulla));
    left.push_back({Pipes(Pelvis(), 0.1f), Tissue::Organ, "12420040"});
    for (const Part& part : left)
        AppendKidneys(parts, part);
    parts.push_back({Pipes({Ureter(vec3(0))}, 0.08f), Tissue::Organ, "12420020"});
    const vec3 lower = LowerOnRight * vec3(-1, 1, 1);
    parts.push_back({Pipes({Ureter(lower)}, 0.08f).Mirrored(), Tissue::Organ, "12410020"});
    return parts;
}

} // namespace Drawing
