/*
 * Asks at each update whether loading is interrupted and shows or hides the news to match. A click
 * waives what is missing, until this component is disabled.
 */
#include "ui/services/WaitForConnection.h"

#include "engine/Runtime.h"
#include "engine/files/RemoteAssets.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/NotSaved.h"

using namespace Engine;

void WaitForConnection::OnCreated() {
    _button->OnClicked.Add(*this, [this] {
        _isWaived = true;
        Runtime::Current().RemoteAssets().SetWaived(true);
    });
}

void WaitForConnection::OnDisabled() {
    // Takes back only a waiver made here, and only once.
    if (std::exchange(_isWaived, false))
        Runtime::Current().RemoteAssets().SetWaived(false);
}

void WaitForConnection::OnUpdate(float) {
    _button->Object().SetActive(!_wayOut->IsSwitchedOn());
    const bool waits = Runtime::Current().RemoteAssets().IsInterrupted();
    // Texts are set only when the news appears, not at every frame.
    if (waits == _news->IsSwitchedOn())
        return;
    _news->SetActive(waits);
    if (!waits)
        return;
    _text->SetText(NotSaved::WhyContentWaits());
    _buttonText->SetText(Languages::Translated("QX0301"));
}
