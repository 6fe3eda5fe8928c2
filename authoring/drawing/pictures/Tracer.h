#pragma once

#include "authoring/drawing/pictures/Image.h"
#include "authoring/drawing/pictures/Scene.h"

namespace Drawing {

struct Light {
    vec3 direction, color;
    float spread; // larger ones cast softer shadows
};

struct Lighting {
    std::vector<Light> lights;
    vec3 sky, ground;
};

/// Looks at `target` from `distance` away.
struct View {
    float turn, tilt; // degrees; with 0 one sees the front
    float fieldOfView;
    vec3 target;
    float distance = 190;
    vec2 shift{0}; // of the picture, in halves of its size
};

/// Rays through a picture; `at` runs from -1 to 1, to the right and up.
class Camera {
public:
    Camera(const View& view, float aspect);

    vec3 Ray(vec2 at) const;

    vec3 eye;

private:
    vec3 _front, _right, _up;
    vec2 _shift;
};

class Dice {
public:
    explicit Dice(uint32_t seed) : _state(seed) {}
    float Roll(); // 0 to 1

private:
    uint32_t _state;
};

struct ImageSize {
    int width, height;
    int samples; // along each side of a pixel
};

/// What `look` finds, as the mean of each pixel's samples.
Image Expose(const ImageSize& size, const std::function<vec4(vec2 at, Dice& dice)>& look);

/// Light and coverage.
Image Render(const Scene& scene, const Lighting& lighting, const View& view, const ImageSize& size);

/// A thin shell of glass is bright where it is seen edge on: `x` tells how much, `y` and `z` how much light
/// falls on it from before and behind, `w` whether there is any.
struct Glass {
    float sharpness = 3;
    int layers = 1;
};
Image RenderGlass(const Scene& scene, const Glass& glass, const View& view, const ImageSize& size);

} // namespace Drawing
