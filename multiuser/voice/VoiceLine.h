#pragma once

#include "engine/network/WebSocket.h"
#include "engine/voice/VoiceCodec.h"
#include "engine/voice/VoiceMixer.h"

#include <memory>
#include <mutex>

/// Between the sound devices, which ask on threads of their own, and the others in the room.
class VoiceLine {
public:
    /// Null while there is no connection.
    void Connect(std::unique_ptr<Engine::WebSocket> socket);
    /// What has come from the room.
    void Hear(std::string_view message);

    void Speak(const Engine::VoicePiece& piece);
    void Listen(Engine::VoicePiece& piece) { _mixer.Mix(piece); }

private:
    Engine::VoiceMixer _mixer;
    std::mutex _mutex; // of the rest
    std::unique_ptr<Engine::WebSocket> _socket;
    Engine::VoicePacker _packer;
    std::uint32_t _number = 0;
};
