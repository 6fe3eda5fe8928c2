#pragma once

#include "anatomy/BodyRecords.h"
#include "core/scheduling/Manager.h"
#include "engine/OrderedMap.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/MenuButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"

#include <string>
#include <vector>

class SystemsPanel;

namespace Brantor::Anatomy {

/// The id of the text that names a body system, such as "S01".
std::string NameOfSystem(const std::string& id);

/// Fills the window of the body systems and keeps it in step with what is really shown.
class SystemsUIManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<SystemsUIManager> Instance();

    /// Slides the window in.
    void TriggerPanelStatusToggle();
    /// Slides it out for a window that needs its place, and back to where it was.
    void MakeRoom(bool isNeeded);
    void UnSelectSystemButtons();
    const Engine::OrderedMap<std::string, Engine::Handle<MenuToggleInfo>>& _SystemToggles() const {
        return _systemToggles;
    }
    void Paint();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateSystemToggles();
    void CreateMuscleButtons();
    void CreateLock();
    void CreateGenderToggle();
    void CreateOutlineToggle();
    void FollowModel();

    void SetIsOnWithoutNotifySystemTogglesFromRegional();
    void LockSytemButtons();
    void NotifyGenderToggles(Gender gender);
    void ColorMuscleLevelDots(int level);
    /// There is nothing to add to it, unless the muscles themselves are off.
    void ShowLastMuscleLevel();
    void Keep(UIInfoBase& element) { _ColoredElements.push_back(element); }

    Engine::Handle<SystemsPanel> _systemsPanel;
    Engine::OrderedMap<std::string, Engine::Handle<MenuToggleInfo>> _systemToggles;
    Engine::Handle<MenuToggleInfo> _lockToggle, _genderToggle, _outlineToggle;
    Engine::Handle<MenuButtonInfo> _removeMusclesButtonInfo, _addMusclesButtonInfo;
    std::vector<Engine::Handle<UIInfoBase>> _ColoredElements;
    Engine::Handle<SlidingArrow> _arrow;
};

} // namespace Brantor::Anatomy
