#pragma once

#include <array>
#include <cstdint>

namespace Engine {

constexpr int VoiceRate = 16000; // samples a second, of one channel
constexpr int PiecesASecond = 50;

/// What is said in 20 ms.
using VoicePiece = std::array<std::int16_t, VoiceRate / PiecesASecond>;

} // namespace Engine
