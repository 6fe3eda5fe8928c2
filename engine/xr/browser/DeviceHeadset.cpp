#include "engine/xr/DeviceHeadset.h"

namespace Engine {

std::unique_ptr<HeadsetSource> FindDeviceHeadset() { return nullptr; }

} // namespace Engine
