#pragma once

namespace Brantor::Ultrasound {

/// What stands in which layer while the module is open. Parts in the last three are cut by the scan plane.
namespace Layers {
constexpr int Parts = 11, Skin = 12, PickedPart = 13;
constexpr unsigned Cut = 1u << Parts | 1u << Skin | 1u << PickedPart;
} // namespace Layers

} // namespace Brantor::Ultrasound
