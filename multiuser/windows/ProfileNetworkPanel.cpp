/*
 * Keeps the name field as a draft: opening fills it from NetworkManager and closing writes it
 * back. The back button and submitting the name both end in ClosePanel, the one place that stores
 * it. The toggles under AvatarHolder don't wait for that and choose an avatar at once.
 */
#include "multiuser/windows/ProfileNetworkPanel.h"

#include "engine/ui/Toggle.h"
#include "multiuser/avatars/AvatarController.h"
#include "multiuser/bus/NetworkManager.h"

#include <utility>

using namespace Engine;

void ProfileNetworkPanel::OnStarted() {
    _Back->OnClicked.Add(*this, [this] { ClosePanel(false); });
    _UserNameInput->OnSubmitted.Add(*this, [this](const std::string&) { ClosePanel(false); });
    // The click that leads into the field selects the name, which the next letter replaces.
    PointerHooks& hooks = _UserNameInput->Object().Add<PointerHooks>();
    hooks.OnFocused.Add(*this, [this](const PointerEvent&) { _isFresh = true; });
    hooks.OnClicked.Add(*this, [this](const PointerEvent&) {
        // The flag lasts for one click, so a second click into the focused field leaves the
        // selection alone.
        if (std::exchange(_isFresh, false))
            _UserNameInput->SetSelection(0, _UserNameInput->Text().size());
    });
    if (AvatarHolder)
        ShowAvatars();
}

void ProfileNetworkPanel::ShowAvatars() {
    const Handle<AvatarController> avatars = AvatarController::Current();
    for (const Handle<Toggle>& toggle : AvatarHolder->FindAllInChildren<Toggle>(Inactive::Include)) {
        const std::string name = toggle->Object().Name();
        // Set without notifying and before the listener is added, so showing the present choice
        // doesn't make it anew.
        toggle->SetIsOnWithoutNotify(name == avatars->ActiveAvatarID());
        toggle->OnValueChanged.Add(*this, [avatars, name](bool isOn) {
            if (isOn && avatars)
                avatars->ChooseAvatar(name);
        });
    }
}

void ProfileNetworkPanel::OpenPanel(bool OpenObject) {
    _UserNameInput->SetText(NetworkManager::Instance()->PlayerName());
    InactivableGOPanel::OpenPanel(OpenObject);
}

void ProfileNetworkPanel::ClosePanel(bool CloseObject) {
    // Without this check, closing a window that isn't open would store whatever the field last
    // held.
    if (IsPanelActive())
        NetworkManager::Instance()->SetPlayerName(_UserNameInput->Text());
    InactivableGOPanel::ClosePanel(CloseObject);
}
