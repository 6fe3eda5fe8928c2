#include "engine/voice/VoiceDevice.h"

#include "engine/film/Sound.h"
#include "engine/film/SoundSystem.h"

#include <SDL.h>

#include <cstring>
#include <string>

namespace Engine {

Result<std::shared_ptr<VoiceDevice>> VoiceDevice::Open(Kind kind, bool isSilent,
                                                       std::function<void(VoicePiece&)> next) {
    const bool isMicrophone = kind == Kind::Microphone;
    std::shared_ptr<VoiceDevice> device(new VoiceDevice(std::move(next), !isMicrophone));
    SDL_AudioSpec wanted{};
    wanted.freq = VoiceRate;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = 1;
    wanted.samples = std::tuple_size_v<VoicePiece>;
    wanted.userdata = device.get();
    wanted.callback = [](void* opened, std::uint8_t* bytes, int size) {
        VoicePiece piece;
        for (int left = size; left >= int(sizeof piece); left -= int(sizeof piece), bytes += sizeof piece) {
            std::memcpy(piece.data(), bytes, sizeof piece);
            auto* const device = static_cast<VoiceDevice*>(opened);
            device->_next(piece);
            if (device->_isHeard)
                TellListener(device, piece, VoiceRate);
            std::memcpy(bytes, piece.data(), sizeof piece);
        }
    };
    SoundSystem system;
    if (system.Begin(isSilent)) {
        device->_device = SDL_OpenAudioDevice(nullptr, isMicrophone, &wanted, nullptr, 0);
        if (device->_device != 0) {
            SDL_PauseAudioDevice(device->_device, 0);
            return device;
        }
        system.End();
    }
    return Error(std::string(isMicrophone ? "There is no microphone: " : "There are no speakers: ") +
                 SDL_GetError());
}

VoiceDevice::~VoiceDevice() {
    if (_device == 0)
        return;
    SoundSystem system;
    SDL_CloseAudioDevice(_device);
    system.End();
}

} // namespace Engine
