#include "authoring/drawing/body/Proportions.h"

#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

namespace {

/// How much higher a place in the neck comes to lie: hyoid bone and larynx rise, and the vertebrae behind
/// them sink. Skull, jaw, shoulders and chest stay where they are.
float RiseInNeck(vec3 p) {
    constexpr float Lowest = 143.4f, Highest = 156.4f, Rise = 0.7f;
    constexpr float LowestOfSpine = 141.0f, HighestOfSpine = 159.7f, Sinking = 0.8f, Breadth = 9;
    if (p.y < LowestOfSpine || p.y > HighestOfSpine || std::abs(p.x) > Breadth)
        return 0;
    const float toJaw = length(vec2(p.x / 3.8f, max(p.z - 2.6f, 0.0f) / 6.4f));
    const float rise = Rise * smoothstep(Lowest, 146.6f, p.y) * smoothstep(Highest, 152.4f, p.y) *
                       smoothstep(1.0f, 0.58f, toJaw);
    const float sinking = Sinking * smoothstep(LowestOfSpine, 148.5f, p.y) *
                          smoothstep(HighestOfSpine, 151.0f, p.y) * smoothstep(Breadth, 4.0f, std::abs(p.x));
    return mix(-sinking, rise, smoothstep(1.0f, 2.2f, p.z - SpineAt(p.y).z));
}

/// Where a surface of the neck looks after it.
vec3 TurnedInNeck(vec3 p, vec3 normal) {
    constexpr float Step = 0.05f;
    const vec3 side = normalize(cross(normal, std::abs(normal.y) < 0.7f ? vec3(0, 1, 0) : vec3(1, 0, 0)));
    const auto along = [&](vec3 way) {
        const vec3 step = way * Step;
        return 2.0f * step + vec3(0, RiseInNeck(p + step) - RiseInNeck(p - step), 0);
    };
    return normalize(cross(along(side), along(cross(normal, side))));
}

} // namespace

vec3 InProportion(vec3 p) {
    constexpr float Higher = 0.8f, Narrower = 0.5f; // the latter on either side
    const vec3 inHead = p - HeadAt;
    if (inHead.y < -22)
        return p;
    // The face grows between eyes and chin; behind it the whole neck does, so that no vertebra stands out.
    const float face = smoothstep(-13.8f, -5.0f, inHead.y), nape = smoothstep(-22.0f, -5.0f, inHead.y);
    const float up = Higher * mix(nape, face, smoothstep(0.0f, 4.5f, inHead.z));
    // Eyes and nose keep their width.
    const float inwards =
        Narrower * smoothstep(2.5f, 8.5f, std::abs(p.x)) * smoothstep(-18.0f, -9.0f, inHead.y);
    return p + vec3(p.x > 0 ? -inwards : inwards, up + RiseInNeck(p), 0);
}

void GiveProportions(Parts& parts) {
    Parallel(int(parts.size()), [&](int i) {
        Part& part = parts[std::size_t(i)];
        for (std::size_t k = 0; k < part.mesh.points.size(); ++k) {
            vec3 &point = part.mesh.points[k], &normal = part.mesh.normals[k];
            if (RiseInNeck(point) != 0 && normal != vec3(0))
                normal = TurnedInNeck(point, normal);
            point = InProportion(point);
        }
        for (Landmark& landmark : part.landmarks) {
            landmark.from = InProportion(landmark.from);
            landmark.to = InProportion(landmark.to);
        }
    });
}

} // namespace Drawing
