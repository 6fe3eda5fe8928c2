#include "authoring/drawing/body/SpinalCord.h"

#include "authoring/drawing/body/Spine.h"

namespace Drawing {

namespace {

constexpr float Top = 157.75f, End = 112.5f; // where it leaves the skull, and its tip

/// The middle of the vertebral canal lies this far behind the spine's middle line.
float Behind(float height) {
    const auto& heights = VertebraHeights();
    const float neck = heights[NeckVertebrae - 1], loin = heights[NeckVertebrae + ChestVertebrae];
    return height > neck ? 1.72f : mix(2.65f, 2.10f, Saturate((height - loin) / (neck - loin)));
}

/// Half its width. It is thicker where the nerves of arms and legs leave it, and ends in a cone.
float HalfWidth(float height) {
    const auto bulge = [&](float middle, float reach) {
        const float away = (height - middle) / reach;
        return std::exp(-away * away);
    };
    const float cone = smoothstep(End - 0.3f, End + 4.5f, height);
    return mix(0.06f, 0.46f + 0.20f * bulge(149.0f, 4.5f) + 0.13f * bulge(118.5f, 3.5f), cone);
}

Mesh Cord() {
    Curve course{{vec4(HeadAt + vec3(0, -6.95f, -3.53f), 0)}};
    for (float height = Top - 1.4f; height > End; height -= 2)
        course.points.push_back(vec4(InCanal(height), 0));
    course.points.push_back(vec4(InCanal(End), 0));
    const auto size = [&](float t) {
        const float height = course.At(t).y, half = HalfWidth(height);
        return mix(vec2(half, half * 0.78f), vec2(0.47f),
                   smoothstep(Top - 2, Top, height)); // round as the brain's end
    };
    // A deep furrow in front and a shallow one behind.
    const auto furrows = [](float, float angle) {
        const float towards = std::sin(angle);
        return -0.40f * Hill(std::cos(angle), 0, 0.16f) * (towards < 0 ? 0.5f : 1.0f);
    };
    return Sweep(course, {.halfSize = size,
                          .widthTowards = [](float) { return vec3(1, 0, 0); },
                          .rings = 70,
                          .around = 20,
                          .relief = furrows});
}

/// Roots from the cord's lower end, which leave the canal one after another.
Mesh Roots() {
    constexpr int Pairs = 9;
    Mesh mesh;
    for (int i = 0; i < Pairs; ++i) {
        const float from = 116.0f - 0.40f * float(i), to = 110.5f - 1.65f * float(i);
        const float beside = 0.62f - 0.055f * float(i), back = i % 2 ? 0.22f : -0.18f;
        Curve root{{vec4(InCanal(from) + vec3(0.30f, 0, back), 0.05f)}};
        for (int piece = 1; piece <= 4; ++piece) {
            const float part = float(piece) / 4, height = mix(from, to, part);
            const vec3 aside(mix(0.34f, beside, part), 0, back * (1 - part * 0.5f));
            root.points.push_back(vec4(InCanal(height) + aside, piece < 4 ? 0.055f : 0.04f));
        }
        mesh.Append(Tube(root, 10, 5));
    }
    mesh.Append(mesh.Mirrored());
    const vec3 end = InCanal(End + 0.2f);
    mesh.Append(Tube({{vec4(end, 0.05f), vec4(InCanal(105), 0.03f), vec4(InCanal(97.5f), 0.03f)}}, 10, 5));
    return mesh;
}

} // namespace

vec3 InCanal(float height) {
    constexpr float Sacrum = 101.6f, Slope = 0.56f; // there the canal leans back
    const vec3 place = SpineAt(max(height, Sacrum)) - vec3(0, 0, Behind(height));
    const float below = max(Sacrum - height, 0.0f);
    return place - vec3(0, below, below * Slope);
}

Parts MakeSpinalCord() { return {{Cord(), Tissue::Nerve, "07330010"}, {Roots(), Tissue::Nerve, "07330020"}}; }

} // namespace Drawing
