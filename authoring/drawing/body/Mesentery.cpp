/*
 * Lays out the vessel branches between a trunk and the bowel as curves on a waving fan. `Fan`
 * turns a stem number and a reach into a point, and `MesentericArches` goes through the stems in
 * order, adding the stem, the arches towards the next one and the straight ends. Curves that join
 * ask the fan for the same place and reach, so they meet without a list of joints.
 */
#include "authoring/drawing/body/Mesentery.h"

namespace Drawing {

namespace {

constexpr int Stems = 11;

/// The mesentery spreads like a fan, from the upper left to the lower right, and lies in waves.
struct Fan {
    const Curve& trunk;

    /// `place` counts the stems, `reach` the centimetres from the trunk.
    vec3 At(float place, float reach) const {
        constexpr float FirstStem = 0.42f, LastStem = 0.97f;
        // Stem 0 points at 8 degrees, stem 5 at -47 and stem 10 at -102. The last straight ends
        // ask for places slightly above 10, which just run on past the last stem.
        const float part = place / (Stems - 1), angle = glm::radians(mix(8.0f, -102.0f, part));
        const vec3 start(trunk.At(mix(FirstStem, LastStem, part)));
        const float behindColon = 0.3f * smoothstep(0.75f, 0.45f, part);
        const float wave = 0.28f * std::sin(place * 2.2f) - 0.12f - behindColon;
        return start + reach * vec3(std::cos(angle), std::sin(angle), wave);
    }
};

} // namespace

std::vector<Curve> MesentericArches(const Curve& trunk, float radius) {
    constexpr float FirstArches = 2.9f, SecondArches = 4.4f, Bowel = 6.0f;
    const Fan fan{trunk};
    std::vector<Curve> branches;
    const auto add = [&](float thickness, std::initializer_list<vec3> places) {
        Curve branch;
        for (const vec3& place : places)
            branch.points.push_back(vec4(place, radius * thickness));
        branches.push_back(std::move(branch));
    };
    for (int i = 0; i < Stems; ++i) {
        const float at = float(i), next = at + 1, between = at + 0.5f;
        add(1, {fan.At(at, 0), fan.At(at + 0.05f, FirstArches * 0.5f), fan.At(at, FirstArches)});
        if (i + 1 == Stems)
            break;
        add(0.75f, {fan.At(at, FirstArches), fan.At(at + 0.2f, FirstArches + 0.6f),
                    fan.At(between, FirstArches + 0.8f), fan.At(next - 0.2f, FirstArches + 0.6f),
                    fan.At(next, FirstArches)});
        // A second arch goes from the crest of one first arch to the crest of the next, so it
        // needs two more stems: of 11, the last to start one is i = 8.
        if (i + 2 < Stems)
            add(0.6f, {fan.At(between, FirstArches + 0.8f), fan.At(between + 0.25f, SecondArches + 0.3f),
                       fan.At(next, SecondArches + 0.5f), fan.At(next + 0.25f, SecondArches + 0.3f),
                       fan.At(next + 0.5f, FirstArches + 0.8f)});
        for (const float aside : {0.3f, 0.75f, 1.1f})
            add(0.4f, {fan.At(at + aside, SecondArches + 0.35f), fan.At(at + aside + 0.03f, Bowel)});
    }
    return branches;
}

} // namespace Drawing
