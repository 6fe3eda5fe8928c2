/*
 * Turns records into the bytes that travel and back, member by member in the order of
 * `EachWireMember`. `ToPayload` and `FromPayload` are the entrances; they check what has to hold
 * for the whole payload. Below them `Write` and `Read` choose a form by the member's type at
 * compile time, and for a list of records call `PayloadOf` and `ReadPayload` again. Both
 * directions have to change together, as nothing in the bytes says which member comes next.
 */
#pragma once

#include "multiuser/wire/Bytes.h"
#include "multiuser/wire/WireForm.h"

#include <tuple>
#include <type_traits>
#include <vector>

namespace Wire {

/// What a vector, a rotation or a colour is made of; nothing for all else.
template <class T> auto FloatsOf(T& value) {
    using Value = std::remove_const_t<T>;
    if constexpr (std::is_same_v<Value, float>)
        return std::tie(value);
    else if constexpr (std::is_same_v<Value, Engine::Vector2>)
        return std::tie(value.x, value.y);
    else if constexpr (std::is_same_v<Value, Engine::Vector3>)
        return std::tie(value.x, value.y, value.z);
    else if constexpr (std::is_same_v<Value, Engine::Quaternion>)
        return std::tie(value.x, value.y, value.z, value.w);
    else if constexpr (std::is_same_v<Value, Engine::Color>)
        return std::tie(value.r, value.g, value.b, value.a);
}
// For other types `FloatsOf` is left without a return statement, so its type is void, and that is
// what is tested here.
template <class T> constexpr bool IsFloats = !std::is_void_v<decltype(FloatsOf(std::declval<T&>()))>;

template <class T> constexpr bool IsList = false;
template <class T> constexpr bool IsList<std::vector<T>> = true;

/// Such a record takes no bytes at all while it is empty.
template <class T> bool IsNothingButList() {
    int members = 0, lists = 0;
    T::EachWireMember([&](auto member) {
        ++members;
        lists += IsList<std::remove_cvref_t<decltype(std::declval<T&>().*member)>>;
    });
    return members == 1 && lists == 1;
}

constexpr std::size_t PointSize = 12, PointFiller = 4; // in a list, behind which the filler of all stands
constexpr std::size_t IdLength = 8;                    // of a part, without its "N"

// Declared ahead, because these and the payload functions below call each other: a record's member
// can be a list of records.
template <class T> void Write(Writer& writer, const T& value);
template <class T> void Read(Reader& reader, T& value);

template <class T> std::string PayloadOf(const T& record) {
    Writer writer;
    // This assignment replaces all the writer's bytes, so it has to come before the first member.
    if constexpr (requires { T::WirePartId; })
        writer.bytes = (record.*T::WirePartId).substr(1);
    T::EachWireMember([&](auto member) { Write(writer, record.*member); });
    writer.Filler(T::WireForm.filler);
    // An empty list alone is just its count of 4 bytes, and becomes an empty payload. With an id
    // or a filler the size is another, and the bytes stay.
    const bool isEmptyList = IsNothingButList<T>() && writer.bytes.size() == sizeof(std::int32_t);
    return isEmptyList ? "" : std::move(writer.bytes);
}
// A colour has no member table to go through, so it is written as its four floats, without a
// filler.
template <> inline std::string PayloadOf(const Engine::Color& color) {
    Writer writer;
    Write(writer, color);
    return std::move(writer.bytes);
}

template <class T> void ReadPayload(Reader& reader, T& record) {
    // The counterpart of `PayloadOf`: no bytes mean an empty list, so there is no count to be
    // read.
    if (IsNothingButList<T>() && reader.Left().empty())
        return;
    if constexpr (requires { T::WirePartId; })
        record.*T::WirePartId = "N" + std::string(reader.Bytes(IdLength));
    T::EachWireMember([&](auto member) { Read(reader, record.*member); });
    reader.Bytes(T::WireForm.filler);
}
template <> inline void ReadPayload(Reader& reader, Engine::Color& color) { Read(reader, color); }

template <class T> void Write(Writer& writer, const T& value) {
    if constexpr (IsFloats<T>) {
        std::apply([&](auto... each) { (writer.Float(each), ...); }, FloatsOf(value));
    } else if constexpr (std::is_same_v<T, std::string>) {
        writer.Sized(value);
    } else if constexpr (std::is_same_v<T, std::vector<Engine::Vector3>>) {
        writer.Whole(std::int32_t(value.size()));
        for (const Engine::Vector3& point : value)
            Write(writer, point);
        // The fillers of all points stand together behind the last one: three points take 4 + 3 *
        // 12 + 3 * 4 = 52 bytes.
        writer.Filler(PointFiller * value.size());
    } else if constexpr (IsList<T>) {
        writer.Whole(std::int32_t(value.size()));
        for (const auto& record : value)
            writer.Sized(PayloadOf(record));
    } else if constexpr (std::is_same_v<T, std::uint8_t>) {
        writer.Byte(value);
    } else {
        static_assert(std::is_enum_v<T> || std::is_same_v<T, std::int32_t> || std::is_same_v<T, bool>,
                      "Rooms carry no members of this kind");
        writer.Whole(std::int32_t(value));
    }
}

template <class T> void Read(Reader& reader, T& value) {
    if constexpr (IsFloats<T>) {
        std::apply([&](auto&... each) { ((each = reader.Float()), ...); }, FloatsOf(value));
    } else if constexpr (std::is_same_v<T, std::string>) {
        value = reader.Text();
    } else if constexpr (std::is_same_v<T, std::vector<Engine::Vector3>>) {
        value.resize(reader.Count(PointSize + PointFiller));
        for (Engine::Vector3& point : value)
            Read(reader, point);
        reader.Bytes(PointFiller * value.size());
    } else if constexpr (IsList<T>) {
        // The loop ends at the first damaged record, whatever count was announced.
        for (std::size_t left = reader.Count(sizeof(std::int32_t)); left > 0 && reader.IsSound(); --left) {
            Reader payload(reader.Sized());
            ReadPayload(payload, value.emplace_back());
            // Each record has a reader of its own, so its damage has to be passed on to the outer
            // one.
            if (!payload.IsSound())
                reader.Refuse();
        }
    } else if constexpr (std::is_same_v<T, std::uint8_t>) {
        value = reader.Byte();
    } else if constexpr (std::is_enum_v<T>) {
        value = T(reader.Whole());
        // A number that names no enumerator spoils the whole payload, so no such value gets into a
        // record.
        if (Engine::NameOf(value).empty())
            reader.Refuse();
    } else {
        // For a bool, each number but 0 reads as true.
        value = T(reader.Whole());
    }
}

template <HasForm T> std::optional<std::string> ToPayload(const T& record) {
    static_assert(FormOf<T>.code >= LowestCode);
    if constexpr (requires { T::WirePartId; }) {
        const std::string& id = record.*T::WirePartId;
        // "N01000000" fits, with its "N" and 8 characters behind it, and travels as "01000000".
        if (id.size() != IdLength + 1 || id[0] != 'N')
            return std::nullopt;
    }
    std::string payload = PayloadOf(record);
    return payload.size() <= LargestPayload ? std::optional(std::move(payload)) : std::nullopt;
}

template <HasForm T> std::optional<T> FromPayload(std::string_view payload) {
    Reader reader(payload);
    T record;
    ReadPayload(reader, record);
    return reader.IsSound() ? std::optional(std::move(record)) : std::nullopt;
}

} // namespace Wire
