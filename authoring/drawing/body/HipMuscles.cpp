#include "authoring/drawing/body/HipMuscles.h"

namespace Drawing {

namespace {

struct HipMuscle {
    const char* id;
    std::vector<std::vector<Section>> strands;
    float lead = 0; // as of `Muscle`
};

const HipMuscle Muscles[] = {
    {"03520020", // gluteus maximus
     {{{{3.6f, 95.5f, -10.4f}, {0, 0.1f, -1}, 4.6f, 1.2f},
       {{8.4f, 91.0f, -11.2f}, {0.1f, 0, -1}, 6.2f, 2.6f},
       {{12.8f, 85.4f, -8.2f}, {0.7f, 0, -1}, 5.0f, 2.2f},
       {{14.9f, 79.0f, -3.6f}, {1, 0, -0.5f}, 2.4f, 0.8f}}}},
    {"03520030", // gluteus medius
     {{{{12.6f, 104.4f, -1.6f}, {1, 0.2f, -0.2f}, 5.6f, 0.7f},
       {{14.7f, 98.0f, -1.4f}, {1, 0, -0.2f}, 4.4f, 1.5f},
       {{16.0f, 90.6f, -1.0f}, {1, 0, -0.1f}, 1.4f, 0.6f}},
      {{{9.6f, 102.8f, -8.2f}, {0.4f, 0.2f, -1}, 3.4f, 0.7f},
       {{13.2f, 97.0f, -6.0f}, {0.8f, 0, -1}, 3.2f, 1.3f},
       {{15.8f, 90.8f, -2.0f}, {1, 0, -0.6f}, 1.2f, 0.6f}}}},
    {"03520040", // gluteus minimus
     {{{{12.6f, 100.0f, 0.6f}, {1, 0, 0}, 3.2f, 0.6f},
       {{14.0f, 96.0f, 0.4f}, {1, 0, 0}, 2.4f, 0.8f},
       {{15.6f, 91.4f, 0.8f}, {1, 0, 0}, 0.8f, 0.5f}}}},
    {"03520050", // tensor fasciae latae
     {{{{14.2f, 102.0f, 3.4f}, {1, 0, 0.6f}, 0.9f, 0.6f},
       {{16.0f, 95.0f, 4.0f}, {1, 0, 0.6f}, 1.6f, 1.0f},
       {{17.2f, 86.0f, 2.6f}, {1, 0, 0.3f}, 1.6f, 0.6f}}}},
    {"03520060", // iliotibial tract
     {{{{17.6f, 86.0f, 0.0f}, {1, 0, 0}, 3.0f, 0.22f},
       {{18.2f, 76.0f, -0.4f}, {1, 0, 0}, 2.4f, 0.22f},
       {{17.2f, 64.0f, -0.4f}, {1, 0, 0}, 1.8f, 0.22f},
       {{15.0f, 54.0f, -0.2f}, {1, 0, 0}, 1.3f, 0.25f},
       {{13.4f, 46.0f, 0.2f}, {1, 0, 0}, 0.9f, 0.3f}}},
     0.8f},
    {"03520070", // piriformis
     {{{{3.6f, 94.0f, -7.4f}, {0, 0.3f, -1}, 1.6f, 0.6f},
       {{9.0f, 93.0f, -7.0f}, {0, 0.3f, -1}, 1.4f, 0.8f},
       {{14.8f, 91.4f, -2.6f}, {0.5f, 0.4f, -1}, 0.5f, 0.4f}}}},
    {"03520080", // obturator internus
     {{{{4.2f, 88.0f, -1.6f}, {-1, 0, -0.6f}, 2.0f, 0.5f},
       {{5.4f, 88.4f, -6.0f}, {0, 0, -1}, 1.2f, 0.6f},
       {{9.4f, 89.2f, -6.2f}, {0, 0, -1}, 0.9f, 0.6f},
       {{14.6f, 90.2f, -2.8f}, {0.4f, 0, -1}, 0.5f, 0.4f}}}},
    {"03520090", // quadratus femoris
     {{{{7.8f, 84.6f, -4.6f}, {0, 0, -1}, 1.9f, 0.6f},
       {{11.0f, 84.8f, -4.8f}, {0, 0, -1}, 2.0f, 0.8f},
       {{13.8f, 85.0f, -3.2f}, {0.4f, 0, -1}, 1.8f, 0.5f}}}},
    {"03520010", // iliopsoas
     {{{{10.8f, 102.4f, 0.4f}, {-0.8f, 0.2f, 0.8f}, 4.2f, 0.6f},
       {{9.6f, 96.0f, 3.0f}, {-0.5f, 0, 1}, 2.8f, 1.2f},
       {{10.4f, 89.6f, 3.8f}, {0, 0, 1}, 1.5f, 1.0f},
       {{11.4f, 83.0f, -1.4f}, {0, 0, 1}, 0.6f, 0.5f}},
      {{{3.2f, 115.0f, -3.8f}, {0.4f, 0, 1}, 0.9f, 0.8f},
       {{4.8f, 107.0f, -1.2f}, {0.4f, 0, 1}, 1.7f, 1.6f},
       {{6.8f, 98.6f, 2.2f}, {0, 0, 1}, 1.7f, 1.5f},
       {{9.4f, 91.0f, 4.6f}, {0, 0, 1}, 1.3f, 1.0f}}}},
};

} // namespace

std::vector<Muscle> MusclesOfHip() {
    std::vector<Muscle> muscles;
    for (const HipMuscle& muscle : Muscles) {
        muscles.push_back({.id = muscle.id, .lead = muscle.lead});
        for (const std::vector<Section>& strand : muscle.strands)
            muscles.back().strands.push_back(BelowSkin(strand));
    }
    return muscles;
}

} // namespace Drawing
