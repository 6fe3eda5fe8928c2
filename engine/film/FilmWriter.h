#pragma once

#include "engine/Result.h"
#include "engine/drawing/Picture.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <span>
#include <string_view>

namespace Engine {

struct FilmFormat {
    int width = 0, height = 0; // even numbers
    int rate = 30;             // pictures a second
};

/// Writes a film: pictures at a steady rate, and sound. It works beside the frame loop, on one thread at a
/// time. The film can be completed from each moment on, also by another program, except for its last second.
class FilmWriter {
public:
    static constexpr int SoundRate = 48000; // samples a second, of one channel
    /// Puts bytes to their place in the film's file. They don't come in order.
    using Storage = std::function<Result<>(std::int64_t place, std::string_view bytes)>;

    static Result<std::unique_ptr<FilmWriter>> Begin(const FilmFormat& format, Storage storage);
    virtual ~FilmWriter() = default;

    /// The upper left part of a picture that is at least as large as the film, for as many of its pictures.
    virtual Result<> Add(const Picture& picture, int times) = 0;
    virtual Result<> AddSound(std::span<const std::int16_t> samples) = 0;
    /// Writes what still waits.
    virtual Result<> Finish() = 0;

    /// Makes what was written so far a film that any player shows, and tells how many pictures it has. Until
    /// it has succeeded, it can be tried again. Where the disk is full, the film ends a bit earlier.
    static Result<std::int64_t> Complete(const std::filesystem::path& file, const Storage& storage);
};

} // namespace Engine
