#pragma once

#include "engine/Record.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Image.h"
#include "interaction/pointer/IGrabbable.h"
#include "ui/windows/PanelBase.h"

#include <string>

class SystemIndependentMovementGroupComponent;

/// The handle of a body system, which a hand pulls out of its group by that. Let go near a group the system
/// joins it; anywhere else it founds a new one.
class SystemIndependentMovementUIComponent : public PanelBase,
                                             public IGrabbable,
                                             public Engine::PointerEnterHandler,
                                             public Engine::PointerExitHandler {
public:
    RECORD_ON(PanelBase, SystemIndependentMovementUIComponent, _backgroundImage, _systemIcon, _yRot)
    using Group = SystemIndependentMovementGroupComponent;

    Engine::Handle<Engine::Image> _backgroundImage, _systemIcon;
    Engine::Handle<Engine::Transform> _parentTransform, _systemTransform; // the handle's holder, the system's
    Engine::Handle<Engine::Transform> _AssignedUIPositionInGroup;         // to which it glides
    Engine::Handle<Group> _assignedGroup;                                 // null while it is out of every one
    float _yRot = 0;

    /// Its holder is below the system's.
    void Initialize(const std::string& system);
    void SetSystemIcon(Engine::SpriteRef icon) { _systemIcon->SetSprite(std::move(icon)); }
    bool IsSystemSpawned() const;
    /// Only where it can be taken.
    void Show();

    bool _IsGrabed() const override { return bool(_grabbingController); }
    void OnGrab(Engine::Transform& controller) override;
    void WhileGrabbed() override;
    void OnGrabRelease() override;

    /// The system stays where it is until `Resset`.
    void Join(Group& group);
    void Resset();
    /// At once, also out of a hand.
    void StandIn(Group& group);
    void ReturnToMaster();
    /// All handles of a group lie alike.
    void AlignWithGroup();
    /// Once a frame, also while it is hidden.
    void Follow(float seconds);

    void SetUiTheme(const UITheme& theme) override { IntializeUITheme(theme); }
    void IntializeUITheme(const UITheme& theme) override;
    void OnPointerEnter(const Engine::PointerEvent& event) override;
    void OnPointerExit(const Engine::PointerEvent& event) override;

private:
    void CheckForEmptySystemAndDisableUI();
    void LetGo();
    void LeaveGroup();
    Group& FoundGroup();
    void Remember();

    Engine::Handle<Engine::Transform> _grabbingController;
    Engine::Vector3 vel{0};
    float _yPos = 0;
    Engine::Vector3 _lastFramePos{0};
    Engine::Quaternion _lastFrameRot{1, 0, 0, 0};
};
