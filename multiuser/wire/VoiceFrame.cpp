/*
 * Packs a piece of speech into bytes and reads it back, told apart from other messages by its
 * first number, the lowest that 32 bits can hold.
 */
#include "multiuser/wire/VoiceFrame.h"

#include "multiuser/wire/Bytes.h"

#include <limits>

namespace Wire {

constexpr std::int32_t VoiceKind = std::numeric_limits<std::int32_t>::min();

std::string ToMessage(const VoiceFrame& frame) {
    Writer writer;
    writer.Whole(VoiceKind);
    writer.Whole(std::int32_t(frame.number));
    writer.Sized(frame.userId);
    writer.Sized(frame.sound);
    return std::move(writer.bytes);
}

bool IsVoice(std::string_view message) { return Reader(message).Whole() == VoiceKind; }

Engine::Result<VoiceFrame> ReadVoiceFrame(std::string_view message) {
    Reader reader(message);
    const bool isVoice = reader.Whole() == VoiceKind;
    VoiceFrame frame;
    frame.number = std::uint32_t(reader.Whole());
    frame.userId = reader.Sized();
    frame.sound = reader.Sized();
    // The fields are read first and judged here together; bytes left over behind the sound are an
    // error too.
    if (!isVoice || !reader.IsSound() || !reader.Left().empty() || message.size() > LargestVoiceFrame)
        return Engine::Error("This is no voice");
    return frame;
}

} // namespace Wire
