/*
 * Shows one user as a row and passes on what is switched there, as events with the user's id. Show
 * runs again with each refresh of the list, so it sets the toggles without notifying; otherwise a
 * refresh would count as a click.
 */
#include "multiuser/windows/ClientUI.h"

#include "multiuser/bus/RoomProperties.h"
#include "ui/factory/ElementParts.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/ThemedGraphic.h"

using namespace Engine;

void ClientUI::OnCreated() {
    // The id is read at the click, so the handlers can be added before Show has set it.
    _ClientVoiceToggle->OnValueChanged.Add(*this, [this](bool isOn) { OnVoiceSwitched(UserID, isOn); });
    _ClientFunctionsToggle->OnValueChanged.Add(*this, [this](bool isOn) {
        _chosenRights = isOn;
        OnRightsSwitched(UserID);
    });
}

void ClientUI::Show(const Wire::Player& player, const Part& part) {
    UserID = player.userId;
    ElementParts::ShowText(*_Name,
                           player.name + (part.isOneself ? " (" + Languages::Translated("You") + ")" : ""));
    _ClientMasterIcon->SetActive(part.isHost);
    _ClientUserIcon->SetActive(!part.isHost);
    _ClientFunctionsToggle->Object().SetActive(part.isShownToHost && !part.isOneself && part.canHaveRights);
    // A choice is kept until the room reports the same. If it still differs once the connection is
    // back, it is asked for again: chosen true, reported false, raises OnRightsSwitched once more.
    if (_chosenRights == player.mayAct)
        _chosenRights.reset();
    else if (_chosenRights && part.hasReturned)
        OnRightsSwitched(UserID);
    _ClientFunctionsToggle->SetIsOnWithoutNotify(_chosenRights.value_or(player.mayAct));
    const bool isHeard = RoomProperties::Of(player.properties, "MicIsOn") == "True";
    ShowVoice(isHeard);
    _ClientVoiceToggle->Object().SetActive(part.isShownToHost);
    // Somebody who may talk needn't have a microphone.
    _ClientVoiceToggle->SetIsOnWithoutNotify(part.isOneself ? isHeard : player.mayTalk);
}

void ClientUI::ShowVoice(bool isOn) {
    _Name->Object().Get<ThemedGraphic>()->Wear(isOn ? ThemeColor::Selection : ThemeColor::Font);
}
