#include "authoring/drawing/body/Colon.h"

#include "authoring/drawing/shapes/Hose.h"
#include "authoring/drawing/shapes/Sampled.h"

namespace Drawing {

namespace {

constexpr Bounds Room{{-13.5f, 80, -9}, {13.5f, 116.5f, 9.5f}};

const Curve Course{{{-6.2f, 97.7f, 4.5f, 2.0f},
                    {-7.6f, 99.6f, 4.8f, 2.25f},
                    {-8.5f, 102.2f, 2.9f, 2.15f},
                    {-9.3f, 104.4f, 2.1f, 2.15f},
                    {-9.6f, 106.0f, 1.6f, 2.0f},
                    {-9.2f, 107.4f, 2.5f, 1.85f},
                    {-7.9f, 107.6f, 3.6f, 1.75f},
                    {-5.3f, 105.6f, 5.5f, 1.65f},
                    {-1.9f, 103.4f, 6.6f, 1.55f},
                    {1.8f, 103.2f, 6.65f, 1.55f},
                    {5.0f, 105.2f, 5.7f, 1.65f},
                    {7.8f, 108.6f, 4.0f, 1.7f},
                    {9.0f, 110.9f, 2.3f, 1.6f},
                    {9.3f, 112.0f, 0.5f, 1.5f},
                    {10.3f, 110.1f, 0.4f, 1.45f},
                    {10.4f, 106.4f, 0.2f, 1.5f},
                    {10.1f, 103.0f, 1.3f, 1.55f},
                    {9.0f, 100.6f, 3.3f, 1.5f},
                    // In the shape of an S
                    {7.9f, 98.4f, 4.8f, 1.45f},
                    {5.9f, 96.8f, 5.3f, 1.45f},
                    {3.7f, 96.5f, 4.8f, 1.45f},
                    {1.7f, 97.5f, 4.0f, 1.45f},
                    {-0.3f, 98.7f, 3.1f, 1.45f},
                    {-1.9f, 98.0f, 1.6f, 1.45f},
                    {-1.9f, 96.2f, 0.0f, 1.45f},
                    {-0.7f, 94.9f, -1.8f, 1.45f},
                    // Along the sacrum, with three bends to the sides
                    {0.5f, 94.1f, -3.7f, 1.4f},
                    {-0.3f, 92.6f, -4.9f, 1.5f},
                    {0.3f, 90.9f, -4.75f, 1.55f},
                    {-0.1f, 89.4f, -4.15f, 1.6f},
                    {0.0f, 87.8f, -3.1f, 1.45f}, // against the prostate
                    {0.0f, 85.9f, -3.6f, 1.05f},
                    {0.0f, 83.7f, -4.5f, 0.95f}}};

/// From one of the course's points to another.
struct Piece {
    const char* id;
    float from, to;
};
constexpr Piece Pieces[] = {{"11432010", -9, 1.5f},  {"11432030", 1.5f, 5},   {"11432040", 5, 13.2f},
                            {"11432050", 13.2f, 18}, {"11530010", 18, 25.5f}, {"11530020", 25.5f, 30.3f},
                            {"11530030", 30.3f, 99}};
constexpr float SigmoidColon = 18, EndOfBands = 25, EndOfSacs = 26;
constexpr float RightBend = 5, LeftBend = 13;

float StationAt(float t) { return t * float(Course.points.size() - 1); }
float PartAt(float station) { return Saturate(station / float(Course.points.size() - 1)); }

/// Centimetres from the beginning, which the length of the sacs follows.
float LengthAt(float t) {
    constexpr int Steps = 300;
    static const std::vector<float> lengths = [] {
        std::vector<float> sums{0};
        for (int i = 1; i <= Steps; ++i)
            sums.push_back(sums.back() +
                           length(vec3(Course.At(float(i) / Steps)) - vec3(Course.At(float(i - 1) / Steps))));
        return sums;
    }();
    const float place = Saturate(t) * Steps;
    const std::size_t i = std::size_t(min(int(place), Steps - 1));
    return mix(lengths[i], lengths[i + 1], place - float(i));
}

/// Between the bends a band runs in front, with sacs on both sides of it.
float Twist(float t) {
    const float station = StationAt(t);
    const float transverse = smoothstep(5.5f, 7.5f, station) * smoothstep(12.5f, 10.5f, station),
                descending = smoothstep(13.5f, 15.0f, station) * smoothstep(20.0f, 17.0f, station),
                sigmoid = smoothstep(17.0f, 20.0f, station);
    return Pi / 3 * (transverse + descending + 0.25f * sigmoid);
}

/// The anal canal ends in a round rim.
float RoundedAtEnd(float t) {
    constexpr float Radius = 0.3f;
    const float aside = max(1 - (LengthAt(1) - LengthAt(t)) / Radius, 0.0f);
    return Radius * (1 - std::sqrt(1 - aside * aside));
}

/// Three bands draw the wall together into sacs. Rectum and anal canal have none.
float Relief(float t, float angle) {
    constexpr float SacLength = 2.8f;
    const float radius = Course.At(t).w, station = StationAt(t);
    const float fromBand = std::abs(std::remainder(angle, 2 * Pi / 3)) * radius; // in centimetres
    const float band = 1 - smoothstep(0.3f, 0.5f, fromBand), between = smoothstep(0.45f, 0.9f, fromBand);
    // The sacs between two bands lie beside the gaps of their neighbours.
    const float shift = 0.9f * std::floor(angle / (2 * Pi / 3));
    const float length = LengthAt(t), uneven = 0.3f * std::sin(0.9f * length + 2 * shift);
    const float beside = std::abs(std::sin(Pi * (length + shift + uneven) / SacLength));
    // Within a sharp bend, where the first band lies, the wall is folded enough.
    const float fromBend = min(std::abs(station - RightBend), std::abs(station - LeftBend));
    const float inBend = smoothstep(1.5f, 0.5f, fromBend) * smoothstep(0.3f, 0.8f, std::cos(angle));
    const float crease =
        std::pow(1 - beside, 1.5f) * (0.9f + 0.2f * std::sin(1.7f * length + shift)) * (1 - inBend);
    const float depth = mix(0.42f, 0.36f, smoothstep(SigmoidColon - 1, SigmoidColon + 1, station));
    const float strength = 1 - smoothstep(EndOfBands, EndOfSacs, station);
    return RoundedAtEnd(t) +
           strength * radius * (0.17f * (1 - between) + depth * crease * between - 0.07f * band);
}

const Curve Appendix{{{-6.5f, 98.1f, 4.5f, 0.42f},
                      {-5.6f, 97.2f, 4.4f, 0.36f},
                      {-4.8f, 95.9f, 4.6f, 0.36f},
                      {-3.6f, 95.0f, 4.0f, 0.35f},
                      {-3.2f, 93.6f, 3.4f, 0.34f},
                      {-3.6f, 92.4f, 2.6f, 0.32f}}};

} // namespace

float ColonSurface(vec3 p) {
    static const Sampled colon([](vec3 at) { return min(Around(at, Course, 150), Around(at, Appendix, 10)); },
                               Room, 0.4f);
    return colon.Distance(p);
}

Parts MakeColon() {
    constexpr float LastStation = 99;
    Parts parts;
    for (const auto& [id, from, to] : Pieces) {
        const float start = PartAt(from), end = PartAt(to);
        const float overlap = PartAt(0.15f); // its ends go on within its neighbours, so that no seam opens
        const bool hasSacs = from < EndOfBands;
        const float ringsPerCentimetre = hasSacs ? 3.6f : to < LastStation ? 2.5f : 12.0f;
        const Hose hose{.path = Course,
                        .wall = to < LastStation ? 0.25f : 0.5f, // the anal canal has ring muscles
                        .rings = int((LengthAt(end) - LengthAt(start)) * ringsPerCentimetre),
                        .around = hasSacs ? 27 : 21,
                        .from = max(start - overlap, 0.0f),
                        .to = min(end + overlap, 1.0f),
                        .isBlindAtStart = start == 0,
                        .relief =
                            [=](float t, float angle) {
                                const float beyond = max(start - t, t - end) / overlap;
                                return Relief(t, angle) + 0.1f * smoothstep(0.0f, 1.0f, beyond);
                            },
                        .twist = Twist};
        parts.push_back({MakeHose(hose), Tissue::Organ, id});
    }
    constexpr float Raised = 0.09f;
    const Hose withBands{.path = Course,
                         .rings = 130,
                         .to = PartAt(EndOfBands),
                         .isBlindAtStart = true,
                         .relief = [](float t, float angle) { return Relief(t, angle) - Raised; },
                         .twist = Twist};
    Mesh bands;
    for (int i = 0; i < 3; ++i)
        bands.Append(MakeBandOnHose(withBands, 2 * Pi / 3 * float(i), 0.3f, 0.24f));
    parts.push_back({std::move(bands), Tissue::Organ, "11432060"});
    parts.push_back(
        {MakeHose({.path = Appendix, .wall = 0.2f, .rings = 34, .around = 10, .isBlindAtEnd = true}),
         Tissue::Organ, "11432020"});
    return parts;
}

} // namespace Drawing
