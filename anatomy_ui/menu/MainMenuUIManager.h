#pragma once

#include "anatomy/AnatomyModule.h"
#include "core/scheduling/Manager.h"
#include "interaction/pointer/ModelLock.h"
#include "multiuser/RoomLocks.h"
#include "tools/ToolsIds.h"
#include "ui/widgets/SlidingArrow.h"

#include <optional>
#include <string>

class MainMenuPanel;

namespace Brantor::Anatomy {

/// Fills the main menu and says what its functions do.
class MainMenuUIManager : public Engine::Tracked, public Manager {
private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void AddFunctions();
    void CreateMenu();
    void CreateMenuVR();
    void FollowModel();
    /// Its toggle and its window, and what can be used beside it.
    void ShowFunction(const std::string& function, bool status);
    /// In its own place while no other window stands there, and always on the user's hand.
    void ShowMenuVR();
    /// One window at a time stands in the menu's place, and nothing is shown without one, except for the body
    /// in a room, with which others go on.
    void ShowInMenusPlace(const std::string& function, bool status);
    /// Null: to the menu itself.
    void GiveMenusPlace(const Engine::Handle<PanelBase>& window);
    void SetDiagramLocks(bool areLocked);
    /// Takes away what this user may not do there, and gives it back.
    void FollowRoom();

    Engine::Handle<MainMenuPanel> _menu; // a canvas may have none
    Engine::Handle<SlidingArrow> _menuArrow;
    ModelLock _diagramLock, _memberLock;
    std::optional<ToolsIds> _toolBefore; // in hand, when somebody else has opened the diagram
    std::optional<RoomLocks> _roomLocks;
};

} // namespace Brantor::Anatomy
