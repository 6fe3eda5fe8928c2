#pragma once

#include "interaction/camera/LookOrder.h"

#include <string>

namespace Brantor::Anatomy {

/// Or the other sex has something there in its place.
bool IsThere(const std::string& id);
/// Not hidden with its system.
bool IsSystemShown(const std::string& id);
LookOrder::Ids SeenParts();

/// Most of these parts.
bool AreWithin(const ShownThing& thing, const LookOrder::Ids& partIds);
/// Nothing of them would reach further around somebody who stands before the thing.
bool AreAllBeside(const ShownThing& thing, const LookOrder::Ids& partIds);

/// The share of them that others leave free before this eye, which sees nothing nearer than that.
float ShareSeen(const LookOrder::Ids& partIds, const Engine::Vector3& eye, const Engine::Vector3& forward,
                float nearest);

/// Older scenes don't tell at which parts one looks.
LookOrder OrderOf(const LookedAt& lookedAt);

} // namespace Brantor::Anatomy
