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

/// Fills the window of the body systems and keeps it in step with what is really shown.
class SystemsUIManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<SystemsUIManager> Instance();

    const Engine::OrderedMap<std::string, Engine::Handle<MenuToggleInfo>>& _SystemToggles() const {
        return _systemToggles;
    }

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateSystemToggles();
    void CreateMuscleButtons();
    void CreateLock();
    void CreateGenderToggle();
    void CreateOutlineToggle();
    void CreateHeaderVR();
    void FollowModel();
    void FollowWindows();

    void SetIsOnWithoutNotifySystemTogglesFromRegional();
    void UnSelectSystemButtons();
    void LockSytemButtons();
    void NotifyGenderToggles(Gender gender);
    void ColorMuscleLevelDots(int level);
    /// There is nothing to take from the lowest level, nor to add to the last, unless the muscles are off.
    void ShowEndsOfMuscleLevels();

    Engine::Handle<SystemsPanel> _systemsPanel;
    Engine::OrderedMap<std::string, Engine::Handle<MenuToggleInfo>> _systemToggles;
    Engine::Handle<MenuToggleInfo> _lockToggle, _genderToggle, _outlineToggle;
    Engine::Handle<MenuButtonInfo> _removeMusclesButtonInfo, _addMusclesButtonInfo;
    Engine::Handle<SlidingArrow> _arrow;
};

} // namespace Brantor::Anatomy
