#include "multiuser/windows/ClientUI.h"

#include "ui/factory/ElementParts.h"
#include "ui/languages/LanguagesController.h"

using namespace Engine;

void ClientUI::OnCreated() {
    _ClientFunctionsToggle->OnValueChanged.Add(*this, [this](bool) { OnRightsSwitched(UserID); });
}

void ClientUI::Show(const Wire::Player& player, const Part& part) {
    UserID = player.userId;
    ElementParts::ShowText(*_Name,
                           player.name + (part.isOneself ? " (" + Languages::Translated("You") + ")" : ""));
    _ClientMasterIcon->SetActive(part.isHost);
    _ClientUserIcon->SetActive(!part.isHost);
    _ClientFunctionsToggle->Object().SetActive(part.mayBeGivenRights);
    _ClientFunctionsToggle->SetIsOnWithoutNotify(player.mayAct);
}
