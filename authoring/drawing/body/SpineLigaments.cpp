#include "authoring/drawing/body/SpineLigaments.h"

#include "authoring/drawing/body/Band.h"
#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Spine.h"

namespace Drawing {

namespace {

constexpr vec3 ToLeft(1, 0, 0);
constexpr int FirstWithBody = 1, LastOfNeck = NeckVertebrae - 1;

vec3 InBody(int vertebra, vec3 p) { return vec3(PlaceOfVertebra(vertebra) * vec4(p, 1)); }

/// Flat from front to back; the points tell half its width. `bend` is how far its edges lie behind its
/// middle, in shares of that. Its hind face reaches down to bones that are no further off than `deep`.
Part Strip(std::string id, const Curve& course, float thickness, float bend = 0, float deep = 0) {
    const auto place = [&](float across, float along) {
        const vec4 middle = course.At(along);
        const float aside = 2 * across - 1;
        return vec3(middle) + middle.w * vec3(aside, 0, -bend * aside * aside);
    };
    return MakeBand(std::move(id), {.course = place,
                                    .bones = FromBones,
                                    .thickness = thickness,
                                    .spread = 0.1f,
                                    .deep = deep,
                                    .acrossPieces = 4,
                                    .alongPieces = 100});
}

/// So far to the front of the middle of the disc below a vertebra. Discs bulge, so ligaments run before these
/// too.
vec3 AtDisc(int above, float forwards) {
    const auto& heights = VertebraHeights();
    const std::size_t upper = std::size_t(above), lower = upper + 1;
    const vec4 toFront = normalize(PlaceOfVertebra(above)[2] + PlaceOfVertebra(above + 1)[2]);
    return SpineAt(mix(heights[upper], heights[lower], 0.5f)) + vec3(toFront) * forwards;
}

Part BeforeBodies() {
    Curve course;
    for (int i = FirstWithBody; i < AllVertebrae; ++i) {
        const float halfWidth = 0.55f + 0.03f * float(i), front = FrontOfVertebra(i);
        course.points.push_back(vec4(InBody(i, {0, 0, front + 0.07f}), halfWidth));
        if (i + 1 < AllVertebrae) {
            const float frontOfDisc = mix(front, FrontOfVertebra(i + 1), 0.5f);
            course.points.push_back(vec4(AtDisc(i, frontOfDisc + 0.14f), halfWidth));
        }
    }
    for (const vec4& onSacrum :
         {vec4(0, 99.6f, 0.48f, 1.2f), vec4(0, 98.5f, -0.35f, 1.1f), vec4(0, 97.2f, -2.7f, 0.9f)})
        course.points.push_back(onSacrum);
    return Strip("02330010", course, 0.14f, 0.15f, 0.32f);
}

/// Narrow behind the bodies, broad behind the discs.
Part BehindBodies() {
    constexpr float Narrow = 0.28f, Broad = 0.62f;
    Curve course;
    for (int i = FirstWithBody; i < AllVertebrae; ++i) {
        const VertebraForm form = FormOfVertebra(i);
        const float behind = form.CanalMiddle() + form.canal.y - 0.04f;
        course.points.push_back(vec4(InBody(i, {0, 0, behind}), Narrow));
        if (i + 1 < AllVertebrae) {
            const float backOfDisc = mix(form.back, FormOfVertebra(i + 1).back, 0.5f);
            course.points.push_back(vec4(AtDisc(i, -backOfDisc - 0.07f), Broad));
        } else {
            course.points.push_back(vec4(InBody(i, {0, -form.halfHeight * 1.2f, behind}), Broad));
        }
    }
    return Strip("02330020", course, 0.12f);
}

/// From tip to tip, down to the sacrum. Between two tips it reaches further in.
Mesh OverTips() {
    constexpr float HalfWidth = 0.34f, OnTip = 0.16f, Between = 0.45f, Narrowest = 1.0f;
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
        const vec3 before = i > LastOfNeck ? vec3(course.points.back()) : above;
        if (const float gap = distance(before, above); gap > Narrowest) {
            const float inwards = min(Between, OnTip + 0.2f * gap);
            add(mix(before, above, 0.5f) + vec3(0, 0, inwards - OnTip - 0.04f), inwards);
            add(above, OnTip);
        } else if (i > LastOfNeck) {
            course.points.back() = vec4(mix(before, above, 0.5f), HalfWidth);
        } else {
            add(above, OnTip);
        }
        add(InBody(i, {0, up - reach, behind}), OnTip);
    }
    add({0, 98.66f, -7.81f}, OnTip);
    add({0, 97.0f, -8.9f}, 0.05f);
    course.points.back().w = 0.1f; // on the sacrum it is lost
    const auto size = [&](float t) { return vec2(course.At(t).w, thickness.At(t).x); };
    return Sweep(course, {size, [](float) { return ToLeft; }, 130, 10, 2.0f});
}

/// Between the plates of two neighbours' arches, around the back of the canal.
Part BetweenArches(int above) {
    const VertebraForm upper = FormOfVertebra(above), lower = FormOfVertebra(above + 1);
    const auto along = [](const VertebraForm& form, float angle, float height) {
        const vec2 canal = form.canal + 0.12f;
        const float back = form.CanalMiddle() - std::cos(angle) * canal.y;
        return vec3(std::sin(angle) * canal.x * form.CanalNarrowing(back), height, back);
    };
    const auto course = [&](float across, float down) {
        const float angle = mix(-1.15f, 1.15f, across);
        const vec3 top = InBody(above, along(upper, angle, -0.75f * upper.halfHeight)),
                   bottom = InBody(above + 1, along(lower, angle, 0.25f * lower.halfHeight));
        return mix(top, bottom, down);
    };
    return MakeBand(
        "02330030",
        {.course = course, .bones = FromBones, .thickness = 0.16f, .spread = 0, .alongPieces = 5});
}

/// The upper or the lower edge of a spinous process, so far from its root to its tip.
vec3 EdgeOfSpine(int vertebra, float backwards, bool isUpper) {
    const VertebraForm form = FormOfVertebra(vertebra);
    const float front = mix(form.CanalBack() - 0.1f, form.spineTip.y + 0.25f, backwards);
    float edge = isUpper ? -1e9f : 1e9f;
    for (std::size_t i = 1; i < form.spineOutline.size(); ++i) {
        const vec2 from = form.spineOutline[i - 1], to = form.spineOutline[i];
        if ((from.x < front) != (to.x < front)) {
            const float height = mix(from.y, to.y, (front - from.x) / (to.x - from.x));
            edge = isUpper ? max(edge, height) : min(edge, height);
        }
    }
    return InBody(vertebra, {0, edge, front});
}

/// An upright sheet between the spinous processes of two neighbours.
Part BetweenSpines(int above) {
    const auto course = [&](float backwards, float down) {
        const vec3 below = above + 1 < AllVertebrae
                               ? EdgeOfSpine(above + 1, backwards, true)
                               : mix(vec3(0, 99.0f, -5.6f), vec3(0, 98.7f, -7.5f), backwards); // the sacrum
        return mix(EdgeOfSpine(above, backwards, false), below, down);
    };
    const auto nothing = [](vec3) { return 1.0f; };
    return MakeBand("02330050", {.course = course,
                                 .bones = FromBones,
                                 .bed = nothing,
                                 .thickness = 0.24f,
                                 .spread = 0,
                                 .acrossPieces = 4,
                                 .alongPieces = 5});
}

/// An upright sheet from the skull to the lowest spinous process of the neck.
Part Nuchal() {
    Curve outer{{{0, 162.2f, -6.75f, 0}, {0, 157.5f, -6.6f, 0}, {0, 152.5f, -6.9f, 0}}},
        inner{{{0, 159.3f, -4.7f, 0}}};
    for (int i = FirstWithBody; i <= LastOfNeck; ++i) {
        const VertebraForm form = FormOfVertebra(i);
        inner.points.push_back(vec4(InBody(i, {0, form.spineTip.x, form.spineTip.y + 0.3f}), 0));
    }
    const VertebraForm last = FormOfVertebra(LastOfNeck);
    outer.points.push_back(vec4(InBody(LastOfNeck, {0, last.spineTip.x, last.spineTip.y - 0.05f}), 0));
    const auto course = [&](float across, float down) {
        return MovedBelowSkin(vec3(mix(outer.At(down), inner.At(down), across)), 0.5f);
    };
    const auto nothing = [](vec3) { return 1.0f; }; // it runs between the processes' halves
    return MakeBand("02230010", {.course = course,
                                 .bones = FromBones,
                                 .bed = nothing,
                                 .thickness = 0.18f,
                                 .spread = 0,
                                 .alongPieces = 24});
}

} // namespace

Parts MakeSpineLigaments() {
    Part flava{{}, Tissue::Ligament, "02330030"};
    for (int i = FirstWithBody; i + 1 < AllVertebrae; ++i)
        Append(flava, BetweenArches(i));
    Part interspinous{{}, Tissue::Ligament, "02330050"};
    for (int i = LastOfNeck; i < AllVertebrae; ++i)
        Append(interspinous, BetweenSpines(i));
    return {Nuchal(),    BeforeBodies(), BehindBodies(), flava, {OverTips(), Tissue::Ligament, "02330040"},
            interspinous};
}

} // namespace Drawing
