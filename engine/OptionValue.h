#pragma once

#include <string>

namespace Engine {

/// Takes what stands behind an option: the text itself, or with "@FILE" that file's. So a password needn't
/// stand in the list of processes, which every user of a machine sees. False when there is none.
bool TakeOptionValue(const std::string& value, std::string& to);

} // namespace Engine
