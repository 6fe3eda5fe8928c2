#include "authoring/drawing/body/Muscles.h"

#include "authoring/drawing/body/ArmMuscles.h"
#include "authoring/drawing/body/FaceMuscles.h"
#include "authoring/drawing/body/HipMuscles.h"
#include "authoring/drawing/body/LegMuscles.h"
#include "authoring/drawing/body/NeckMuscles.h"
#include "authoring/drawing/body/TrunkMuscles.h"

namespace Drawing {

float BelowDiaphragm(vec3 p) { return Ellipsoid(p - vec3(0, 112.5f, 1.0f), {13.0f, 12.2f, 8.8f}); }

Parts MakeMuscles(float cell) {
    std::vector<Muscle> muscles = MusclesOfLeg();
    std::ranges::move(MusclesOfArm(), std::back_inserter(muscles));
    std::ranges::move(MusclesOfNeck(), std::back_inserter(muscles));
    std::ranges::move(MusclesOfTrunk(), std::back_inserter(muscles));
    std::ranges::move(MusclesOfHip(), std::back_inserter(muscles));
    Parts parts = MakeFlesh(muscles, cell);
    Append(parts, MakeFaceMuscles());
    const auto diaphragm = [](vec3 p) {
        return Overlap(std::abs(BelowDiaphragm(p)) - 0.22f, 115.5f - p.y, 0.3f);
    };
    Mesh dome = Polygonise(diaphragm, {{-14, 114.5f, -9}, {14, 126, 11}}, max(cell, 0.2f), 2.0f);
    dome.Polish(2);
    parts.push_back({dome, Tissue::Muscle, "03330010"});
    return parts;
}

} // namespace Drawing
