#include "authoring/drawing/body/SkinColors.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Eyes.h"
#include "authoring/drawing/body/Face.h"
#include "authoring/drawing/body/Foot.h"
#include "authoring/drawing/body/FootSkin.h"
#include "authoring/drawing/body/HandSkin.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/shapes/Curve.h"
#include "authoring/drawing/shapes/Noise.h"

namespace Drawing {

namespace {

constexpr vec3 Blood(0.74f, 0.38f, 0.32f), Hair(0.23f, 0.16f, 0.12f), Stubble(0.42f, 0.36f, 0.34f);
constexpr vec3 Nail(0.95f, 0.79f, 0.73f);

/// Both colours on each other; the last number says how much each covers.
vec4 Over(vec4 below, vec3 color, float cover) {
    const float all = cover + below.a * (1 - cover);
    return all <= 0 ? vec4(0) : vec4((color * cover + vec3(below) * (below.a * (1 - cover))) / all, all);
}

/// Where more blood shines through, in the body's space.
constexpr struct {
    vec3 at;
    float width, cover;
} Flushed[] = {
    {{4.9f, 158.3f, 9.6f}, 2.0f, 0.20f},   // cheek
    {{0, 158.1f, 13.4f}, 1.0f, 0.22f},     // tip of the nose
    {{8.3f, 160.8f, 1.0f}, 2.4f, 0.22f},   // ear
    {{9.3f, 50.0f, 6.0f}, 3.6f, 0.14f},    // knee
    {{22.9f, 111.2f, -5.5f}, 2.8f, 0.18f}, // elbow
    {{8.9f, 1.0f, -7.5f}, 3.2f, 0.20f},    // heel
};

vec4 OnFace(vec4 color, vec3 p, Sex sex) {
    const vec3 left = OnLeft(p);
    const bool isMan = sex == Sex::Male;
    if (isMan) { // where a beard would grow
        const float jaw = smoothstep(-8.2f, -10.2f, left.y + 0.25f * left.x - 0.9f * Hill(left.x, 0, 2.2f));
        const float neck = smoothstep(-15.5f, -13.0f, left.y), sides = smoothstep(0.5f, 3.0f, left.z);
        color = Over(color, Stubble, 0.17f * jaw * neck * sides);
    }
    color = Over(color, {0.20f, 0.08f, 0.07f}, 0.9f * smoothstep(0.1f, 0.45f, DepthInNostril(left)));
    const float lips = AcrossLips(p, sex);
    color = Over(color, isMan ? vec3(0.68f, 0.38f, 0.34f) : vec3(0.73f, 0.39f, 0.37f),
                 (isMan ? 0.46f : 0.54f) * smoothstep(1.0f, 0.78f, lips));

    static const Wire brows[] = {{{{{1.35f, -2.05f, 0, 0.28f},
                                    {2.6f, -1.88f, 0, 0.33f},
                                    {4.1f, -1.65f, 0, 0.26f},
                                    {5.2f, -2.0f, 0, 0.18f}}},
                                  16},
                                 {{{{1.5f, -1.78f, 0, 0.21f},
                                    {2.7f, -1.55f, 0, 0.25f},
                                    {4.1f, -1.35f, 0, 0.20f},
                                    {5.2f, -1.7f, 0, 0.16f}}},
                                  16}};
    if (left.z > 5 && std::abs(left.y + 1.8f) < 1.3f) {
        const float apart = brows[isMan ? 0 : 1].Distance({left.x, left.y, 0});
        const float strand = Noise({3.5f * (left.x - left.y), 1.3f * (left.x + left.y), 0}, 5);
        color = Over(color, Hair,
                     0.60f * smoothstep(0.16f, -0.26f, apart + (isMan ? 0.10f : 0.06f) * (strand - 0.5f)));
    }
    if (const vec3 eye = glm::abs(left - EyeAt); eye.x < 2 && eye.y < 1 && left.z > 7) {
        const vec2 beside = BesideLids(left, sex);
        const float outside = max(beside.x, beside.y);
        const vec3 moist =
            mix(vec3(0.86f, 0.78f, 0.73f), vec3(0.80f, 0.52f, 0.47f), smoothstep(1.15f, 1.5f, eye.x));
        color = Over(color, moist, smoothstep(0.04f, -0.02f, outside));
        const float ends = smoothstep(1.75f, 1.3f, eye.x);
        const float lashes =
            beside.x > beside.y ? 0.85f * Hill(beside.x, 0.05f, 0.07f) : 0.35f * Hill(beside.y, 0.05f, 0.05f);
        color = Over(color, Hair, ends * lashes);
    }
    return color;
}

vec4 WithNails(vec4 color, float toNail) {
    return Over(color, Nail, 0.85f * smoothstep(0.03f, -0.03f, toNail));
}

vec4 ColorAt(vec3 p, Sex sex) {
    const vec3 left = OnLeft(p);
    vec4 color(0);
    for (const auto& [at, width, cover] : Flushed)
        color = Over(color, Blood, cover * Hill(length(left - at), 0, width));
    if (IsHead(p))
        return OnFace(color, p - HeadAt, sex);
    if (IsOnBreast(p)) {
        const float away = FromNipple(p, sex);
        const float toEdge = away - RadiusOfAreola(sex);
        color = Over(color, {0.62f, 0.36f, 0.30f}, 0.62f * smoothstep(0.15f, -0.25f, toEdge));
        return Over(color, {0.55f, 0.28f, 0.24f}, 0.45f * smoothstep(0.6f, 0.3f, away));
    }
    static const mat4 toHand = glm::inverse(BelowElbow()), toFoot = glm::inverse(BelowAnkle());
    if (p.y < 10)
        return WithNails(color, ToToenail(vec3(toFoot * vec4(left, 1))));
    if (p.y < 90 && left.x > 21) {
        const vec3 hand(toHand * vec4(left, 1));
        color = Over(color, Blood, 0.12f * smoothstep(0.3f, 1.6f, hand.z) * smoothstep(-2.0f, 0.0f, hand.y));
        return WithNails(color, ToFingernail(hand));
    }
    return color;
}

} // namespace

Part MakeColoredSkin(float cell, Sex sex, const char* id) {
    Part skin{MakeSkin(cell, sex), Tissue::Skin, id};
    Paint(skin, [sex](vec3 p) { return ColorAt(p, sex); });
    Append(skin, MakePaintedEyes());
    return skin;
}

} // namespace Drawing
