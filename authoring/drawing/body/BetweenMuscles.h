#pragma once

#include "authoring/drawing/body/VesselTree.h"

namespace Drawing {

/// Lays thin vessels and nerves of the limbs between the muscles through which their rough courses lead;
/// muscles leave room for thick ones. What branches off stays with its trunk.
void LayBetweenMuscles(std::vector<VesselTree>& trees);

} // namespace Drawing
