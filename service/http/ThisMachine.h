#pragma once

#include <string>

namespace Service {

/// Under which others in the same network find it; its name when it is in none.
std::string AddressOfThisMachine();
std::string NameOfThisMachine();

} // namespace Service
