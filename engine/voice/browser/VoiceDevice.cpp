/*
 * Carries voices between the browser's sound thread and the program through a ring of samples in
 * shared memory. Open posts OpenSound to the main thread and waits for AnswerSound; then a
 * PageDevice starts a timer that moves samples every 10 ms, converting between the browser's rate
 * and VoiceRate. Closing runs the other way: the timer stops, the main thread closes the browser's
 * side, and ForgetSound frees the Sound last.
 */
#include "engine/voice/VoiceDevice.h"

#include "engine/Require.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/browser/BesideFrames.h"

#include <SDL2/SDL.h>
#include <emscripten/emscripten.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <future>
#include <string>
#include <utility>

namespace {

/// Goes from the browser's thread for sound, where core/app/browser/voices.js knows these places, to this
/// program's or back. One side alone writes each number.
struct SharedSamples {
    // These only grow and wrap at 2^32. Their difference is the number of samples waiting, and as
    // the ring's size is a power of two, the places stay continuous across the wrap.
    std::atomic<std::uint32_t> written = 0, taken = 0; // so far
    std::array<float, 1 << 14> samples;
};

// Shared by the page, the timer and the device. It belongs to none of them and lives until
// ForgetSound deletes it.
struct Sound {
    SharedSamples shared;
    bool isMicrophone = false;
    std::function<void(Engine::VoicePiece&)> next;
    // Fulfilled once, by AnswerSound. A rate of 0 means failure.
    std::promise<std::pair<int, std::string>> opened; // its rate, or why there is none
    std::atomic<bool> isLost = false;

    int rate = 0;
    SDL_AudioStream* converted = nullptr; // between its rate and that of voices
    int timer = 0;
};

// Written when the page reports a permission, and read by whoever asks, perhaps on another thread.
std::atomic<bool> isForbidden = false;

} // namespace

// On the main thread. Browsers play nothing before the user has touched the page, and stop while the device
// is locked or rings, so each touch may let the sound go on.
// clang-format off
EM_JS(void, OpenSound, (Sound* sound, void* shared, int size, bool isMicrophone), {
    const end = new AbortController(), opened = {end};
    if (!Module.sounds)
        Module.sounds = new Map();
    Module.sounds.set(sound, opened);
    const followPermission = async () => {
        const permission = await navigator.permissions.query({name: "microphone"}).catch(() => ({})); // some don't tell
        permission.onchange = () => Module._ForbidMicrophone(permission.state !== "granted");
        return permission;
    };
    const open = async () => {
        if (isMicrophone) {
            // Kept on Module, so that permission changes are followed once, however often a
            // microphone is opened.
            Module.microphonePermission = Module.microphonePermission || followPermission();
            const audio = {echoCancellation: true, noiseSuppression: true, autoGainControl: true};
            opened.stream = await navigator.mediaDevices.getUserMedia({audio});
            // Fires when the track ends by itself, for instance because the microphone was
            // unplugged.
            opened.stream.getTracks()[0].onended = () => Module._LoseSound(sound);
            Module._ForbidMicrophone(false);
        }
        const context = opened.context = new AudioContext();
        await context.audioWorklet.addModule(Module.locateFile("voices.js"));
        const line = new AudioWorkletNode(context, isMicrophone ? "microphone" : "speakers", {
            channelCount: 1, channelCountMode: "explicit", outputChannelCount: [1],
            processorOptions: {memory: HEAPU8.buffer, place: shared, size},
        });
        if (isMicrophone)
            context.createMediaStreamSource(opened.stream).connect(line);
        line.connect(context.destination); // else some browsers let it rest
        const goOn = () => context.state === "running" || context.resume().catch(() => {});
        for (const name of ["pointerup", "touchend", "keydown", "visibilitychange"])
            addEventListener(name, goOn, {capture: true, signal: end.signal});
        goOn();
        return context.sampleRate;
    };
    const tell = (rate, whyNot) => Module.ccall("AnswerSound", null, ["number", "number", "string"], [sound, rate, whyNot]);
    open().then(rate => tell(rate, ""), failure => {
        if (failure.name === "NotAllowedError" && isMicrophone)
            Module._ForbidMicrophone(true);
        tell(0, String(failure));
    });
});

// Works for a sound that opened only halfway too: without a stream or a context those steps are
// skipped. Aborting removes the page's listeners. The Sound is forgotten only after the context
// has closed or failed to, since the sound thread uses its memory until then.
EM_JS(void, CloseSound, (Sound* sound), {
    const {end, stream, context} = Module.sounds.get(sound);
    Module.sounds.delete(sound);
    end.abort();
    if (stream)
        stream.getTracks().forEach(track => {
            track.onended = null;
            track.stop();
        });
    const forget = () => Module._ForgetSound(sound);
    context ? context.close().then(forget, forget) : forget();
});

// Else an iPhone that is to ring silently is silent here, too. With a microphone it knows by itself.
EM_JS(void, PlayAloud, (bool isSo), {
    if (navigator.audioSession)
        navigator.audioSession.type = isSo ? "playback" : "auto";
});

// A timer belongs to the thread that sets it, so it must be cleared on that one too.
EM_JS(int, BeginMoving, (Sound* sound), { return setInterval(() => Module._MoveSound(sound), 10); });
EM_JS(void, EndMoving, (int timer), { clearInterval(timer); });
// clang-format on

namespace {

using namespace Engine;

/// Milliseconds that are ready for the speakers, as the browser may ask for many at once.
constexpr int Ahead = 80;

/// On the main thread, before one opens or after it has closed.
void Count(bool isMicrophone, int change) {
    // Plain numbers will do, as only the main thread touches them.
    static int microphones = 0, speakers = 0;
    (isMicrophone ? microphones : speakers) += change;
    PlayAloud(speakers > 0 && microphones == 0);
}

// Empties the ring into the converter, then hands on whole pieces. A remainder stays in the
// converter until the next call.
void TakeFromMicrophone(Sound& sound) {
    SharedSamples& shared = sound.shared;
    for (std::uint32_t taken = shared.taken, waiting = shared.written - taken; waiting > 0;) {
        const std::uint32_t place = taken % shared.samples.size();
        // Up to the end of the ring at most. With 1000 samples waiting at place 16000 of 16384,
        // the first round takes 384 and the second 616 from the start.
        const std::uint32_t count = std::min(waiting, std::uint32_t(shared.samples.size()) - place);
        SDL_AudioStreamPut(sound.converted, &shared.samples[place], int(count * sizeof(float)));
        // Only after the copy, because this frees the places for the browser to write again.
        shared.taken = taken += count;
        waiting -= count;
    }
    VoicePiece piece;
    while (SDL_AudioStreamAvailable(sound.converted) >= int(sizeof piece)) {
        SDL_AudioStreamGet(sound.converted, piece.data(), sizeof piece);
        sound.next(piece);
    }
}

void GiveToSpeakers(Sound& sound) {
    SharedSamples& shared = sound.shared;
    VoicePiece piece;
    // Tops the ring up to 80 ms. At a rate of 48000 that is 3840 samples, or about four pieces of
    // 960 each.
    while (shared.written - shared.taken < std::uint32_t(sound.rate * Ahead / 1000)) {
        sound.next(piece);
        SDL_AudioStreamPut(sound.converted, piece.data(), sizeof piece);
        std::array<float, 256> part;
        for (int size; (size = SDL_AudioStreamGet(sound.converted, part.data(), sizeof part)) > 0;) {
            const std::uint32_t written = shared.written, count = std::uint32_t(size) / sizeof(float);
            for (std::uint32_t i = 0; i < count; ++i)
                shared.samples[(written + i) % shared.samples.size()] = part[i];
            // Stored after the samples are in place, so the browser's side never reads places that
            // aren't filled yet.
            shared.written = written + count;
        }
    }
}

class PageDevice : public VoiceDevice {
public:
    explicit PageDevice(Sound* sound) : _sound(sound) {
        DoBesideFrames([sound] { sound->timer = BeginMoving(sound); });
    }
    ~PageDevice() override {
        // Captures the pointer rather than this object, which may be gone when the work runs. The
        // timer ends first, else MoveSound could reach a Sound that has been deleted.
        DoBesideFrames([sound = _sound] {
            EndMoving(sound->timer);
            Close(sound);
        });
    }
    // Also used by Open when there was no sound, to undo its Count. The kind is copied beforehand
    // because CloseSound may delete the Sound at once if there is no context.
    static void Close(Sound* sound) {
        Runtime::Current().Tasks().Post([sound, isMicrophone = sound->isMicrophone] {
            CloseSound(sound);
            Count(isMicrophone, -1);
        });
    }

    bool IsLost() const override { return _sound->isLost; }

private:
    Sound* const _sound; // the browser lets go of it later
};

} // namespace

extern "C" {
// Copies the text into the promise, as the page's string lasts only for this call. It wakes the
// thread that waits in Open.
EMSCRIPTEN_KEEPALIVE void AnswerSound(Sound* sound, int rate, const char* whyNot) {
    sound->opened.set_value({rate, whyNot});
}
EMSCRIPTEN_KEEPALIVE void LoseSound(Sound* sound) { sound->isLost = true; }
EMSCRIPTEN_KEEPALIVE void MoveSound(Sound* sound) {
    sound->isMicrophone ? TakeFromMicrophone(*sound) : GiveToSpeakers(*sound);
}
// After a failed opening there is no converter yet, and SDL accepts null here.
EMSCRIPTEN_KEEPALIVE void ForgetSound(Sound* sound) {
    SDL_FreeAudioStream(sound->converted);
    delete sound;
}
EMSCRIPTEN_KEEPALIVE void ForbidMicrophone(bool isSo) { isForbidden = isSo; }
}

namespace Engine {

Result<std::shared_ptr<VoiceDevice>> VoiceDevice::Open(Kind kind, bool,
                                                       std::function<void(VoicePiece&)> next) {
    const bool isMicrophone = kind == Kind::Microphone;
    auto* const sound = new Sound{.isMicrophone = isMicrophone, .next = std::move(next)};
    Runtime::Current().Tasks().Post([sound, isMicrophone] {
        Count(isMicrophone, 1);
        OpenSound(sound, &sound->shared, int(sound->shared.samples.size()), isMicrophone);
    });
    // Blocks until the browser has answered, for a microphone perhaps until the user has. The
    // answer comes on the main thread, so waiting there would never end. Both values are copies
    // and outlive the Sound.
    const auto [rate, whyNot] = sound->opened.get_future().get();
    if (rate == 0) {
        PageDevice::Close(sound);
        return Error((isMicrophone ? "There is no microphone: " : "There are no speakers: ") + whyNot);
    }
    sound->rate = rate;
    // A microphone's floats become 16-bit samples at VoiceRate, and for speakers it is the
    // reverse. It must exist before the PageDevice starts the timer that uses it.
    sound->converted = isMicrophone ? SDL_NewAudioStream(AUDIO_F32SYS, 1, rate, AUDIO_S16SYS, 1, VoiceRate)
                                    : SDL_NewAudioStream(AUDIO_S16SYS, 1, VoiceRate, AUDIO_F32SYS, 1, rate);
    Require(sound->converted, "there is memory for some sound");
    return std::shared_ptr<VoiceDevice>(new PageDevice(sound));
}

bool VoiceDevice::IsMicrophoneForbidden() { return isForbidden; }

} // namespace Engine
