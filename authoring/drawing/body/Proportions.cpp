#include "authoring/drawing/body/Proportions.h"

#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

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
    return p + vec3(p.x > 0 ? -inwards : inwards, up, 0);
}

void GiveProportions(Parts& parts) {
    Parallel(int(parts.size()), [&](int i) {
        for (vec3& point : parts[std::size_t(i)].mesh.points)
            point = InProportion(point);
        for (Landmark& landmark : parts[std::size_t(i)].landmarks) {
            landmark.from = InProportion(landmark.from);
            landmark.to = InProportion(landmark.to);
        }
    });
}

} // namespace Drawing
