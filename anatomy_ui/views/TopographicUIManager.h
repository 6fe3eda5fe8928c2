#pragma once

#include "anatomy_ui/views/TopographicPanel.h"
#include "core/scheduling/Manager.h"
#include "engine/OrderedMap.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Fills the window of the topographic view: a toggle for what each region has of each body system.
class TopographicUIManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<TopographicUIManager> Instance();

    /// The regions, by the last character of their subsystems' ids.
    Engine::OrderedMap<std::string, Engine::Handle<TopographicSubPanel>> _topographicPanelDict;

    /// Toggles and lines follow the model while the window is open.
    void CheckActiveSubsystems();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateReset();
    void CreateLinesToggle();
    void CreateRegion(TopographicSubPanel& region, const std::string& title);
    void SetUpToggles();
    void SetUpToggles(const std::string& panelid, const std::string& id);
    void CreateHeaderVR();
    void CreateIconButton(const std::string& icon, const TopographicPanel::Rect& place,
                          Engine::Action<> onClick);
    void FollowModel();
    void ShowLines(bool areShown);

    Engine::Handle<TopographicPanel> topographicReferencies;
    Engine::Handle<MenuToggleInfo> _linesToggle;
};

} // namespace Brantor::Anatomy
