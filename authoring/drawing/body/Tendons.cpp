#include "authoring/drawing/body/Tendons.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Skin.h"

#include <numeric>
#include <span>

namespace Drawing {

namespace {

/// No nearer to the bones than its own thickness.
vec3 OnBones(vec3 p, float halfThickness) {
    const float height = halfThickness + 0.05f;
    if (HandBones(p) >= height)
        return p;
    const vec3 surface = Onto(HandBones, p, 0); // further away, their formulas only estimate the distance
    const vec3 out = SlopeOf(HandBones, surface);
    return dot(p - surface, out) < height ? surface + out * height : p;
}

Section ToBody(vec3 middle, vec3 outward, float halfWidth, float halfThickness) {
    static const mat4 toBody = BelowElbow();
    const vec3 there(toBody * vec4(OnBones(middle, halfThickness), 1));
    const float cover = min(0.12f + 0.8f * halfThickness, 0.6f);
    return {MovedBelowSkin(there, halfThickness + cover), vec3(toBody * vec4(outward, 0)), halfWidth,
            halfThickness};
}

/// A place along a finger, on its front or back.
struct OnFinger {
    float place, halfWidth, halfThickness;
};

constexpr OnFinger FlexorPlaces[] = {{0.55f, 0.22f, 0.15f}, {0.95f, 0.23f, 0.14f}, {1.15f, 0.22f, 0.13f},
                                     {1.50f, 0.21f, 0.12f}, {1.90f, 0.21f, 0.12f}, {2.15f, 0.19f, 0.11f},
                                     {2.55f, 0.17f, 0.10f}, {2.92f, 0.17f, 0.10f}, {3.30f, 0.15f, 0.07f}};
constexpr OnFinger ExtensorPlaces[] = {{0.35f, 0.27f, 0.08f}, {0.60f, 0.31f, 0.08f}, {0.92f, 0.34f, 0.09f},
                                       {1.15f, 0.36f, 0.08f}, {1.45f, 0.30f, 0.07f}, {1.90f, 0.24f, 0.07f},
                                       {2.12f, 0.24f, 0.07f}, {2.50f, 0.17f, 0.06f}, {2.92f, 0.18f, 0.06f},
                                       {3.20f, 0.20f, 0.05f}};

constexpr OnFinger ThumbPlaces[] = {{0.45f, 0.18f, 0.12f}, {0.74f, 0.19f, 0.12f}, {0.95f, 0.20f, 0.11f},
                                    {1.15f, 0.22f, 0.10f}, {1.55f, 0.20f, 0.09f}, {1.92f, 0.20f, 0.09f},
                                    {2.15f, 0.20f, 0.08f}, {2.40f, 0.18f, 0.05f}};

/// A place of the superficial flexor's cord, or of one of the two into which it splits: so far before the
/// middle of the deep one, and so far beside it.
struct OnDeepFlexor {
    OnFinger at;
    float before, beside = 0;
};

constexpr OnDeepFlexor WholePlaces[] = {{{0.55f, 0.20f, 0.08f}, 0.23f},
                                        {{0.95f, 0.20f, 0.07f}, 0.20f},
                                        {{1.12f, 0.18f, 0.06f}, 0.17f},
                                        {{1.28f, 0.10f, 0.03f}, 0.05f}}; // below the other two
constexpr OnDeepFlexor SplitPlaces[] = {
    {{1.02f, 0.05f, 0.03f}, 0.15f, 0.07f},  {{1.18f, 0.10f, 0.06f}, 0.18f, 0.10f},
    {{1.38f, 0.11f, 0.05f}, 0.15f, 0.17f},  {{1.58f, 0.12f, 0.05f}, 0.04f, 0.29f},
    {{1.85f, 0.12f, 0.05f}, -0.08f, 0.35f}, {{2.10f, 0.12f, 0.05f}, -0.12f, 0.35f},
    {{2.28f, 0.12f, 0.05f}, -0.25f, 0.33f}, {{2.50f, 0.12f, 0.05f}, -0.30f, 0.32f}};

/// Over the finger's middle line, close to its thin bones. In the palm, the thumb's adductor lies between the
/// bones and the flexors' cords.
float HeightOfTendon(int finger, float place, float side) {
    const float adductor = side > 0 && finger > 0 ? 0.62f * smoothstep(1.0f, 0.6f, place) : 0;
    return 0.4f + adductor - 0.2f * smoothstep(1.0f, 1.4f, place);
}

std::vector<Section> Along(int finger, std::span<const OnFinger> places, float side) {
    std::vector<Section> sections;
    for (const auto& [place, halfWidth, halfThickness] : places) {
        const FingerPlace there = AlongFinger(finger, place);
        const vec3 outward = there.front * side;
        const float height = HeightOfTendon(finger, place, side);
        sections.push_back(ToBody(there.middle + outward * height, outward, halfWidth, halfThickness));
    }
    return OverBones(std::move(sections));
}

Mesh FingerTendon(int finger, const std::vector<InSpace>& wrist, std::span<const OnFinger> places,
                  float side) {
    std::vector<Section> sections = OnForearm(wrist);
    std::ranges::move(Along(finger, places, side), std::back_inserter(sections));
    return TendonOnBone(IntoBone(std::move(sections)));
}

std::vector<Section> BeforeDeepFlexor(int finger, std::span<const OnDeepFlexor> places, float side) {
    std::vector<Section> sections;
    for (const auto& [at, before, beside] : places) {
        const FingerPlace there = AlongFinger(finger, at.place);
        const vec3 ahead = normalize(AlongFinger(finger, at.place + 0.02f).middle - there.middle);
        const vec3 aside = side * cross(there.front, ahead);
        const vec3 deep = OnBones(there.middle + there.front * HeightOfTendon(finger, at.place, 1), 0.12f);
        sections.push_back(ToBody(deep + there.front * before + aside * beside,
                                  normalize(there.front + 3 * beside * aside), at.halfWidth,
                                  at.halfThickness));
    }
    return OverBones(std::move(sections));
}

/// Its tendons lie side by side there.
float AtWrist(int finger) { return 0.30f * float(finger) - 0.75f; }

/// Over the first bone it splits, lets the deep tendon through, and ends on both sides of the next.
Mesh SplitTendon(int finger, const std::vector<InSpace>& wrist) {
    std::vector<Section> whole = OnForearm(wrist);
    std::ranges::move(BeforeDeepFlexor(finger, WholePlaces, 0), std::back_inserter(whole));
    Mesh tendon = Tendon(whole);
    for (const float side : {-1.0f, 1.0f})
        tendon.Append(TendonOnBone(IntoBone(BeforeDeepFlexor(finger, SplitPlaces, side)), 8));
    return tendon;
}

/// Over the knuckle the tendon widens into a hood, which holds the first bone from both sides and narrows
/// towards the next joint.
Mesh Hood(int finger) {
    const auto course = [finger](float across, float along) {
        const float place = mix(0.86f, 1.72f, along);
        const FingerPlace there = AlongFinger(finger, place);
        const vec3 ahead = normalize(AlongFinger(finger, place + 0.02f).middle - there.middle);
        const float widest = smoothstep(0.0f, 0.25f, along) * smoothstep(1.05f, 0.35f, along);
        const float angle = glm::radians(mix(22.0f, 88.0f, widest)) * (2 * across - 1);
        const vec3 out = -there.front * std::cos(angle) + cross(there.front, ahead) * std::sin(angle);
        return there.middle + out * (finger < 4 ? 0.9f : 0.75f);
    };
    return LayOn(HandBones, {.course = course, .thickness = 0.10f, .acrossPieces = 8, .alongPieces = 12})
        .mesh;
}

/// A slip between the tendons of two neighbours, because of which no finger stretches quite alone.
Mesh SlipBetween(int finger) {
    std::vector<Section> sections;
    for (const float part : {0.0f, 0.5f, 1.0f}) {
        const FingerPlace one = AlongFinger(finger, mix(0.80f, 0.58f, part)),
                          other = AlongFinger(finger + 1, mix(0.80f, 0.58f, part));
        const vec3 outward = -mix(one.front, other.front, part);
        sections.push_back(
            ToBody(mix(one.middle, other.middle, part) + outward * 0.62f, outward, 0.26f, 0.04f));
    }
    return Tendon(sections);
}

} // namespace

Mesh Tendon(const std::vector<Section>& sections, int around) {
    Curve middles, outwards;
    for (const Section& section : sections) {
        middles.points.push_back(vec4(section.middle, section.halfWidth));
        outwards.points.push_back(vec4(normalize(section.outward), section.halfThickness));
    }
    const auto halfSize = [&](float t) { return vec2(middles.At(t).w, outwards.At(t).w); };
    const auto across = [&](float t) { return cross(middles.Direction(t), vec3(outwards.At(t))); };
    return Sweep(middles, {.halfSize = halfSize,
                           .widthTowards = across,
                           .rings = 5 * int(sections.size()),
                           .around = around,
                           .endLength = 2});
}

void LieOnBone(std::span<vec3> ring, float share, float rounding) {
    if (share <= 0)
        return;
    const vec3 middle = std::accumulate(ring.begin(), ring.end(), vec3(0)) / float(ring.size());
    const vec3 out = SlopeOf(FromBones, middle);
    const float height = FromBones(middle), halfWidth = distance(ring.front(), middle);
    for (vec3& p : ring) {
        const vec3 away = p - middle;
        const float above = dot(away, out),
                    aside = (dot(away, away) - above * above) / (halfWidth * halfWidth);
        const vec3 way = Onto(FromBones, p, height + above - rounding * aside) - p;
        p += way * share * min(1.0f, 0.5f * halfWidth / max(length(way), 1e-5f)); // not around thin bones
    }
}

Mesh TendonOnBone(const std::vector<Section>& sections, int around) {
    constexpr float Pieces = 3;       // so many of the last ones belong to its end
    constexpr float Rounding = 0.12f; // its corners sink in first
    Mesh tendon = Tendon(sections, around);
    const std::size_t row = std::size_t(around), rings = tendon.points.size() / row;
    const std::size_t rounded = (rings - 1 - 5 * sections.size()) / 2; // beyond either end
    for (std::size_t ring = rounded; ring < rings; ++ring) {
        const float along = float(min(ring - rounded, 5 * sections.size())) / float(5 * sections.size());
        const float toEnd = (1 - along) * float(sections.size() - 1);
        const float held = smoothstep(Pieces, Pieces - 1, toEnd);
        LieOnBone({&tendon.points[ring * row], row}, held, Rounding * smoothstep(1.5f, 0.0f, toEnd));
    }
    tendon.SmoothNormals();
    return tendon;
}

Section BeforeEnd(const std::vector<Section>& sections, float share) {
    Curve middles;
    for (const Section& section : sections)
        middles.points.push_back(vec4(section.middle, 0));
    const float pieces = float(sections.size() - 1);
    const Section &last = sections.back(), &before = sections[sections.size() - 2];
    return {vec3(middles.At(1 - share / pieces)), mix(last.outward, before.outward, share),
            mix(last.halfWidth, before.halfWidth, share),
            mix(last.halfThickness, before.halfThickness, share)};
}

std::vector<Section> IntoBone(std::vector<Section> sections) {
    constexpr float Sunk = 0.16f;
    const Section last = sections.back(), before = sections[sections.size() - 2];
    const vec3 way = last.middle - before.middle;
    const float whole = length(way);
    const auto lay = [&](float ahead, float height, float wider, float thinner) {
        const float from = max(ahead * last.halfWidth, -0.25f * whole);
        const vec3 there = Onto(FromBones, last.middle + way / whole * from, height);
        const vec3 slope = SlopeOf(FromBones, there), flat = slope - way * dot(slope, way) / (whole * whole);
        // Where the bone turns towards the cord, the cord doesn't twist.
        const vec3 outward = normalize(flat + 0.25f * normalize(last.outward));
        return Section{there, outward, last.halfWidth * wider, last.halfThickness * thinner};
    };
    // A curve through places of which the last lie much closer together would overshoot there.
    const float room = min(5 * last.halfWidth / whole, 0.5f);
    sections.back() = BeforeEnd(sections, room);
    sections.push_back(lay(-1.5f, 0.6f * last.halfThickness, 1.15f, 0.85f));
    sections.push_back(lay(0, 0, 1.25f, 0.5f));
    sections.push_back(lay(1.4f, -Sunk, 0.6f, 0.25f));
    return sections;
}

std::vector<Section> FromBone(std::vector<Section> belly) {
    constexpr float Sunk = 0.13f, Steep = 0.5f;
    const Section first = belly.front();
    const vec3 way = first.middle - belly[1].middle, back = normalize(way);
    const vec3 onBone = Onto(FromBones, first.middle, 0), slope = SlopeOf(FromBones, onBone);
    vec3 along = back - slope * dot(slope, back); // the bone's surface, hardly where it meets it steeply
    along /= max(length(along), Steep);
    const auto lay = [&](float ahead, float height, float wider, float thinner) {
        const vec3 there = Onto(FromBones, onBone + along * ahead * first.halfWidth, height);
        const vec3 up = SlopeOf(FromBones, there), flat = up - back * dot(up, back);
        const vec3 outward = normalize(first.outward);
        return Section{there, normalize(0.8f * outward + (dot(flat, outward) < 0 ? -flat : flat)),
                       first.halfWidth * wider, max(first.halfThickness * thinner, 0.05f)};
    };
    std::ranges::reverse(belly);
    // As in `IntoBone`, the curve would overshoot without a place shortly before.
    belly.back() = BeforeEnd(belly, min(4 * first.halfWidth / length(way), 0.5f));
    belly.push_back(lay(0, 0.4f * length(along) * first.halfThickness, 1, 0.85f));
    belly.push_back(lay(1.1f, -Sunk, 0.5f, 0.15f));
    std::ranges::reverse(belly);
    return belly;
}

std::vector<Section> OverBones(std::vector<Section> cord) {
    for (Section& section : cord)
        section.middle = MovedOutOfBones(section.middle, 0.6f * section.halfThickness);
    return cord;
}

std::vector<Section> BetweenBones(std::vector<Section> belly) {
    constexpr float Near = 0.5f;
    const auto lay = [](Section& end, const Section& next) {
        if (FromBones(end.middle) > Near)
            return;
        end.middle = Onto(FromBones, end.middle, -0.1f);
        const vec3 slope = SlopeOf(FromBones, end.middle);
        const vec3 outward = normalize(next.outward);
        end.outward = normalize(outward + (dot(slope, outward) < 0 ? -slope : slope));
        end.halfWidth *= 0.6f;
        end.halfThickness = 0.05f;
    };
    lay(belly.front(), belly[1]);
    lay(belly.back(), belly[belly.size() - 2]);
    return belly;
}

std::vector<Section> OnForearm(const std::vector<InSpace>& places, std::optional<vec3> bed) {
    std::vector<Section> sections;
    for (const auto& [middle, halfWidth, halfThickness] : places) {
        const float roundness = mix(1.0f, 0.35f, smoothstep(-12.0f, -4.0f, middle.y)); // the wrist is flat
        const vec3 around(middle.x * roundness, 0, middle.z), off = bed ? middle - *bed : around;
        const vec3 outward = normalize(vec3(off.x, 0, off.z));
        sections.push_back(ToBody(middle, outward, halfWidth, halfThickness));
    }
    return sections;
}

Mesh PalmarAponeurosis() {
    constexpr int Rows = 18, Columns = 35; // one of these in the middle of each web
    constexpr float HalfThickness = 0.025f, Cover = 0.08f;
    const auto course = [](float across, float along) {
        const float finger = mix(0.8f, 4.2f, across);
        const float slip = std::pow(std::cos(Pi * finger), 2.0f); // 1 in the middle of each finger
        const float place = mix(-0.28f, mix(0.80f, 1.08f, slip), along);
        const int one = clamp(int(finger), 1, 3);
        const FingerPlace there = AlongFinger(one, place), next = AlongFinger(one + 1, place);
        const float toNext = finger - float(one);
        // Over the retinaculum at the wrist, then over the cords, onto which the slips come down.
        const float height = 0.46f + 0.58f * smoothstep(1.0f, 0.6f, place) +
                             0.40f * smoothstep(1.08f, 0.85f, place) +
                             0.58f * smoothstep(0.35f, -0.05f, place);
        vec3 p = mix(there.middle, next.middle, toNext) + mix(there.front, next.front, toNext) * height;
        constexpr float MiddleOfWrist = 0.15f;
        p.x = mix(MiddleOfWrist, p.x, 0.08f + 0.92f * smoothstep(-0.35f, 0.75f, place));
        return MovedBelowSkin(vec3(BelowElbow() * vec4(p, 1)), HalfThickness + Cover);
    };
    const vec3 out(BelowElbow() * vec4(0, 0, HalfThickness, 0));
    Mesh sheet;
    for (int row = 0; row < Rows; ++row) {
        std::vector<vec3> line;
        for (int column = 0; column < Columns; ++column)
            line.push_back(course(float(column) / (Columns - 1), float(row) / (Rows - 1)));
        sheet.points.push_back(line.front());
        for (int column = 1; column + 1 < Columns; ++column)
            sheet.points.push_back(line[std::size_t(column)] + out);
        sheet.points.push_back(line.back());
        for (int column = Columns - 2; column > 0; --column)
            sheet.points.push_back(line[std::size_t(column)] - out);
    }
    sheet.CloseRings(2 * Columns - 2);
    sheet.SoftenLight(6);
    return sheet;
}

std::vector<Section> AlongThumb(float side) { return Along(0, ThumbPlaces, side); }

Mesh SuperficialFlexorTendons() {
    Mesh tendons;
    for (int finger = 1; finger < 5; ++finger) {
        const float x = AtWrist(finger);
        tendons.Append(SplitTendon(finger, {{{0.7f * x + 0.4f, -9.6f, 1.18f}, 0.12f, 0.08f},
                                            {{x, -3.2f, 1.37f}, 0.15f, 0.09f},
                                            {{x, -1.2f, 1.33f}, 0.16f, 0.09f}}));
    }
    return tendons;
}

Parts MakeFingerTendons() {
    Part flexors{{}, Tissue::Muscle, "03620490"}, extensors{{}, Tissue::Muscle, "03620410"};
    for (int finger = 1; finger < 5; ++finger) {
        const float x = AtWrist(finger);
        const std::vector<InSpace> tunnel = {{{0.6f * x + 0.65f, -10.6f, 0.85f}, 0.12f, 0.10f},
                                             {{x, -3.2f, 1.12f}, 0.16f, 0.15f},
                                             {{x, -1.2f, 1.08f}, 0.17f, 0.15f}};
        const std::vector<InSpace> back = {{{0.8f * x - 0.5f, -9.8f, -1.50f}, 0.13f, 0.09f},
                                           {{0.8f * x - 0.1f, -4.0f, -1.35f}, 0.15f, 0.09f},
                                           {{1.5f * x, -1.2f, -1.15f}, 0.21f, 0.09f}};
        flexors.mesh.Append(FingerTendon(finger, tunnel, FlexorPlaces, 1));
        extensors.mesh.Append(FingerTendon(finger, back, ExtensorPlaces, -1));
        extensors.mesh.Append(Hood(finger).Transformed(BelowElbow()));
        if (finger > 1)
            extensors.mesh.Append(SlipBetween(finger - 1));
    }
    Parts parts;
    for (Part* tendons : {&flexors, &extensors})
        Paint(*tendons, [](vec3) { return FibreColor; });
    AppendPair(parts, flexors);
    AppendPair(parts, extensors);
    return parts;
}

} // namespace Drawing
