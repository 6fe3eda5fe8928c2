#pragma once

#include "engine/xr/Pose.h"

#include <string>

// A user with a headset can take body systems apart, and the others in a room don't see that. So places in
// the world that belong to a part are told as if its system stood in the body.

namespace WholeBody {

/// Where the others see what is here.
Engine::Pose There(const std::string& partId, const Engine::Pose& here);
/// Where this user sees what is there.
Engine::Pose Here(const std::string& partId, const Engine::Pose& there);

} // namespace WholeBody
