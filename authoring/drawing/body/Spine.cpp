#include "authoring/drawing/body/Spine.h"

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

enum class Region { Neck, Chest, Loin };

/// How many times broader than deep the body of a vertebra is.
float FlatnessOf(Region region) { return region == Region::Neck ? 1.25f : 1.15f; }

struct Vertebra {
    Region region;
    float radius, halfHeight;
    float gap; // to the next one's middle
};

Vertebra Measure(int index) {
    const auto& heights = VertebraHeights();
    const float gap = index + 1 < AllVertebrae ? heights[index] - heights[index + 1] : 3.5f;
    if (index < NeckVertebrae)
        return {Region::Neck, 1.15f + 0.06f * index, gap * 0.41f, gap};
    const int below = index - NeckVertebrae;
    if (below < ChestVertebrae)
        return {Region::Chest, 1.38f + 0.065f * below, gap * 0.41f, gap};
    return {Region::Loin, 2.25f + 0.07f * (below - ChestVertebrae), gap * 0.395f, gap};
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

/// To both sides, for muscles and ribs.
float SideProcess(vec3 left, const Vertebra& v, float back) {
    const float r = v.radius;
    switch (v.region) {
    case Region::Neck:
        return Rod(left, {r * 0.8f, 0, back * 0.2f}, {r + 1.05f, -0.12f, back * 0.5f}, 0.34f);
    case Region::Chest:
        return Rod(left, {r * 0.7f, 0.2f, back - 0.9f}, {r + 1.7f, 0.55f, back - 2.0f}, 0.40f, 0.36f);
    case Region::Loin:
        break;
    }
    return Rod(left, {r * 0.7f, 0.1f, back - 0.6f}, {r + 2.5f, 0.3f, back - 1.3f}, 0.42f, 0.26f);
}

/// The one that can be felt on the back.
float BackProcess(vec3 p, const Vertebra& v, float back) {
    const float h = v.halfHeight;
    switch (v.region) {
    case Region::Neck:
        return Rod(p, {0, -h * 0.25f, back - 1.9f}, {0, -h * 0.9f, back - 3.1f}, 0.30f, 0.26f);
    case Region::Chest:
        return Rod(p, {0, -h * 0.3f, back - 1.9f}, {0, -h * 2.6f, back - 3.9f}, 0.32f, 0.25f);
    case Region::Loin:
        break;
    }
    return Box(TurnX(p - vec3(0, -h * 0.35f, back - 3.0f), 8), {0.26f, h * 0.75f, 1.3f}, 0.22f);
}

float VertebraShape(vec3 p, const Vertebra& v) {
    const vec3 left = OnLeft(p);
    const float r = v.radius, h = v.halfHeight, back = -r * 0.85f;
    const float waist = r * (1 - 0.10f * (1 - Saturate(std::abs(p.y) / h)));
    const float body = Plate(length(vec2(p.x, p.z * FlatnessOf(v.region))) - waist, std::abs(p.y) - h, 0.16f);

    const vec3 corner(r * 0.72f, h * 0.1f, back - 1.15f);
    const float foot = Rod(left, {r * 0.55f, h * 0.35f, back * 0.7f}, corner, 0.36f);
    // The plates behind the cord are twice as high as thick.
    const vec3 lower(1, 0.5f, 1);
    const float plates = Rod(left * lower, corner * lower, vec3(0, -h * 0.25f, back - 1.95f) * lower, 0.32f);
    const float arch = min(foot, plates);
    const float joints =
        Rod(left, {r * 0.75f, -h * 1.1f, back - 1.2f}, {r * 0.75f, h * 1.15f, back - 1.0f}, 0.40f);
    const float processes = Join(SideProcess(left, v, back), BackProcess(p, v, back), 0.2f);
    return Join(Join(body, Join(arch, joints, 0.3f), 0.35f), processes, 0.35f);
}

Mesh MakeVertebra(const Vertebra& v, float cell) {
    const float r = v.radius, h = v.halfHeight;
    const Bounds bounds{{-r - 3.4f, -h * 3 - 0.8f, -r - 6.0f}, {r + 3.4f, h + 1.2f, r + 0.6f}};
    Mesh mesh = Polygonise([&](vec3 p) { return VertebraShape(p, v); }, bounds, min(cell, 0.16f));
    mesh.Polish(2);
    return mesh;
}

Mesh MakeDisc(const Vertebra& above, float cell) {
    const float r = above.radius, half = above.gap * 0.5f - above.halfHeight + 0.07f;
    const auto disc = [=](vec3 p) {
        return Plate(length(vec2(p.x, p.z * 1.18f)) - r, std::abs(p.y) - half, 0.1f);
    };
    const vec3 reach(r + 0.3f, half * 2, r + 0.3f);
    return Polygonise(disc, {-reach, reach}, cell);
}

/// The uppermost one carries the head: a ring without a body.
float Atlas(vec3 p) {
    const vec3 left = OnLeft(p);
    const float ring = length(vec2(length(vec2(p.x * 0.9f, p.z + 0.9f)) - 1.75f, p.y * 0.8f)) - 0.42f;
    const float joint = Ellipsoid(left - vec3(1.8f, 0, -0.3f), {0.85f, 0.8f, 1.0f});
    return Join(ring, Join(joint, Rod(left, {2, 0, -0.6f}, {3.6f, -0.1f, -0.9f}, 0.42f), 0.3f), 0.3f);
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

float FrontOfVertebra(int index) {
    const Vertebra vertebra = Measure(index);
    return vertebra.radius / FlatnessOf(vertebra.region);
}

Parts MakeSpine(float cell) {
    const auto& heights = VertebraHeights();
    const Mesh atlas = Polygonise(Atlas, {{-4.4f, -1.3f, -4}, {4.4f, 1.3f, 2}}, cell);
    Parts parts = {{atlas.Transformed(OnSpine(heights[0])), Tissue::Bone, "01230110"}};
    for (int i = 1; i < AllVertebrae; ++i) {
        const Vertebra vertebra = Measure(i);
        const mat4 place = OnSpine(heights[i]), placeBelow = OnSpine(heights[i] - vertebra.gap / 2);
        parts.push_back({MakeVertebra(vertebra, cell).Transformed(place), Tissue::Bone, VertebraId(i)});
        parts.push_back({MakeDisc(vertebra, cell).Transformed(placeBelow), Tissue::Disc, DiscId(i)});
    }
    return parts;
}

} // namespace Drawing
