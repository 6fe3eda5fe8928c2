#pragma once

#include "anatomy/BodyRecords.h"

#include <string>
#include <string_view>

// An item's id has 8 characters, and the first two number its system: "01130010". With an "N" before it, it
// is the part's id and the id of its name's text.

namespace Brantor::Anatomy {

std::string ItemIdOf(std::string_view partId);
std::string PartIdOf(std::string_view itemId);
/// Of the text that defines the item.
std::string DefinitionIdOf(std::string_view itemId);
std::string SystemIdOf(std::string_view itemId);
/// From its fourth character, for where nothing but the id is at hand.
Gender GenderOfSubsystem(std::string_view subsystemId);

} // namespace Brantor::Anatomy
