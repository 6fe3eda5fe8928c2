#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/Slider.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/InactivableGOPanel.h"
#include "ui/windows/MenuToggleInfo.h"

#include <string>
#include <vector>

/// The small window below the model that plays and stops an action, and shows how far it is.
class ActionControllsPanel : public InactivableGOPanel {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(InactivableGOPanel, ActionControllsPanel, _Window, _ActionTitleTextPosition, _actionTimeSlider,
              _actionStopToggle, _actionPlayToggle, _actionLoopToggle, _MinimizeActionsControlsRect)

    Rect _Window; // slides out and in on phones
    Rect _ActionTitleTextPosition;
    Engine::Handle<Engine::Slider> _actionTimeSlider; // it shows the time and doesn't change it
    Rect _actionStopToggle, _actionPlayToggle, _actionLoopToggle;
    Rect _MinimizeActionsControlsRect; // on phones

    /// Its elements, which follow the open module's actions.
    void Fill();
    /// By its text's id.
    void UpdateActionTitle(const std::string& newTitle);
    void OpenPanel(bool OpenObject) override;

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;
    void OnLateUpdate(float seconds) override;

private:
    MenuToggleInfo& CreateToggle(const Rect& place, const std::string& icon, const std::string& iconWhileOn,
                                 Engine::Action<bool> onSwitch);
    void Stop();

    Engine::Handle<MenuToggleInfo> _playPauseToggle;
    Engine::Handle<Engine::Label> _currentActionTitle;
    Engine::Handle<SlidingArrow> _arrow;
    float _home = 0; // above the canvas's lower edge
};
