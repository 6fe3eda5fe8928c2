/*
 * Gives each part the material of its tissue and gathers parts into scenes. MaterialOf looks the
 * tissue up in a table, refines organs by how their ID begins, and attaches a stain to skull bones
 * and muscles: a function that is called later, for each surface point a ray meets, and whose
 * result multiplies the colour. MakeScene adds the wanted parts with these materials and closes
 * the scene, so it's ready for rays.
 */
#include "authoring/drawing/pictures/Tissues.h"

#include "authoring/drawing/pictures/Image.h"
#include "authoring/drawing/shapes/Noise.h"

#include <algorithm>
#include <iterator>
#include <string_view>

namespace Drawing {

namespace {

struct TissueLook {
    Tissue tissue;
    uint32_t color, scattered;
    float roughness, warmth, wrap, bumps, spots;
};

// A tissue without a row would keep the defaults of Material. The colour of muscle is repeated in
// MuscleStain and has to change with it.
constexpr TissueLook Looks[] = {
    {Tissue::Bone, 0xDDD0B6, 0xC88858, 0.58f, 0.35f, 0.12f, 0.01f, 0.10f},
    {Tissue::Tooth, 0xF0EADB, 0xE8C8A0, 0.28f, 0.25f, 0.20f, 0, 0},
    {Tissue::Cartilage, 0xB9C4BE, 0xC8B8A8, 0.42f, 0.35f, 0.26f, 0.01f, 0.04f},
    {Tissue::Disc, 0xAFBAB6, 0xC8B8A8, 0.42f, 0.35f, 0.26f, 0.01f, 0.10f},
    {Tissue::Ligament, 0xD8CDB8, 0xC8A888, 0.40f, 0.35f, 0.22f, 0.01f, 0.06f},
    {Tissue::Artery, 0xC4362F, 0xF04A30, 0.38f, 0.55f, 0.24f, 0, 0.10f},
    {Tissue::Vein, 0x4A6BA3, 0x7A6CC0, 0.40f, 0.40f, 0.24f, 0, 0.10f},
    {Tissue::Heart, 0x994540, 0xB84434, 0.40f, 0.60f, 0.26f, 0.01f, 0.10f},
    {Tissue::Nerve, 0xE2C566, 0xF0A850, 0.48f, 0.45f, 0.26f, 0, 0.10f},
    {Tissue::Brain, 0xDDB5A6, 0xE87860, 0.46f, 0.60f, 0.30f, 0.01f, 0.10f},
    {Tissue::Airway, 0xD3C6B4, 0xE09878, 0.42f, 0.45f, 0.26f, 0.01f, 0.10f},
    {Tissue::Muscle, 0x9B5046, 0xA84434, 0.46f, 0.45f, 0.16f, 0.01f, 0.05f},
    {Tissue::Organ, 0x8A4A3E, 0xA84434, 0.36f, 0.45f, 0.18f, 0.01f, 0.05f},
};

struct OrganLook {
    std::string_view id; // how it begins; the first that fits counts
    uint32_t color, scattered;
};

constexpr OrganLook Organs[] = {
    {"06", 0x8FB072, 0xC8D070},      // lymph nodes and vessels
    {"09", 0xD79A92, 0xF07060},      // lungs
    {"1143001", 0x7C4136, 0x9A4634}, // liver
    {"1143002", 0xD49884, 0xF07858}, // stomach
    {"1143006", 0x70904F, 0xB0C050}, // gallbladder
    {"1143007", 0x70904F, 0xB0C050}, // bile ducts
    {"1143005", 0xCF9263, 0xF08848}, // pancreas
    {"11431", 0xDB9684, 0xF08060},   // small intestine
    {"11432", 0xCDA68C, 0xE08A60},   // large intestine
    {"12", 0x96463D, 0xE05038},      // kidneys
};

/// The distance to the next seam between the skull's bones. They run in a zigzag.
float FromSeam(vec3 p) {
    const vec3 left = OnLeft(p);
    const float fold = std::sin(p.x * 5.1f + p.y * 4.3f + 3 * Noise(p * 1.5f, 4));
    const float zigzag = 0.42f * (Grain(p * 2.6f, 3, 41) - 0.5f) + 0.16f * fold;
    float nearest = 1e9f;
    if (p.y > -1.4f) // across the top
        nearest = min(nearest, std::abs(p.z - 1.7f + 0.16f * p.y - 0.10f * left.x + zigzag));
    if (p.z < 1.4f - 0.1f * p.y && p.y > 1.0f) // along the middle
        nearest = min(nearest, std::abs(p.x + zigzag) * 1.1f);
    if (left.x > 4.5f && p.y > -3.0f) // around the temple
        nearest = min(nearest, std::abs(length(vec2(p.y + 3.2f, p.z + 0.6f)) - 4.3f + zigzag / 2));
    if (p.z < -4 && p.y > -4.5f) // down the back
        nearest = min(nearest, std::abs(p.y - 3.6f + left.x * 0.95f + zigzag * 1.2f));
    return nearest;
}

/// Dark seams, and brown where eyes and nose were.
vec3 SkullStain(vec3 p) {
    // A narrow line: at 0.05 from the seam about 0.69 of its darkness is left, at 0.1 about 0.22,
    // and at 0.2 next to nothing.
    const float seam = FromSeam(p), line = std::exp(-seam * seam * 150.0f);
    const vec3 eye = (OnLeft(p) - vec3(3.1f, -3.0f, 6.0f)) * vec3(1, 1.1f, 0.55f),
               nose = (p - vec3(0, -5.6f, 6.4f)) * vec3(1.1f, 0.7f, 0.6f);
    // The offsets are scaled by axis, so the hollows are ellipsoids. An eye's is fully brown
    // within 1.5 and gone at 2.5; the minimum lets the stronger of the two hollows win.
    const float hollow = 1 - min(smoothstep(1.5f, 2.5f, length(eye)), smoothstep(0.7f, 1.7f, length(nose)));
    const float shade = 1 - 0.36f * line * (0.55f + 0.45f * Noise(p * 1.1f, 17));
    return shade * mix(vec3(1), vec3(0.62f, 0.46f, 0.34f), hollow);
}

/// A muscle that doesn't tell how its fibres run is longest along them.
vec3 LongestWay(const std::vector<vec3>& points) {
    vec3 middle(0);
    for (const vec3& point : points)
        middle += point / float(points.size());
    glm::mat3 spread(0);
    for (const vec3& point : points)
        spread += glm::outerProduct(point - middle, point - middle);
    vec3 way(0.3f, 1, 0.2f);
    for (int i = 0; i < 16; ++i)
        way = normalize(spread * way);
    return way;
}

/// Fine strands, and ends that turn into tendon where they aren't painted.
std::function<vec3(vec3 p, float acrossFibres)> MuscleStain(const Part& muscle) {
    const std::vector<vec3>& points = muscle.mesh.points;
    const float tendon = muscle.paint.empty() ? 0.8f : 0;
    const vec3 way = LongestWay(points);
    float low = 1e9f, high = -1e9f;
    for (const vec3& point : points) {
        low = min(low, dot(point, way));
        high = max(high, dot(point, way));
    }
    // Stains multiply, so this quotient takes the muscle's colour in Looks exactly to that of
    // tendon.
    const vec3 toTendon = Color(0xDDD2BF) / Color(0x9B5046);
    // Everything is captured by value, since the material may outlive the part.
    return [=, hasFibres = !muscle.fibres.empty()](vec3 p, float acrossFibres) {
        const float along = dot(p, way);
        // Noise is squeezed to 0.06 of its pace along the fibres, which draws its grains out into
        // strands. Without known fibres, 0.94 of the way along the muscle is taken out instead,
        // leaving the same 0.06.
        const vec3 stretched = hasFibres ? p * 0.06f + vec3(acrossFibres, 0, 0) : p - way * along * 0.94f;
        const float strand = Grain(stretched * 4.0f, 2, 23) - 0.5f;
        const float place = (along - low) / (high - low), toEnd = min(place, 1 - place) + 0.05f * strand;
        // Tendon fades out over the outer 13 percent at either end: at 0.065 smoothstep gives 0.5,
        // so an unpainted muscle is 0.8 * 0.5 = 0.4 of the way to tendon. The strand shifts this
        // border a little, so that it frays.
        return mix(vec3(1), toTendon, tendon * (1 - smoothstep(0.0f, 0.13f, toEnd))) * (1 + 0.5f * strand);
    };
}

/// Some of the muscular system's parts are all tendon.
Tissue SeenTissue(const Part& part) {
    constexpr std::string_view Tendons[] = {"03330020", "03330030", "03410070", "03420070", "03430010"};
    // These take the ligament's row, and as they no longer count as muscle, MaterialOf gives them
    // no strands either.
    return std::ranges::find(Tendons, part.id) != std::end(Tendons) ? Tissue::Ligament : part.tissue;
}

} // namespace

Material MaterialOf(const Part& part) {
    const Tissue tissue = SeenTissue(part);
    Material material;
    for (const TissueLook& look : Looks) {
        if (look.tissue != tissue)
            continue;
        material.color = Color(look.color);
        material.scattered = Color(look.scattered);
        material.roughness = look.roughness;
        material.warmth = look.warmth;
        material.wrap = look.wrap;
        material.bumps = look.bumps;
        material.spots = look.spots;
    }
    if (tissue == Tissue::Organ) {
        const auto organ =
            std::ranges::find_if(Organs, [&](const OrganLook& look) { return part.id.starts_with(look.id); });
        // An organ that isn't listed keeps the general colours from Looks.
        if (organ != std::end(Organs)) {
            material.color = Color(organ->color);
            material.scattered = Color(organ->scattered);
        }
    }
    if (tissue == Tissue::Bone && part.id.starts_with("011"))
        material.stain = [](vec3 p, float) { return SkullStain(p - HeadAt); };
    if (tissue == Tissue::Muscle)
        material.stain = MuscleStain(part);
    return material;
}

Scene MakeScene(const Parts& parts, const std::function<bool(const Part&)>& isWanted) {
    Scene scene;
    for (const Part& part : parts) {
        // An empty function wants every part.
        if (!isWanted || isWanted(part))
            scene.Add(part.mesh, MaterialOf(part), part.paint, part.fibres);
    }
    scene.Close();
    return scene;
}

Scene MakeGlassScene(Mesh mesh) {
    Scene scene;
    // RenderGlass only uses points and normals, so the default material will do.
    scene.Add(std::move(mesh), {});
    scene.Close();
    return scene;
}

} // namespace Drawing
