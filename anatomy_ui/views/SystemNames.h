#pragma once

#include <string>

namespace Brantor::Anatomy {

/// The id of the text that names a body system, such as "S01".
std::string NameOfSystem(const std::string& id);

} // namespace Brantor::Anatomy
