#include "engine/Sound.h"

#include "engine/Log.h"

#include <SDL.h>

#include <mutex>
#include <string>

namespace Engine {

namespace {

std::mutex& Devices() { // the library counts its users without a lock
    static std::mutex mutex;
    return mutex;
}

/// The library keeps the text of the last error for every thread, and only threads of its own free it.
struct FreeErrorText {
    ~FreeErrorText() { SDL_TLSCleanup(); }
};

Error NoSound() {
    Log::Warning(std::string("No sound can be played: ") + SDL_GetError());
    return Error("This device can't play any sound.");
}

} // namespace

Result<std::shared_ptr<PlayedSound>> PlayedSound::Play(const Sound& sound, Device device) {
    const std::lock_guard lock(Devices());
    const FreeErrorText atTheEnd;
    if (device == Device::None)
        SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy"); // the environment's own choice comes first
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return NoSound();
    SDL_AudioSpec wanted{};
    wanted.freq = sound.rate;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = 1;
    wanted.samples = 1024;
    const SDL_AudioDeviceID opened = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (opened == 0) {
        const Error error = NoSound();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return error;
    }
    std::shared_ptr<PlayedSound> played(new PlayedSound(opened));
    SDL_QueueAudio(opened, sound.samples.data(), std::uint32_t(sound.samples.size() * sizeof(std::int16_t)));
    SDL_PauseAudioDevice(opened, 0);
    return played;
}

PlayedSound::~PlayedSound() {
    const std::lock_guard lock(Devices());
    const FreeErrorText atTheEnd;
    SDL_CloseAudioDevice(_device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

} // namespace Engine
