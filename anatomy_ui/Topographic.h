#pragma once

#include "anatomy/AnatomyModule.h"
#include "anatomy_ui/TopographicPanel.h"
#include "core/scheduling/Manager.h"
#include "engine/OrderedMap.h"

#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// The topographic view: the user puts the body together region by region, each from its body systems, and
/// lets the others in the room follow.
class Topographic : public Engine::Tracked, public Manager {
public:
    using Ids = std::vector<std::string>;

    /// Made on first use; each opening of a module has its own.
    static Engine::Handle<Topographic> Instance();

    /// The regions, by the last character of their subsystems' ids.
    Engine::OrderedMap<std::string, Engine::Handle<TopographicSubPanel>> _topographicPanelDict;

    /// What is shown now is what `ResetTopographic` brings back.
    void CacheSpawnedParts();
    void ResetTopographic();
    void ShowLines(bool areShown);
    /// Toggles and lines follow the model while the window is open.
    void CheckActiveSubsystems();
    void Paint() { Repaint(_TopographicColoredElements); }

    // From the room.
    void TopographicListener(const std::string& id, bool value);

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
    void FollowRoom();

    void ChangeCheckMode(CheckModes checkMode);
    void ActivateSubsystem(const std::string& subsystemid);
    void SetSubSystemInactive(const std::string& subsystemid);
    void Keep(UIInfoBase& element) { _TopographicColoredElements.push_back(element); }

    Engine::Handle<TopographicPanel> topographicReferencies;
    Engine::Handle<MenuToggleInfo> _linesToggle;
    std::vector<Engine::Handle<UIInfoBase>> _TopographicColoredElements;
    std::optional<Ids> _CachedSpawnedPartsIds; // none before the view was first opened
    Ids _hiddenParts;                          // among them
    int _muscleLevel = 0;
    int _arriving = 0; // subsystems whose parts are on their way
};

} // namespace Brantor::Anatomy
