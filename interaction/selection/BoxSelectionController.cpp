/*
 * Draws a rectangle from the pressed corner to the pointer and fits the selection to the parts
 * inside. Press notes the corner, StartPainting makes a hold into a rectangle, and OnUpdate
 * repaints it each frame until Release does so a last time. StopPainting ends it, whether by
 * release, by lost rights or by End, and gives the turn lock back. _isPressed guards the lock,
 * _isPaintingBox the drawing.
 */
#include "interaction/selection/BoxSelectionController.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/SystemsManager.h"
#include "core/input/InputManager.h"
#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/drawing/Camera.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/Vit_InteractorController.h"
#include "interaction/selection/ISelectable.h"

#include <utility>

using namespace Engine;
using namespace Brantor::Anatomy;
using Brantor::Input::CallOn;
using Brantor::Input::InputManager;

Routine BoxSelectionController::Begin() {
    InputManager::SetCtrlAndLeftMousePressDownAction(CallOn(*this, &BoxSelectionController::Press));
    InputManager::SetLeftMouseHoldStartedAction(CallOn(*this, &BoxSelectionController::StartPainting));
    InputManager::SetCtrlAndLeftMousePressUpAction(CallOn(*this, &BoxSelectionController::Release));
    co_await NextFrame();
}

Routine BoxSelectionController::End() {
    StopPainting();
    co_await NextFrame();
}

void BoxSelectionController::Press(const InputAction::Context& event) {
    // A press refused here leaves _isPressed false, so the hold and the release that follow do
    // nothing.
    if (Vit_InteractorController::ToolBlocker() || HelperFunctions::IsPointerOverUIElement(event.position))
        return;
    PartToolsManager::s_Instance()->SwitchMultiSelection(true); // at once; Ctrl alone does when it is let go
    _turnLock = {ModelControl::Turn};
    _isPressed = true;
    _initialMousePosition = event.position;
}

void BoxSelectionController::StartPainting() {
    if (!_isPressed || Vit_InteractorController::ToolBlocker())
        return;
    for (const Handle<SceneObject>& part : PartToolsManager::s_SelectionController()->_SelectedObjects())
        part->Get<ISelectable>()->OnDeselect(false); // a tap would only have added one
    _isPaintingBox = true;
}

void BoxSelectionController::Release(const InputAction::Context& event) {
    // The pointer may have moved since the last frame. This has to come before StopPainting, which
    // clears the flag that PaintTo asks for.
    PaintTo(event.position);
    StopPainting();
}

void BoxSelectionController::StopPainting() {
    // Without a press there is no lock to give back, and listeners aren't told again that the box
    // is empty.
    if (!std::exchange(_isPressed, false))
        return;
    _turnLock = {};
    _isPaintingBox = false;
    OnBox({});
}

void BoxSelectionController::OnUpdate(float) { PaintTo(InputManager::s_PointerPos()); }

void BoxSelectionController::PaintTo(const Vector2& pixel) {
    if (!_isPaintingBox)
        return;
    if (!SelectionController::s_MultiSelectionEnabled() || !Vit_InteractorController::_CanInteract())
        return StopPainting(); // or his rights in a room have ended
    _currentMousePosition = pixel;
    // The mouse may be drawn in any direction: from (300, 200) to (100, 500) the lower corner is
    // (100, 200) and the size 200 by 300.
    const Vector2 lower = glm::min(_initialMousePosition, _currentMousePosition);
    const Vector2 size = glm::abs(_initialMousePosition - _currentMousePosition);
    OnBox({lower.x, lower.y, size.x, size.y});
    SelectPartsInside();
}

void BoxSelectionController::SelectPartsInside() {
    const Camera& camera = *Object().FindInParents<Camera>();
    const Vector2 lower = glm::min(_initialMousePosition, _currentMousePosition);
    const Vector2 upper = glm::max(_initialMousePosition, _currentMousePosition);
    const Gender shown = SystemsManager::Instance()->SystemGender();
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        const Gender own = part->_PartInfo()._Gender;
        const Handle<SceneObject> object = part->_PartObject;
        const Handle<ISelectable> script = GetFrom<ISelectable>(object);
        // Parts of the gender that isn't shown are neither added nor taken out.
        if (!script || (own != shown && own != Gender::SHARED))
            continue;
        // The part's position alone counts, not its outline. One behind the camera could still
        // fall on a pixel inside the box, hence the test of z.
        const Vector3 place = camera.WorldToScreen(object->Transform().Position());
        const bool isInside = place.z > 0 && place.x >= lower.x && place.y >= lower.y && place.x <= upper.x &&
                              place.y <= upper.y;
        // This runs every frame, so only parts that change sides are told. One that is hidden
        // after it was selected stays selected while it is inside.
        const bool isSelected = selection->IsSelected(id);
        if (isInside && !isSelected && part->ShownObject()->IsActive()) // nobody picks what can't be seen
            script->OnSelect();
        else if (!isInside && isSelected)
            script->OnDeselect(false);
    }
}
