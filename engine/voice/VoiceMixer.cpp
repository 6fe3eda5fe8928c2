/*
 * Evens out the uneven arrival of voice pieces and adds up the voices of several speakers. Take
 * sorts pieces by number into a speaker's queue; Mix draws one piece from each voice, so its calls
 * set the pace. A Voice has no lock of its own and relies on the mixer's.
 */
#include "engine/voice/VoiceMixer.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

namespace Engine {

namespace {

// In pieces of 20 ms.
constexpr std::size_t Behind = 3, MostWaiting = 6;
constexpr int LongestLoss = 5, LongestDelay = 2; // that are bridged
constexpr int LongestSilence = 500;              // until somebody is forgotten
constexpr std::int64_t FarAway = 100;            // somebody begins to count anew

} // namespace

void Voice::Take(std::uint32_t number, std::string packed) {
    // A jump of more than 100 pieces, or two seconds, drops what was waiting. Otherwise a speaker
    // who starts again from 0 would count as late for long.
    if (std::abs(number - _next) > FarAway) {
        _waiting.clear();
        _next = number;
    }
    if (number < _next) // too late
        return;
    // If a number comes twice, the first one stays.
    _waiting.emplace(number, std::move(packed));
    if (_waiting.size() <= MostWaiting)
        return;
    // Once a seventh piece waits, the newest three stay: of 10 to 16 these are 14 to 16, and 14
    // comes next.
    _waiting.erase(_waiting.begin(), std::prev(_waiting.end(), Behind)); // the two clocks differ
    _next = _waiting.begin()->first;
}

bool Voice::Next(VoicePiece& piece) {
    // Starts with three pieces, or 60 ms, in hand.
    if (!_isHeard && _waiting.size() >= Behind) {
        _isHeard = true;
        _guessed = _watched = 0;
        _fewest = _waiting.size();
        _next = _waiting.begin()->first;
    }
    if (!_isHeard) {
        ++_silence;
        return false;
    }
    _silence = 0;
    // The guess takes up one turn without moving _next, which adds 20 ms of delay.
    if (RunsDry()) { // so the rest comes a little later from now on
        _unpacker.Unpack({}, piece);
        return true;
    }
    const auto next = _waiting.find(_next);
    if (next != _waiting.end()) {
        _unpacker.Unpack(next->second, piece);
        _waiting.erase(next);
        _guessed = 0;
        ++_next;
        return true;
    }
    const bool isLost = !_waiting.empty(); // since later ones have come
    if (++_guessed > (isLost ? LongestLoss : LongestDelay)) {
        _isHeard = false;
        return false;
    }
    _unpacker.Unpack({}, piece);
    // A lost piece is passed over. One that is merely late keeps its number and can still be
    // played.
    _next += isLost;
    return true;
}

bool Voice::RunsDry() {
    constexpr int HalfASecond = PiecesASecond / 2;
    _fewest = std::min(_fewest, _waiting.size());
    if (++_watched < HalfASecond)
        return false;
    _watched = 0;
    // Behind / 2 is 1, so this asks whether the queue was empty at some call in the last half
    // second.
    return std::exchange(_fewest, MostWaiting) < Behind / 2 && !_waiting.empty();
}

void VoiceMixer::Take(std::string_view speaker, std::uint32_t number, std::string_view packed) {
    const std::lock_guard lock(_mutex);
    auto voice = _voices.find(speaker);
    if (voice == _voices.end())
        voice = _voices.try_emplace(std::string(speaker)).first;
    voice->second.Take(number, std::string(packed));
}

void VoiceMixer::Mix(VoicePiece& all) {
    // Wider than a sample, so that loud voices don't overflow: 30000 + 10000 is cut to 32767 only
    // at the end.
    std::array<std::int32_t, std::tuple_size_v<VoicePiece>> sum{};
    VoicePiece piece;
    const std::lock_guard lock(_mutex);
    for (auto& [speaker, voice] : _voices) {
        if (!voice.Next(piece))
            continue;
        for (std::size_t i = 0; i < sum.size(); ++i)
            sum[i] += piece[i];
    }
    std::erase_if(_voices, [](const auto& voice) { return voice.second.Silence() > LongestSilence; });
    std::ranges::transform(sum, all.begin(), [](std::int32_t sample) {
        return std::int16_t(std::clamp(sample, -32768, 32767));
    });
}

} // namespace Engine
