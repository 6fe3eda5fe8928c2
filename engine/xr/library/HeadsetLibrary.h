#pragma once

#include "engine/xr/HeadsetSource.h"

#include <memory>

namespace Engine {

/// Throws why the system's headset software can't be used.
using HeadsetOpener = std::unique_ptr<HeadsetSource> (*)();

} // namespace Engine

extern "C" const Engine::HeadsetOpener OpenHeadset;
