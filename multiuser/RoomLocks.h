#pragma once

#include "engine/Record.h"
#include "engine/ui/GroupFade.h"
#include "multiuser/wire/ActionKeys.h"
#include "ui/menu/FunctionMenu.h"
#include "ui/windows/PanelBase.h"

#include <functional>
#include <string>
#include <vector>

/// Which windows of a module rooms take from their members. An author's choice.
class NetworkLockUIManager : public Engine::Component {
public:
    RECORD(NetworkLockUIManager, PanelsLockActive, PanelsLockInteract, PanelsUnlockable, _Elements)
    using Panels = std::vector<Engine::Handle<PanelBase>>;

    Panels PanelsLockActive;   // closed
    Panels PanelsLockInteract; // to be looked at
    Panels PanelsUnlockable;   // not for members with rights

    /// Parts of a window that members without rights can only look at.
    std::vector<Engine::Handle<Engine::SceneObject>> _Elements;
};

/// As long as it exists, the present user can't use these functions of a module's menu, nor the windows that
/// are not for his role. What is locked for another reason stays so.
class RoomLocks {
public:
    RoomLocks(const Brantor::FunctionMenu& menu, const std::function<bool(const std::string&)>& isLocked,
              Engine::Handle<NetworkLockUIManager> windows, Wire::Role role);
    RoomLocks(const RoomLocks&) = delete;
    ~RoomLocks();

private:
    void LockElement(Engine::SceneObject& element);

    std::vector<Engine::Handle<Engine::GroupFade>> _elements;
    NetworkLockUIManager::Panels _closed, _blocked;
};
