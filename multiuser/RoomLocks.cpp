/*
 * Takes functions and windows from the present user for as long as a RoomLocks object lives. The
 * constructor works out from the role which panels are affected, then locks menu entries, elements
 * and panels, and remembers each of them. The destructor goes through the same lists and gives
 * them back.
 */
#include "multiuser/RoomLocks.h"

#include <algorithm>

using namespace Engine;
using Brantor::FunctionMenu;

namespace {

using Panels = NetworkLockUIManager::Panels;

// The host loses nothing, a plain member the whole list, and any other role the list without
// PanelsUnlockable. With panels A and B, of which B is unlockable, a member loses both and a
// member with rights only A. Empty handles are left out, so the constructor can use the result
// unchecked.
Panels Taken(const Handle<NetworkLockUIManager>& windows, Panels NetworkLockUIManager::* list,
             Wire::Role role) {
    Panels taken;
    if (!windows || role == Wire::Role::Host)
        return taken;
    std::ranges::copy_if((*windows).*list, std::back_inserter(taken), [&](const Handle<PanelBase>& panel) {
        const bool comesWithRights = std::ranges::count(windows->PanelsUnlockable, panel) > 0;
        return panel && (role == Wire::Role::Member || !comesWithRights);
    });
    return taken;
}

} // namespace

RoomLocks::RoomLocks(const FunctionMenu& menu, const std::function<bool(const std::string&)>& isLocked,
                     Handle<NetworkLockUIManager> windows, Wire::Role role)
    : _closed(Taken(windows, &NetworkLockUIManager::PanelsLockActive, role)),
      _blocked(Taken(windows, &NetworkLockUIManager::PanelsLockInteract, role)) {
    // The role isn't asked here: isLocked alone decides about menu entries.
    for (const auto& [name, toggle] : menu._LeftPanelToggles) {
        if (toggle && isLocked(name))
            LockElement(toggle->Object());
    }
    for (const auto& [name, button] : menu._LeftPanelButtons) {
        if (button && isLocked(name))
            LockElement(button->Object());
    }
    if (windows && role == Wire::Role::Member) {
        for (const Handle<SceneObject>& element : windows->_Elements)
            LockElement(*element);
    }
    for (const Handle<PanelBase>& panel : _closed) {
        panel->SetPanelActive(false, false);
        panel->ActiveException = true;
    }
    for (const Handle<PanelBase>& panel : _blocked) {
        panel->BlockException = true;
        panel->_CanvasGroup->SetInteractable(false);
    }
}

RoomLocks::~RoomLocks() {
    // Handles are tested again, since a window may have been destroyed in the meantime.
    for (const Handle<GroupFade>& element : _elements) {
        if (element)
            element->SetInteractable(true);
    }
    for (const Handle<PanelBase>& panel : _closed) {
        if (panel)
            panel->ActiveException = false;
    }
    for (const Handle<PanelBase>& panel : _blocked) {
        if (!panel)
            continue;
        panel->BlockException = false;
        // Not simply true: a panel that is closed now must not begin to take input.
        panel->_CanvasGroup->SetInteractable(panel->IsPanelActive());
    }
}

// A group of its own, beside the element's flag, which others set.
void RoomLocks::LockElement(SceneObject& element) {
    // An element may be locked twice, by its name and through _Elements. It then keeps one group
    // and stands in the list twice, which only repeats the same call on release.
    const Handle<GroupFade> known = element.Get<GroupFade>();
    GroupFade& lock = known ? *known : element.Add<GroupFade>();
    lock.SetInteractable(false);
    _elements.push_back(lock);
}
