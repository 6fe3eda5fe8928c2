#include "engine/film/Speech.h"

#include "engine/Log.h"

#include <dlfcn.h>
#include <espeak-ng/speak_lib.h>

#include <mutex>

namespace Engine {

namespace {

int TakeSamples(short* samples, int count, espeak_EVENT* events) {
    if (samples && count > 0) {
        auto& taken = static_cast<Sound*>(events->user_data)->samples;
        taken.insert(taken.end(), samples, samples + count);
    }
    return 0; // go on
}

/// The library, which brings many others along: it is loaded with the first text that is read.
struct Speaker {
    decltype(&espeak_Initialize) initialize = nullptr;
    decltype(&espeak_SetSynthCallback) setCallback = nullptr;
    decltype(&espeak_SetVoiceByName) setVoice = nullptr;
    decltype(&espeak_SetParameter) setParameter = nullptr;
    decltype(&espeak_Synth) synthesize = nullptr;
    int rate = 0; // none: it can't speak

    Speaker() {
        void* library = dlopen("libespeak-ng.so.1", RTLD_NOW | RTLD_LOCAL);
        if (!library || !Find(library, "espeak_Initialize", initialize) ||
            !Find(library, "espeak_SetSynthCallback", setCallback) ||
            !Find(library, "espeak_SetVoiceByName", setVoice) ||
            !Find(library, "espeak_SetParameter", setParameter) ||
            !Find(library, "espeak_Synth", synthesize)) {
            const char* why = dlerror();
            Log::Warning(std::string("No text can be read aloud: ") + (why ? why : ""));
            return;
        }
        // Without this option it ends the whole program when its voices are missing.
        rate = initialize(AUDIO_OUTPUT_SYNCHRONOUS, 0, nullptr, espeakINITIALIZE_DONT_EXIT);
        setCallback(TakeSamples);
    }

    template <class Function> static bool Find(void* library, const char* name, Function& function) {
        function = reinterpret_cast<Function>(dlsym(library, name));
        return function != nullptr;
    }
};

} // namespace

Result<Sound> Speak(const std::string& text, const std::string& voice) {
    constexpr int WordsPerMinute = 150; // long names need their time
    static std::mutex mutex;            // the library reads one text at a time
    const std::lock_guard lock(mutex);
    static const Speaker speaker;
    if (speaker.rate <= 0 || speaker.setVoice(voice.c_str()) != EE_OK)
        return Error("The voice that reads texts aloud isn't installed.");
    speaker.setParameter(espeakRATE, WordsPerMinute, 0);
    Sound sound{.rate = speaker.rate};
    if (!text.empty() && speaker.synthesize(text.c_str(), text.size() + 1, 0, POS_CHARACTER, 0,
                                            espeakCHARS_UTF8, nullptr, &sound) != EE_OK)
        return Error("This text can't be read aloud.");
    return sound;
}

} // namespace Engine
