#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/picking/Picking.h"
#include "interaction/pointer/IFocusable.h"
#include "interaction/pointer/ModelPointer.h"
#include "interaction/selection/ISelectable.h"

#include <optional>

/// Selects and focuses what a mouse or finger points at.
class Vit_InteractorController : public Engine::Component {
public:
    // What follows from the locks that are held.
    static bool _CanInteract();
    /// True while a tool has the pointer: then it neither selects, turns nor moves anything.
    static bool ToolBlocker();
    /// What the pointer's last ray hit.
    static const std::optional<Engine::PickHit>& s_MouseRayHit();
    /// In this frame. A window takes the pointer from what is behind it.
    static bool s_IsMouseOverInterface();

    /// A tap on nothing.
    Engine::Action<> OnForceDeselect;

protected:
    ~Vit_InteractorController() override = default;

    void LookForInterface(const ModelPointer& pointer);
    /// The object that it points at; none when that isn't in the scene any more.
    static Engine::Handle<Engine::SceneObject> CastRay(const ModelPointer& pointer);
    void BindPresses();
    void UnbindPresses() { OnForceDeselect = nullptr; }

private:
    void ToggleSelection(const ModelPointer& pointer);
    void Focus(const ModelPointer& pointer);
    void SetItemsForController(const ModelPointer& pointer);

    Engine::Handle<IFocusable> _focusedFocusable;
};
