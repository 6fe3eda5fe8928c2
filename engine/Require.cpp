/*
 * Turns a requirement that failed into a BrokenRequirement whose text ends with the file and line
 * of the `Require` call.
 */
#include "engine/Require.h"

#include <string>

namespace Engine {

void FailRequirement(std::string_view whatShouldHold, std::source_location where) {
    throw BrokenRequirement("Should hold: " + std::string(whatShouldHold) + " (" + where.file_name() + ":" +
                            std::to_string(where.line()) + ")");
}

} // namespace Engine
