/*
 * Writes a NetValue as a tag byte and its content, and reads it back. Below LowestCode the tag is
 * the index of an alternative of Wire::Value; from there on it is the code of a single record.
 * WriteValue and ReadValue are chosen by type and have to mirror each other, and reordering the
 * alternatives changes what the bytes mean. Damage shows in the reader, not in the value returned.
 */
#include "multiuser/wire/NetValues.h"

#include "engine/Log.h"

#include <cmath>
#include <tuple>

using namespace Engine;

namespace {

using Wire::Reader;
using Wire::Writer;

template <class T> void WriteValue(Writer& writer, const T& value) { Wire::Write(writer, value); }
void WriteValue(Writer&, std::monostate) {}
void WriteValue(Writer& writer, const Wire::Record& record) { writer.Sized(record.payload); }
// The payloads already stand one behind the other, each with its own length, so one more length
// goes around them all.
void WriteValue(Writer& writer, const Wire::Records& records) {
    writer.Byte(records.code);
    writer.Sized(records.payloads);
}
template <class T> void WriteValue(Writer& writer, const std::vector<T>& values) {
    writer.Whole(std::int32_t(values.size()));
    for (const T& value : values)
        Wire::Write(writer, value);
}

template <class T> void ReadValue(Reader& reader, T& value) { Wire::Read(reader, value); }
void ReadValue(Reader&, std::monostate) {}
void ReadValue(Reader& reader, Quaternion& rotation) {
    constexpr float Rounding = 0.01f;
    Wire::Read(reader, rotation);
    // Negated so that a length that is NaN is refused as well.
    if (!(std::abs(glm::length(rotation) - 1) < Rounding))
        reader.Refuse();
}
void ReadValue(Reader& reader, Wire::Records& records) {
    records = {reader.Byte(), std::string(reader.Sized())};
    // Only the lengths are walked here; what a record holds is checked when As reads it. Damage
    // empties payloads, which also ends the loop.
    for (Reader payloads(records.payloads); !payloads.Left().empty();) {
        payloads.Sized();
        if (!payloads.IsSound())
            reader.Refuse();
    }
}
template <class T> void ReadValue(Reader& reader, std::vector<T>& values) {
    // Count checks the number against the bytes left before any memory is taken for it.
    values.resize(reader.Count(sizeof(T)));
    for (T& value : values)
        ReadValue(reader, value);
}

template <std::size_t... tags>
Wire::Value ReadByTag(Reader& reader, std::size_t tag, std::index_sequence<tags...>) {
    Wire::Value value;
    // Turns the tag into a compile-time index: the fold tries 0, 1, 2 and so on, and stops at the
    // match, whose value is made in place and then read.
    const bool isKnown = ((tag == tags && (ReadValue(reader, value.emplace<tags>()), true)) || ...);
    if (!isKnown)
        reader.Refuse();
    return value;
}

} // namespace

void NetValue::Write(Writer& writer) const {
    const auto* record = std::get_if<Wire::Record>(&_value);
    writer.Byte(record ? record->code : std::uint8_t(_value.index()));
    std::visit([&](const auto& value) { WriteValue(writer, value); }, _value);
}

NetValue NetValue::Read(Reader& reader) {
    NetValue read;
    const std::uint8_t tag = reader.Byte();
    if (tag >= Wire::LowestCode)
        read._value = Wire::Record{tag, std::string(reader.Sized())};
    else
        read._value =
            ReadByTag(reader, tag, std::make_index_sequence<std::variant_size_v<Wire::Value> - 1>());
    return read;
}

void NetValue::LogLeftOut(std::uint8_t code) {
    Log::Warning("A room can't carry this record of type " + std::to_string(code) + ", so it is left out");
}
