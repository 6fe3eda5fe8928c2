/*
 * Opens a microphone or speakers through SDL and hands their sound to a callback in pieces of 20
 * ms. Open starts the sound system and the device's destructor ends it, so the two must stay in
 * balance. SDL calls Move on its own thread from the moment the device is unpaused until it is
 * closed.
 */
#include "engine/voice/VoiceDevice.h"

#include "engine/film/Sound.h"
#include "engine/film/SoundSystem.h"

#include <SDL.h>

#include <cstring>
#include <string>

namespace Engine {

namespace {

class SystemDevice : public VoiceDevice {
public:
    SystemDevice(bool isMicrophone, std::function<void(VoicePiece&)> next)
        : _next(std::move(next)), _isHeard(!isMicrophone) {
        SDL_AudioSpec wanted{};
        wanted.freq = VoiceRate;
        wanted.format = AUDIO_S16SYS;
        wanted.channels = 1;
        wanted.samples = std::tuple_size_v<VoicePiece>;
        wanted.userdata = this;
        wanted.callback = [](void* device, std::uint8_t* bytes, int size) {
            static_cast<SystemDevice*>(device)->Move(bytes, size);
        };
        // The last 0 allows no other format, so SDL converts if the machine differs and Move can
        // count on VoiceRate and 16 bits.
        _device = SDL_OpenAudioDevice(nullptr, isMicrophone, &wanted, nullptr, 0);
        // SDL opens devices paused.
        if (IsOpen())
            SDL_PauseAudioDevice(_device, 0);
    }
    ~SystemDevice() override {
        if (!IsOpen())
            return;
        SoundSystem system;
        // Closing ends the callbacks, so _next isn't called after it is destroyed.
        SDL_CloseAudioDevice(_device);
        system.End();
    }

    bool IsOpen() const { return _device != 0; }
    bool IsLost() const override { return SDL_GetAudioDeviceStatus(_device) == SDL_AUDIO_STOPPED; }

private:
    void Move(std::uint8_t* bytes, int size) {
        VoicePiece piece;
        // Takes whole pieces of 320 samples, or 640 bytes. The same copying serves both kinds: a
        // microphone's piece comes in filled, a speaker's goes out filled.
        for (int left = size; left >= int(sizeof piece); left -= int(sizeof piece), bytes += sizeof piece) {
            std::memcpy(piece.data(), bytes, sizeof piece);
            _next(piece);
            if (_isHeard)
                TellListener(this, piece, VoiceRate);
            std::memcpy(bytes, piece.data(), sizeof piece);
        }
    }

    const std::function<void(VoicePiece&)> _next;
    const bool _isHeard; // what it plays
    SDL_AudioDeviceID _device = 0;
};

} // namespace

Result<std::shared_ptr<VoiceDevice>> VoiceDevice::Open(Kind kind, bool isSilent,
                                                       std::function<void(VoicePiece&)> next) {
    const bool isMicrophone = kind == Kind::Microphone;
    SoundSystem system;
    if (system.Begin(isSilent)) {
        const auto device = std::make_shared<SystemDevice>(isMicrophone, std::move(next));
        if (device->IsOpen())
            return std::shared_ptr<VoiceDevice>(device);
        // A device that didn't open skips End in its destructor, so it is called here.
        system.End();
    }
    return Error(std::string(isMicrophone ? "There is no microphone: " : "There are no speakers: ") +
                 SDL_GetError());
}

bool VoiceDevice::IsMicrophoneForbidden() { return false; }

} // namespace Engine
