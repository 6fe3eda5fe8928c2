/*
 * Passes sound both ways: frames from the room go into the mixer, and recorded pieces go out
 * numbered and packed while there is a socket.
 */
#include "multiuser/voice/VoiceLine.h"

#include "multiuser/wire/VoiceFrame.h"

using namespace Engine;

void VoiceLine::Connect(std::unique_ptr<WebSocket> socket) {
    {
        const std::lock_guard lock(_mutex);
        // The old socket leaves the lock with this swap, so that waiting for its thread below
        // doesn't hold up Speak.
        std::swap(_socket, socket);
    }
    socket.reset(); // which waits for its thread
}

void VoiceLine::Hear(std::string_view message) {
    if (const Result<Wire::VoiceFrame> frame = Wire::ReadVoiceFrame(message))
        _mixer.Take(frame->userId, frame->number, frame->sound);
}

void VoiceLine::Speak(const VoicePiece& piece) {
    const std::lock_guard lock(_mutex);
    if (_socket)
        _socket->Send(Wire::ToMessage({.number = _number++, .sound = _packer.Pack(piece)}));
}
