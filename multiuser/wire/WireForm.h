#pragma once

#include "engine/Math.h"
#include "engine/Record.h"

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// A record that rooms carry says so behind its member table, with a type code of its own, from 128 to 255,
// and the number of bytes that fill up its end. Either all members travel, in the table's order, or those
// that are listed:
//
//     RECORD(ToolArtifact, _PoolType, _PartId)
//     WIRE_FORM(252, 16)
//
//     RECORD(FeatureMapInfo, _Id, _SystemId, _FeatureMapMode)
//     WIRE_FORM_OF(FeatureMapInfo, 254, 0, _Id, _FeatureMapMode)
//
// A part's id that stands before them travels as 8 characters, without its "N":
//
//     static constexpr auto WirePartId = &PartStateData::_Id;

#define WIRE_FORM(Code, Filler)                                                                              \
    static constexpr ::Wire::Form WireForm{Code, Filler};                                                    \
    template <class Visitor> static void EachWireMember(Visitor&& visit) {                                   \
        ::Engine::EachMember<RecordType>([&](std::string_view, auto member) { visit(member); });             \
    }
#define WIRE_FORM_OF(Type, Code, Filler, ...)                                                                \
    static constexpr ::Wire::Form WireForm{Code, Filler};                                                    \
    template <class Visitor> static void EachWireMember(Visitor&& visit) {                                   \
        ENGINE_EACH(WIRE_MEMBER, Type, __VA_ARGS__)                                                          \
    }
#define WIRE_MEMBER(Type, Name) visit(&Type::Name);

namespace Wire {

struct Form {
    std::uint8_t code;
    std::size_t filler = 0;
};
template <class T> constexpr Form FormOf = T::WireForm;
template <> inline constexpr Form FormOf<Engine::Color> = {238};

template <class T>
concept HasForm = std::same_as<T, Engine::Color> || requires { T::WireForm; };

constexpr std::uint8_t LowestCode = 128;
constexpr std::size_t LargestPayload = 32767;

/// None for a record that has no place there: it is too large, or its part has no such id.
template <HasForm T> std::optional<std::string> ToPayload(const T& record);
/// None for one that is damaged or ends too early.
template <HasForm T> std::optional<T> FromPayload(std::string_view payload);

} // namespace Wire

#include "multiuser/wire/data/PayloadOfRecords.h"
