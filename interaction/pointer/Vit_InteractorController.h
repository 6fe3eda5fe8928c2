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
    using Click = Engine::InputAction::Context;

    void ToggleSelection(const Click& click);
    void Focus(const Click& click);
    void SetItemsForController(const Click& click);

    /// The second click of a double click means what the first one has met: by then the view may have moved,
    /// and windows have come or gone.
    void Meet(const Click& click);
    void MeetBesideFinger(const Click& click);
    /// Something that can still be meant, if only the background.
    bool ReachesModel() const;

    struct Met {
        bool isWindow = false, isNothing = false;
        Engine::Handle<Engine::SceneObject> object;
    };
    Met _met;
    Engine::Handle<IFocusable> _focusedFocusable;
};
