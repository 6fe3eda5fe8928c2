/*
 * Looks under the mouse in each update between Begin and End and remembers what can be selected,
 * focused or hovered there. Clicks then act on these remembered candidates.
 */
#include "interaction/Vit_MouseInteractorController.h"

#include "core/util/HelperFunctions.h"

using namespace Engine;

Routine Vit_MouseInteractorController::Begin() {
    BindPresses();
    _isInitialized = true;
    co_await NextFrame();
}

Routine Vit_MouseInteractorController::End() {
    UnbindPresses();
    _isInitialized = false;
    co_await NextFrame();
}

void Vit_MouseInteractorController::OnUpdate(float) {
    if (!_isInitialized)
        return;
    // Has to come first, since the test below reads the flag that it sets.
    LookForInterface();
    const bool isInScene = _CanInteract() && !s_IsMouseOverInterface();
    // Over the interface the object is null, which clears both candidates and ends the hover.
    const Handle<SceneObject> object = isInScene ? CastRay() : nullptr;
    _selectable = GetFrom<ISelectable>(object);
    _currentFocusableCandidate = GetFrom<IFocusable>(object);
    Hover(GetFrom<IHoverable>(object));
}

void Vit_MouseInteractorController::Hover(Handle<IHoverable> hoverable) {
    if (_lastHoverable && _lastHoverable != hoverable)
        _lastHoverable->OnHoverEnd(); // first: one may be marked as a piece of the other
    // Moving from A to B ends A and starts B. Staying on A does nothing, unless A has lost its
    // hover meanwhile; then it starts again.
    if (hoverable && !hoverable->_IsHovered())
        hoverable->OnHover(false);
    _lastHoverable = hoverable;
}

void Vit_MouseInteractorController::OnTap() {
    if (_CanInteract() && !HelperFunctions::IsPointerOverUIElement())
        ToggleSelection();
}

void Vit_MouseInteractorController::OnDoubleTap() {
    if (_CanInteract() && !HelperFunctions::IsPointerOverUIElement())
        Focus();
}
