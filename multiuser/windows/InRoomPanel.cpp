/*
 * Shows a window while the user is in a room and shrinks it to its header on demand. Joining, a
 * change of role and MakeRoom lead to FollowRoom, which decides whether the panel is active.
 * Whoever wants a window minimised sets its `_Minimize` toggle, whose event calls Minimize; so the
 * toggle and the window agree.
 */
#include "multiuser/windows/InRoomPanel.h"

#include "engine/AnchoredRect.h"
#include "multiuser/NetworkUIManager.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/windows/WindowPlace.h"

using namespace Engine;

// It has to hear of the room while its object is switched off.
void InRoomPanel::OnCreated() {
    InactivableGOPanel::OnCreated();
    _Minimize->OnValueChanged.Add(*this, [this](bool isMinimized) { Minimize(isMinimized); });
    // Has to be read before the first Minimize, which may already narrow the window. ShowTitle
    // returns to this width.
    _width = AsRect(&Transform())->Width();
    Minimize(_Minimize->IsOn());
    if (_GivesWayTo)
        _GivesWayTo->OnOpened.Add(*this, [this] { _Minimize->SetIsOn(true); });
    if (const auto place = Object().Get<WindowPlace>())
        place->OnCrowded.Add(*this, [this] { MinimizeAll(); });
    NetworkUIManager::Instance()->OnReset.Add(*this, [this] { SetPanelActive(false, false); });
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->_OnJoinedRoom.Add(*this, [this] { FollowRoom(); });
    network->OnRoleChanged.Add(*this, [this] { FollowRoom(); });
    FollowRoom();
}

void InRoomPanel::FollowRoom() {
    const bool isInRoom = NetworkManager::Instance()->CheckIfRoom();
    // Only when the window is about to appear: one that is already open stays as the user has it.
    if (isInRoom && !IsPanelActive() && AsRect(Transform().Parent())->Width() < _LeastRoom)
        _Minimize->SetIsOn(true);
    if (isInRoom)
        ShowRoom();
    // A window that has to go is hidden even in a room, though ShowRoom has still brought it up to
    // date.
    SetPanelActive(isInRoom && !_hasToGo, false);
}

void InRoomPanel::MakeRoom(bool isNeeded) {
    _hasToGo = isNeeded;
    FollowRoom();
}

void InRoomPanel::MakeRoom(const SceneObject& canvas, bool isNeeded) {
    // Those switched off count too, or a hidden window would never hear that it may come back.
    for (const Handle<InRoomPanel>& window : canvas.FindAllInChildren<InRoomPanel>(Inactive::Include))
        window->MakeRoom(isNeeded);
}

void InRoomPanel::MinimizeAll() {
    for (const Engine::Transform* window : Transform().Parent()->Children()) {
        if (const auto panel = window->Object().Get<InRoomPanel>())
            panel->_Minimize->SetIsOn(true);
    }
}

void InRoomPanel::ShowTitle() {
    // With `_MinimizedWidth` 40 and `_TitledWidth` 200, a minimised window is 40 wide without its
    // title and 200 while the title is needed. With `_MinimizedWidth` 0 it keeps title and full
    // width.
    const bool isNarrow = IsMinimized() && _MinimizedWidth > 0, hasTitle = !isNarrow || IsTitleNeeded();
    _Title->SetActive(hasTitle);
    const float narrow = hasTitle ? _TitledWidth : _MinimizedWidth;
    AsRect(&Transform())->SetWidth(isNarrow && narrow > 0 ? narrow : _width);
}

void InRoomPanel::Minimize(bool isMinimized) {
    for (const Handle<SceneObject>& part : _Opened)
        part->SetActive(!isMinimized);
    ShowTitle();
    if (const auto place = Object().Get<WindowPlace>(); place && isMinimized)
        place->GiveRoomBack();
    // Two windows may name each other: the one minimised here doesn't come to this branch, so it
    // ends there.
    if (!isMinimized && _InsteadOf)
        _InsteadOf->_Minimize->SetIsOn(true);
    OnMinimized(isMinimized);
}
