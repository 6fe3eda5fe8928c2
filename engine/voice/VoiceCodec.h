#pragma once

#include "engine/voice/VoicePiece.h"

#include <memory>
#include <string>
#include <string_view>

namespace Engine {

/// Packs what one person says, piece after piece, for the way to others.
class VoicePacker {
public:
    VoicePacker();
    std::string Pack(const VoicePiece& piece);

private:
    std::shared_ptr<void> _state;
};

class VoiceUnpacker {
public:
    VoiceUnpacker();
    /// An empty or a damaged one becomes what might have been said.
    void Unpack(std::string_view packed, VoicePiece& piece);

private:
    std::shared_ptr<void> _state;
};

} // namespace Engine
