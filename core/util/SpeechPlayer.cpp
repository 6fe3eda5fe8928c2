#include "core/util/SpeechPlayer.h"

#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/Text.h"
#include "engine/film/Speech.h"

#include <utility>

using namespace Engine;

namespace {

/// What the task beside the frame loop hands back.
struct Clip {
    std::shared_ptr<PlayedSound> played;
    float seconds = 0;
    std::string failure;
};

/// Names of parts that exist on both sides end with one letter for theirs.
std::string AsSpoken(const std::string& text) {
    if (text.ends_with(", R"))
        return Replaced(text, ", R", "Right");
    if (text.ends_with(", L"))
        return Replaced(text, ", L", "Left");
    return text;
}

Clip Begin(const std::string& text, const std::string& voice, PlayedSound::Device device) {
    const Result<Sound> sound = Engine::Speak(text, voice);
    if (!sound)
        return {.failure = sound.Why()};
    if (sound->samples.empty())
        return {};
    const auto played = PlayedSound::Play(*sound, device);
    if (!played)
        return {.failure = played.Why()};
    return {*played, sound->Seconds(), {}};
}

} // namespace

Routine SpeechPlayer::Speak(std::string text) {
    _end.Stop();
    FallSilent();
    const auto device =
        Runtime::Current().Options().headless ? PlayedSound::Device::None : PlayedSound::Device::Speakers;
    const auto clip = std::make_shared<Clip>();
    co_await Runtime::Current().Tasks().Run(
        [clip, text = AsSpoken(text), voice = _voice, device] { *clip = Begin(text, voice, device); });
    FallSilent(); // should another text have begun meanwhile
    _played = std::move(clip->played);
    _clipSeconds = clip->seconds;
    _failure = clip->failure;
    if (_played)
        _end = Start(FallSilentAfter(_clipSeconds));
}

Routine SpeechPlayer::FallSilentAfter(float seconds) {
    constexpr float Delay = 0.3f; // between the program and the ear
    co_await Seconds(seconds + Delay);
    FallSilent();
}

void SpeechPlayer::FallSilent() {
    if (_played)
        Runtime::Current().Tasks().Run([played = std::exchange(_played, nullptr)] {}); // closes the device
}

void SpeechPlayer::OnDisabled() { FallSilent(); }
