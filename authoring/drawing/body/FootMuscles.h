#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// Those that lie in the left foot.
std::vector<Muscle> MusclesOfFoot();

/// From behind the outer ankle round the cuboid bone, and below the other bones to the great toe's long one.
std::vector<Section> TendonOfLongFibularis();

/// The cord in which the extensor hallucis longus goes on.
Mesh ExtensorOfGreatToe();

/// The other cords from the leg to the tips of the toes, and the sheet below the sole's muscles.
Parts MakeToeTendons();

} // namespace Drawing
