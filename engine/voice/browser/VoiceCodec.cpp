#include "engine/voice/VoiceCodec.h"

// Browsers have no microphones and no speakers for voices.
namespace Engine {

VoicePacker::VoicePacker() = default;
std::string VoicePacker::Pack(const VoicePiece&) { return {}; }
VoiceUnpacker::VoiceUnpacker() = default;
void VoiceUnpacker::Unpack(std::string_view, VoicePiece& piece) { piece.fill(0); }

} // namespace Engine
