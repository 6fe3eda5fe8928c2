/*
 * Gathers what the user enters for a new room and hands it to NetworkUIManager. The password field
 * follows the private toggle, and CreateRoom checks it before it asks for anything. The room's
 * data carry only a digest of the password; the password itself is handed over beside them.
 * OnRoomAsked comes after the request, OnClosed with each ClosePanel.
 */
#include "multiuser/windows/CreateNetworkRoomPanel.h"

#include "core/ModuleSwitch.h"
#include "core/Platform.h"
#include "engine/Text.h"
#include "multiuser/NetworkUIManager.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/bus/RoomProperties.h"
#include "multiuser/windows/RoomModules.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/ToastMessageUIManager.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor;

int CreateNetworkRoomPanel::SizeFor(const std::string& typed, int largest) {
    constexpr int Usual = 11, Least = 2;
    // What ParseInt can't read gives the usual size, and a number is brought into range: with a
    // largest of 40, "1" gives 2 and "100" gives 40. `largest` may not be below 2, as std::clamp
    // needs its bounds in order.
    const std::optional<int> size = ParseInt(typed);
    return size ? std::clamp(*size, Least, largest) : Usual;
}

void CreateNetworkRoomPanel::OnCreated() {
    InactivableGOPanel::OnCreated();
    _ModuleChoice->SetActive(ModuleSwitch::Current()._AppModule == AppModule::Lobby);
}

void CreateNetworkRoomPanel::OnStarted() {
    const auto offerPassword = [this](bool isPrivate) {
        _PrivateIsOn->SetActive(isPrivate);
        _PasswordInput->SetInteractable(isPrivate);
        // Emptied at each switch, so that a password typed for a private room isn't sent along
        // with a public one.
        _PasswordInput->SetText("");
        Languages::LanguagesController::Instance()->Translate(
            *_PasswordInput->Placeholder(), isPrivate ? "Enter password" : "Only if private");
    };
    // Called once directly, as the event tells only of later changes.
    offerPassword(_IsPrivate->IsOn());
    _IsPrivate->OnValueChanged.Add(*this, offerPassword);
    _Create->OnClicked.Add(*this, [this] { CreateRoom(); });
    _Back->OnClicked.Add(*this, [this] { ClosePanel(false); });
}

void CreateNetworkRoomPanel::ClosePanel(bool CloseObject) {
    InactivableGOPanel::ClosePanel(CloseObject);
    OnClosed();
}

void CreateNetworkRoomPanel::CreateRoom() {
    const bool isPrivate = _IsPrivate->IsOn();
    const std::string password = _PasswordInput->Text();
    // Returns before OnRoomAsked, so the window stays open for the password.
    if (isPrivate && password.empty())
        return ToastMessageUIManager::Instance()->ShowToastTranslatedMessage("Enter password", 3);
    RoomData room;
    room.RoomTitle = _RoomNameInput->Text();
    room.RoomHost = NetworkManager::Instance()->PlayerName();
    room.RoomMaxClients = std::to_string(SizeFor(_ClientsInput->Text(), AllowedMaxClients));
    room.RoomAccess = isPrivate ? "Private" : "Public";
    room.RoomPassword = Wire::DigestOf(password);
    room.RoomVR = Platform::Current()._IsVR() ? "True" : "False";
    room.RoomModule = std::to_string(int(SelectedNetModule()));
    NetworkUIManager::Instance()->CreateRoom(room, password);
    OnRoomAsked();
}

AppModule CreateNetworkRoomPanel::SelectedNetModule() const {
    const AppModule present = ModuleSwitch::Current()._AppModule;
    if (present != AppModule::Lobby)
        return present;
    // The toggle's position is the index of its module: if the second is the first one that is on,
    // this gives `RoomModules[1]`.
    const auto chosen = std::ranges::find_if(_Modules, [](const auto& toggle) { return toggle->IsOn(); });
    return RoomModules[std::size_t(chosen - _Modules.begin())].module;
}
