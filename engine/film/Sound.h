#pragma once

#include "engine/Result.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Engine {

/// Samples of one channel.
struct Sound {
    std::vector<std::int16_t> samples;
    int rate = 0; // samples a second

    float Seconds() const { return rate > 0 ? float(samples.size()) / float(rate) : 0; }
};

/// The same sound with another number of samples a second.
Sound ToRate(const Sound& sound, int rate);

/// Hears what the program plays, whatever the speakers do. It is told on any thread.
class SoundListener {
public:
    virtual ~SoundListener() = default;
    /// Told again of the same source, it goes on.
    virtual void OnPlayed(const void* source, const Sound& sound) = 0;
    virtual void OnStopped(const void* source) = 0;
};
/// One at a time; null for none.
void SetSoundListener(std::shared_ptr<SoundListener> listener);
/// For whoever plays something without a `PlayedSound`.
void TellListener(const void* source, std::span<const std::int16_t> samples, int rate);

/// A sound that is being played, until its end or that of this object. Opening and closing the device may
/// take a while, so both belong beside the frame loop.
class PlayedSound {
public:
    enum class Device { Speakers, None };
    static Result<std::shared_ptr<PlayedSound>> Play(const Sound& sound, Device device);
    /// What is heard next, at the same rate.
    void Add(std::span<const std::int16_t> samples);
    ~PlayedSound();
    PlayedSound(const PlayedSound&) = delete;
    PlayedSound& operator=(const PlayedSound&) = delete;

private:
    explicit PlayedSound(std::uint32_t device) : _device(device) {}
    std::uint32_t _device;
};

} // namespace Engine
