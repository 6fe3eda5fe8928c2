#pragma once

#include "engine/Camera.h"
#include "engine/Component.h"
#include "engine/Picking.h"
#include "engine/Record.h"
#include "interaction/IFocusable.h"
#include "interaction/ISelectable.h"

#include <optional>

/// Finds what lies under the pointer on flat screens, and selects and focuses it.
class Vit_InteractorController : public Engine::Component {
public:
    /// False for those in a room who may only watch.
    static bool& _CanInteract();
    /// True while a tool has the pointer: then it neither selects, turns nor moves anything.
    static bool& ToolBlocker();
    /// What the pointer's last ray hit.
    static const std::optional<Engine::PickHit>& s_MouseRayHit();
    /// In this frame. A window takes the pointer from what is behind it.
    static bool s_IsMouseOverInterface();

    /// A tap on nothing.
    Engine::Action<> OnForceDeselect;

protected:
    ~Vit_InteractorController() override = default;

    Engine::Handle<Engine::Camera> _mainCamera() const;
    void LookForInterface();
    /// The object under the pointer; none when it isn't in the scene any more.
    Engine::Handle<Engine::SceneObject> CastRay();
    void BindPresses();
    void UnbindPresses() { OnForceDeselect = nullptr; }

    virtual void OnTap() = 0;
    virtual void OnDoubleTap() = 0;
    void ToggleSelection();
    void Focus();

    Engine::Handle<ISelectable> _selectable;
    Engine::Handle<IFocusable> _currentFocusableCandidate;

private:
    void SetItemsForController();

    Engine::Handle<IFocusable> _focusedFocusable;
};
