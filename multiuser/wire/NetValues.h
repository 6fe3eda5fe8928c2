#pragma once

#include "multiuser/wire/Bytes.h"
#include "multiuser/wire/WireForm.h"
#include "multiuser/wire/data/Value.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

/// One value of a room action. It arrives as exactly the kind that was put in, so a number must be the whole
/// number or the float that the receiver takes; enumerators travel as whole numbers.
class NetValue {
public:
    /// None at all, which is a value too.
    NetValue(std::nullptr_t = nullptr) {}
    NetValue(const char* text) : _value(std::string(text)) {}
    template <Wire::IsValue T> NetValue(T value) : _value(std::in_place_type<T>, std::move(value)) {}
    template <class T>
        requires std::is_enum_v<T>
    NetValue(T value) : _value(std::int32_t(value)) {}
    /// None for one that rooms can't carry.
    template <Wire::HasForm T> NetValue(const T& record);
    /// Without those that rooms can't carry. One that is too large travels in its `Halves`, if it has them.
    template <Wire::HasForm T> NetValue(const std::vector<T>& records);

    /// Null when it is of another kind, or damaged. Records are made anew each time.
    template <class T> auto As() const;

    friend bool operator==(const NetValue&, const NetValue&) = default;

    void Write(Wire::Writer& writer) const;
    /// Refuses what is no finite number, and rotations that do more than turn.
    static NetValue Read(Wire::Reader& reader);

private:
    template <class T> static void Append(Wire::Writer& payloads, const T& record);
    static void LogLeftOut(std::uint8_t code);

    Wire::Value _value;
};

/// By name; "Status" and "status" are two.
using NetValues = std::map<std::string, NetValue, std::less<>>;

template <Wire::HasForm T> NetValue::NetValue(const T& record) {
    if (auto payload = Wire::ToPayload(record))
        _value = Wire::Record{Wire::FormOf<T>.code, std::move(*payload)};
    else
        LogLeftOut(Wire::FormOf<T>.code);
}

template <Wire::HasForm T> NetValue::NetValue(const std::vector<T>& records) {
    Wire::Writer payloads;
    for (const T& record : records)
        Append(payloads, record);
    _value = Wire::Records{Wire::FormOf<T>.code, std::move(payloads.bytes)};
}

template <class T> void NetValue::Append(Wire::Writer& payloads, const T& record) {
    if (const auto payload = Wire::ToPayload(record))
        return payloads.Sized(*payload);
    std::vector<T> halves;
    if constexpr (requires { record.Halves(); })
        halves = record.Halves();
    if (halves.empty())
        LogLeftOut(Wire::FormOf<T>.code);
    for (const T& half : halves)
        Append(payloads, half);
}

template <class T> auto NetValue::As() const {
    if constexpr (Wire::IsValue<T>) {
        return std::get_if<T>(&_value);
    } else if constexpr (Wire::HasForm<T>) {
        const auto* found = std::get_if<Wire::Record>(&_value);
        return found && found->code == Wire::FormOf<T>.code ? Wire::FromPayload<T>(found->payload)
                                                            : std::nullopt;
    } else {
        using Item = typename T::value_type;
        const auto* found = std::get_if<Wire::Records>(&_value);
        if (!found || found->code != Wire::FormOf<Item>.code)
            return std::optional<T>();
        T records;
        for (Wire::Reader payloads(found->payloads); !payloads.Left().empty();) {
            std::optional<Item> record = Wire::FromPayload<Item>(payloads.Sized());
            if (!record)
                return std::optional<T>();
            records.push_back(std::move(*record));
        }
        return std::optional(std::move(records));
    }
}
