#pragma once

#include <source_location>
#include <stdexcept>
#include <string_view>

namespace Engine {

/// A mistake of our own. The frame loop catches it around each callback, logs it and goes on.
class BrokenRequirement : public std::logic_error {
public:
    using std::logic_error::logic_error;
};

[[noreturn]] void FailRequirement(std::string_view whatShouldHold, std::source_location where);

inline void Require(bool condition, std::string_view whatShouldHold,
                    std::source_location where = std::source_location::current()) {
    if (!condition) [[unlikely]]
        FailRequirement(whatShouldHold, where);
}

} // namespace Engine
