/*
 * Plays single-channel 16-bit samples through SDL and reports them to one listener for the whole
 * program, such as a running recording. Each successful Play begins the sound system once, and its
 * PlayedSound ends it in the destructor. The address of the PlayedSound identifies it to the
 * listener. ToRate converts samples between rates.
 */
#include "engine/film/Sound.h"

#include "engine/Log.h"
#include "engine/film/SoundSystem.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <mutex>
#include <string>
#include <utility>

namespace Engine {

namespace {

struct {
    std::mutex mutex;
    std::shared_ptr<SoundListener> current;
} listener;

// A copy is returned so that the listener stays alive and is called without the lock, even if
// another is set meanwhile.
std::shared_ptr<SoundListener> Listener() {
    const std::lock_guard lock(listener.mutex);
    return listener.current;
}

Error NoSound() {
    Log::Warning(std::string("No sound can be played: ") + SDL_GetError());
    return Error("This device can't play any sound.");
}

} // namespace

Sound ToRate(const Sound& sound, int rate) {
    if (sound.rate == rate || sound.samples.empty())
        return sound;
    Sound other{{}, rate};
    other.samples.resize(std::size_t(std::int64_t(sound.samples.size()) * rate / sound.rate));
    const double step = double(sound.rate) / rate;
    // From 24000 to 48000 the step is 0.5, so 3 samples become 6: every second one lies halfway
    // between two, and the last one repeats the end.
    for (std::size_t i = 0; i < other.samples.size(); ++i) {
        const double place = double(i) * step;
        const std::size_t before = std::size_t(place), after = std::min(before + 1, sound.samples.size() - 1);
        other.samples[i] =
            std::int16_t(std::lerp(sound.samples[before], sound.samples[after], place - double(before)));
    }
    return other;
}

void SetSoundListener(std::shared_ptr<SoundListener> next) {
    const std::lock_guard lock(listener.mutex);
    listener.current = std::move(next);
}

void TellListener(const void* source, std::span<const std::int16_t> samples, int rate) {
    if (const auto hearing = Listener())
        hearing->OnPlayed(source, {{samples.begin(), samples.end()}, rate});
}

Result<std::shared_ptr<PlayedSound>> PlayedSound::Play(const Sound& sound, Device device) {
    SoundSystem system;
    if (!system.Begin(device == Device::None))
        return NoSound();
    SDL_AudioSpec wanted{};
    wanted.freq = sound.rate;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = 1;
    wanted.samples = 1024;
    const SDL_AudioDeviceID opened = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (opened == 0) {
        // The reason is read before End, which might replace it.
        const Error error = NoSound();
        system.End();
        return error;
    }
    std::shared_ptr<PlayedSound> played(new PlayedSound(opened));
    SDL_QueueAudio(opened, sound.samples.data(), std::uint32_t(sound.samples.size() * sizeof(std::int16_t)));
    // Devices open paused, so the samples are queued before it starts.
    SDL_PauseAudioDevice(opened, 0);
    if (const auto hearing = Listener())
        hearing->OnPlayed(played.get(), sound);
    return played;
}

void PlayedSound::Add(std::span<const std::int16_t> samples) {
    SDL_QueueAudio(_device, samples.data(), std::uint32_t(samples.size_bytes()));
}

PlayedSound::~PlayedSound() {
    // Told while this still exists, so no newer sound can have the same address yet.
    if (const auto hearing = Listener())
        hearing->OnStopped(this);
    SoundSystem system;
    SDL_CloseAudioDevice(_device);
    system.End();
}

} // namespace Engine
