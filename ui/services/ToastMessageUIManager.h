#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Label.h"

#include <string>

/// News that need no answer: a short text that comes, stays for some seconds and goes.
class ToastMessageUIManager : public Engine::Component {
public:
    RECORD(ToastMessageUIManager, _textMessage, _canvasGroup)

    static Engine::Handle<ToastMessageUIManager> Instance();

    /// A text as it is. It takes the place of the one before, and goes with it.
    void ShowToastMessage(const std::string& message, float timeOnScreen);
    void ShowToastTranslatedMessage(const std::string& id, float timeOnScreen);

protected:
    void OnCreated() override;

private:
    Engine::Routine ComeAndGo(float timeOnScreen);
    Engine::Routine Fade(float from, float to);

    Engine::Handle<Engine::Label> _textMessage;
    Engine::Handle<Engine::GroupFade> _canvasGroup;
};
