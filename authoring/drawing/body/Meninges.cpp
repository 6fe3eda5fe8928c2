#include "authoring/drawing/body/Meninges.h"

#include "authoring/drawing/body/Hemisphere.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/shapes/Leaf.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

/// From `from` on to the inner face of the skull.
vec3 ToBone(vec3 from, vec3 way) {
    constexpr float Wall = 0.78f;
    float near = 0, far = 14;
    for (int i = 0; i < 24; ++i) {
        const float middle = (near + far) / 2;
        (Braincase(from + way * middle) + Wall < 0 ? near : far) = middle;
    }
    return from + way * near;
}

/// A sickle, narrow in front. Its lower edge follows the corpus callosum down to the tentorium, on whose
/// ridge it stands from there to the skull.
vec3 Falx(vec2 at) {
    constexpr vec3 Middle(0, -0.1f, -0.25f);
    const auto towards = [&](float last) {
        const float angle = glm::radians(mix(-17.0f, last, at.y));
        return vec3(0, std::sin(angle), std::cos(angle));
    };
    const vec3 edge = ToBone(Middle, towards(199.6f)), way = towards(211.1f);
    const float arch = 1 / length(vec2(way.y / 2.35f, way.z / 4.5f)), bone = length(edge - Middle);
    const float inner = mix(mix(bone - 1.3f, arch, 0.25f), arch, smoothstep(0.0f, 0.55f, at.y));
    const float sinus = 0.34f * at.y; // along the bone, wider towards the back
    return mix(Middle + way * min(inner, bone - 0.3f), edge - normalize(edge - Middle) * sinus, at.x);
}

/// From the free edge around the midbrain to the skull, on both sides and behind.
vec3 Tentorium(vec2 at) {
    const float angle = glm::radians(mix(-142.0f, 142.0f, at.y)); // from the back
    const vec3 way(std::sin(angle), 0, -std::cos(angle)), middle(0, -3.0f, -1.2f);
    const float notch = 1 / length(vec2(way.x / 1.55f, way.z / (way.z < 0 ? 2.1f : 1.9f)));
    const vec3 inner = middle + way * notch;
    // The skull is narrower down where the leaf meets it.
    const float lowest = HeightOfTentorium(OnLeft(ToBone(middle, way)));
    // In front its outer edge clings to the petrous bone, behind to the transverse sinus.
    const float ridge = smoothstep(95.0f, 135.0f, std::abs(glm::degrees(angle)));
    constexpr float Sinus = 0.42f;
    const vec3 outer = ToBone(vec3(middle.x, lowest, middle.z), way) - way * Sinus * (1 - ridge);
    const vec3 place = mix(inner, outer, at.x);
    const vec3 left = OnLeft(place);
    const float along = Saturate((left.x - 1.5f) / 4.4f);
    const vec3 onBone(place.x, -3.3f, mix(0.2f, -2.4f, along));
    const vec3 free(place.x, HeightOfTentorium(left) - 0.07f, place.z);
    return mix(free, onBone, ridge * at.x);
}

} // namespace

Parts MakeMeninges() {
    constexpr float OfFalx = 0.12f, OfTentorium = 0.07f; // how thick they are
    const mat4 head = glm::translate(mat4(1), HeadAt);
    return {{Leaf(Falx, OfFalx, 1, 40).Transformed(head), Tissue::Ligament, "07130310"},
            {Leaf(Tentorium, OfTentorium, 8, 48).Transformed(head), Tissue::Ligament, "07130320"}};
}

} // namespace Drawing
