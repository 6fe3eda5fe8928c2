#pragma once

#include "authoring/body/BodySource.h"

#include <string>
#include <string_view>
#include <vector>

namespace Content {

/// Names in a document with lists of parts, as those of regional views and actions, that find none where the
/// list looks for them. A sentence each, with the line. `elsewhere` has those that are right all the same, as
/// only other bodies have such a part: between commas, in any number of lines.
std::vector<std::string> FindStrayNames(std::string_view document, const BodySource& source,
                                        std::string_view elsewhere);

} // namespace Content
