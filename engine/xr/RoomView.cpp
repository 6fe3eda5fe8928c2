#include "engine/xr/RoomView.h"

namespace Engine {

std::unique_ptr<RoomView> FindRoomView() { return nullptr; } // only browsers have one

} // namespace Engine
