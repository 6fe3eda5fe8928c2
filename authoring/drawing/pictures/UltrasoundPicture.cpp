#include "authoring/drawing/pictures/UltrasoundPicture.h"

#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

namespace {

// The sector in centimetres from the middle of the probe's curve, and the samples that a machine would take.
constexpr float HalfAngle = 36, Near = 4.6f, Far = 20.5f;
constexpr int Angles = 720, Depths = 1100;

using Field = std::vector<vec2>;

/// An oval in the picture's plane, negative inside.
float Oval(vec2 p, vec2 middle, vec2 radii, float degrees) {
    const vec2 q(TurnZ(vec3(p - middle, 0), degrees));
    return (length(q / radii) - 1) * min(radii.x, radii.y);
}

struct Vessel {
    vec2 middle, radii;
    float degrees;
    float wall; // how bright it is
};

constexpr Vessel Vessels[] = {
    {{-3.3f, 4.6f}, {0.95f, 0.26f}, -16, 0.3f}, {{-1.6f, 6.3f}, {0.36f, 0.32f}, 0, 0.5f},
    {{0.8f, 8.4f}, {1.5f, 0.34f}, 6, 0.25f},    {{-4.6f, 8.2f}, {0.52f, 0.36f}, 30, 0},
    {{2.1f, 4.3f}, {0.5f, 0.2f}, 24, 0.35f},    {{-2.6f, 10.2f}, {0.75f, 0.2f}, -30, 0.1f},
};

/// Skin, fat and muscle lie in stripes over the liver.
float Liver(vec2 p, float roughness) {
    const float liver = 0.30f + 0.16f * roughness;
    const float stripe = std::pow(std::abs(std::sin(p.y * 5.2f + 0.25f * std::sin(p.x))), 3.0f);
    return mix(0.35f + 0.5f * stripe, liver, smoothstep(1.4f, 1.9f, p.y));
}

float WithVessels(float echo, vec2 p) {
    for (const Vessel& vessel : Vessels) {
        const float distance = Oval(p, vessel.middle, vessel.radii, vessel.degrees);
        if (distance < 0)
            echo = mix(echo, 0.004f, smoothstep(0.0f, 0.12f, -distance));
        else
            echo += vessel.wall * std::exp(-distance * distance * 60);
    }
    return echo;
}

float WithKidney(float echo, vec2 p, float roughness) {
    constexpr vec2 Middle(4.2f, 7.4f);
    const float kidney = Oval(p, Middle, {2.5f, 1.55f}, 12), core = Oval(p, Middle, {1.25f, 0.62f}, 12);
    if (kidney >= 0.12f)
        return echo;
    const float cortex = 0.13f + 0.07f * roughness;
    if (core < 0.3f) {
        const float ragged = core + 0.3f * (Noise(vec3(p, 0) * 2.4f, 8) - 0.5f);
        return mix(0.85f, cortex, smoothstep(-0.2f, 0.3f, ragged));
    }
    return kidney > -0.02f ? 0.75f : cortex;
}

/// A bright curve; the lung behind it throws nearly nothing back.
float WithDiaphragm(float echo, vec2 p) {
    const float behind = length(vec2(p.x * 0.72f - 0.4f, p.y - 3.2f)) - 8.9f + 0.04f * std::sin(p.x * 0.8f);
    if (behind > 0)
        echo = 0.045f + 0.05f * Grain(vec3(p, 0) * 1.4f, 3, 9) + 0.10f * std::exp(-behind * 0.9f);
    return echo + 1.5f * std::exp(-behind * behind * 46);
}

/// How much a place throws back; `p.x` to the side, `p.y` into the depth from the skin.
float Echo(vec2 p) {
    const float roughness = Grain(vec3(p, 0) * 0.9f, 3, 5);
    const float echo = WithVessels(Liver(p, roughness), p);
    return WithDiaphragm(WithKidney(echo, p, roughness), p);
}

/// Along the angles or the depths; the field's strength stays the same.
Field Blurred(const Field& field, int alongAngle, int alongDepth, float width) {
    const int reach = int(width * 3) + 1;
    std::vector<float> weights;
    float energy = 0;
    for (int i = -reach; i <= reach; ++i) {
        weights.push_back(std::exp(-i * i / (2 * width * width)));
        energy += weights.back() * weights.back();
    }
    Field result(field.size());
    Parallel(Depths, [&](int depth) {
        for (int angle = 0; angle < Angles; ++angle) {
            vec2 sum(0);
            for (int i = -reach; i <= reach; ++i) {
                const int row = clamp(depth + i * alongDepth, 0, Depths - 1),
                          column = clamp(angle + i * alongAngle, 0, Angles - 1);
                sum += field[row * Angles + column] * weights[i + reach];
            }
            result[depth * Angles + angle] = sum / std::sqrt(energy);
        }
    });
    return result;
}

/// Waves from many small places meet at random: that gives the machine's typical grain.
Field Speckle() {
    Field field(Angles * Depths);
    for (int i = 0; i < int(field.size()); ++i) {
        const float angle = 2 * Pi * Random(i, 1, 7);
        const float strength = std::sqrt(-2 * std::log(max(1e-6f, Random(i, 2, 7))));
        field[i] = vec2(std::cos(angle), std::sin(angle)) * strength;
    }
    return Blurred(Blurred(field, 1, 0, 2.3f), 0, 1, 1.9f);
}

/// Grey values, a row for each depth.
std::vector<float> Scan() {
    const Field speckle = Speckle();
    std::vector<float> greys(speckle.size());
    Parallel(Depths, [&](int row) {
        const float depth = row / float(Depths - 1), distance = mix(Near, Far, depth);
        const float gain = 1 - 0.30f * smoothstep(0.75f, 1.0f, depth);
        for (int column = 0; column < Angles; ++column) {
            const float angle = glm::radians(mix(-HalfAngle, HalfAngle, column / float(Angles - 1)));
            const float echo = Echo({distance * std::sin(angle), distance * std::cos(angle) - Near});
            const int i = row * Angles + column;
            const float strength = echo * (0.15f + 0.85f * 0.75f * length(speckle[i])) * gain;
            greys[i] = Saturate(std::log(1 + strength * 16) / std::log(17.0f) * 0.92f - 0.10f);
        }
    });
    return greys;
}

float GreyAt(const std::vector<float>& greys, float distance, float degrees) {
    const float row = (distance - Near) / (Far - Near) * (Depths - 1),
                column = (degrees + HalfAngle) / (2 * HalfAngle) * (Angles - 1);
    const int y = min(int(row), Depths - 2), x = min(int(column), Angles - 2);
    const float* here = &greys[y * Angles + x];
    return mix(mix(here[0], here[1], column - x), mix(here[Angles], here[Angles + 1], column - x), row - y);
}

/// The sector lies between two heights, 0 at the top and 1 at the bottom.
Image DrawSector(const ImageSize& size, float top, float bottom) {
    static const std::vector<float> greys = Scan();
    const float start = Near * std::cos(glm::radians(HalfAngle)), scale = (Far - start) / (bottom - top);
    const float aspect = size.width / float(size.height);
    Image picture = Expose(size, [&](vec2 at, Dice&) {
        const vec2 p(at.x / 2 * aspect * scale, ((1 - at.y) / 2 - top) * scale + start);
        const float distance = length(p), degrees = glm::degrees(std::atan2(p.x, p.y));
        if (distance < Near || distance > Far || std::abs(degrees) > HalfAngle)
            return vec4(0);
        return vec4(vec3(GreyAt(greys, distance, degrees)), 1);
    });
    for (vec4& pixel : picture.pixels) {
        const vec3 color = pixel.w > 0 ? vec3(pixel) / pixel.w * vec3(0.96f, 1, 1.03f) : vec3(0.5f);
        pixel = vec4(glm::min(color, vec3(1)), pixel.w);
    }
    return picture;
}

} // namespace

Image DrawUltrasound(const ImageSize& size) { return DrawSector(size, 0.104f, 0.762f); }
Image DrawUltrasoundFile(const ImageSize& size) { return DrawSector(size, 0.108f, 0.892f); }

} // namespace Drawing
