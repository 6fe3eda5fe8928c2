#pragma once

#include "interaction/camera/LookOrder.h"

#include <cstdint>

namespace Brantor::Anatomy::FlightInRoom {

/// Somebody has flown there, to look at this of the model.
void Share(std::int32_t model, const Engine::Vector3& camera, const Look& look);
/// Who sees the same model flies to these parts, too.
void ShareFocus(const LookOrder::Ids& ids);
/// As long as its owner lives. Who sees the same model goes along by what brings the camera there.
void Follow(const Engine::Tracked& owner);

} // namespace Brantor::Anatomy::FlightInRoom
