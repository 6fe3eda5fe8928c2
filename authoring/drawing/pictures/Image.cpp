#include "authoring/drawing/pictures/Image.h"

namespace Drawing {

vec3 ToStored(vec3 light) {
    for (int i = 0; i < 3; ++i) {
        const float value = max(light[i], 0.0f);
        light[i] = value <= 0.0031308f ? value * 12.92f : 1.055f * std::pow(value, 1 / 2.4f) - 0.055f;
    }
    return light;
}

vec3 ToLight(vec3 stored) {
    for (int i = 0; i < 3; ++i) {
        const float value = stored[i];
        stored[i] = value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f);
    }
    return stored;
}

vec3 StoredColor(uint32_t code) { return vec3(code >> 16 & 255, code >> 8 & 255, code & 255) / 255.0f; }

vec3 Color(uint32_t code) { return ToLight(StoredColor(code)); }

void LayOver(Image& below, const Image& above, int left, int top) {
    for (int y = max(0, -top); y < min(above.height, below.height - top); ++y) {
        for (int x = max(0, -left); x < min(above.width, below.width - left); ++x) {
            const vec4 upper = above.At(x, y);
            vec4& lower = below.At(x + left, y + top);
            const float rest = lower.w * (1 - upper.w), opacity = upper.w + rest;
            if (opacity > 0)
                lower = vec4((vec3(upper) * upper.w + vec3(lower) * rest) / opacity, opacity);
        }
    }
}

} // namespace Drawing
