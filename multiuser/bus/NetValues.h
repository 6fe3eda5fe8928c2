#pragma once

#include "engine/Math.h"

#include <any>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

/// One value of a room action. It arrives as exactly the kind that was put in, so a number must be the whole
/// number or the float that the receiver takes; enumerators travel as whole numbers.
class NetValue {
public:
    /// None at all, which is a value too.
    NetValue(std::nullptr_t = nullptr) {}
    NetValue(const char* text) : _value(std::string(text)) {}
    template <class T>
        requires(!std::is_same_v<T, NetValue> && !std::is_pointer_v<T>)
    NetValue(T value) {
        if constexpr (std::is_enum_v<T>) {
            _value = std::int32_t(value);
        } else if constexpr (std::is_constructible_v<Plain, std::in_place_type_t<T>, T>) {
            _value.template emplace<T>(std::move(value));
        } else {
            static_assert(std::is_class_v<T>, "Rooms carry no numbers of this kind");
            _value.template emplace<std::any>(std::move(value));
        }
    }

    bool IsNone() const { return _value.index() == 0; }
    /// Only finite numbers, and rotations that turn and nothing else.
    bool IsSound() const;
    /// Null when it is of another kind.
    template <class T> const T* As() const {
        if constexpr (std::is_constructible_v<Plain, std::in_place_type_t<T>, T>)
            return std::get_if<T>(&_value);
        else
            return std::any_cast<T>(std::get_if<std::any>(&_value));
    }

private:
    /// Records, and lists of them, are whatever the sender put.
    using Plain = std::variant<std::monostate, bool, std::int32_t, float, std::string, Engine::Vector3,
                               Engine::Quaternion, std::vector<Engine::Vector3>,
                               std::vector<Engine::Quaternion>, std::any>;
    Plain _value;
};

/// By name; "Status" and "status" are two.
using NetValues = std::map<std::string, NetValue, std::less<>>;
