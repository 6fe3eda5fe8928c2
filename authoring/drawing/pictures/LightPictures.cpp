#include "authoring/drawing/pictures/LightPictures.h"

namespace Drawing {

namespace {

struct Lamp {
    vec2 at;
    float width;
    vec3 color;
    float strength;
};

constexpr Lamp Lamps[] = {
    {{0.10f, 0.12f}, 0.42f, {0.29f, 0.72f, 0.76f}, 0.13f},
    {{0.95f, 0.80f}, 0.46f, {0.33f, 0.55f, 0.84f}, 0.14f},
    {{0.56f, 0.02f}, 0.26f, {0.55f, 0.80f, 0.88f}, 0.09f},
    {{0.34f, 0.98f}, 0.30f, {0.26f, 0.60f, 0.66f}, 0.10f},
};

/// Calls `look` with places from 0 to 1, to the right and down.
Image Paint(const ImageSize& size, vec4 (*look)(vec2 at)) {
    Image picture(size.width, size.height);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x)
            picture.At(x, y) = look((vec2(x, y) + 0.5f) / vec2(size.width, size.height));
    }
    return picture;
}

vec4 LampsAt(vec2 at) {
    vec3 color(0);
    float sum = 0;
    for (const Lamp& lamp : Lamps) {
        const float away = length((at - lamp.at) * vec2(16 / 9.0f, 1)) / lamp.width;
        const float light = lamp.strength * std::exp(-away * away);
        color += lamp.color * light;
        sum += light;
    }
    return sum > 1e-5f ? vec4(color / sum, sum) : vec4(1, 1, 1, 0);
}

vec4 GleamAt(vec2 at) {
    const float across = at.x - 0.5f + 0.16f * (at.y - 0.5f), beside = across - 0.15f;
    const float wide = std::exp(-across * across * 90), thin = std::exp(-beside * beside * 1400);
    const float side = 1 - smoothstep(0.36f, 0.5f, std::abs(at.x - 0.5f));
    return {0.92f, 1, 1, (0.13f * wide + 0.07f * thin) * side};
}

} // namespace

Image DrawBackground(const ImageSize& size) { return Paint(size, LampsAt); }
Image DrawGleam(const ImageSize& size) { return Paint(size, GleamAt); }

} // namespace Drawing
