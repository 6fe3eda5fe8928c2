#pragma once

#include "engine/xr/HeadsetSource.h"

#include <memory>

namespace Engine {

/// What the system offers for headsets, whether one is connected or not. Null where there is nothing of the
/// kind.
std::unique_ptr<HeadsetSource> FindDeviceHeadset();

} // namespace Engine
