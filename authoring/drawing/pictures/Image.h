#pragma once

#include "authoring/drawing/shapes/Distance.h"

#include <cstdint>

namespace Drawing {

/// Red, green, blue and opacity; or whatever else a picture is made from.
struct Image {
    Image(int width, int height) : width(width), height(height), pixels(size_t(width) * height) {}

    vec4& At(int x, int y) { return pixels[size_t(y) * width + x]; }
    const vec4& At(int x, int y) const { return pixels[size_t(y) * width + x]; }

    int width, height;
    std::vector<vec4> pixels;
};

/// Light is added up as it is, but files store it by the curve of sRGB.
vec3 ToStored(vec3 light);
vec3 ToLight(vec3 stored);

/// As in `0x22323F`.
vec3 StoredColor(uint32_t code);
vec3 Color(uint32_t code);

/// Lays a picture of stored colours over another, its upper left corner at `left`, `top`.
void LayOver(Image& below, const Image& above, int left, int top);

} // namespace Drawing
