#pragma once

#include "ultrasound/CrossSection.h"

#include <span>

namespace Brantor::Ultrasound {

/// Finds what hollow parts, as vessels or the chambers of the heart, enclose nearly all around, and marks it
/// as the inside of one of them. Only the envelope's own area can be that.
void FillCavities(PartPicture& picture, std::span<const CutPart> parts);

} // namespace Brantor::Ultrasound
