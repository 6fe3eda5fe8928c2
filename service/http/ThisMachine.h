#pragma once

#include <cstddef>
#include <string>

namespace Service {

/// Under which others in the same network find it; its name when it is in none.
std::string AddressOfThisMachine();
std::string NameOfThisMachine();

/// Lets this process have so many at once, as far as the system does; answers how many of them. Its usual
/// limit is meant for old programs.
std::size_t AllowSockets(std::size_t wanted);

} // namespace Service
