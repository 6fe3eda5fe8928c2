#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/film/Sound.h"

#include <memory>
#include <string>

/// Reads names aloud. Falls silent with its object.
class SpeechPlayer : public Engine::Component {
public:
    RECORD(SpeechPlayer, _voice)

    std::string _voice = "en";

    /// Ends as soon as the text can be heard, or can't. What was being read before falls silent.
    Engine::Routine Speak(std::string text);
    /// How long it takes to read the last text; 0 if that failed.
    float ClipSeconds() const { return _clipSeconds; }
    /// Why the last text can't be heard; empty if it can.
    const std::string& Failure() const { return _failure; }

protected:
    void OnDisabled() override;

private:
    Engine::Routine FallSilentAfter(float seconds);
    void FallSilent();

    std::shared_ptr<Engine::PlayedSound> _played;
    Engine::Running _end;
    float _clipSeconds = 0;
    std::string _failure;
};
