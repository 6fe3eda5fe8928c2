#pragma once

#include "engine/Result.h"
#include "multiuser/wire/ActionKeys.h"
#include "multiuser/wire/NetValues.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace Wire {

constexpr std::size_t LargestFrame = 16 << 20;
/// Of all that needs no rights in a room.
constexpr std::size_t LargestFreeFrame = 32 * 1024;
/// Of what passes to everybody several times a second: three times as much as programs send.
constexpr std::size_t LargestAvatarFrame = 1000;

/// A room action on its way: one message of a connection. It begins with its key, so other messages can begin
/// with a number below 0.
struct ActionFrame {
    std::int32_t key = 0; // of ActionKeys.h
    NetValues values;
    std::string to;     // a player's id or `MasterClient`; empty: all others
    std::string sender; // his id, as the server knows it, whatever came there
    /// Counts what its sender has told all others, as long as the room is there. 0: for one of them, or
    /// nobody would lack it.
    std::int32_t number = 0;
};

/// An error for one that is too large.
Engine::Result<std::string> ToMessage(const ActionFrame& frame);
/// An error for whatever isn't a whole and sound one.
Engine::Result<ActionFrame> FromMessage(std::string_view message);

/// What a server has to know of a message to pass it on. It lies in the message itself.
struct Envelope {
    std::int32_t key = 0, number = 0;
    std::string_view to, sender;
    std::string_view values; // which only programs read
};
std::string Sealed(const Envelope& envelope);
/// An error for what has no sound beginning.
Engine::Result<Envelope> ReadEnvelope(std::string_view message);

} // namespace Wire
