#pragma once

#include "engine/Math.h"

#include <cstdint>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

namespace Wire {

// Records stay as the bytes that travel, so whoever passes them on needn't know them.

struct Record {
    std::uint8_t code = 0;
    std::string payload;
    friend bool operator==(const Record&, const Record&) = default;
};
struct Records {
    std::uint8_t code = 0;
    std::string payloads; // each behind its length
    friend bool operator==(const Records&, const Records&) = default;
};

/// Each kind travels behind a tag: its place here, and for a record its type code.
using Value =
    std::variant<std::monostate, bool, std::int32_t, float, std::string, Engine::Vector3, Engine::Quaternion,
                 std::vector<Engine::Vector3>, std::vector<Engine::Quaternion>, Records, Record>;
template <class T, class Values> constexpr bool IsOneOf = false;
template <class T, class... Kinds>
constexpr bool IsOneOf<T, std::variant<Kinds...>> = (std::is_same_v<T, Kinds> || ...);
template <class T>
concept IsValue = IsOneOf<T, Value>;

} // namespace Wire
