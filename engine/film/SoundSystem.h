#pragma once

#include <mutex>

namespace Engine {

/// The system's sound, held while a device is opened or closed: one thread at a time may do that.
class SoundSystem {
public:
    SoundSystem();
    ~SoundSystem();

    /// For one more device. False when there is no sound; `isSilent` keeps it from the speakers.
    bool Begin(bool isSilent);
    void End();

private:
    std::unique_lock<std::mutex> _lock;
};

} // namespace Engine
