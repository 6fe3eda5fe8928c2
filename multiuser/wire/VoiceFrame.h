#pragma once

#include "engine/Result.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace Wire {

constexpr std::size_t LargestVoiceFrame = 2000;

/// A short piece of what somebody says.
struct VoiceFrame {
    std::string_view userId; // as the server knows it, whatever came there
    std::uint32_t number = 0;
    std::string_view sound; // packed; it lies in the message itself
};

/// Begins with a number that neither an action nor a `RoomMessage` begins with.
std::string ToMessage(const VoiceFrame& frame);
bool IsVoice(std::string_view message);
/// An error for whatever isn't a whole and sound one.
Engine::Result<VoiceFrame> ReadVoiceFrame(std::string_view message);

} // namespace Wire
