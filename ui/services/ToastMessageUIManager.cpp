/*
 * Shows a short text by switching its object on, fading it in, waiting and fading it out before
 * the object goes off again. Each fade takes a second, so a message with 5 seconds is there for
 * about 7.
 */
#include "ui/services/ToastMessageUIManager.h"

#include "core/util/LerpFunctions.h"
#include "engine/SceneObject.h"
#include "ui/languages/LanguagesController.h"

using namespace Engine;

namespace {

Handle<ToastMessageUIManager> s_instance;

} // namespace

Handle<ToastMessageUIManager> ToastMessageUIManager::Instance() { return s_instance; }

void ToastMessageUIManager::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
    _canvasGroup->SetAlpha(0);
    Object().SetActive(false);
}

void ToastMessageUIManager::ShowToastMessage(const std::string& message, float timeOnScreen) {
    // Must be on before the routine starts on it.
    Object().SetActive(true);
    _textMessage->SetText(message);
    // Earlier routines aren't stopped: if a text of 3 seconds came first, its routine switches the
    // object off after about 5, whatever has been shown since.
    Start(ComeAndGo(timeOnScreen));
}

void ToastMessageUIManager::ShowToastTranslatedMessage(const std::string& id, float timeOnScreen) {
    ShowToastMessage(Languages::Translated(id), timeOnScreen);
}

Routine ToastMessageUIManager::ComeAndGo(float timeOnScreen) {
    co_await Fade(0, 1);
    co_await Seconds(timeOnScreen);
    co_await Fade(1, 0);
    Object().SetActive(false); // which ends all others that still run
}

Routine ToastMessageUIManager::Fade(float from, float to) {
    return LerpFunctions::LerpFloat(from, to, 1, [this](float alpha) { _canvasGroup->SetAlpha(alpha); });
}
