#pragma once

#include <cstddef>
#include <string>

namespace Content {

/// An item's id tells its side by the digit in this place.
constexpr std::size_t SidePlace = 3;
constexpr char RightSide = '1', LeftSide = '2', Midline = '3';

/// The English or Latin name of a left part, as that of its fellow on the right.
std::string OnRight(std::string name);

} // namespace Content
