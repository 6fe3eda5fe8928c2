/*
 * Gathers the muscles of the body from the regions that define them. Those described as `Muscle`
 * are put into one list and become flesh in a single `MakeFlesh` call; those that come as finished
 * parts are appended afterwards.
 */
#include "authoring/drawing/body/Muscles.h"

#include "authoring/drawing/body/ArmMuscles.h"
#include "authoring/drawing/body/BackMuscles.h"
#include "authoring/drawing/body/ChestWall.h"
#include "authoring/drawing/body/Diaphragm.h"
#include "authoring/drawing/body/FaceMuscles.h"
#include "authoring/drawing/body/FootMuscles.h"
#include "authoring/drawing/body/GirdleMuscles.h"
#include "authoring/drawing/body/HipMuscles.h"
#include "authoring/drawing/body/LegMuscles.h"
#include "authoring/drawing/body/NeckMuscles.h"
#include "authoring/drawing/body/PelvicFloor.h"
#include "authoring/drawing/body/ShoulderMuscles.h"
#include "authoring/drawing/body/TrunkMuscles.h"

namespace Drawing {

// `MakeMuscles` starts from this same list, so whoever asks for the limb muscles alone gets the
// descriptions the flesh is made from.
std::vector<Muscle> LimbMuscles() {
    std::vector<Muscle> muscles = MusclesOfLeg();
    std::ranges::move(MusclesOfArm(), std::back_inserter(muscles));
    std::ranges::move(MusclesOfShoulderBlade(), std::back_inserter(muscles));
    std::ranges::move(PectoralMuscles(), std::back_inserter(muscles));
    std::ranges::move(MusclesOfHip(), std::back_inserter(muscles));
    return muscles;
}

Parts MakeMuscles(float cell) {
    std::vector<Muscle> muscles = LimbMuscles();
    std::ranges::move(MusclesOfNeck(), std::back_inserter(muscles));
    std::ranges::move(MusclesOfBack(), std::back_inserter(muscles));
    std::ranges::move(MusclesOfTrunk(), std::back_inserter(muscles));
    // Every `Muscle` has to be in the list by now, as one added later would get no flesh. `cell`
    // reaches only this call; the parts below are made without it.
    Parts parts = MakeFlesh(muscles, cell);
    AppendPair(parts, MakeAchillesTendon());
    Append(parts, MakeFaceMuscles());
    Append(parts, MakeDiaphragm());
    Append(parts, MakeChestWall());
    Append(parts, MakeMusclesToRibs());
    Append(parts, MakeShoulderMuscles());
    Append(parts, MakeRectusSheath());
    Append(parts, MakePelvicFloor());
    Append(parts, MakeArmTendons());
    Append(parts, MakeToeTendons());
    return parts;
}

} // namespace Drawing
