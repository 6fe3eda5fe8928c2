#include "authoring/drawing/body/Digit.h"

#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

namespace {

constexpr int PiecesOfBone = 7;
constexpr float EndOfNail = 0.42f; // beyond the tip's middle, in its radii

} // namespace

Digit::Digit(const std::vector<Joint>& joints, const Nail& nail) : _nail(nail) {
    Curve course;
    for (const Joint& joint : joints)
        course.points.push_back(vec4(joint.middle, joint.radius));
    const int bones = int(joints.size()) - 1, count = bones * PiecesOfBone;
    for (int i = 0; i <= count; ++i) {
        const int bone = min(i / PiecesOfBone, bones - 1);
        const float part = float(i - bone * PiecesOfBone) / PiecesOfBone;
        const Joint &from = joints[std::size_t(bone)], &to = joints[std::size_t(bone + 1)];
        // Neither where it begins nor at its tip is there a crease.
        const bool isFirst = bone == 0, isLast = bone + 1 == bones;
        const float toCrease = isLast ? part : isFirst ? 1 - part : min(part, 1 - part);
        const vec4 at = course.At(float(i) / float(count));
        _rings.push_back({.middle = vec3(at),
                          .front = normalize(mix(from.front, to.front, part)),
                          .radius = at.w,
                          .toJoint = toCrease * length(to.middle - from.middle),
                          .pad = isLast ? std::sqrt(part) : std::sin(part * Pi)});
    }
    const Ring& end = _rings.back();
    _tip = end.middle;
    _tipRadius = end.radius;
    _along = normalize(_tip - _rings[_rings.size() - 3].middle);
    _front = normalize(end.front - _along * dot(end.front, _along));
    _side = cross(_along, _front);
    _reach = 0;
    for (const Ring& ring : _rings)
        _reach = max(_reach, Rod(ring.middle, _rings.front().middle, _tip, 0) + ring.radius);
}

float Digit::Distance(vec3 p) const {
    if (const float about = Rod(p, _rings.front().middle, _tip, _reach); about > 1.5f)
        return about;
    float nearest = 1e9f, part = 0;
    std::size_t place = 0;
    for (std::size_t i = 0; i + 1 < _rings.size(); ++i) {
        const vec3 way = p - _rings[i].middle, axis = _rings[i + 1].middle - _rings[i].middle;
        const float along = Saturate(dot(way, axis) / dot(axis, axis));
        const vec3 apart = way - axis * along;
        if (const float squared = dot(apart, apart); squared < nearest) {
            nearest = squared;
            part = along;
            place = i;
        }
    }
    const Ring &from = _rings[place], &to = _rings[place + 1];
    const vec3 way = p - mix(from.middle, to.middle, part);
    const float away = std::sqrt(nearest), radius = mix(from.radius, to.radius, part);
    const float toFront = dot(way, mix(from.front, to.front, part)) / max(away, 0.01f);
    const float toJoint = mix(from.toJoint, to.toJoint, part), pad = mix(from.pad, to.pad, part);
    const float inFront = smoothstep(-0.2f, 0.7f, toFront), behind = smoothstep(0.0f, 0.8f, -toFront);
    const float crease = inFront * (0.09f * radius * pad - 0.05f * Hill(toJoint, 0, 0.11f));
    const float knuckle =
        behind * (0.08f * radius * Hill(toJoint, 0, 0.5f) - 0.03f * Hill(toJoint, 0, 0.14f));
    const float skin = away - radius * (1 - 0.08f * toFront * toFront) - crease - knuckle;
    return skin > 0.5f || skin < -0.6f ? skin : WithNail(p, skin);
}

vec3 Digit::FromTip(vec3 p) const {
    const vec3 q = p - _tip;
    return {-dot(q, _front), dot(q, _side), dot(q, _along)};
}

float Digit::OutlineOfNail(vec3 fromTip) const {
    const float end = EndOfNail * _tipRadius;
    const vec2 beyond = glm::abs(vec2(fromTip.y, fromTip.z - end + _nail.halfLength)) -
                        vec2(_nail.halfWidth, _nail.halfLength) + 0.6f * _nail.halfWidth;
    return length(glm::max(beyond, vec2(0))) + min(max(beyond.x, beyond.y), 0.0f) - 0.6f * _nail.halfWidth;
}

float Digit::ToNail(vec3 p) const {
    const vec3 fromTip = FromTip(p);
    return fromTip.x > 0 && length(fromTip) < 4 * _tipRadius ? OutlineOfNail(fromTip) : 1e9f;
}

/// The plate lies in a bed with a fold around it and ends free above the tip.
float Digit::WithNail(vec3 p, float skin) const {
    const vec3 fromTip = FromTip(p);
    const float up = fromTip.x, aside = fromTip.y, along = fromTip.z;
    if (up < 0 || along < -3 * _nail.halfLength)
        return skin;
    const float end = EndOfNail * _tipRadius, outline = OutlineOfNail(fromTip);
    const float free = smoothstep(end - 0.25f, end, along);
    const float fold = 0.05f * Hill(outline, 0, 0.08f) - 0.04f * Hill(outline, 0.17f, 0.13f);
    const float bed = skin + (1 - free) * smoothstep(0.0f, 0.25f, up) * fold;
    const float flatter = 1.25f * _tipRadius; // than the finger
    const float height = length(vec2(aside, up + flatter - 0.93f * _tipRadius)) - flatter - 0.02f * along;
    return Join(bed, Overlap(outline, max(height - 0.025f, -0.4f - height), 0.04f), 0.04f);
}

} // namespace Drawing
