#pragma once

#include "authoring/drawing/body/SoftForms.h"

namespace Drawing {

std::span<const SoftForm> FormsOfTrunkAndLeg();
std::span<const SoftForm> FormsOfArm();

} // namespace Drawing
