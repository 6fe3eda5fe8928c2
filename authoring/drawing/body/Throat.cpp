#include "authoring/drawing/body/Throat.h"

#include "authoring/drawing/body/Larynx.h"
#include "authoring/drawing/body/NeckMuscles.h"
#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/shapes/Leaf.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Sheet.h"

namespace Drawing {

namespace {

/// Its back arches from the free, flat tip, which lies behind the front teeth, to the root, which goes down
/// to the hyoid bone.
float BareTongue(vec3 p) {
    static const std::vector<vec2> profile = Rounded({{10.75f, 154.75f},
                                                      {10.5f, 155.1f},
                                                      {9.7f, 155.4f},
                                                      {8.5f, 155.8f},
                                                      {7.0f, 156.0f},
                                                      {5.6f, 155.75f},
                                                      {4.6f, 154.9f},
                                                      {4.2f, 153.7f},
                                                      {4.3f, 152.6f},
                                                      {5.1f, 152.0f},
                                                      {6.2f, 152.1f},
                                                      {7.4f, 152.7f},
                                                      {8.5f, 153.4f},
                                                      {9.5f, 154.0f},
                                                      {10.5f, 154.4f},
                                                      {10.75f, 154.75f}}),
                                   plan = Rounded({{0.0f, 10.8f},
                                                   {0.75f, 10.6f},
                                                   {1.3f, 9.8f},
                                                   {1.7f, 8.5f},
                                                   {2.05f, 7.0f},
                                                   {2.2f, 5.8f},
                                                   {2.1f, 4.7f},
                                                   {1.5f, 3.9f},
                                                   {0.0f, 3.7f},
                                                   {-2.0f, 3.7f},
                                                   {-2.0f, 10.8f},
                                                   {0.0f, 10.8f}});
    const float slimmer = mix(0.52f, 1.0f, smoothstep(153.0f, 154.8f, p.y));
    const float lower = 0.09f * p.x * p.x; // at its sides
    const float body = Overlap(Polygon({p.z, p.y + lower}, profile),
                               Polygon({std::abs(p.x) / slimmer, p.z}, plan) * slimmer, 1.1f);
    // Its muscles come from the chin and from the hyoid bone.
    const vec3 left = OnLeft(p);
    const float toChin = Rod(left, {0.2f, 153.35f, 10.25f}, {0.4f, 153.4f, 7.2f}, 0.36f, 0.8f);
    const float toHyoid = Rod(left, {0, 152.35f, 6.35f}, {1.35f, 152.3f, 5.5f}, 0.42f, 0.32f);
    return Join(Join(body, toChin, 0.9f), toHyoid, 0.7f);
}

/// With the furrow along its middle and, far behind, the large papillae in a V.
float Tongue(vec3 p) {
    float tongue = BareTongue(p);
    if (std::abs(tongue) > 0.5f)
        return tongue;
    const float above = smoothstep(154.4f, 155.2f, p.y), beside = std::abs(p.x);
    const float furrow =
        0.12f * Hill(p.x, 0, 0.2f) * smoothstep(5.0f, 6.0f, p.z) * smoothstep(10.2f, 9.0f, p.z);
    const float alongV = p.z - 4.7f - 0.65f * beside; // 0 where the papillae stand
    const float papillae = 0.09f * Hill(alongV, 0, 0.15f) * (0.5f + 0.5f * std::cos(15.7f * beside)) *
                           smoothstep(1.8f, 1.5f, beside);
    return tongue + above * (furrow - papillae);
}

/// From the hard palate back and down to the uvula. On each side, a fold runs down to the tongue and another
/// one to the throat's wall, and between them lies the bed of the tonsil.
float SoftPalate(vec3 p) {
    const vec3 left = OnLeft(p);
    static const Curve arch{{{0, 157.3f, 6.2f, 0.2f}, {0, 157.0f, 5.0f, 0.24f}, {0, 156.2f, 4.1f, 0.2f}}};
    // The plate hangs lower at its sides.
    const vec3 flat(max(left.x - mix(1.1f, 1.7f, smoothstep(4.2f, 5.8f, p.z)), 0.0f),
                    p.y + 0.2f * left.x * left.x, p.z);
    const float plate = Around(flat, arch, 8);
    const float uvula = Rod(p, {0, 156.2f, 4.05f}, {0, 154.9f, 3.75f}, 0.28f, 0.2f);
    static const Sheet folds({{{{1.2f, 156.4f, 4.8f, 0.24f},
                                {1.85f, 155.8f, 5.0f, 0.2f},
                                {2.1f, 155.1f, 5.1f, 0.17f},
                                {2.0f, 154.4f, 5.2f, 0.15f},
                                {1.6f, 153.9f, 5.3f, 0.08f}}},
                              {{{1.5f, 156.3f, 4.4f, 0.2f},
                                {2.35f, 155.8f, 4.3f, 0.09f},
                                {2.56f, 155.0f, 4.25f, 0.08f},
                                {2.4f, 154.1f, 4.25f, 0.08f},
                                {1.95f, 153.5f, 4.3f, 0.1f}}},
                              {{{1.0f, 156.0f, 4.0f, 0.24f},
                                {1.65f, 155.4f, 3.75f, 0.2f},
                                {1.9f, 154.6f, 3.5f, 0.16f},
                                {1.95f, 153.6f, 3.45f, 0.1f},
                                {1.95f, 152.7f, 3.5f, 0.05f}}}},
                             10, 10);
    return Join(Join(plate, uvula, 0.4f), folds.Distance(left), 0.45f);
}

float Tonsil(vec3 p) {
    return Ellipsoid(p - vec3(1.95f, 154.9f, 4.2f), {0.42f, 0.95f, 0.5f}) + 0.1f * Furrows(p, 0.5f);
}

/// Nor does it lie further in than these muscles.
float OutsideOfMuscles(vec3 p) {
    constexpr float Step = 0.4f;
    float nearest = 1e9f;
    for (int i = 0; i < 5; ++i)
        nearest = min(nearest, FromMusclesOfGlands(p + vec3(Step * float(i), 0, 0)));
    return nearest;
}

/// Fills the room before the ear, between jaw, neck muscles and skin, with plump lobes: broad above, with a
/// tip below the jaw's angle. In front it lies on the jaw's muscle.
float ParotidGland(vec3 p) {
    constexpr struct {
        float z, y, radius;
    } Lobes[] = {{2.5f, 158.3f, 0.8f},  {3.6f, 158.2f, 0.8f},  {4.6f, 157.6f, 0.75f}, {5.5f, 156.8f, 0.6f},
                 {2.5f, 157.1f, 0.85f}, {3.6f, 156.9f, 0.85f}, {4.6f, 156.3f, 0.75f}, {2.6f, 155.8f, 0.85f},
                 {3.7f, 155.6f, 0.8f},  {2.7f, 154.7f, 0.8f},  {3.6f, 154.5f, 0.75f}, {3.0f, 153.7f, 0.7f}};
    constexpr float BelowSkin = 0.2f;
    const float skin = SkinOfBoth(p) + BelowSkin;
    if (skin > 2)
        return skin;
    float gland = 1e9f;
    for (const auto& [z, y, radius] : Lobes) {
        const float half =
            mix(0.85f * radius, 0.32f, smoothstep(3.5f, 4.5f, z)); // behind the jaw it reaches far inwards
        gland = Join(gland, Ellipsoid({p.z - z, p.y - y, skin + half}, {radius, radius, half}), 0.28f);
    }
    return Carve(Carve(gland, FromBones(p), 0.3f), OutsideOfMuscles(p), 0.3f);
}

/// Over the jaw's muscle, then through the cheek to the upper molars.
Mesh ParotidDuct() {
    constexpr float InGland = 0.6f, OnMuscle = 0.26f; // below the skin
    Curve duct{{{6.2f, 156.7f, 4.9f, 0.13f},
                {6.3f, 156.6f, 5.9f, 0.13f},
                {6.1f, 156.5f, 6.7f, 0.12f},
                {5.6f, 156.4f, 7.5f, 0.12f},
                {4.6f, 156.2f, 7.9f, 0.11f},
                {3.7f, 156.1f, 7.6f, 0.1f}}};
    for (std::size_t i = 0; i < 4; ++i) {
        vec4& point = duct.points[i];
        point = vec4(Onto(SkinOfBoth, vec3(point), i == 0 ? -InGland : -OnMuscle), point.w);
    }
    return Tube(duct, 36, 8);
}

/// A large part below the jaw and a small one that bends around the mouth's floor.
float SubmandibularGland(vec3 p) {
    const float below = Ellipsoid(TurnY(p - vec3(3.35f, 151.9f, 4.9f), 24), {0.75f, 1.0f, 1.45f});
    const float above = Rod(p, {2.6f, 152.7f, 5.0f}, {2.2f, 153.0f, 6.6f}, 0.55f, 0.34f);
    const float gland = Overlap(Join(below, above, 0.5f), SkinOfBoth(p) + 0.3f, 0.2f);
    return Carve(gland + 0.22f * Noise(p * 1.8f, 64) - 0.11f, FromMusclesOfGlands(p), 0.3f);
}

float SublingualGland(vec3 p) {
    const float gland = Rod(p, {1.9f, 153.2f, 7.0f}, {0.95f, 153.2f, 9.0f}, 0.42f, 0.34f);
    return Carve(gland, Tongue(p) - 0.05f, 0.15f) + 0.16f * Noise(p * 2.0f, 65) - 0.08f;
}

/// A gutter that is open to nose, mouth and larynx, and closes to a tube below. Behind the nose it bends
/// forwards beneath the skull's base, to the inner plates of the pterygoid processes.
vec3 PharynxWall(vec2 at) {
    constexpr float Vault = 8 / 34.0f, Open = 0.55f; // the share that bends; how far round the gutter goes
    // Half its width, height, back and depth. It lies between the horns of hyoid bone and larynx, and its end
    // sticks in the oesophagus.
    static const Curve levels{{{1.6f, 157.0f, 2.95f, 1.68f},
                               {1.95f, 155.9f, 2.85f, 1.25f},
                               {2.0f, 154.0f, 2.75f, 1.0f},
                               {1.66f, 151.8f, 2.5f, 0.62f},
                               {1.72f, 149.6f, 2.1f, 0.75f},
                               {1.4f, 147.9f, 1.6f, 0.62f},
                               {0.6f, 146.6f, 1.05f, 0.61f},
                               {0.4f, 145.6f, 0.83f, 0.44f}}};
    // Half its width, and how far and in which direction, in degrees upwards from the back, it lies from the
    // soft palate's upper side.
    constexpr vec3 OnPalate(0, 157.0f, 5.2f);
    static const Curve vault{{{1.2f, 1.52f, 104, 0},
                              {1.35f, 1.55f, 82, 0},
                              {1.5f, 2.06f, 58, 0},
                              {1.6f, 2.64f, 36, 0},
                              {1.6f, 2.4f, 18, 0},
                              {1.6f, 2.25f, 0, 0}}};
    const float below = (at.y - Vault) / (1 - Vault);
    const float angle = (at.x * 2 - 1) * mix(Open, 1.0f, smoothstep(0.78f, 0.92f, below)) * Pi;
    const float whole = 1 - std::cos(Open * Pi), flatness = mix(1.8f, 1.0f, smoothstep(0.0f, 0.2f, below));
    const float forwards = std::pow((1 - std::cos(angle)) / whole, flatness);
    if (below > 0) {
        const vec4 level = levels.At(below);
        return {level.x * std::sin(angle), level.y, level.z + level.w * whole * forwards};
    }
    const vec4 section = vault.At(at.y / Vault);
    const float away = mix(section.y, 0.31f, forwards), turn = glm::radians(section.z);
    return OnPalate + vec3(section.x * std::sin(angle), away * std::sin(turn), -away * std::cos(turn));
}

/// Two lobes that embrace windpipe and larynx from both sides, and a thin bridge over the windpipe.
float Thyroid(vec3 p) {
    constexpr float Flatness = 0.72f; // the lobes are that much narrower than deep
    static const Curve lobe{{{1.25f, 144.1f, 2.65f * Flatness, 0.42f},
                             {1.38f, 145.0f, 2.95f * Flatness, 0.86f},
                             {1.50f, 146.3f, 3.20f * Flatness, 0.88f},
                             {1.74f, 147.6f, 3.30f * Flatness, 0.66f},
                             {1.98f, 148.9f, 3.30f * Flatness, 0.34f}}};
    const float lobes = Around(OnLeft(p) * vec3(1, 1, Flatness), lobe, 12);
    const float windpipe = Rod(p, {0, 147, 3.8f}, {0, 143.6f, 2.5f}, 1.1f);
    const float bridge = Plate(max(std::abs(p.y - 145.3f) - 0.65f, 3.2f - p.z), windpipe - 0.34f, 0.2f);
    const float betweenHorns = Rod(p, {0, 147, 3.4f}, {0, 149.5f, 3.3f}, 1.4f, 1.8f); // of the larynx
    const float core = min(min(windpipe, LarynxSurface(p)), betweenHorns);
    const float lobules = 0.03f * Furrows(p, 0.42f);
    return Carve(Join(lobes, bridge, 0.4f) + lobules, core - 0.02f, 0.2f);
}

float ParathyroidGlands(vec3 p) {
    return min(Ellipsoid(p - vec3(1.75f, 147.3f, 2.3f), {0.2f, 0.36f, 0.17f}),
               Ellipsoid(p - vec3(1.65f, 145.3f, 1.85f), {0.2f, 0.34f, 0.17f}));
}

/// Two flat lobes behind the breastbone, which touch in the middle. They lie on the great vessels, bent
/// around these, and on the heart.
float Thymus(vec3 p) {
    constexpr float Flatness = 2.2f; // they are that much wider than thick
    constexpr float Bend = 0.08f;
    static const Curve left{{{0.75f, 140.6f, 4.75f * Flatness, 0.3f},
                             {0.95f, 139.4f, 4.60f * Flatness, 0.90f},
                             {1.10f, 137.6f, 4.40f * Flatness, 1.24f},
                             {1.08f, 136.0f, 5.30f * Flatness, 1.20f},
                             {1.08f, 134.7f, 6.40f * Flatness, 1.10f},
                             {1.15f, 133.4f, 6.50f * Flatness, 0.70f}}};
    static const Curve right{{{-0.65f, 140.7f, 4.70f * Flatness, 0.3f},
                              {-0.88f, 139.4f, 4.60f * Flatness, 0.90f},
                              {-0.98f, 137.8f, 4.35f * Flatness, 1.18f},
                              {-1.00f, 136.4f, 4.60f * Flatness, 1.18f},
                              {-1.00f, 135.0f, 5.25f * Flatness, 0.98f},
                              {-1.00f, 134.2f, 5.50f * Flatness, 0.45f}}};
    const vec3 flat(p.x, p.y, (p.z + Bend * p.x * p.x) * Flatness);
    return min(Around(flat, left, 12), Around(flat, right, 12)) / Flatness + 0.06f * Furrows(p, 0.8f);
}

const Organ Large[] = {
    {"06330020", Thymus, {{-2.4f, 132.3f, 3.0f}, {2.6f, 141.3f, 7.2f}}},
};
const Organ Finest[] = {
    {"11130010", Tongue, {{-2.8f, 151, 3.6f}, {2.8f, 157.2f, 10.8f}}},
    {"11130020", SoftPalate, {{-2.8f, 152.4f, 3}, {2.8f, 158, 6.8f}}},
    {"10230010", Thyroid, {{-2.8f, 143.2f, 0.8f}, {2.8f, 149.7f, 5.4f}}},
};
const Organ Small[] = {
    {"06120010", Tonsil, {{1.3f, 153.7f, 3.4f}, {2.6f, 156.1f, 5}}, true},
    {"11120010", ParotidGland, {{1.8f, 151.2f, -0.2f}, {8.6f, 160.2f, 7}}, true},
    {"11120020", SubmandibularGland, {{1.6f, 150.4f, 3}, {4.8f, 153.8f, 7.2f}}, true},
    {"11120030", SublingualGland, {{0.4f, 152.5f, 6.3f}, {2.6f, 154, 9.6f}}, true},
    {"10220010", ParathyroidGlands, {{1.3f, 144.8f, 1.5f}, {2.1f, 147.9f, 2.7f}}, true},
};

} // namespace

Parts MakeThroat(float cell) {
    Parts parts;
    AppendOrgans(parts, Large, cell);
    AppendOrgans(parts, Small, cell * 0.6f);
    AppendOrgans(parts, Finest, cell * 0.35f);
    for (Part& part : parts) {
        if (part.id == "11130010") // its back is paler
            Paint(part, [](vec3 p) {
                const float onBack =
                    smoothstep(154.6f, 155.5f, p.y) * smoothstep(5.4f, 6.6f, p.z + 0.4f * std::abs(p.x));
                return vec4(0.90f, 0.72f, 0.68f, onBack * (0.35f + 0.4f * Noise(p * 2.5f, 62)));
            });
        else if (part.id == "11120010")
            part.mesh.Append(ParotidDuct());
        else if (part.id == "11110010")
            part.mesh.Append(ParotidDuct().Mirrored());
    }
    parts.push_back({Leaf(PharynxWall, 0.24f, 22, 34), Tissue::Organ, "11230010"});
    return parts;
}

} // namespace Drawing
