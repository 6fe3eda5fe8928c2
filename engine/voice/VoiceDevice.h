#pragma once

#include "engine/Result.h"
#include "engine/voice/VoicePiece.h"

#include <cstdint>
#include <functional>
#include <memory>

namespace Engine {

/// A microphone that brings piece after piece, or speakers that ask for them, until the end of this object.
/// Opening and closing one may take a while, so both belong beside the frame loop.
class VoiceDevice {
public:
    enum class Kind { Microphone, Speakers };
    /// `next` is called on the device's own thread. A silent one has nothing to do with the machine's.
    static Result<std::shared_ptr<VoiceDevice>> Open(Kind kind, bool isSilent,
                                                     std::function<void(VoicePiece&)> next);
    ~VoiceDevice();
    VoiceDevice(const VoiceDevice&) = delete;
    VoiceDevice& operator=(const VoiceDevice&) = delete;

private:
    VoiceDevice(std::function<void(VoicePiece&)> next, bool isHeard)
        : _next(std::move(next)), _isHeard(isHeard) {}

    const std::function<void(VoicePiece&)> _next;
    [[maybe_unused]] const bool _isHeard; // what it plays
    [[maybe_unused]] std::uint32_t _device = 0;
};

} // namespace Engine
