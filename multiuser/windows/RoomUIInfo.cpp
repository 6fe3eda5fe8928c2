/*
 * Shows one room as a row and keeps its join button in step with three conditions: joining is
 * allowed, the typed password fits and a place is free. UpdateInfo and changes of the password
 * field both lead to ShowWhetherOpen, which weighs them anew. A click raises _JoinRoom with the
 * room last told and the typed text.
 */
#include "multiuser/windows/RoomUIInfo.h"

#include "multiuser/bus/RoomProperties.h"
#include "multiuser/windows/RoomModules.h"
#include "ui/factory/ElementParts.h"
#include "ui/languages/LanguagesController.h"

using namespace Engine;

void RoomUIInfo::OnCreated() {
    _passwordInput->OnValueChanged.Add(*this, [this](const std::string&) { ShowWhetherOpen(); });
    _passwordInput->OnSubmitted.Add(*this, [this](const std::string&) { _joinButton->Click(); });
    _joinButton->OnClicked.Add(*this, [this] { _JoinRoom(_info, _passwordInput->Text()); });
}

void RoomUIInfo::UpdateInfo(const Wire::RoomInfo& room, bool mayJoin) {
    _info = room;
    _mayJoin = mayJoin;
    ElementParts::ShowText(*_Title, RoomProperties::Of(room, RoomProperties::Title));
    ElementParts::ShowText(*_Host, RoomProperties::Of(room, RoomProperties::HostName));
    // For an unknown module the label keeps its earlier text.
    if (const RoomModule* module = ModuleOf(room))
        Languages::LanguagesController::Instance()->Translate(*_Module, module->textId);
    _Clients->SetText(std::to_string(room.players) + "/" + std::to_string(room.mostPlayers));
    _passwordInput->SetInteractable(mayJoin && !RoomProperties::Of(room, RoomProperties::Password).empty());
    // Comes last, since it reads the _info and _mayJoin set above. At 4/4 players even the right
    // password leaves the button off.
    ShowWhetherOpen();
}

bool RoomUIInfo::CheckPass() const {
    const std::string digest = RoomProperties::Of(_info, RoomProperties::Password);
    // The room tells a digest and not the password, so the typed text is hashed before the two are
    // compared.
    return digest.empty() || Wire::DigestOf(_passwordInput->Text()) == digest;
}

void RoomUIInfo::ShowWhetherOpen() {
    _joinButton->SetInteractable(_mayJoin && CheckPass() && CheckClientLimit());
}
