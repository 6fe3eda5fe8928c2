#pragma once

#include "engine/voice/VoicePiece.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <vector>

/// A tone of 440 Hz, one piece after another.
class Tone {
public:
    Engine::VoicePiece Next(double loudness = 8000) {
        Engine::VoicePiece piece;
        for (std::int16_t& sample : piece)
            sample = std::int16_t(
                loudness * std::sin(2 * std::numbers::pi * 440 * double(_place++) / Engine::VoiceRate));
        return piece;
    }

private:
    int _place = 0;
};

/// What was heard, as a test measures it.
struct Recording {
    std::vector<std::int16_t> samples;

    void Add(const Engine::VoicePiece& piece) { samples.insert(samples.end(), piece.begin(), piece.end()); }
    /// In seconds.
    double LongestGap() const {
        constexpr int Quiet = 500;
        std::size_t gap = 0, longest = 0;
        for (const std::int16_t sample : samples) {
            gap = std::abs(sample) < Quiet ? gap + 1 : 0;
            longest = std::max(longest, gap);
        }
        return double(longest) / Engine::VoiceRate;
    }
    /// How often it swings in a second.
    double Frequency() const {
        int rises = 0;
        for (std::size_t i = 1; i < samples.size(); ++i)
            rises += samples[i - 1] < 0 && samples[i] >= 0;
        return double(rises) * Engine::VoiceRate / double(samples.size());
    }
};
