#include "authoring/drawing/body/Relief.h"

namespace Drawing {

float Relief(std::span<const Stroke> strokes, vec3 p, Sex sex) {
    const vec3 left = WithoutEdge(p);
    float height = 0;
    for (const Stroke& stroke : strokes) {
        const float apart = Rod(left, stroke.from, stroke.to, 0) / stroke.width;
        if (apart < 2.6f)
            height += std::exp(-apart * apart) * (stroke.height + (sex == Sex::Male ? stroke.ofMan : 0));
    }
    return height;
}

} // namespace Drawing
