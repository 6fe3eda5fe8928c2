#pragma once

#include "engine/Result.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Engine {

/// Samples of one channel.
struct Sound {
    std::vector<std::int16_t> samples;
    int rate = 0; // samples a second

    float Seconds() const { return rate > 0 ? float(samples.size()) / float(rate) : 0; }
};

/// A sound that is being played, until its end or that of this object. Opening and closing the device may
/// take a while, so both belong beside the frame loop.
class PlayedSound {
public:
    enum class Device { Speakers, None };
    static Result<std::shared_ptr<PlayedSound>> Play(const Sound& sound, Device device);
    ~PlayedSound();
    PlayedSound(const PlayedSound&) = delete;
    PlayedSound& operator=(const PlayedSound&) = delete;

private:
    explicit PlayedSound(std::uint32_t device) : _device(device) {}
    std::uint32_t _device;
};

} // namespace Engine
