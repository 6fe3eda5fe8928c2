#include "authoring/drawing/body/ForearmMuscles.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Tendons.h"

namespace Drawing {

namespace {

/// In the hand's space, from the elbow to the hand. Where it grows thin its tendon begins.
struct ForearmMuscle {
    const char* id;
    std::vector<InSpace> places;
    float onThumb = 0; // the tendon runs on along its front (1) or back (-1)
    float lead = 0;    // as of `Muscle`
    /// Deep ones lie flat upon what this place is the middle of; the others around the whole forearm.
    std::optional<vec3> bed = {};
    bool isOnBones = false; // so thin that it would sink into them
};

constexpr vec3 BothBones(0, 0, -9), BehindBones(0, 0, 9), RadiusAxis(-1.7f, 0, 0.15f);

constexpr float Thin = 0.2f; // half the thickness

const ForearmMuscle Muscles[] = {
    // The front, from the inner epicondyle.
    {"03620090", // pronator teres
     {{{2.75f, -29.3f, 0.1f}, 0.50f, 0.35f},
      {{1.60f, -25.6f, 1.9f}, 0.90f, 0.60f},
      {{-0.30f, -21.8f, 2.1f}, 0.95f, 0.60f},
      {{-1.85f, -18.6f, 1.2f}, 0.75f, 0.40f},
      {{-2.60f, -16.2f, 0.3f}, 0.60f, 0.22f}}},
    {"03620060", // flexor carpi radialis
     {{{2.85f, -29.2f, 0.0f}, 0.45f, 0.35f},
      {{2.20f, -25.2f, 2.2f}, 0.80f, 0.60f},
      {{0.85f, -20.5f, 2.7f}, 1.00f, 0.68f},
      {{0.00f, -15.5f, 2.4f}, 0.80f, 0.52f},
      {{-0.45f, -11.5f, 2.0f}, 0.40f, 0.26f},
      {{-0.70f, -9.0f, 1.75f}, 0.22f, 0.13f},
      {{-1.05f, -5.0f, 1.45f}, 0.20f, 0.11f},
      {{-1.30f, -2.0f, 1.35f}, 0.18f, 0.11f},
      {{-1.10f, 0.5f, 0.90f}, 0.16f, 0.10f}}},
    {"03620480", // palmaris longus
     {{{2.95f, -29.0f, 0.0f}, 0.40f, 0.32f},
      {{2.85f, -24.8f, 1.9f}, 0.65f, 0.50f},
      {{2.05f, -20.3f, 2.5f}, 0.75f, 0.52f},
      {{1.30f, -16.2f, 2.4f}, 0.55f, 0.36f},
      {{0.85f, -13.0f, 2.2f}, 0.28f, 0.20f},
      {{0.55f, -10.0f, 2.0f}, 0.20f, 0.09f},
      {{0.25f, -5.0f, 1.85f}, 0.22f, 0.07f},
      {{0.15f, -2.6f, 2.05f}, 0.30f, 0.06f},
      {{0.15f, -1.4f, 2.10f}, 0.26f, 0.05f}}},
    {"03620110", // flexor carpi ulnaris
     {{{3.00f, -29.0f, -0.6f}, 0.50f, 0.40f},
      {{3.30f, -25.0f, 0.2f}, 0.95f, 0.60f},
      {{3.10f, -20.0f, 0.7f}, 1.05f, 0.62f},
      {{2.75f, -15.0f, 0.9f}, 0.90f, 0.56f},
      {{2.50f, -11.0f, 0.9f}, 0.55f, 0.40f},
      {{2.35f, -8.0f, 0.95f}, 0.30f, 0.24f},
      {{2.20f, -5.6f, 1.05f}, 0.24f, 0.16f},
      {{2.02f, -2.2f, 1.35f}, 0.22f, 0.14f}}},
    {"03620120", // flexor digitorum superficialis
     {{{2.60f, -28.8f, 0.3f}, 0.50f, 0.35f},
      {{1.60f, -24.5f, 1.9f}, 1.20f, 0.50f},
      {{0.95f, -19.5f, 2.0f}, 1.90f, 0.55f},
      {{0.75f, -14.5f, 1.45f}, 1.65f, 0.42f},
      {{0.50f, -10.5f, 1.38f}, 1.10f, 0.34f},
      {{0.30f, -8.0f, 1.32f}, 0.62f, 0.22f},
      {{0.10f, -6.0f, 1.30f}, 0.30f, 0.08f}},
     0,
     0,
     BothBones},
    {"03620130", // flexor digitorum profundus, around the ulna
     {{{2.00f, -26.0f, 0.5f}, 0.60f, 0.40f},
      {{1.60f, -23.5f, 0.7f}, 1.20f, 0.68f},
      {{1.15f, -19.0f, 0.75f}, 1.62f, 0.78f},
      {{1.00f, -14.5f, 0.7f}, 1.55f, 0.56f},
      {{0.85f, -11.0f, 0.75f}, 1.25f, 0.36f},
      {{0.50f, -8.6f, 1.20f}, 0.85f, 0.24f},
      {{0.25f, -6.4f, 1.00f}, 0.45f, 0.08f}},
     0,
     0.2f,
     BothBones},
    {"03620140", // flexor pollicis longus
     {{{-1.05f, -20.4f, 0.8f}, 0.40f, 0.28f},
      {{-1.25f, -17.0f, 0.9f}, 0.80f, 0.52f},
      {{-1.35f, -13.2f, 0.9f}, 0.95f, 0.58f},
      {{-1.15f, -9.8f, 1.1f}, 0.66f, 0.44f},
      {{-0.98f, -7.0f, 1.25f}, 0.30f, 0.18f},
      {{-0.88f, -5.0f, 1.10f}, 0.18f, 0.14f},
      {{-0.85f, -2.6f, 1.15f}, 0.17f, 0.14f},
      {{-1.15f, -0.6f, 1.95f}, 0.17f, 0.14f}},
     1,
     0.2f,
     BothBones},
    {"03620150", // pronator quadratus, from bone to bone
     {{{2.15f, -6.8f, 0.30f}, 1.65f, 0.28f},
      {{1.60f, -6.8f, 0.60f}, 1.75f, 0.26f},
      {{0.40f, -6.8f, 0.52f}, 1.80f, 0.28f},
      {{-0.90f, -6.8f, 0.60f}, 1.75f, 0.26f},
      {{-1.75f, -6.8f, 0.72f}, 1.65f, 0.26f}},
     0,
     0.5f,
     BothBones,
     true},
    // The outer side, from the ridge above the elbow.
    {"03620050", // brachioradialis
     {{{-1.60f, -34.5f, 1.3f}, 0.60f, 0.35f},
      {{-2.10f, -30.5f, 1.6f}, 0.75f, 0.55f},
      {{-2.55f, -26.5f, 1.9f}, 0.95f, 0.70f},
      {{-2.65f, -21.5f, 1.6f}, 1.00f, 0.68f},
      {{-2.60f, -16.5f, 1.0f}, 0.70f, 0.48f},
      {{-2.50f, -12.5f, 0.6f}, 0.34f, 0.26f},
      {{-2.45f, -10.0f, 0.4f}, 0.24f, 0.10f},
      {{-2.35f, -6.5f, 0.25f}, 0.24f, 0.08f},
      {{-2.20f, -3.6f, 0.20f}, 0.26f, 0.08f}}},
    {"03620160", // extensor carpi radialis longus
     {{{-1.95f, -31.8f, 0.4f}, 0.50f, 0.35f},
      {{-3.10f, -28.0f, 0.4f}, 0.80f, 0.52f},
      {{-3.55f, -23.8f, 0.2f}, 0.90f, 0.50f},
      {{-3.05f, -19.0f, -0.1f}, 0.65f, 0.48f},
      {{-2.80f, -15.8f, -0.25f}, 0.32f, 0.24f},
      {{-2.55f, -13.0f, -0.4f}, 0.20f, 0.11f},
      {{-2.05f, -8.0f, -0.8f}, 0.20f, 0.10f},
      {{-1.45f, -4.0f, -1.1f}, 0.20f, 0.09f},
      {{-1.20f, -1.5f, -1.05f}, 0.19f, 0.09f},
      {{-1.10f, 0.6f, -0.95f}, 0.20f, 0.08f}}},
    {"03620170", // extensor carpi radialis brevis
     {{{-2.35f, -29.0f, -0.5f}, 0.42f, 0.32f},
      {{-3.30f, -24.5f, -1.1f}, 0.75f, 0.45f},
      {{-2.90f, -19.5f, -1.0f}, 0.85f, 0.60f},
      {{-2.55f, -14.8f, -1.05f}, 0.62f, 0.42f},
      {{-2.20f, -11.5f, -1.05f}, 0.30f, 0.22f},
      {{-1.75f, -8.0f, -1.15f}, 0.20f, 0.10f},
      {{-0.95f, -4.0f, -1.25f}, 0.20f, 0.09f},
      {{-0.40f, -1.5f, -1.20f}, 0.19f, 0.09f},
      {{-0.15f, 0.6f, -1.00f}, 0.20f, 0.08f}}},
    // The back, from the outer epicondyle and below.
    {"03620070", // extensor digitorum
     {{{-2.20f, -29.0f, -0.8f}, 0.42f, 0.32f},
      {{-2.00f, -24.5f, -2.1f}, 0.90f, 0.60f},
      {{-1.50f, -19.5f, -2.35f}, 1.15f, 0.66f},
      {{-1.05f, -14.5f, -2.1f}, 1.00f, 0.56f},
      {{-0.70f, -11.0f, -1.7f}, 0.70f, 0.34f},
      {{-0.45f, -9.0f, -1.50f}, 0.42f, 0.20f},
      {{-0.35f, -7.4f, -1.40f}, 0.25f, 0.07f}}},
    {"03620340", // extensor digiti minimi
     {{{-2.10f, -28.9f, -0.95f}, 0.30f, 0.25f},
      {{-1.05f, -24.5f, -2.6f}, 0.42f, 0.45f},
      {{-0.35f, -19.5f, -2.65f}, 0.45f, 0.48f},
      {{0.20f, -14.5f, -2.2f}, 0.40f, 0.42f},
      {{0.55f, -10.5f, -1.65f}, 0.28f, 0.26f},
      {{0.75f, -8.0f, -1.4f}, 0.15f, 0.10f},
      {{0.95f, -4.0f, -1.25f}, 0.14f, 0.09f},
      {{1.60f, -0.5f, -1.05f}, 0.14f, 0.08f},
      {{2.50f, 2.6f, -0.75f}, 0.14f, 0.07f},
      {{3.10f, 4.8f, -0.40f}, 0.14f, 0.06f}}},
    {"03620190", // extensor carpi ulnaris
     {{{-2.00f, -28.8f, -1.0f}, 0.42f, 0.32f},
      {{-0.30f, -24.5f, -2.7f}, 0.80f, 0.55f},
      {{0.70f, -19.5f, -2.4f}, 0.90f, 0.56f},
      {{1.30f, -14.0f, -1.75f}, 0.75f, 0.46f},
      {{1.60f, -9.5f, -1.2f}, 0.40f, 0.28f},
      {{1.70f, -7.0f, -1.0f}, 0.22f, 0.14f},
      {{1.60f, -3.8f, -1.0f}, 0.20f, 0.11f},
      {{1.85f, -1.6f, -0.9f}, 0.20f, 0.10f},
      {{2.10f, 0.4f, -0.6f}, 0.20f, 0.09f}}},
    {"03620470", // anconeus
     {{{-2.05f, -28.9f, -1.3f}, 0.50f, 0.35f},
      {{-0.40f, -27.0f, -2.4f}, 1.00f, 0.38f},
      {{0.70f, -23.8f, -2.1f}, 0.60f, 0.25f}}},
    {"03620210", // supinator, around the radius
     {{{0.45f, -25.2f, -1.0f}, 0.90f, 0.20f},
      {{-1.00f, -25.0f, -0.95f}, 1.50f, 0.20f},
      {{-2.20f, -24.4f, -0.65f}, 1.60f, 0.20f},
      {{-2.60f, -23.7f, 0.25f}, 1.60f, 0.20f},
      {{-2.05f, -23.0f, 1.00f}, 1.45f, 0.22f},
      {{-1.35f, -22.8f, 1.05f}, 1.20f, 0.20f}},
     0,
     0.5f,
     RadiusAxis,
     true},
    {"03620220", // abductor pollicis longus
     {{{0.60f, -20.2f, -0.9f}, 0.55f, 0.30f},
      {{-0.70f, -15.8f, -1.1f}, 1.00f, 0.46f},
      {{-1.75f, -11.2f, -1.1f}, 0.78f, 0.42f},
      {{-2.35f, -7.5f, -0.5f}, 0.36f, 0.24f},
      {{-2.45f, -5.5f, -0.1f}, 0.24f, 0.14f},
      {{-2.50f, -2.8f, 0.5f}, 0.22f, 0.12f},
      {{-2.95f, 0.1f, 1.1f}, 0.20f, 0.10f}},
     0,
     0.2f,
     BehindBones},
    {"03620320", // extensor pollicis brevis
     {{{-0.85f, -13.6f, -0.9f}, 0.42f, 0.26f},
      {{-1.35f, -10.4f, -1.1f}, 0.58f, 0.36f},
      {{-2.05f, -7.2f, -0.75f}, 0.28f, 0.22f},
      {{-2.30f, -5.2f, -0.35f}, 0.15f, 0.10f},
      {{-2.50f, -2.6f, 0.20f}, 0.15f, 0.09f},
      {{-3.10f, 0.2f, 0.80f}, 0.14f, 0.08f},
      {{-4.40f, 1.9f, 1.90f}, 0.14f, 0.08f},
      {{-5.60f, 3.4f, 2.80f}, 0.14f, 0.06f}},
     0,
     0.1f},
    {"03620330", // extensor indicis
     {{{1.40f, -14.8f, -0.9f}, 0.42f, 0.26f},
      {{1.15f, -11.4f, -0.95f}, 0.62f, 0.40f},
      {{0.55f, -8.6f, -1.00f}, 0.36f, 0.26f},
      {{0.15f, -6.6f, -1.15f}, 0.13f, 0.09f},
      {{-0.15f, -3.6f, -1.30f}, 0.13f, 0.09f},
      {{-0.70f, -0.8f, -1.15f}, 0.13f, 0.08f},
      {{-1.25f, 2.6f, -0.95f}, 0.13f, 0.07f},
      {{-1.80f, 5.8f, -0.85f}, 0.13f, 0.06f}},
     0,
     0.1f,
     BehindBones},
    {"03620230", // extensor pollicis longus
     {{{1.20f, -18.6f, -1.0f}, 0.45f, 0.28f},
      {{0.55f, -13.6f, -1.0f}, 0.72f, 0.44f},
      {{-0.05f, -9.8f, -1.0f}, 0.46f, 0.32f},
      {{-0.35f, -7.4f, -1.05f}, 0.16f, 0.11f},
      {{-0.65f, -4.0f, -1.25f}, 0.16f, 0.10f},
      {{-1.70f, -1.4f, -0.60f}, 0.16f, 0.10f}},
     -1,
     0.1f,
     BehindBones},
};

/// The last place of the belly, where its tendon begins.
std::size_t EndOfBelly(const ForearmMuscle& muscle) {
    const auto thin =
        std::ranges::find_if(muscle.places, [](const InSpace& place) { return place.halfThickness < Thin; });
    return min(std::size_t(thin - muscle.places.begin()), muscle.places.size() - 1);
}

} // namespace

std::vector<Muscle> MusclesOfForearm() {
    std::vector<Muscle> muscles;
    for (const ForearmMuscle& muscle : Muscles) {
        const auto end = muscle.places.begin() + std::ptrdiff_t(EndOfBelly(muscle)) + 1;
        std::vector<Section> belly = OnForearm({muscle.places.begin(), end}, muscle.bed);
        for (Section& section : belly) {
            const auto bones = [](vec3 p) { return BonesOfElbow().Distance(p); };
            const float height = section.halfThickness + 0.04f;
            if (muscle.isOnBones && bones(section.middle) < height)
                section.middle = Onto(bones, section.middle, height);
        }
        if (!muscle.isOnBones && belly.back().halfThickness < Thin) // it tapers into its tendon
            belly.back().halfWidth = belly.back().halfThickness = 0.05f;
        muscles.push_back({.id = muscle.id,
                           .strands = {Strand(belly)},
                           .spread = muscle.isOnBones ? 0.12f : 0.38f,
                           .lead = muscle.lead,
                           .isSmall = true,
                           .bones = &BonesOfElbow()});
    }
    return muscles;
}

Mesh TendonsOfForearm() {
    Mesh tendons;
    for (const ForearmMuscle& muscle : Muscles) {
        const std::size_t last = EndOfBelly(muscle);
        if (last + 1 == muscle.places.size())
            continue;
        // It begins inside the belly.
        std::vector<Section> tendon =
            OnForearm({muscle.places.begin() + std::ptrdiff_t(last) - 1, muscle.places.end()});
        for (std::size_t i = 0; i < 2; ++i) {
            tendon[i].halfWidth = min(tendon[i].halfWidth, tendon[2].halfWidth);
            tendon[i].halfThickness = min(tendon[i].halfThickness, tendon[2].halfThickness);
        }
        if (muscle.onThumb != 0)
            std::ranges::move(AlongThumb(muscle.onThumb), std::back_inserter(tendon));
        tendons.Append(Tendon(tendon));
    }
    return tendons;
}

} // namespace Drawing
