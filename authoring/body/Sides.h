#pragma once

#include <string>

namespace Content {

/// The English or Latin name of a left part, as that of its fellow on the right.
std::string OnRight(std::string name);

} // namespace Content
