#pragma once

#include <string>
#include <vector>

// Parts as the actions of rooms name them: by their ids, with spaces between.

namespace Brantor::Anatomy {

std::string TextOf(const std::vector<std::string>& parts);
/// Each once, and only those that the body has.
std::vector<std::string> KnownIn(const std::string& text);

} // namespace Brantor::Anatomy
