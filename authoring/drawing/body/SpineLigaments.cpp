#include "authoring/drawing/body/SpineLigaments.h"

#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

constexpr vec3 ToLeft(1, 0, 0);
constexpr int FirstWithBody = 1, LastOfNeck = NeckVertebrae - 1;

vec3 InBody(int vertebra, vec3 p) { return vec3(PlaceOfVertebra(vertebra) * vec4(p, 1)); }

/// Flat from front to back; the points tell half its width.
Mesh Band(const Curve& course, float halfThickness, int rings) {
    const auto size = [&](float t) { return vec2(course.At(t).w, halfThickness); };
    return Sweep(course, {size, [](float) { return ToLeft; }, rings, 8, 2.5f});
}

Mesh BeforeBodies() {
    Curve course;
    for (int i = FirstWithBody; i < AllVertebrae; ++i)
        course.points.push_back(
            vec4(InBody(i, {0, 0, FrontOfVertebra(i) - 0.02f}), 0.55f + 0.03f * float(i)));
    course.points.push_back({0, 98.0f, -0.9f, 1.1f}); // on the sacrum
    return Band(course, 0.13f, 70);
}

/// Narrow behind the bodies, broad behind the discs.
Mesh BehindBodies() {
    constexpr float Narrow = 0.28f, Broad = 0.62f;
    Curve course;
    for (int i = FirstWithBody; i < AllVertebrae; ++i) {
        const VertebraForm form = FormOfVertebra(i);
        const float behind = form.CanalMiddle() + form.canal.y - 0.04f;
        course.points.push_back(vec4(InBody(i, {0, 0, behind}), Narrow));
        course.points.push_back(vec4(InBody(i, {0, -form.halfHeight * 1.2f, behind}), Broad));
    }
    return Band(course, 0.06f, 90);
}

/// From tip to tip, down to the sacrum. Between two tips it reaches further in.
Mesh OverTips() {
    constexpr float HalfWidth = 0.34f, OnTip = 0.16f, Between = 0.62f;
    Curve course, thickness;
    const auto add = [&](vec3 place, float halfThickness) {
        course.points.push_back(vec4(place, HalfWidth));
        thickness.points.push_back(vec4(halfThickness));
    };
    for (int i = LastOfNeck; i < AllVertebrae; ++i) {
        const VertebraForm form = FormOfVertebra(i);
        const float up = form.spineTip.x, reach = form.spineHalfHeights.y * 0.6f,
                    behind = form.spineTip.y - 0.06f;
        const vec3 above = InBody(i, {0, up + reach, behind + 0.05f});
        if (i > LastOfNeck)
            add(mix(vec3(course.points.back()), above, 0.5f) + vec3(0, 0, Between - OnTip - 0.04f), Between);
        add(above, OnTip);
        add(InBody(i, {0, up - reach, behind}), OnTip);
    }
    add({0, 98.0f, -8.0f}, OnTip);
    const auto size = [&](float t) { return vec2(course.At(t).w, thickness.At(t).x); };
    return Sweep(course, {size, [](float) { return ToLeft; }, 130, 10, 2.0f});
}

/// Between the plates of two neighbours' arches, around the back of the canal.
Mesh BetweenArches(int above) {
    const VertebraForm upper = FormOfVertebra(above), lower = FormOfVertebra(above + 1);
    const auto along = [](const VertebraForm& form, float angle, float height) {
        const vec2 canal = form.canal + 0.12f;
        const float back = form.CanalMiddle() - std::cos(angle) * canal.y;
        return vec3(std::sin(angle) * canal.x * form.CanalNarrowing(back), height, back);
    };
    const auto surface = [&](vec2 at) {
        const float angle = mix(-1.15f, 1.15f, at.x);
        const vec3 top = InBody(above, along(upper, angle, -0.75f * upper.halfHeight)),
                   bottom = InBody(above + 1, along(lower, angle, 0.25f * lower.halfHeight));
        return mix(top, bottom, at.y);
    };
    return Leaf(surface, 0.14f, 6, 1);
}

/// An upright sheet from the skull to the lowest spinous process of the neck.
Mesh Nuchal() {
    Curve outer{{{0, 162.2f, -6.75f, 0}, {0, 157.5f, -6.6f, 0}, {0, 152.5f, -6.9f, 0}}},
        inner{{{0, 159.3f, -4.7f, 0}}};
    for (int i = FirstWithBody; i <= LastOfNeck; ++i) {
        const VertebraForm form = FormOfVertebra(i);
        inner.points.push_back(vec4(InBody(i, {0, form.spineTip.x, form.spineTip.y + 0.3f}), 0));
    }
    const VertebraForm last = FormOfVertebra(LastOfNeck);
    outer.points.push_back(vec4(InBody(LastOfNeck, {0, last.spineTip.x, last.spineTip.y - 0.05f}), 0));
    const auto surface = [&](vec2 at) {
        return MovedBelowSkin(vec3(mix(outer.At(at.y), inner.At(at.y), at.x)), 0.5f);
    };
    return Leaf(surface, 0.16f, 3, 20);
}

} // namespace

Parts MakeSpineLigaments() {
    Part flava{{}, Tissue::Ligament, "02330030"};
    for (int i = FirstWithBody; i + 1 < AllVertebrae; ++i)
        flava.mesh.Append(BetweenArches(i));
    return {{Nuchal(), Tissue::Ligament, "02230010"},
            {BeforeBodies(), Tissue::Ligament, "02330010"},
            {BehindBodies(), Tissue::Ligament, "02330020"},
            flava,
            {OverTips(), Tissue::Ligament, "02330040"}};
}

} // namespace Drawing
