#include "authoring/drawing/body/ForearmMuscles.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Tendons.h"

namespace Drawing {

namespace {

/// In the hand's space, from the elbow to the hand. Where it grows thin its tendon begins.
struct ForearmMuscle {
    std::string_view id;
    std::vector<InSpace> places;
    float onThumb = 0; // the tendon runs on along its front (1) or back (-1)
    float lead = 0;    // as of `Muscle`
    /// Deep ones lie flat upon what this place is the middle of; the others around the whole forearm.
    std::optional<vec3> bed = {};
    /// A flat one that joins the belly. Each line follows the fibres, with half the thickness.
    std::vector<Curve> head = {};
};

constexpr vec3 BothBones(0, 0, -9), BehindBones(0, 0, 9);

constexpr float Thin = 0.2f; // half the thickness

constexpr std::string_view PalmarisLongus = "03620480", SuperficialFlexor = "03620120";

const ForearmMuscle Muscles[] = {
    // The front, from the inner epicondyle.
    {"03620090", // pronator teres
     {{{3.00f, -30.3f, 0.2f}, 0.50f, 0.35f},
      {{1.60f, -25.6f, 1.75f}, 0.95f, 0.66f},
      {{-0.30f, -21.8f, 2.1f}, 0.95f, 0.60f},
      {{-1.75f, -18.9f, 1.3f}, 0.72f, 0.40f},
      {{-2.30f, -17.4f, 0.75f}, 0.42f, 0.17f},
      {{-2.50f, -16.4f, 0.35f}, 0.34f, 0.09f},
      {{-2.55f, -14.9f, 0.05f}, 0.26f, 0.06f}}},
    {"03620060", // flexor carpi radialis
     {{{3.15f, -30.2f, 0.1f}, 0.45f, 0.35f},
      {{2.20f, -25.2f, 2.2f}, 0.80f, 0.60f},
      {{0.85f, -20.5f, 2.7f}, 1.00f, 0.68f},
      {{0.00f, -15.5f, 2.4f}, 0.80f, 0.52f},
      {{-0.45f, -11.5f, 2.0f}, 0.40f, 0.26f},
      {{-0.70f, -9.0f, 1.75f}, 0.22f, 0.13f},
      {{-1.10f, -5.0f, 1.50f}, 0.20f, 0.11f},
      {{-1.12f, -2.4f, 1.18f}, 0.18f, 0.11f},
      {{-1.00f, -0.9f, 0.98f}, 0.18f, 0.10f},
      {{-0.80f, 0.55f, 0.70f}, 0.24f, 0.08f}}},
    {PalmarisLongus,
     {{{3.25f, -30.0f, 0.0f}, 0.40f, 0.32f},
      {{2.85f, -24.8f, 1.9f}, 0.65f, 0.50f},
      {{2.05f, -20.3f, 2.5f}, 0.75f, 0.52f},
      {{1.30f, -16.2f, 2.4f}, 0.55f, 0.36f},
      {{0.85f, -13.0f, 2.2f}, 0.28f, 0.20f},
      {{0.55f, -10.0f, 2.0f}, 0.20f, 0.09f},
      {{0.25f, -5.0f, 1.85f}, 0.22f, 0.07f},
      {{0.15f, -2.6f, 2.05f}, 0.30f, 0.06f},
      {{0.15f, -1.2f, 1.95f}, 0.24f, 0.03f},
      {{0.15f, 0.2f, 1.75f}, 0.20f, 0.02f}}},
    {"03620110", // flexor carpi ulnaris
     {{{3.30f, -30.0f, -0.5f}, 0.50f, 0.40f},
      {{3.30f, -25.0f, 0.2f}, 0.95f, 0.60f},
      {{3.10f, -20.0f, 0.7f}, 1.05f, 0.62f},
      {{2.75f, -15.0f, 0.9f}, 0.90f, 0.56f},
      {{2.50f, -10.6f, 0.9f}, 0.52f, 0.38f},
      {{2.32f, -7.2f, 1.02f}, 0.22f, 0.16f},
      {{2.20f, -5.4f, 1.18f}, 0.22f, 0.15f},
      {{2.05f, -3.0f, 1.60f}, 0.24f, 0.12f},
      {{2.00f, -1.7f, 1.65f}, 0.24f, 0.10f}},
     0,
     0,
     {},
     {{{{1.95f, -28.8f, -2.25f, 0.08f},
        {2.60f, -27.2f, -1.50f, 0.30f},
        {3.15f, -25.0f, -0.65f, 0.36f},
        {3.30f, -22.0f, -0.10f, 0.30f}}},
      {{{1.75f, -26.0f, -2.00f, 0.08f},
        {2.60f, -24.4f, -1.40f, 0.30f},
        {3.10f, -22.2f, -0.60f, 0.36f},
        {3.00f, -19.2f, 0.25f, 0.28f}}},
      {{{1.65f, -23.0f, -1.75f, 0.08f},
        {2.55f, -21.4f, -1.20f, 0.30f},
        {3.00f, -19.2f, -0.50f, 0.34f},
        {2.65f, -16.4f, 0.50f, 0.20f}}},
      {{{2.30f, -15.5f, -0.75f, 0.03f},
        {2.38f, -14.9f, -0.40f, 0.05f},
        {2.40f, -14.2f, 0.00f, 0.06f},
        {2.30f, -13.4f, 0.40f, 0.05f}}}}},
    {SuperficialFlexor,
     {{{2.90f, -29.8f, 0.2f}, 0.50f, 0.35f},
      {{1.60f, -24.5f, 1.9f}, 1.20f, 0.50f},
      {{0.95f, -19.5f, 2.0f}, 1.90f, 0.55f},
      {{0.75f, -14.5f, 1.45f}, 1.65f, 0.42f},
      {{0.45f, -10.5f, 1.35f}, 1.00f, 0.30f},
      {{0.30f, -7.6f, 1.10f}, 0.44f, 0.08f}},
     0,
     0,
     BothBones,
     {{{{-1.30f, -22.4f, 0.85f, 0.10f}, {-0.70f, -21.0f, 1.35f, 0.28f}, {0.20f, -19.2f, 1.75f, 0.26f}}},
      {{{-1.35f, -20.9f, 0.80f, 0.10f}, {-0.85f, -19.6f, 1.35f, 0.28f}, {0.15f, -17.8f, 1.70f, 0.26f}}},
      {{{-1.40f, -19.4f, 0.80f, 0.10f}, {-0.90f, -18.2f, 1.40f, 0.24f}, {0.10f, -16.4f, 1.60f, 0.22f}}}}},
    {"03620130", // flexor digitorum profundus, around the ulna
     {{{2.00f, -26.0f, 0.5f}, 0.60f, 0.40f},
      {{1.60f, -23.5f, 0.7f}, 1.20f, 0.68f},
      {{1.15f, -19.0f, 0.75f}, 1.62f, 0.78f},
      {{1.00f, -14.5f, 0.7f}, 1.55f, 0.56f},
      {{0.85f, -11.0f, 0.75f}, 1.25f, 0.36f},
      {{0.35f, -8.0f, 0.95f}, 0.46f, 0.08f}},
     0,
     0.2f,
     BothBones,
     {{{{2.15f, -26.0f, -0.90f, 0.12f}, {2.35f, -24.8f, -0.20f, 0.36f}, {2.00f, -23.0f, 0.55f, 0.36f}}},
      {{{2.15f, -22.5f, -0.90f, 0.12f}, {2.40f, -21.3f, -0.20f, 0.38f}, {2.00f, -19.5f, 0.60f, 0.36f}}},
      {{{2.35f, -19.0f, -0.85f, 0.12f}, {2.55f, -17.8f, -0.15f, 0.36f}, {2.10f, -16.0f, 0.60f, 0.34f}}},
      {{{2.45f, -14.8f, -0.50f, 0.06f}, {2.50f, -13.2f, 0.00f, 0.12f}, {2.10f, -10.8f, 0.60f, 0.10f}}}}},
    {"03620140", // flexor pollicis longus
     {{{-1.05f, -19.4f, 0.8f}, 0.40f, 0.28f},
      {{-1.25f, -17.0f, 0.9f}, 0.80f, 0.52f},
      {{-1.35f, -13.2f, 0.9f}, 0.95f, 0.58f},
      {{-1.15f, -9.8f, 1.1f}, 0.66f, 0.44f},
      {{-1.00f, -7.0f, 1.40f}, 0.19f, 0.15f},
      {{-0.75f, -5.0f, 1.30f}, 0.18f, 0.14f},
      {{-0.78f, -2.6f, 1.34f}, 0.17f, 0.14f},
      {{-0.84f, -1.2f, 1.38f}, 0.17f, 0.14f},
      {{-1.25f, -0.1f, 1.48f}, 0.17f, 0.14f}},
     1,
     0.2f,
     BothBones},
    // The outer side, from the ridge above the elbow.
    {"03620050", // brachioradialis
     {{{-1.60f, -34.5f, 1.3f}, 0.60f, 0.35f},
      {{-2.10f, -30.5f, 1.6f}, 0.75f, 0.55f},
      {{-2.55f, -26.5f, 1.9f}, 0.95f, 0.70f},
      {{-2.65f, -21.5f, 1.6f}, 1.00f, 0.68f},
      {{-2.60f, -16.5f, 1.0f}, 0.70f, 0.48f},
      {{-2.42f, -12.5f, 0.6f}, 0.34f, 0.26f},
      {{-2.30f, -10.0f, 0.4f}, 0.24f, 0.12f},
      {{-2.08f, -6.5f, 0.40f}, 0.24f, 0.11f},
      {{-2.14f, -4.2f, 0.30f}, 0.26f, 0.10f},
      {{-2.22f, -2.8f, 0.25f}, 0.24f, 0.09f}}},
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
      {{-2.35f, -12.2f, -0.80f}, 0.22f, 0.12f},
      {{-2.08f, -10.0f, -0.78f}, 0.20f, 0.10f},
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
      {{-0.68f, -11.0f, -1.7f}, 0.74f, 0.30f},
      {{-0.48f, -8.6f, -1.46f}, 0.46f, 0.08f}}},
    {"03620340", // extensor digiti minimi
     {{{-2.15f, -29.2f, -0.75f}, 0.30f, 0.25f},
      {{-1.05f, -24.5f, -2.6f}, 0.42f, 0.45f},
      {{-0.35f, -19.5f, -2.65f}, 0.45f, 0.48f},
      {{0.20f, -14.5f, -2.2f}, 0.40f, 0.42f},
      {{0.55f, -10.5f, -1.65f}, 0.28f, 0.26f},
      {{0.75f, -8.0f, -1.4f}, 0.15f, 0.10f},
      {{0.95f, -4.0f, -1.25f}, 0.14f, 0.09f},
      {{1.60f, -0.5f, -1.05f}, 0.14f, 0.08f},
      {{2.50f, 2.6f, -0.75f}, 0.14f, 0.07f},
      {{3.15f, 4.8f, -0.30f}, 0.14f, 0.06f},
      {{3.45f, 6.0f, -0.05f}, 0.13f, 0.05f}}},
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
     {{{-2.10f, -29.4f, -1.0f}, 0.50f, 0.35f},
      {{-0.40f, -27.0f, -2.4f}, 1.00f, 0.38f},
      {{0.70f, -23.8f, -2.1f}, 0.60f, 0.25f}}},
    {"03620220", // abductor pollicis longus
     {{{0.60f, -20.2f, -0.9f}, 0.55f, 0.30f},
      {{-0.70f, -15.8f, -1.1f}, 1.00f, 0.46f},
      {{-1.75f, -11.2f, -1.1f}, 0.78f, 0.42f},
      {{-2.35f, -7.5f, -0.5f}, 0.36f, 0.24f},
      {{-2.45f, -5.5f, -0.1f}, 0.24f, 0.14f},
      {{-2.50f, -2.8f, 0.5f}, 0.22f, 0.12f},
      {{-3.40f, 0.2f, 1.35f}, 0.20f, 0.10f}},
     0,
     0.2f,
     BehindBones},
    {"03620320", // extensor pollicis brevis
     {{{-0.85f, -13.6f, -0.9f}, 0.42f, 0.20f},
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
      {{-1.88f, 6.2f, -0.85f}, 0.13f, 0.06f},
      {{-2.10f, 7.4f, -0.75f}, 0.12f, 0.05f}},
     0,
     0.1f,
     BehindBones},
    {"03620230", // extensor pollicis longus
     {{{1.20f, -18.6f, -1.0f}, 0.45f, 0.28f},
      {{0.55f, -13.6f, -1.0f}, 0.72f, 0.44f},
      {{-0.05f, -9.8f, -1.0f}, 0.46f, 0.32f},
      {{-0.35f, -7.4f, -1.05f}, 0.16f, 0.11f},
      {{-0.65f, -4.0f, -1.25f}, 0.16f, 0.10f},
      {{-1.70f, -1.6f, -0.95f}, 0.16f, 0.10f},
      {{-2.65f, -0.4f, -0.45f}, 0.16f, 0.10f}}, // over the radial artery
     -1,
     0.1f,
     BehindBones},
};

/// So thin that they lie upon the bones like a leaf. Each line follows the fibres, with half the thickness.
const struct {
    const char* id;
    std::vector<Curve> lines;
} Leaves[] = {
    {"03620150", // pronator quadratus, from bone to bone
     {{{{2.05f, -9.6f, 0.45f, 0.04f},
        {1.20f, -9.3f, 0.62f, 0.05f},
        {0.00f, -9.0f, 0.54f, 0.05f},
        {-1.15f, -8.7f, 0.74f, 0.05f},
        {-2.00f, -8.4f, 0.55f, 0.04f}}},
      {{{2.25f, -7.2f, 0.45f, 0.05f},
        {1.25f, -7.1f, 0.68f, 0.20f},
        {0.00f, -6.9f, 0.58f, 0.24f},
        {-1.20f, -6.7f, 0.88f, 0.19f},
        {-2.15f, -6.5f, 0.55f, 0.05f}}},
      {{{2.15f, -5.0f, 0.45f, 0.04f},
        {1.25f, -4.9f, 0.64f, 0.05f},
        {0.00f, -4.8f, 0.54f, 0.05f},
        {-1.15f, -4.7f, 0.84f, 0.05f},
        {-2.10f, -4.6f, 0.60f, 0.04f}}}}},
    {"03620210", // supinator, from the outer epicondyle and the ulna around the back of the radius
     {{{{-1.95f, -28.3f, -0.80f, 0.05f},
        {-2.45f, -27.85f, -0.85f, 0.07f},
        {-2.82f, -27.3f, -0.55f, 0.09f},
        {-3.00f, -26.7f, 0.00f, 0.10f},
        {-2.85f, -26.1f, 0.55f, 0.11f},
        {-2.35f, -25.6f, 0.95f, 0.10f},
        {-1.70f, -25.3f, 0.98f, 0.05f}}},
      {{{-0.35f, -26.8f, -1.05f, 0.05f},
        {-1.10f, -26.75f, -1.00f, 0.10f},
        {-1.85f, -26.55f, -1.16f, 0.14f},
        {-2.67f, -26.2f, -0.82f, 0.16f},
        {-3.00f, -25.7f, 0.00f, 0.16f},
        {-2.50f, -25.1f, 0.88f, 0.12f},
        {-1.72f, -24.7f, 0.97f, 0.05f}}},
      {{{-0.05f, -25.7f, -0.55f, 0.06f},
        {-0.80f, -25.4f, -0.85f, 0.16f},
        {-1.75f, -25.1f, -0.85f, 0.20f},
        {-2.60f, -24.7f, -0.30f, 0.22f},
        {-2.65f, -24.3f, 0.45f, 0.20f},
        {-2.20f, -24.0f, 0.95f, 0.14f},
        {-1.75f, -23.8f, 0.98f, 0.05f}}},
      {{{0.12f, -24.5f, -0.62f, 0.10f},
        {-0.75f, -24.1f, -0.85f, 0.22f},
        {-1.70f, -23.7f, -0.85f, 0.28f},
        {-2.60f, -23.2f, -0.35f, 0.30f},
        {-2.72f, -22.7f, 0.42f, 0.28f},
        {-2.25f, -22.3f, 0.98f, 0.18f},
        {-1.65f, -22.1f, 0.95f, 0.05f}}},
      {{{0.28f, -22.9f, -0.68f, 0.10f},
        {-0.65f, -22.3f, -0.80f, 0.15f},
        {-1.65f, -21.6f, -0.78f, 0.20f},
        {-2.55f, -21.0f, -0.35f, 0.22f},
        {-2.70f, -20.5f, 0.32f, 0.20f},
        {-2.32f, -20.2f, 0.75f, 0.13f},
        {-1.80f, -20.0f, 0.85f, 0.05f}}},
      {{{0.40f, -21.9f, -0.65f, 0.08f},
        {-0.55f, -21.2f, -0.72f, 0.11f},
        {-1.60f, -20.4f, -0.68f, 0.12f},
        {-2.50f, -19.7f, -0.35f, 0.12f},
        {-2.68f, -19.2f, 0.22f, 0.11f},
        {-2.40f, -19.0f, 0.60f, 0.05f},
        {-2.00f, -18.9f, 0.72f, 0.03f}}}}},
};

/// The last place of the belly, where its tendon begins.
std::size_t EndOfBelly(const ForearmMuscle& muscle) {
    const auto thin =
        std::ranges::find_if(muscle.places, [](const InSpace& place) { return place.halfThickness < Thin; });
    return min(std::size_t(thin - muscle.places.begin()), muscle.places.size() - 1);
}

/// From within the belly, which narrows to its width, to the hand; nothing, where the belly itself reaches
/// the bone or cords that are a part of their own.
Mesh TendonOf(const ForearmMuscle& muscle, const std::vector<Section>& belly) {
    if (muscle.id == SuperficialFlexor)
        return SuperficialFlexorTendons();
    const std::size_t last = belly.size() - 1;
    if (last + 1 == muscle.places.size())
        return {};
    Section within = BeforeEnd(belly, 0.4f);
    within.halfWidth = 0.5f * belly[last].halfWidth;
    within.halfThickness = 0.5f * belly[last].halfThickness;
    std::vector<Section> tendon = {within, belly[last]};
    std::ranges::move(
        OverBones(OnForearm({muscle.places.begin() + std::ptrdiff_t(last) + 1, muscle.places.end()})),
        std::back_inserter(tendon));
    if (muscle.onThumb != 0)
        std::ranges::move(AlongThumb(muscle.onThumb), std::back_inserter(tendon));
    if (muscle.id == PalmarisLongus) {
        Mesh whole = Tendon(tendon);
        whole.Append(PalmarAponeurosis());
        return whole;
    }
    return TendonOnBone(IntoBone(std::move(tendon)));
}

/// On the bones, or over them.
Sheet OnForearmBones(std::vector<Curve> lines) {
    const auto bones = [](vec3 p) { return BonesOfElbow().Distance(p); };
    for (Curve& line : lines) {
        for (vec4& place : line.points) {
            vec3 there(BelowElbow() * vec4(vec3(place), 1));
            if (bones(there) < place.w)
                there = Onto(bones, there, place.w);
            place = vec4(there, place.w);
        }
    }
    return Sheet(lines, 12, 16);
}

} // namespace

std::vector<Muscle> MusclesOfForearm() {
    std::vector<Muscle> muscles;
    for (const ForearmMuscle& muscle : Muscles) {
        const auto end = muscle.places.begin() + std::ptrdiff_t(EndOfBelly(muscle)) + 1;
        std::vector<Section> belly = OnForearm({muscle.places.begin(), end}, muscle.bed);
        Mesh tendon = TendonOf(muscle, belly);
        std::vector<Sheet> head;
        if (!muscle.head.empty())
            head.push_back(OnForearmBones(muscle.head));
        muscles.push_back({.id = std::string(muscle.id),
                           .strands = {Strand(FromBone(std::move(belly)))},
                           .sheets = std::move(head),
                           .spread = 0.38f,
                           .lead = muscle.lead,
                           .isWrapped = true,
                           .isSmall = true,
                           .cords = std::move(tendon)});
    }
    for (const auto& [id, lines] : Leaves) {
        muscles.push_back({.id = id,
                           .sheets = {OnForearmBones(lines)},
                           .spread = 0.02f,
                           .lead = 0.4f,
                           .isWrapped = true,
                           .endsInBones = true,
                           .isSmall = true});
    }
    return muscles;
}

} // namespace Drawing
