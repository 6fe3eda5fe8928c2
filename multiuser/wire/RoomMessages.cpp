/*
 * Turns the connection's own messages, the alternatives of RoomMessage, into bytes and back. They
 * begin with a negative number for their kind, whereas actions begin with a key from 0 up, and
 * IsAction tells them apart by that. Put and Take both go through a record by EachMember, so they
 * share one order of members, and a new type of member needs an overload of each. Take only marks
 * damage in the reader, and ReadRoomMessage asks about it once at the end.
 */
#include "multiuser/wire/RoomMessages.h"

#include "engine/files/Cipher.h"
#include "multiuser/wire/Bytes.h"

#include <type_traits>

using namespace Engine;

namespace Wire {

namespace {

void Put(Writer& writer, const std::string& text) { writer.Sized(text); }
void Put(Writer& writer, std::int32_t number) { writer.Whole(number); }
void Put(Writer& writer, bool flag) { writer.Byte(flag); }
void Put(Writer& writer, Refusal refusal) { writer.Whole(std::int32_t(refusal)); }
// Declared ahead for the record template below: lookup by argument doesn't reach into an unnamed
// namespace, so a later definition alone wouldn't be found.
template <class T> void Put(Writer& writer, const std::map<std::string, T>& named);
template <class T> void Put(Writer& writer, const std::vector<T>& list);

template <IsRecord T> void Put(Writer& writer, const T& record) {
    EachMember<T>([&](std::string_view, auto member) { Put(writer, record.*member); });
}
template <class T> void Put(Writer& writer, const std::vector<T>& list) {
    writer.Whole(std::int32_t(list.size()));
    for (const T& one : list)
        Put(writer, one);
}
template <class T> void Put(Writer& writer, const std::map<std::string, T>& named) {
    writer.Whole(std::int32_t(named.size()));
    for (const auto& [name, value] : named) {
        writer.Sized(name);
        Put(writer, value);
    }
}

// Count relies on this, so an element that took fewer bytes, such as a bare flag, could make it
// refuse a sound list.
constexpr std::size_t LeastSize = sizeof(std::int32_t); // of whatever a list holds

void Take(Reader& reader, std::string& text) { text = reader.Text(); }
void Take(Reader& reader, std::int32_t& number) { number = reader.Whole(); }
void Take(Reader& reader, bool& flag) { flag = reader.Byte() != 0; }
void Take(Reader& reader, Refusal& refusal) {
    refusal = Refusal(reader.Whole());
    // A number without a name is no known refusal, so the whole message counts as damaged.
    if (NameOf(refusal).empty())
        reader.Refuse();
}
template <class T> void Take(Reader& reader, std::map<std::string, T>& named) {
    // A name and its value take at least 8 bytes, so with 20 left a count of 3 is refused at once.
    for (std::size_t left = reader.Count(2 * LeastSize); left > 0 && reader.IsSound(); --left) {
        std::string name = reader.Text();
        Take(reader, named[std::move(name)]);
    }
}
template <class T> void Take(Reader& reader, std::vector<T>& list);

template <IsRecord T> void Take(Reader& reader, T& record) {
    EachMember<T>([&](std::string_view, auto member) { Take(reader, record.*member); });
}
template <class T> void Take(Reader& reader, std::vector<T>& list) {
    for (std::size_t left = reader.Count(LeastSize); left > 0 && reader.IsSound(); --left)
        Take(reader, list.emplace_back());
}

constexpr std::int32_t FirstKind = -1; // and further down

// The type to read has to be known at compile time, so this steps through the alternatives until
// Index meets the wanted one. Past the last one it refuses.
template <std::size_t Index = 0> RoomMessage TakeKind(Reader& reader, std::size_t index) {
    if constexpr (Index < std::variant_size_v<RoomMessage>) {
        if (index != Index)
            return TakeKind<Index + 1>(reader, index);
        std::variant_alternative_t<Index, RoomMessage> record;
        Take(reader, record);
        return record;
    } else {
        reader.Refuse();
        return {};
    }
}

} // namespace

// RoomUIInfo::CheckPass compares this text with the one that the room tells, so both sides have to
// form it in the same way.
std::string DigestOf(const std::string& password) { return password.empty() ? "" : ToHex(Sha256(password)); }

std::string ToMessage(const RoomMessage& message) {
    Writer writer;
    // Index 0 goes out as -1 and index 2 as -3, so the order of the alternatives is part of the
    // format.
    writer.Whole(FirstKind - std::int32_t(message.index()));
    std::visit([&](const auto& record) { Put(writer, record); }, message);
    return std::move(writer.bytes);
}

// A message of fewer than four bytes reads as 0 and counts as an action too; FromMessage and
// ReadEnvelope then refuse it.
bool IsAction(std::string_view message) { return Reader(message).Whole() >= 0; }

Result<RoomMessage> ReadRoomMessage(std::string_view message) {
    Reader reader(message);
    // The reverse of ToMessage: -3 gives index 2. A number from 0 up gives a negative result,
    // which as std::size_t lies far beyond the last kind and is refused.
    RoomMessage read = TakeKind(reader, std::size_t(std::int64_t(FirstKind) - reader.Whole()));
    if (!reader.IsSound() || !reader.Left().empty())
        return Error("The room's connection brought a damaged message");
    return read;
}

} // namespace Wire
