#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The room in the braincase, with its three fossae and the saddle of the sphenoid bone.
float BrainRoom(vec3 p);

/// The skull seen from below: the joints with the first vertebra, ridges and pterygoid plates.
float WithBase(float skull, vec3 p);

/// How far seams, knobs and the lines of muscles rise from it.
float BaseRelief(vec3 p);

/// Openings for vessels and nerves, and the great one for the spinal cord.
float WithForamina(float skull, vec3 p);

/// The base's landmarks on the bone with this id, those of the left half.
std::vector<Landmark> LandmarksOfBase(std::string_view bone);

} // namespace Drawing
