#include "authoring/drawing/body/CranialNerves.h"

#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/body/Stomach.h"
#include "authoring/drawing/shapes/LeanTube.h"
#include "authoring/drawing/shapes/Noise.h"

namespace Drawing {

namespace {

/// The left one, in the skull's space. What would come out of the skin runs just below it, so places of the
/// face may lie too far out.
struct Nerve {
    const char* id;
    std::vector<Curve> branches;
};

const Nerve Nerves[] = {
    // Olfactory: the bulb with its tract, and the threads through the sieve over the nose
    {"07120510",
     {{{{0.50f, -2.30f, 5.95f, 0.10f},
        {0.50f, -2.32f, 5.4f, 0.17f},
        {0.52f, -2.31f, 4.8f, 0.13f},
        {0.58f, -2.28f, 4.0f, 0.07f},
        {0.78f, -2.22f, 2.9f, 0.07f},
        {1.00f, -2.12f, 2.2f, 0.08f}}},
      {{{0.48f, -2.32f, 5.9f, 0.05f}, {0.42f, -3.0f, 6.08f, 0.05f}, {0.30f, -4.0f, 6.6f, 0.03f}}},
      {{{0.48f, -2.32f, 5.6f, 0.05f}, {0.42f, -3.0f, 5.56f, 0.05f}, {0.30f, -4.2f, 5.8f, 0.03f}}},
      {{{0.48f, -2.32f, 5.1f, 0.05f}, {0.42f, -3.0f, 5.04f, 0.05f}, {0.30f, -4.2f, 5.0f, 0.03f}}},
      {{{0.48f, -2.32f, 4.6f, 0.05f}, {0.42f, -3.0f, 4.52f, 0.05f}, {0.30f, -4.0f, 4.2f, 0.03f}}}}},
    // Oculomotor, with its upper and lower branch
    {"07120520",
     {{{{0.30f, -2.80f, -0.10f, 0.11f},
        {1.00f, -2.75f, 0.30f, 0.11f},
        {1.50f, -2.80f, 1.20f, 0.11f},
        {1.75f, -3.20f, 2.60f, 0.10f},
        {1.95f, -3.35f, 3.70f, 0.09f}}},
      {{{1.90f, -3.30f, 3.5f, 0.07f}, {2.25f, -2.75f, 4.5f, 0.06f}, {2.75f, -2.25f, 5.7f, 0.04f}}},
      {{{1.90f, -3.30f, 3.5f, 0.08f},
        {2.10f, -4.00f, 4.6f, 0.07f},
        {2.80f, -4.75f, 5.8f, 0.05f},
        {2.75f, -5.05f, 6.9f, 0.04f}}},
      {{{1.95f, -3.60f, 4.0f, 0.06f}, {1.85f, -3.70f, 4.8f, 0.05f}, {1.90f, -3.65f, 5.6f, 0.04f}}}}},
    // Trochlear, around the midbrain
    {"07120530",
     {{{{0.35f, -2.82f, -2.30f, 0.05f},
        {0.95f, -2.85f, -1.95f, 0.05f},
        {1.38f, -2.80f, -0.90f, 0.05f},
        {1.30f, -2.80f, 0.50f, 0.05f},
        {1.40f, -2.90f, 1.60f, 0.05f},
        {1.95f, -3.00f, 2.80f, 0.05f},
        {1.85f, -2.80f, 4.30f, 0.05f},
        {1.65f, -2.65f, 5.60f, 0.04f}}}}},
    // Trigeminal: its root and the ganglion on the tip of the petrous bone
    {"07120540",
     {{{{1.40f, -3.55f, -0.70f, 0.20f},
        {1.60f, -3.30f, 0.00f, 0.18f},
        {1.80f, -3.25f, 0.60f, 0.24f},
        {2.00f, -3.42f, 1.10f, 0.34f},
        {2.10f, -3.55f, 1.35f, 0.24f}}}}},
    // Ophthalmic: frontal nerve to the forehead, nasociliary and lacrimal nerve
    {"07120550",
     {{{{1.95f, -3.35f, 1.10f, 0.13f},
        {1.85f, -3.10f, 2.00f, 0.12f},
        {2.15f, -2.95f, 3.00f, 0.11f},
        {2.30f, -2.45f, 4.60f, 0.09f},
        {2.35f, -2.12f, 6.60f, 0.08f},
        {2.35f, -1.90f, 8.40f, 0.07f},
        {2.45f, -0.60f, 9.60f, 0.06f},
        {2.70f, 1.60f, 9.40f, 0.05f},
        {2.90f, 3.80f, 8.20f, 0.03f}}},
      {{{2.35f, -1.60f, 9.0f, 0.05f}, {1.70f, 0.20f, 9.8f, 0.05f}, {1.40f, 2.40f, 9.6f, 0.03f}}},
      {{{2.10f, -2.95f, 2.8f, 0.07f},
        {1.95f, -2.95f, 4.4f, 0.06f},
        {1.50f, -3.00f, 6.0f, 0.06f},
        {1.60f, -3.00f, 7.4f, 0.05f},
        {1.95f, -2.85f, 8.5f, 0.05f}, // past the eye's inner corner
        {1.60f, -3.20f, 9.7f, 0.04f},
        {0.70f, -4.80f, 10.9f, 0.03f}}},
      {{{2.15f, -2.95f, 2.9f, 0.06f}, {3.20f, -2.60f, 4.8f, 0.05f}, {4.15f, -2.60f, 6.2f, 0.04f}}}}},
    // Maxillary: below the eye to the cheek, with branches to the upper teeth
    {"07120560",
     {{{{2.00f, -3.45f, 1.20f, 0.14f},
        {1.80f, -3.95f, 2.00f, 0.13f},
        {1.95f, -4.35f, 4.00f, 0.13f},
        {2.55f, -5.50f, 5.60f, 0.12f},
        {2.80f, -6.05f, 7.00f, 0.11f},
        {2.62f, -6.45f, 8.70f, 0.10f}}},
      {{{2.65f, -6.40f, 8.4f, 0.07f}, {2.20f, -7.50f, 9.8f, 0.05f}, {1.60f, -8.60f, 10.4f, 0.03f}}},
      {{{2.65f, -6.40f, 8.4f, 0.06f}, {2.00f, -6.10f, 9.8f, 0.05f}, {1.40f, -5.90f, 10.6f, 0.03f}}},
      {{{2.65f, -6.40f, 8.4f, 0.06f}, {3.10f, -5.80f, 9.6f, 0.05f}, {3.40f, -5.20f, 9.6f, 0.03f}}},
      {{{2.07f, -4.58f, 4.32f, 0.06f}, // behind the sinus
        {2.75f, -5.60f, 4.18f, 0.05f},
        {3.00f, -6.60f, 4.08f, 0.05f},
        {3.10f, -7.50f, 4.40f, 0.04f},
        {3.20f, -8.00f, 5.00f, 0.03f}}}}},
    // Mandibular: through the lower jaw to the chin, to the tongue, the cheek and the temple
    {"07120570",
     {{{{2.15f, -3.55f, 1.30f, 0.16f},
        {2.48f, -4.60f, 1.35f, 0.15f},
        {2.60f, -6.00f, 1.45f, 0.13f},
        {3.62f, -7.60f, 1.52f, 0.11f},
        {4.08f, -8.55f, 1.75f, 0.10f},
        {4.34f, -9.05f, 1.98f, 0.10f}, // in through the mandibular foramen, behind the lingula
        {4.48f, -9.60f, 2.38f, 0.09f},
        {4.05f, -10.30f, 3.50f, 0.09f},
        {3.15f, -11.60f, 5.00f, 0.08f},
        {2.40f, -11.79f, 6.30f, 0.08f}, // out through the mental foramen
        {2.72f, -11.75f, 6.72f, 0.06f},
        {2.40f, -11.45f, 7.50f, 0.05f},
        {1.70f, -11.00f, 8.42f, 0.05f},
        {1.15f, -10.40f, 9.50f, 0.03f}}},
      {{{2.60f, -5.90f, 1.5f, 0.09f},
        {3.00f, -7.60f, 2.5f, 0.08f},
        {3.00f, -9.70f, 3.7f, 0.07f},
        {2.10f, -10.30f, 5.2f, 0.06f},
        {1.10f, -9.60f, 6.6f, 0.04f}}},
      {{{2.60f, -5.80f, 1.5f, 0.07f},
        {3.60f, -6.60f, 3.4f, 0.06f},
        {4.30f, -7.80f, 5.6f, 0.05f},
        {3.90f, -8.40f, 7.0f, 0.03f}}},
      {{{2.60f, -5.60f, 1.4f, 0.07f},
        {4.20f, -6.20f, 0.1f, 0.06f},
        {6.30f, -6.10f, -0.05f, 0.06f},
        {7.60f, -4.20f, 0.5f, 0.05f},
        {8.00f, -1.20f, 0.9f, 0.05f},
        {7.60f, 1.80f, 0.8f, 0.03f}}},
      {{{2.60f, -5.70f, 1.5f, 0.07f},
        {4.40f, -5.90f, 2.2f, 0.06f},
        {5.20f, -4.20f, 2.8f, 0.05f},
        {5.60f, -2.20f, 3.2f, 0.03f}}}}},
    // Abducens, up the slope before the pons
    {"07120580",
     {{{{0.35f, -4.85f, -0.98f, 0.06f},
        {0.75f, -4.45f, -0.10f, 0.06f},
        {1.05f, -3.55f, 0.55f, 0.06f},
        {1.25f, -3.20f, 1.50f, 0.06f},
        {1.80f, -3.30f, 2.70f, 0.06f},
        {3.00f, -3.55f, 4.20f, 0.06f},
        {4.00f, -3.60f, 5.40f, 0.04f}}}}},
    // Facial: through the petrous bone, then like a fan over the cheek
    {"07120590",
     {{{{1.10f, -4.70f, -1.25f, 0.10f},
        {1.75f, -4.25f, -0.75f, 0.10f},
        {2.95f, -4.22f, -0.70f, 0.08f},
        {3.30f, -4.03f, -0.66f, 0.07f}, // over the cochlea
        {3.62f, -3.98f, -0.58f, 0.08f},
        {3.92f, -4.10f, -0.52f, 0.11f}, // its ganglion, where it bends back
        {4.12f, -4.35f, -0.53f, 0.06f},
        {4.27f, -4.60f, -0.57f, 0.05f},
        {4.30f, -4.72f, -0.76f, 0.05f}, // between the stirrup and the level canal
        {4.36f, -4.83f, -1.00f, 0.06f},
        {4.42f, -5.20f, -1.00f, 0.09f},
        {4.50f, -6.00f, -0.70f, 0.10f},
        {4.90f, -7.20f, -0.05f, 0.11f},
        {5.40f, -7.90f, 0.80f, 0.10f}}},
      {{{5.35f, -7.90f, 0.8f, 0.09f},
        {5.60f, -6.90f, 1.6f, 0.08f}, // through the parotid gland, as the next ones do
        {7.00f, -5.20f, 2.6f, 0.07f},
        {8.00f, -3.00f, 3.8f, 0.06f},
        {7.20f, 0.00f, 6.0f, 0.03f}}},
      {{{5.35f, -7.90f, 0.8f, 0.09f},
        {5.60f, -7.10f, 2.0f, 0.08f},
        {6.60f, -6.20f, 3.6f, 0.07f},
        {7.20f, -5.20f, 5.6f, 0.06f},
        {6.00f, -4.20f, 8.0f, 0.03f}}},
      {{{5.35f, -7.90f, 0.8f, 0.09f},
        {5.55f, -7.55f, 2.0f, 0.08f},
        {6.40f, -7.25f, 3.5f, 0.07f},
        {6.40f, -7.10f, 6.4f, 0.06f},
        {4.40f, -6.90f, 9.4f, 0.05f},
        {2.80f, -6.60f, 10.4f, 0.03f}}},
      {{{5.35f, -7.90f, 0.8f, 0.08f},
        {5.45f, -8.30f, 1.8f, 0.07f},
        {6.05f, -8.55f, 2.7f, 0.07f}, // over the masseter
        {7.30f, -8.75f, 3.5f, 0.06f},
        {7.20f, -8.85f, 4.3f, 0.06f},
        {7.00f, -8.85f, 5.1f, 0.06f},
        {6.60f, -8.85f, 5.9f, 0.06f},
        {4.30f, -8.80f, 7.2f, 0.05f},
        {2.95f, -8.80f, 8.7f, 0.03f}}},
      {{{5.35f, -7.90f, 0.8f, 0.09f},
        {5.45f, -8.90f, 1.5f, 0.08f},
        {6.00f, -9.90f, 2.5f, 0.07f},
        {5.80f, -10.70f, 3.7f, 0.06f},
        {4.90f, -11.10f, 5.1f, 0.06f},
        {3.10f, -11.30f, 7.9f, 0.05f},
        {2.40f, -11.20f, 10.2f, 0.03f}}},
      {{{5.35f, -7.90f, 0.8f, 0.08f},
        {5.30f, -10.80f, 1.2f, 0.07f},
        {4.70f, -13.80f, 1.7f, 0.05f},
        {4.40f, -16.20f, 2.6f, 0.04f}}}}},
    // Vestibulocochlear, beside the facial nerve to the inner ear
    {"07120610",
     {{{{1.10f, -4.85f, -1.50f, 0.12f},
        {1.85f, -4.45f, -0.88f, 0.13f},
        {3.00f, -4.44f, -0.82f, 0.13f},
        {3.46f, -4.60f, -0.84f, 0.08f}}}}},
    // Glossopharyngeal, to the root of the tongue
    {"07120620",
     {{{{0.70f, -5.05f, -2.10f, 0.08f},
        {1.50f, -4.60f, -1.90f, 0.08f},
        {2.20f, -4.50f, -1.55f, 0.08f},
        {2.35f, -5.90f, -1.35f, 0.08f},
        {3.20f, -7.20f, -1.05f, 0.08f},
        {3.50f, -8.40f, -0.40f, 0.08f},
        {3.00f, -9.30f, 0.07f, 0.08f}, // between both carotid arteries
        {2.40f, -10.00f, 1.80f, 0.07f},
        {1.50f, -10.10f, 4.20f, 0.04f}}}}},
    // Vagus, between the carotid artery and the jugular vein, with the branch to the larynx; below the neck
    // it
    // goes on as told further down
    {"07120630",
     {{{{0.70f, -5.35f, -2.35f, 0.11f},
        {1.55f, -4.70f, -2.05f, 0.11f},
        {2.25f, -4.60f, -1.70f, 0.12f},
        {2.45f, -5.90f, -1.50f, 0.12f},
        {2.95f, -7.60f, -1.15f, 0.14f},
        {3.35f, -10.3f, -1.10f, 0.12f},
        {3.30f, -12.4f, -0.95f, 0.12f},
        {3.35f, -14.7f, -0.85f, 0.12f},
        {3.25f, -17.5f, -0.80f, 0.12f}}},
      {{{2.90f, -8.40f, -1.35f, 0.07f},
        {2.60f, -11.5f, -0.20f, 0.06f},
        {1.90f, -14.2f, 1.40f, 0.05f},
        {1.30f, -15.3f, 2.00f, 0.03f}}}}},
    // Accessory: up from the neck's cord through the great opening, and down to the neck's muscles
    {"07120640",
     {{{{0.50f, -8.40f, -4.00f, 0.04f},
        {0.72f, -7.00f, -3.55f, 0.05f},
        {0.95f, -5.90f, -2.95f, 0.06f},
        {1.65f, -4.80f, -2.30f, 0.07f},
        {2.30f, -4.70f, -1.85f, 0.08f},
        {2.45f, -5.90f, -1.45f, 0.08f},
        {2.75f, -7.20f, -1.50f, 0.08f},
        {3.00f, -8.40f, -2.05f, 0.08f}, // behind the jugular vein
        {3.80f, -9.50f, -2.35f, 0.08f},
        {4.70f, -10.60f, -2.30f, 0.08f},
        {5.40f, -13.80f, -4.20f, 0.07f},
        {6.20f, -17.00f, -6.60f, 0.05f}}}}},
    // Hypoglossal, to the tongue
    {"07120650",
     {{{{0.45f, -5.40f, -1.72f, 0.07f},
        {0.95f, -5.35f, -1.85f, 0.08f},
        {2.40f, -5.65f, -1.15f, 0.08f},
        {2.50f, -7.00f, -1.10f, 0.08f},
        {2.75f, -7.90f, -1.20f, 0.08f},
        {3.35f, -8.50f, -1.00f, 0.08f}, // out between carotid artery and jugular vein
        {3.70f, -9.10f, -0.60f, 0.08f},
        {3.75f, -9.90f, -0.05f, 0.08f},
        {3.60f, -10.80f, 0.50f, 0.08f},
        {2.10f, -11.90f, 2.60f, 0.07f}, // beneath the digastric muscle
        {1.50f, -11.50f, 4.60f, 0.06f},
        {1.10f, -10.40f, 6.30f, 0.03f}}}}},
};

/// From the neck on, both vagus nerves run their own ways: over the arch of the aorta to the front of gullet
/// and stomach, and past the windpipe to their back. From each a branch turns up again to the larynx, around
/// the aorta on the left and around the subclavian artery on the right.
const Nerve VagusBelowNeck[] = {
    {"07120630",
     {{{{3.25f, -17.3f, -0.80f, 0.12f},
        {3.15f, -21.0f, -1.60f, 0.12f},
        {3.30f, -22.5f, -2.25f, 0.12f},
        {3.75f, -25.1f, -3.10f, 0.12f},
        {4.00f, -27.6f, -5.10f, 0.11f},
        {3.70f, -30.7f, -5.50f, 0.10f},
        {2.20f, -33.5f, -5.30f, 0.10f},
        {1.00f, -35.8f, -5.05f, 0.09f},
        {1.40f, -38.3f, -4.10f, 0.09f},
        {1.75f, -41.2f, -3.10f, 0.09f},
        {1.85f, -44.2f, -1.60f, 0.07f},
        {3.20f, -47.2f, -0.60f, 0.04f}}},
      {{{3.70f, -25.0f, -3.0f, 0.06f},
        {2.50f, -26.8f, -3.6f, 0.06f},
        {1.05f, -25.2f, -3.9f, 0.05f},
        {1.05f, -21.2f, -2.3f, 0.05f},
        {1.10f, -17.7f, -1.1f, 0.05f},
        {1.10f, -14.9f, -0.4f, 0.03f}}}}},
    {"07110630",
     {{{{-3.25f, -17.3f, -0.80f, 0.12f},
        {-3.20f, -18.6f, -0.50f, 0.12f},
        {-3.10f, -19.8f, -0.15f, 0.12f},
        {-3.00f, -21.2f, -0.60f, 0.12f},
        {-2.50f, -23.0f, -2.70f, 0.12f},
        {-1.80f, -25.7f, -4.60f, 0.12f},
        {-1.90f, -29.2f, -6.00f, 0.11f},
        {0.00f, -33.2f, -6.85f, 0.10f},
        {0.40f, -37.0f, -5.95f, 0.09f},
        {1.15f, -40.4f, -4.55f, 0.09f},
        {1.85f, -43.4f, -3.75f, 0.08f},
        {2.40f, -45.4f, -3.35f, 0.07f},
        {3.30f, -47.2f, -3.00f, 0.04f}}},
      {{{-3.00f, -21.0f, -0.5f, 0.06f},
        {-2.95f, -21.6f, -1.3f, 0.06f},
        {-2.70f, -21.2f, -2.4f, 0.06f},
        {-2.40f, -20.3f, -2.7f, 0.06f},
        {-1.70f, -19.5f, -2.5f, 0.05f},
        {-1.10f, -17.7f, -1.1f, 0.05f},
        {-1.10f, -14.9f, -0.4f, 0.03f}}}}},
};

/// Around the peduncles to the thalami.
const Curve OpticTract{{{0.62f, -2.72f, 2.10f, 0.17f},
                        {0.25f, -2.56f, 1.72f, 0.19f},
                        {-0.10f, -2.50f, 1.50f, 0.18f},
                        {0.28f, -2.46f, 1.28f, 0.16f},
                        {0.85f, -2.30f, 0.75f, 0.13f},
                        {1.35f, -1.98f, -0.20f, 0.12f},
                        {1.72f, -1.58f, -1.15f, 0.10f}}};

/// Both tracts merge to a flat plate where they cross.
float OpticTracts(vec3 p) {
    const vec3 q = p - HeadAt;
    return Join(Around(q, OpticTract, 20), Around(q * vec3(-1, 1, 1), OpticTract, 20), 0.4f);
}

/// Below the skull nerves wind a little; in its openings and in the jaw there is no room for that. Both sides
/// do it alike, and so do a nerve and its branch where they part.
vec3 Wound(vec3 p) {
    const vec3 left = OnLeft(p), at = left * 0.4f;
    const vec3 bend = vec3(Noise(at, 31), Noise(at, 32), Noise(at, 33)) - 0.5f;
    const float free =
        smoothstep(-5.6f, -7.6f, p.y) * smoothstep(0.2f, 1.2f, left.x) * smoothstep(0.0f, 0.5f, Jaw(p));
    return p + 0.95f * free * vec3(p.x < 0 ? -bend.x : bend.x, bend.y, bend.z);
}

/// In the chest the vagus nerves lie on the gullet, and then on the stomach.
vec3 OnGullet(vec3 p, float height) {
    const auto gullet = [](vec3 at) { return min(OesophagusSurface(at), StomachSurface(at)); };
    return gullet(p) < height ? Onto(gullet, p, height) : p;
}

Mesh TubeInBody(const Curve& drawn) {
    constexpr float Cover = 0.2f; // of skin
    Curve course;
    for (const vec4& point : Eased(drawn, 3).points) {
        const vec3 place = MovedBelowSkin(HeadAt + Wound(vec3(point)), point.w + Cover);
        course.points.push_back(vec4(OnGullet(place, point.w + 0.05f), point.w));
    }
    const bool isTwig = course.points.front().w < 0.1f;
    const bool isEnding = course.points.back().w < 0.045f;
    return MakeLeanTube({.path = Eased(course, 2),
                         .around = isTwig ? 5 : 7,
                         .exactness = 2,
                         .end = isEnding ? TubeEnd::Pointed : TubeEnd::Round});
}

Mesh MeshOf(const Nerve& nerve) {
    Mesh mesh;
    for (const Curve& branch : nerve.branches)
        mesh.Append(TubeInBody(branch));
    return mesh;
}

} // namespace

Parts MakeCranialNerves() {
    Parts parts;
    for (const Nerve& nerve : Nerves)
        AppendPair(parts, {MeshOf(nerve), Tissue::Nerve, nerve.id});
    for (const Nerve& lower : VagusBelowNeck)
        std::ranges::find(parts, lower.id, &Part::id)->mesh.Append(MeshOf(lower));
    const Bounds tracts{HeadAt + vec3(-2.1f, -3.1f, -1.5f), HeadAt + vec3(2.1f, -1.3f, 2.5f)};
    parts.push_back({Polygonise(OpticTracts, tracts, 0.08f), Tissue::Nerve, "07130170"});
    return parts;
}

} // namespace Drawing
