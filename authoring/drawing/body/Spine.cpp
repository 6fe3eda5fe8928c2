#include "authoring/drawing/body/Spine.h"

#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/Sacrum.h"

namespace Drawing {

namespace {

const Curve Bend{{{0, 159.0f, 0.6f, 0},
                  {0, 155.6f, 0.9f, 0},
                  {0, 151.5f, 0.6f, 0},
                  {0, 147.0f, -1.6f, 0},
                  {0, 142.0f, -4.4f, 0},
                  {0, 135.0f, -6.6f, 0},
                  {0, 127.5f, -6.9f, 0},
                  {0, 120.0f, -5.2f, 0},
                  {0, 113.0f, -2.6f, 0},
                  {0, 106.0f, -0.9f, 0},
                  {0, 100.5f, -1.6f, 0}}};

/// How many times broader than its front is far the body of a vertebra is.
float FlatnessOf(SpineRegion region) { return region == SpineRegion::Neck ? 1.25f : 1.15f; }

SpineRegion RegionOf(int index) {
    if (index < NeckVertebrae)
        return SpineRegion::Neck;
    return index < NeckVertebrae + ChestVertebrae ? SpineRegion::Chest : SpineRegion::Loin;
}

/// Half the breadth of its body.
float HalfWidthOf(int index) {
    const int inChest = index - NeckVertebrae, inLoin = inChest - ChestVertebrae;
    switch (RegionOf(index)) {
    case SpineRegion::Neck:
        return 1.15f + 0.06f * float(index);
    case SpineRegion::Chest:
        return 1.38f + 0.065f * float(inChest);
    case SpineRegion::Loin:
        break;
    }
    return 2.25f + 0.07f * float(inLoin);
}

/// To the next one's middle.
float GapBelow(int index) {
    const auto& heights = VertebraHeights();
    return index + 1 < AllVertebrae ? heights[std::size_t(index)] - heights[std::size_t(index) + 1] : 3.5f;
}

std::string VertebraId(int index) {
    if (index < NeckVertebrae)
        return PartId("0123", 110 + index * 10);
    const int below = index - NeckVertebrae;
    return below < ChestVertebrae ? PartId("0133", 110 + below * 10)
                                  : PartId("0143", 110 + (below - ChestVertebrae) * 10);
}

/// The disc below a vertebra belongs to the joints of the same region; the first two have none between them.
std::string DiscId(int above) {
    std::string id = VertebraId(above);
    id[1] = '2';
    return id;
}

/// Stands upright on the spine, looking to the front.
mat4 OnSpine(float height) {
    const vec3 up = normalize(SpineAt(height + 0.8f) - SpineAt(height - 0.8f)), side(1, 0, 0);
    return {vec4(side, 0), vec4(up, 0), vec4(normalize(cross(side, up)), 0), vec4(SpineAt(height), 1)};
}

/// Seen from the middle of the disc; `above` is the upper vertebra.
FacetJoint JointAt(int above) {
    constexpr struct {
        int last; // of the upper vertebrae that it holds for
        FacetJoint joint;
    } Joints[] = {{0, {{1.60f, 0.25f, -0.1f}, {0.40f, 1, 0}}},
                  {5, {{1.72f, 0, -1.70f}, {0, 0.75f, -0.7f}}},
                  {6, {{1.55f, 0, -2.05f}, {0.1f, 0.5f, -0.8f}}},
                  {17, {{1.20f, 0, -2.95f}, {0.2f, 0.25f, -1}}},
                  {22, {{1.45f, 0.1f, -3.40f}, {-0.8f, 0, -0.6f}}},
                  {23, {{1.80f, -0.3f, -3.30f}, {-0.5f, 0.2f, -0.8f}}}};
    return std::ranges::find_if(Joints, [&](const auto& row) { return above <= row.last; })->joint;
}

/// Where the transverse and the spinous process end.
struct Processes {
    vec3 sideTip;
    float sideThickness;
    vec2 spineTip, spineHalfHeights;
};

constexpr Processes ProcessesOf[AllVertebrae] = {
    {},
    {{2.70f, -0.45f, -0.95f}, 0.24f, {-0.75f, -4.3f}, {0.55f, 0.42f}},
    {{2.80f, -0.20f, -1.00f}, 0.24f, {-0.60f, -3.9f}, {0.40f, 0.24f}},
    {{2.80f, -0.20f, -1.00f}, 0.24f, {-0.80f, -4.0f}, {0.40f, 0.24f}},
    {{2.85f, -0.20f, -1.00f}, 0.24f, {-1.15f, -4.2f}, {0.40f, 0.24f}},
    {{2.95f, -0.20f, -1.05f}, 0.24f, {-1.75f, -4.7f}, {0.42f, 0.26f}},
    {{3.20f, -0.05f, -1.40f}, 0.30f, {-2.40f, -5.4f}, {0.48f, 0.34f}},
    // Those of the chest reach behind the ribs.
    {{}, 0.46f, {-2.60f, -5.5f}, {0.70f, 0.48f}},
    {{}, 0.46f, {-2.75f, -5.4f}, {0.75f, 0.50f}},
    {{}, 0.46f, {-2.90f, -5.4f}, {0.80f, 0.52f}},
    {{}, 0.46f, {-3.00f, -5.3f}, {0.85f, 0.54f}},
    {{}, 0.46f, {-3.10f, -5.2f}, {0.88f, 0.55f}},
    {{}, 0.46f, {-3.20f, -5.2f}, {0.90f, 0.56f}},
    {{}, 0.46f, {-3.20f, -5.2f}, {0.90f, 0.56f}},
    {{}, 0.46f, {-2.95f, -5.2f}, {0.90f, 0.56f}},
    {{}, 0.44f, {-2.40f, -5.2f}, {0.90f, 0.56f}},
    {{}, 0.42f, {-1.80f, -5.3f}, {0.88f, 0.58f}},
    {{2.55f, 0.35f, -3.7f}, 0.36f, {-1.25f, -5.4f}, {0.85f, 0.66f}},
    {{2.20f, 0.25f, -3.8f}, 0.36f, {-1.00f, -5.6f}, {0.84f, 0.80f}},
    {{3.60f, 0.35f, -3.3f}, 0.24f, {-0.95f, -6.2f}, {0.95f, 1.08f}},
    {{4.00f, 0.30f, -3.3f}, 0.24f, {-0.95f, -6.3f}, {0.98f, 1.12f}},
    {{4.25f, 0.30f, -3.2f}, 0.24f, {-0.90f, -6.3f}, {0.98f, 1.12f}},
    {{4.05f, 0.45f, -3.2f}, 0.26f, {-0.85f, -6.1f}, {0.94f, 1.00f}},
    {{4.35f, 0.70f, -3.0f}, 0.44f, {-0.80f, -5.6f}, {0.84f, 0.70f}}};

FacetJoint Moved(const mat4& matrix, const FacetJoint& joint) {
    return {vec3(matrix * vec4(joint.middle, 1)), normalize(vec3(matrix * vec4(joint.facing, 0)))};
}

/// Behind the rib, whose tubercle it touches.
vec3 BehindRib(const Curve& rib, float x, float thickness) {
    constexpr float HalfRib = 0.32f;
    float t = 0;
    while (t < 0.5f && rib.At(t).x < x)
        t += 0.005f;
    return vec3(rib.At(t)) + normalize(vec3(0, 0.3f, -1)) * (HalfRib + thickness);
}

VertebraForm MakeForm(int index) {
    const SpineRegion region = RegionOf(index);
    const float halfWidth = HalfWidthOf(index), gap = GapBelow(index);
    const bool isNeck = region == SpineRegion::Neck, isLoin = region == SpineRegion::Loin;
    const auto& [sideTip, sideThickness, spineTip, spineHalfHeights] = ProcessesOf[index];
    VertebraForm form{.region = region,
                      .halfWidth = halfWidth,
                      .front = FrontOfVertebra(index),
                      .back = isNeck   ? 0.98f
                              : isLoin ? 1.80f
                                       : mix(1.35f, 1.65f, float(index - 7) / 11),
                      .halfHeight = gap * (isLoin ? 0.395f : 0.41f),
                      .canal = isNeck   ? vec2(1.15f, 0.80f)
                               : isLoin ? vec2(1.15f, 0.92f)
                                        : vec2(0.95f, 0.85f),
                      .sideTip = sideTip,
                      .sideThickness = sideThickness,
                      .spineTip = spineTip,
                      .spineHalfHeights = spineHalfHeights,
                      .isForked = index < 6};
    form.spineOutline = OutlineOfSpine(form);
    const float height = VertebraHeights()[std::size_t(index)];
    const mat4 toVertebra = glm::inverse(OnSpine(height));
    if (index > 0)
        form.above = Moved(toVertebra * OnSpine(height + GapBelow(index - 1) / 2), JointAt(index - 1));
    form.below = Moved(toVertebra * OnSpine(height - gap / 2), JointAt(index));
    if (region != SpineRegion::Chest)
        return form;
    const Curve rib = CourseOfRib(index - NeckVertebrae).bone;
    form.rib = vec3(toVertebra * vec4(vec3(rib.At(0)), 1));
    if (sideTip == vec3(0)) {
        const float x = 3.10f - 0.03f * float(index - NeckVertebrae);
        form.sideTip = vec3(toVertebra * vec4(BehindRib(rib, x, sideThickness), 1));
        form.isBehindRib = true;
    }
    return form;
}

Mesh MakeVertebra(int index, float cell) {
    const VertebraForm form = FormOfVertebra(index);
    const Shape shape = [&](vec3 p) {
        return index > 1 ? Vertebra(p, form) : index > 0 ? Axis(p, form) : Atlas(p, form);
    };
    const float h = form.halfHeight;
    const Bounds bounds{{-5.2f, -h - 3.4f, -7.2f}, {5.2f, h + 2.4f, form.front + 0.6f}};
    Mesh mesh = Polygonise(shape, bounds, min(cell, index < NeckVertebrae ? 0.13f : 0.15f), 2.0f);
    mesh.DropCrumbs();
    mesh.Polish(1);
    return mesh;
}

/// All that is free between two bodies. It bulges a little, and its faces lie in the bones, so that no gap
/// shows.
Mesh MakeDisc(int above) {
    constexpr int Around = 48, Levels = 6;
    constexpr float InBone = 0.09f;
    const bool isLast = above + 1 == AllVertebrae;
    const VertebraForm upper = FormOfVertebra(above), lower = FormOfVertebra(isLast ? above : above + 1);
    const float gap = GapBelow(above), height = VertebraHeights()[std::size_t(above)];
    const mat4 place = OnSpine(height - gap / 2);
    const mat4 toUpper = glm::inverse(OnSpine(height)) * place,
               toLower = glm::inverse(OnSpine(height - gap)) * place, fromBody = glm::inverse(place);
    const vec3 sizes = mix(vec3(upper.halfWidth, upper.front, upper.back),
                           vec3(lower.halfWidth, lower.front, lower.back), 0.5f);
    const float lips = upper.region == SpineRegion::Neck ? 0.30f : 0;
    const float depth = (sizes.y + sizes.z) / 2, forwards = (sizes.y - sizes.z) / 2;
    const auto lipAt = [&](vec3 p) { return lips * smoothstep(0.55f, 1.0f, std::abs(p.x) / sizes.x); };
    const auto intoUpper = [&](vec3 p) {
        return vec3(toUpper * vec4(p, 1)).y + upper.halfHeight - lipAt(p) - InBone;
    };
    const auto intoLower = [&](vec3 p) {
        return vec3(toLower * vec4(p, 1)).y - lower.halfHeight - lipAt(p) + InBone;
    };
    // Where it meets a bone, over this place.
    const auto meet = [&](vec2 at, const auto& height) {
        float low = -gap, high = gap;
        for (int i = 0; i < 24; ++i) {
            const float middle = (low + high) / 2;
            (height(vec3(at.x, middle, at.y)) < 0 ? low : high) = middle;
        }
        return low;
    };
    Mesh disc;
    const auto addRing = [&](float part, float reach) { // of the way up
        for (int i = 0; i < Around; ++i) {
            const float angle = 2 * Pi * float(i) / Around, x = std::cos(angle), z = -std::sin(angle);
            const float square =
                std::pow(std::pow(std::abs(x), 2.4f) + std::pow(std::abs(z), 2.4f), -1 / 2.4f);
            const vec2 at = vec2(0, forwards) + vec2(sizes.x * x, depth * z) * (square * reach);
            const vec3 top(at.x, meet(at, intoUpper), at.y);
            const vec3 bottom =
                isLast ? vec3(fromBody * vec4(OnFaceOfSacrum(vec2(x, z) * square * reach, -InBone), 1))
                       : vec3(at.x, meet(at, intoLower), at.y);
            disc.points.push_back(mix(bottom, top, part));
        }
    };
    addRing(0, 0.5f);
    for (int level = 0; level <= Levels; ++level) {
        const float part = float(level) / Levels, away = 2 * part - 1;
        addRing(part, 1.01f - 0.07f * away * away * away * away);
    }
    addRing(1, 0.5f);
    disc.CloseRings(Around);
    return disc;
}

} // namespace

const std::array<float, AllVertebrae>& VertebraHeights() {
    static const auto heights = [] {
        std::array<float, AllVertebrae> all{};
        for (int i = 0; i < NeckVertebrae; ++i)
            all[i] = 158.2f - i * 1.82f;
        for (int i = 0; i < ChestVertebrae; ++i)
            all[NeckVertebrae + i] = 145.2f - i * 2.12f - i * i * 0.028f;
        for (int i = NeckVertebrae + ChestVertebrae, below = 0; i < AllVertebrae; ++i, ++below)
            all[i] = all[i - 1] - 3.15f - below * 0.09f;
        return all;
    }();
    return heights;
}

vec3 SpineAt(float height) {
    float above = 0, below = 1;
    for (int i = 0; i < 30; ++i) {
        const float middle = (above + below) / 2;
        (Bend.At(middle).y > height ? above : below) = middle;
    }
    return vec3(Bend.At(above));
}

float FrontOfVertebra(int index) { return HalfWidthOf(index) / FlatnessOf(RegionOf(index)); }

const VertebraForm& FormOfVertebra(int index) {
    static const std::vector<VertebraForm> forms = [] {
        std::vector<VertebraForm> all;
        for (int i = 0; i < AllVertebrae; ++i)
            all.push_back(MakeForm(i));
        return all;
    }();
    return forms[std::size_t(index)];
}

mat4 PlaceOfVertebra(int index) { return OnSpine(VertebraHeights()[std::size_t(index)]); }

FacetJoint LowestFacetJoint() {
    constexpr int Lowest = AllVertebrae - 1;
    return Moved(OnSpine(VertebraHeights()[Lowest] - GapBelow(Lowest) / 2), JointAt(Lowest));
}

Parts MakeSpine(float cell) {
    Parts parts;
    for (int i = 0; i < AllVertebrae; ++i) {
        Part bone{.mesh = MakeVertebra(i, cell), .id = VertebraId(i)};
        bone.landmarks = OnBothSides(i == 0   ? LandmarksOfAtlas()
                                     : i == 1 ? LandmarksOfAxis()
                                              : LandmarksOfVertebra(FormOfVertebra(i)));
        parts.push_back(Transformed(bone, PlaceOfVertebra(i)));
        if (i > 0) {
            const mat4 placeBelow = OnSpine(VertebraHeights()[std::size_t(i)] - GapBelow(i) / 2);
            parts.push_back({MakeDisc(i).Transformed(placeBelow), Tissue::Disc, DiscId(i)});
        }
    }
    return parts;
}

} // namespace Drawing
