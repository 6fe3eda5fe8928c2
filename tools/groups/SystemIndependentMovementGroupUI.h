#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Image.h"
#include "interaction/pointer/IGrabbable.h"
#include "ui/windows/MenuButtonInfo.h"
#include "ui/windows/PanelBase.h"

class SystemIndependentMovementGroupComponent;

/// The handle by which a hand carries a whole group. Let go near another group, its systems join that one; a
/// button sends them back to the body.
class SystemIndependentMovementGroupUI : public PanelBase,
                                         public IGrabbable,
                                         public Engine::PointerEnterHandler,
                                         public Engine::PointerExitHandler {
public:
    RECORD_ON(PanelBase, SystemIndependentMovementGroupUI, _OutlineImg, _resetButtonPosition, _dragImage,
              _DisableIcons)
    using Group = SystemIndependentMovementGroupComponent;

    Engine::Handle<Group> _ResponsibleGroup;
    Engine::Handle<Engine::SceneObject> _OutlineImg; // around that which the user moves
    Engine::Handle<Engine::AnchoredRect> _resetButtonPosition;
    Engine::Handle<Engine::Image> _dragImage;
    bool _DisableIcons = false;

    void Initialize(Group& group);

    bool _IsGrabed() const override { return _isGrabed; }
    void OnGrab(Engine::Transform& controller) override;
    void WhileGrabbed() override;
    void OnGrabRelease() override;
    /// Where it is, without a merge.
    void LetGo();

    void MoveSystemsToGroup(Group& target);
    void MoveSystemsToGivenGroup(Group& target) { MoveSystemsToGroup(target); }
    void MoveSystemsToMasterGroup();

    /// Once a frame.
    void Follow();

    void SetUiTheme(const UITheme& theme) override { IntializeUITheme(theme); }
    void IntializeUITheme(const UITheme& theme) override;
    void OnPointerEnter(const Engine::PointerEvent& event) override;
    void OnPointerExit(const Engine::PointerEvent& event) override;

private:
    struct Pose {
        Engine::Vector3 position{0};
        Engine::Quaternion rotation{1, 0, 0, 0};
    };
    static Pose PoseOf(const Engine::Transform& transform);
    static void PutBack(Engine::Transform& transform, const Pose& pose);

    /// The systems' handles move outwards when the group grows, and this one would cover them.
    void StayBeforeRing();
    /// Whatever moves, turns or scales the group.
    void StayOnFloor();
    void Remember();
    void SharePlace();
    void CreateResetButton();
    /// Only those that are seen can be taken.
    bool HasSpawnedSystems() const;

    Engine::Handle<Engine::Transform> _parent; // what is held
    Engine::Handle<MenuButtonInfo> _resetButtonUIInfoBase;
    bool _isGrabed = false;
    float _yPos = 0, yRot = 0;
    float _fromMiddle = 0; // of the group, along the floor, in its own units
    int _framesUnseen = 0; // by the others in a room, while it is held
    Pose _lastFrameParent, _lastFrameResponsibleGroup;
};
