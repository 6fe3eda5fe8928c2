#include "authoring/drawing/body/SkullBase.h"

#include "authoring/drawing/body/Hemisphere.h"
#include "authoring/drawing/body/LowerBrain.h"
#include "authoring/drawing/body/Relief.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/shapes/Curve.h"
#include "authoring/drawing/shapes/Strand.h"

namespace Drawing {

namespace {

constexpr std::string_view Frontal = "01130020", Occipital = "01130030", Sphenoid = "01130040",
                           Temporal = "01120020", Zygomatic = "01120030", Maxilla = "01120040",
                           Palatine = "01120070";

/// Where vessels and nerves leave the skull, and what maps call that on which bone.
constexpr struct {
    vec3 from, to;
    float radius;
    std::string_view bone = "", region = "";
} Foramina[] = {
    {{2.35f, -2.2f, 7.5f}, {2.35f, -1.6f, 9.6f}, 0.09f, Frontal, "Supraorbital foramen"},
    {{2.9f, -6.0f, 6.4f}, {2.6f, -6.5f, 9.0f}, 0.15f, Maxilla, "Infraorbital foramen"},
    {{4.2f, -5.6f, 5.2f}, {5.3f, -6.0f, 7.4f}, 0.08f, Zygomatic, "Zygomaticofacial foramen"},
    {{1.8f, -3.2f, 2.0f}, {1.85f, -3.4f, 4.6f}, 0.22f, Sphenoid, "Superior orbital fissure"},
    {{2.0f, -3.07f, 2.0f}, {2.0f, -3.25f, 4.6f}, 0.21f, Sphenoid, "Superior orbital fissure"},
    {{2.2f, -2.95f, 2.0f}, {2.15f, -3.1f, 4.6f}, 0.19f, Sphenoid, "Superior orbital fissure"},
    {{1.75f, -3.95f, 1.6f}, {1.95f, -4.35f, 4.4f}, 0.17f, Sphenoid, "Foramen rotundum"},
    {{2.42f, -3.6f, 1.70f}, {2.45f, -8.0f, 1.75f}, 0.21f, Sphenoid, "Foramen ovale"},
    {{2.60f, -3.6f, 1.45f}, {2.65f, -8.0f, 1.50f}, 0.21f, Sphenoid, "Foramen ovale"},
    {{3.15f, -4.0f, 1.1f}, {3.20f, -8.0f, 1.12f}, 0.12f},                           // spinous
    {{1.35f, -3.8f, 0.6f}, {1.35f, -8.0f, 1.0f}, 0.28f},                            // lacerated
    {{2.9f, -4.9f, -0.3f}, {3.0f, -8.0f, -0.3f}, 0.30f, Temporal, "Carotid canal"}, // it bends
    {{2.9f, -4.9f, -0.3f}, {1.3f, -4.3f, 0.7f}, 0.27f, Temporal, "Carotid canal"},  // forwards and inwards
    {{2.45f, -4.0f, -1.9f}, {3.0f, -8.0f, -1.2f}, 0.40f, Occipital, "Jugular foramen"},
    {{2.2f, -4.0f, -1.6f}, {2.5f, -8.0f, -1.1f}, 0.22f, Occipital, "Jugular foramen"}, // its end for nerves
    {{1.6f, -4.35f, -0.85f}, {3.15f, -4.38f, -0.80f}, 0.24f}, // inner meatus of the ear
    {{0.8f, -5.35f, -1.95f}, {2.5f, -5.62f, -1.15f}, 0.15f, Occipital, "Hypoglossal canal"},
    {{4.5f, -5.5f, -0.75f}, {4.5f, -6.2f, -0.71f}, 0.13f, Temporal, "Stylomastoid foramen"},
    {{0.45f, -7.4f, 8.0f}, {0.1f, -9.2f, 7.7f}, 0.17f, Maxilla, "Incisive foramen"},
    {{2.0f, -7.0f, 4.0f}, {1.9f, -9.4f, 4.3f}, 0.17f, Palatine, "Greater palatine foramen"},
    {{1.7f, -3.55f, 3.6f}, {0.5f, -2.67f, 2.0f}, 0.25f, Sphenoid, "Optic canal"},
};

/// Between the large wing and the upper jaw, from the back of the eye socket forwards along its floor. Its
/// sections lead down to what lies behind the jaw.
const std::vector<Section> InferiorOrbitalFissure = {
    {{2.35f, -4.95f, 3.60f}, {0.25f, -1, 0.1f}, 0.15f, 0.7f},
    {{2.70f, -4.75f, 4.00f}, {0.45f, -1, -0.1f}, 0.19f, 0.8f},
    {{3.20f, -4.90f, 4.60f}, {0.7f, -1, -0.35f}, 0.21f, 0.8f},
    {{3.65f, -5.00f, 5.05f}, {0.7f, -1, -0.8f}, 0.20f, 0.8f}};

/// The sieve over the nose, through which the threads of smell run.
float Sieve(vec3 left) {
    float holes = 1e9f;
    for (int i = 0; i < 5; ++i) {
        const float z = 4.0f + 0.52f * float(i);
        holes = min(holes, Rod(left, {0.42f, -1.8f, z}, {0.42f, -3.4f, z}, 0.12f));
        holes = min(holes, Rod(left, {0.24f, -1.8f, z + 0.26f}, {0.24f, -3.4f, z + 0.26f}, 0.08f));
    }
    return holes;
}

/// Two plates that part towards the back; the inner one ends in a hook.
float PterygoidProcess(vec3 left) {
    static const std::vector<vec2> outerOutline = {{-0.75f, 1.6f},  {0.75f, 1.6f},   {0.70f, -1.3f},
                                                   {0.10f, -1.75f}, {-0.95f, -0.9f}, {-0.85f, 0.3f}},
                                   innerOutline = {
                                       {-0.55f, 1.8f}, {0.70f, 1.8f}, {0.60f, -1.7f}, {-0.25f, -1.9f}};
    const vec3 outside = TurnY(left - vec3(2.05f, -6.3f, 3.0f), 28), inside = left - vec3(1.35f, -6.4f, 3.1f);
    const float outer =
        Plate(Polygon({outside.z, outside.y}, outerOutline), std::abs(outside.x) - 0.14f, 0.12f);
    const float inner = Plate(Polygon({inside.z, inside.y}, innerOutline), std::abs(inside.x) - 0.14f, 0.12f);
    const float front = Rod(left, {1.55f, -4.9f, 3.65f}, {1.55f, -7.4f, 3.65f}, 0.30f, 0.20f);
    const float hook = Rod(left, {1.35f, -8.1f, 2.9f}, {1.6f, -8.5f, 2.5f}, 0.16f, 0.12f);
    return Join(Join(outer, inner, 0.15f), Join(front, hook, 0.1f), 0.25f);
}

constexpr vec3 KnobBehind(0, -3.35f, -9.1f);

/// Beside the mastoid process.
constexpr Landmark Notch{
    "Digastric (origin)", {4.3f, -6.1f, -3.4f}, {4.25f, -6.1f, -1.3f}, 0.24f, {0, -1, 0}};

/// What lies on the base's lower face: seams, hollows and knobs.
constexpr Stroke BaseStrokes[] = {
    {{0, -5.5f, 2.0f}, {0, -5.5f, -1.4f}, 0.85f, 0.14f},         // the middle bone before the opening
    {{0, -5.5f, 0.1f}, {0, -5.5f, 0.0f}, 0.24f, 0.13f},          // its knob, where the throat hangs
    {{2.2f, -5.4f, -1.2f}, {1.5f, -5.4f, 0.4f}, 0.16f, -0.20f},  // between it and the rock bone
    {{3.3f, -5.6f, -0.9f}, {2.0f, -5.5f, 0.5f}, 0.36f, 0.15f},   // the rock bone
    {{3.3f, -5.6f, 0.25f}, {1.7f, -5.5f, 1.15f}, 0.14f, -0.07f}, // groove of the ear's trumpet
    {{3.45f, -5.6f, 0.85f}, {3.5f, -5.7f, 0.80f}, 0.17f, 0.30f}, // spine behind the spinous opening
    {{3.0f, -5.4f, 2.4f}, {3.6f, -5.2f, 2.0f}, 0.75f, -0.22f},   // the large wing
    {Notch.from, Notch.to, 0.26f, -0.40f},
    {{2.0f, -5.8f, -3.3f}, {2.2f, -5.8f, -3.1f}, 0.38f, -0.22f}, // behind the condyles
    {{3.3f, -5.8f, -2.3f}, {3.5f, -5.9f, -2.2f}, 0.35f, 0.16f},  // beside the jugular opening
    {{1.6f, -6.2f, -5.9f}, {2.6f, -6.0f, -5.2f}, 0.80f, -0.06f}, // fields of the neck's muscles
    {{1.5f, -5.1f, -7.6f}, {3.2f, -4.9f, -7.0f}, 0.70f, -0.05f},
    {KnobBehind, KnobBehind - vec3(0, 0.1f, 0), 0.60f, 0.20f},
};

const Curve UpperNuchalLine{{{0, -3.4f, -9.0f, 0},
                             {1.4f, -3.0f, -8.9f, 0},
                             {3.0f, -3.3f, -8.0f, 0},
                             {4.6f, -4.0f, -6.0f, 0},
                             {5.5f, -4.9f, -4.0f, 0}}};
const Curve LowerNuchalLine{
    {{0, -5.1f, -7.5f, 0}, {1.6f, -5.2f, -7.1f, 0}, {3.2f, -5.6f, -5.8f, 0}, {4.0f, -6.0f, -4.2f, 0}}};

/// Where the neck's muscles hold: two pairs of lines and a crest.
float NuchalLines(vec3 left) {
    static const auto onSkull = [](Curve line) {
        for (vec4& point : line.points)
            point = vec4(Onto(Braincase, vec3(point), 0.05f), 0);
        return Wire(line, 14);
    };
    static const Wire upper = onSkull(UpperNuchalLine), lower = onSkull(LowerNuchalLine),
                      crest = onSkull({{{0, -3.4f, -9.0f, 0}, {0, -5.1f, -7.5f, 0}, {0, -6.1f, -5.6f, 0}}});
    const float toEnd = smoothstep(6.2f, 4.0f, left.x);
    return 0.08f * toEnd * Hill(upper.Distance(left), 0, 0.50f) +
           0.05f * Hill(lower.Distance(left), 0, 0.36f) + 0.05f * Hill(crest.Distance(left), 0, 0.30f);
}

constexpr vec3 Saddle(0, -3.10f, 1.45f), Condyle(1.45f, -5.15f, -2.05f), GreatOpening(0, -5.6f, -3.40f);

} // namespace

float BrainRoom(vec3 p) {
    constexpr float Beside = 0.22f; // between brain and bone
    const vec3 left = OnLeft(p);
    const float cerebrum = Hemisphere(vec3(max(left.x, 0.7f), left.y, left.z));
    const float aboveSaddle = Ellipsoid(p - vec3(0, -1.9f, 0.6f), {1.4f, 0.70f, 1.7f});
    const float saddle = Ellipsoid(p - Saddle, {0.62f, 0.50f, 0.34f});
    const float upper = Join(cerebrum, min(aboveSaddle, saddle), 0.2f);
    const float bulb = Box(left - vec3(0.3f, -2.25f, 4.8f), {0.2f, 0.15f, 1.25f}, 0.08f);
    static const std::vector<vec2> combOutline = Rounded({{4.0f, -2.5f},
                                                          {5.0f, -2.15f},
                                                          {5.9f, -1.55f},
                                                          {6.5f, -1.35f},
                                                          {6.95f, -1.8f},
                                                          {7.05f, -3.0f},
                                                          {4.0f, -3.0f}});
    const float comb = Plate(Polygon({p.z, p.y}, combOutline), left.x - 0.11f, 0.08f); // for the falx
    return Carve(min(Join(upper, LowerBrain(p), 0.08f), bulb) - Beside, comb, 0.15f);
}

float WithBase(float skull, vec3 p) {
    const vec3 left = OnLeft(p);
    // The neck reaches up to the opening; before it lies the throat.
    skull = Carve(skull, Box(p - vec3(0, -7.4f, -0.9f), {3.7f, 1.95f, 3.0f}, 1.3f), 0.5f);
    skull = Join(skull, Rod(p, {0, -4.3f, 2.6f}, {0, -4.95f, -1.2f}, 1.05f, 0.62f), 0.7f);
    skull = Join(skull, Ellipsoid(left - vec3(2.6f, -4.5f, 1.3f), {1.6f, 0.95f, 1.9f}), 0.7f);
    // They fit the cups of the first vertebra.
    const float condyle = Ellipsoid(TurnY(left - Condyle, -12), {0.80f, 0.92f, 1.05f});
    skull = Join(skull, max(condyle, left.y + 5.0f), 0.15f);
    return Join(skull, PterygoidProcess(left), 0.3f);
}

float BaseRelief(vec3 p) {
    if (p.y > -1.8f || p.z > 4)
        return 0;
    const float lines = p.z < -2 ? NuchalLines(OnLeft(p)) * smoothstep(-2.0f, -3.5f, p.z) : 0;
    return lines + (p.y < -4.2f || p.z < -6 ? Relief(BaseStrokes, p, Sex::Male) : 0);
}

float WithForamina(float skull, vec3 p) {
    const vec3 left = OnLeft(p);
    static const Strand fissure(InferiorOrbitalFissure);
    float holes = min(Sieve(left), fissure.NearestTo(left, 1).distance);
    for (const auto& hole : Foramina)
        holes = min(holes, Rod(left, hole.from, hole.to, hole.radius));
    const vec3 great = p - GreatOpening;
    const float opening =
        Plate((length(vec2(great.x / 1.35f, great.z / 1.75f)) - 1) * 1.35f, std::abs(great.y) - 1.6f, 0.3f);
    return Carve(Carve(skull, holes, 0.10f), opening, 0.25f);
}

std::vector<Landmark> LandmarksOfBase(std::string_view bone) {
    constexpr float Rim = 0.13f;
    std::vector<Landmark> landmarks;
    const auto add = [&](const Landmark& landmark) { landmarks.push_back(landmark); };
    if (bone == Temporal)
        add(Notch);
    if (bone == Sphenoid) {
        add({"Hypophysial fossa", Saddle, Saddle, 0.75f});
        for (std::size_t i = 1; i + 1 < InferiorOrbitalFissure.size(); ++i) {
            const Section &from = InferiorOrbitalFissure[i], &to = InferiorOrbitalFissure[i + 1];
            add({"Inferior orbital fissure", from.middle, to.middle, to.halfWidth + Rim});
        }
    }
    if (bone == Occipital) {
        Append(landmarks, Along(UpperNuchalLine, 0, 3, "Superior nuchal line", 0.2f, {0.5f, -0.2f, -1}));
        Append(landmarks, Along(LowerNuchalLine, 0, 3, "Inferior nuchal line", 0.18f, {0.2f, -0.9f, -0.5f}));
        const vec3 along(0, 0, 0.45f), below = Condyle - vec3(0, 0.7f, 0);
        add({"Occipital condyle", below - along, below + along, 0.65f, {0, -1, 0}});
        add({"Foramen magnum", GreatOpening - along, GreatOpening + along, 1.75f});
        add({"External occipital protuberance", KnobBehind, KnobBehind, 0.65f, {0, 0, -1}});
    }
    for (const auto& hole : Foramina) {
        if (hole.bone == bone)
            add({hole.region, hole.from, hole.to, hole.radius + Rim});
    }
    return landmarks;
}

} // namespace Drawing
