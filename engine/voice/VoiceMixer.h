#pragma once

#include "engine/voice/VoiceCodec.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <string_view>

namespace Engine {

/// What one person says, from the pieces that come from him. It runs some of them behind, so that they may
/// come unevenly, and guesses what is lost.
class Voice {
public:
    void Take(std::uint32_t number, std::string packed);
    /// False while he says nothing.
    bool Next(VoicePiece& piece);
    /// In pieces.
    int Silence() const { return _silence; }

private:
    /// Once after a while in which hardly any piece was waiting.
    bool RunsDry();

    VoiceUnpacker _unpacker;
    std::map<std::int64_t, std::string> _waiting; // by their numbers
    std::int64_t _next = 0;
    bool _isHeard = false;
    int _guessed = 0; // in a row
    int _silence = 0;
    std::size_t _fewest = 0; // that were waiting, since this was last decided
    int _watched = 0;
};

/// What all say at once. Any thread may use it.
class VoiceMixer {
public:
    void Take(std::string_view speaker, std::uint32_t number, std::string_view packed);
    void Mix(VoicePiece& all);

private:
    std::mutex _mutex;
    std::map<std::string, Voice, std::less<>> _voices;
};

} // namespace Engine
