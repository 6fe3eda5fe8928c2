/*
 * Derives related ids by adding or cutting a prefix, without checking the form: "01130010" gives
 * the part "N01130010" and the system "S01".
 */
#include "anatomy/ItemIds.h"

namespace Brantor::Anatomy {

std::string ItemIdOf(std::string_view partId) { return std::string(partId.substr(partId.empty() ? 0 : 1)); }
std::string PartIdOf(std::string_view itemId) { return "N" + std::string(itemId); }
std::string DefinitionIdOf(std::string_view itemId) { return "D" + std::string(itemId); }
std::string SystemIdOf(std::string_view itemId) { return "S" + std::string(itemId.substr(0, 2)); }

Gender GenderOfSubsystem(std::string_view subsystemId) {
    // An id too short for a fourth character counts as shared, like any letter but M and F.
    const char letter = subsystemId.size() > 3 ? subsystemId[3] : ' ';
    return letter == 'M' ? Gender::MALE : letter == 'F' ? Gender::FEMALE : Gender::SHARED;
}

} // namespace Brantor::Anatomy
