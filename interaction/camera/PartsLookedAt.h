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

/// Older scenes don't tell at which parts one looks.
LookOrder OrderOf(const LookedAt& lookedAt);

} // namespace Brantor::Anatomy
