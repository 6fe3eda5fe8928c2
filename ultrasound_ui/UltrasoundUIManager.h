#pragma once

#include "core/scheduling/Manager.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "interaction/pointer/ModelLock.h"
#include "multiuser/RoomLocks.h"
#include "multiuser/windows/NetworkPanel.h"
#include "ui/menu/FunctionMenu.h"
#include "ui/windows/ItemToggleInfo.h"
#include "ui/windows/MenuToggleInfo.h"
#include "ui/windows/PanelBase.h"
#include "ultrasound/UltrasoundManager.h"

#include <array>
#include <optional>

namespace Brantor::Ultrasound {

class UltrasoundProbePositionsPanel;
class UltrasoundUITools;

/// The window of the ultrasound module: its pictures, and everything that can be set for the probe.
class UltrasoundUIManager : public PanelBase, public Manager, public FunctionMenu {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, UltrasoundUIManager, Usview, ClipView, DepthSlider, NoiseOpactiySlider,
              AttenuationSlider, LinearCamSlide, DepthLabelRect, NoiseLabelRect, AttenuationLabelRect,
              LinearLabelRect, CurvedTglRect, LinearTglRect, CardiacTglRect, ResetBtnRect, ProbePosBtnRect,
              GenderToglRect, ScreenshotToglRect, NetworkTgglRect, SettingsRect, ExitRect,
              UltraProbePositionsPanel, UltrasoundUIToolsPanel, _NetworkPanel, _RoomsBar, OrganSelectionText,
              _LinearAside)

    Engine::Handle<Engine::Image> Usview, ClipView;   // what the probe sees, and the same place in colour
    Engine::Handle<Engine::Label> OrganSelectionText; // the name of the picked organ; only headsets have it
    Engine::Handle<Engine::Slider> DepthSlider, NoiseOpactiySlider, AttenuationSlider;
    Engine::Handle<Engine::Slider> LinearCamSlide; // only for a linear probe that sees more than its picture
    Rect DepthLabelRect, NoiseLabelRect, AttenuationLabelRect, LinearLabelRect;
    Rect CurvedTglRect, LinearTglRect, CardiacTglRect, ResetBtnRect, ProbePosBtnRect;
    Rect GenderToglRect, ScreenshotToglRect, NetworkTgglRect, SettingsRect, ExitRect;
    Engine::Handle<UltrasoundProbePositionsPanel> UltraProbePositionsPanel;
    Engine::Handle<UltrasoundUITools> UltrasoundUIToolsPanel;
    Engine::Handle<NetworkPanel> _NetworkPanel;    // the list of rooms
    Engine::Handle<Engine::SceneObject> _RoomsBar; // is there where rooms are
    // How far a linear probe's picture lies to the right, in shares of its width, where the other one stands
    // in the corner that a fan leaves.
    float _LinearAside = 0;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateProbeTypes();
    void CreateButtons();
    void CreateMenu();
    void CreateGenderToggle();
    void FollowSliders();
    void FollowProbe();
    void FollowSelection();
    /// Takes away what this user may not do there, and gives it back.
    void FollowRoom();

    void LoadProbeSettings(const USProbeSet& settings);
    void ChangeLinearSliderValues(float min, float max);
    void ShowGender(bool isMale);
    Engine::Slider& SliderOf(ProbeSettings setting) const;

    std::array<Engine::Handle<ItemToggleInfo>, 3> _types; // by their numbers
    Engine::Handle<MenuToggleInfo> _gender;
    std::optional<RoomLocks> _roomLocks;
    ModelLock _memberLock;
};

} // namespace Brantor::Ultrasound
