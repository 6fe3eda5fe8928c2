#pragma once

#include "engine/Result.h"
#include "engine/drawing/Picture.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <vector>

namespace Engine {

/// Reads a film piece by piece, beside the frame loop and on one thread at a time.
class FilmReader {
public:
    static Result<std::unique_ptr<FilmReader>> Open(const std::filesystem::path& file);
    virtual ~FilmReader() = default;

    std::int64_t FrameCount() const { return _frames; }
    /// Pictures a second.
    double FrameRate() const { return _rate; }

    static constexpr int SoundRate = 48000; // samples a second, of one channel
    /// A picture or some sound.
    struct Piece {
        double time = 0; // in seconds, when it begins
        Picture picture;
        std::vector<std::int16_t> sound;
    };
    /// None at the end.
    virtual Result<std::optional<Piece>> Next() = 0;
    /// What comes next is what is seen and heard at this time.
    virtual Result<> GoTo(double seconds) = 0;

protected:
    std::int64_t _frames = 0;
    double _rate = 0;
};

} // namespace Engine
