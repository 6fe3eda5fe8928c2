#pragma once

#include "engine/Result.h"
#include "engine/voice/VoicePiece.h"

#include <functional>
#include <memory>

namespace Engine {

/// A microphone that brings piece after piece, or speakers that ask for them, until the end of this object.
/// Opening and closing one may take a while, so both belong beside the frame loop.
class VoiceDevice {
public:
    enum class Kind { Microphone, Speakers };
    /// `next` is called on the device's own thread. A silent one has nothing to do with the machine's. For a
    /// microphone, browsers ask the user first.
    static Result<std::shared_ptr<VoiceDevice>> Open(Kind kind, bool isSilent,
                                                     std::function<void(VoicePiece&)> next);
    /// By the user; opening one would ask him once more.
    static bool IsMicrophoneForbidden();

    virtual ~VoiceDevice() = default;
    /// Somebody has unplugged it, or no longer allows it.
    virtual bool IsLost() const = 0;
};

} // namespace Engine
