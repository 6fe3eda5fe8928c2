#pragma once

#include "authoring/drawing/body/Flesh.h"

namespace Drawing {

/// Of chest, back and belly.
std::vector<Muscle> MusclesOfTrunk();

/// The left one, from the hip bone's front end to the pubis: the lower edge of the external oblique's tendon.
/// `w` is half its breadth.
Curve InguinalLigament();

/// The tendon before the straight muscles of the belly.
Parts MakeRectusSheath();

} // namespace Drawing
