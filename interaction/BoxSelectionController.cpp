/*
 * Turns a Ctrl drag into a rectangle and keeps the selection equal to what lies inside it. Press
 * records the corner and stops the model from turning, StartPainting begins once the button counts
 * as held, and OnUpdate then redraws and reselects in each frame. StopPainting ends it on release,
 * at shutdown or when multi-selection is switched off. The two flags carry the state between these
 * callbacks: painting can only follow a press.
 */
#include "interaction/BoxSelectionController.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModuleManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/Referencies.h"
#include "core/input/InputManager.h"
#include "core/util/HelperFunctions.h"
#include "engine/Camera.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Canvas.h"
#include "interaction/ISelectable.h"
#include "interaction/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/PartToolsManager.h"
#include "ui/windows/CanvasUIReferencesHolder.h"

#include <utility>

using namespace Engine;
using namespace Brantor::Anatomy;
using Brantor::Input::CallOn;
using Brantor::Input::InputManager;

namespace {

// Does nothing while no module or no such controller is there.
void LetModelTurn(bool canTurn) {
    const Handle<AnatomyModuleManager> module = AnatomyModuleManager::Instance();
    if (module && module->ModelTransformInteractionControllerNonVrBase)
        module->ModelTransformInteractionControllerNonVrBase->_CanRotate = canTurn;
}

} // namespace

Routine BoxSelectionController::Begin() {
    InputManager::SetCtrlAndLeftMousePressDownAction(CallOn(*this, &BoxSelectionController::Press));
    InputManager::SetLeftMouseHoldStartedAction(CallOn(*this, &BoxSelectionController::StartPainting));
    InputManager::SetCtrlAndLeftMousePressUpAction(CallOn(*this, &BoxSelectionController::StopPainting));
    co_await NextFrame();
}

Routine BoxSelectionController::End() {
    // Gives the model its turning back if the manager ends in the middle of a drag.
    StopPainting();
    co_await NextFrame();
}

void BoxSelectionController::Press() {
    if (!SelectionController::s_MultiSelectionEnabled() || HelperFunctions::IsPointerOverUIElement())
        return;
    LetModelTurn(false);
    _isPressed = true;
    _initialMousePosition = InputManager::s_PointerPos();
}

void BoxSelectionController::StartPainting() {
    // A hold that didn't begin with an accepted press, such as one over a window, draws nothing.
    if (!_isPressed)
        return;
    PartToolsManager::s_Instance()->DeselectAllParts(); // a tap would only have added one
    _isPaintingBox = true;
}

void BoxSelectionController::StopPainting() {
    // Clears the press and leaves if there was none. So a release without a press doesn't switch
    // turning on, and repeated calls do no harm.
    if (!std::exchange(_isPressed, false))
        return;
    LetModelTurn(true);
    _isPaintingBox = false;
    // The graphic is hidden by shrinking it to nothing; ShowBox gives it a size again.
    if (_BoxImageGraphic)
        _BoxImageGraphic->Area().SetSizeDelta(Vector2(0));
}

void BoxSelectionController::OnUpdate(float) {
    if (!_isPaintingBox)
        return;
    if (!SelectionController::s_MultiSelectionEnabled())
        return StopPainting();
    _currentMousePosition = InputManager::s_PointerPos();
    ShowBox();
    SelectPartsInside();
}

void BoxSelectionController::ShowBox() {
    const Handle<CanvasUIReferencesHolder> canvas = CanvasUIReferencesHolder::s_Instance();
    // Looked up on first need and looked for again in the next frame if the canvas isn't there
    // yet.
    if (!_BoxImageGraphic && canvas && canvas->_Referencies)
        _BoxImageGraphic = canvas->_Referencies->Object().Get<Referencies>()->_BoxSelectionGraphic;
    if (!_BoxImageGraphic)
        return;
    // Pixels become canvas units, measured from the middle of the screen. On 1920 x 1080 with
    // scale 2, a drag from (400, 300) to (800, 700) gives the size (200, 200) and the position
    // ((600, 500) - (960, 540)) / 2 = (-180, -20).
    const float scale = canvas->Object().Get<Canvas>()->Scale();
    const Vector2 middle = (_initialMousePosition + _currentMousePosition) / 2.0f;
    AnchoredRect& box = _BoxImageGraphic->Area();
    box.SetSizeDelta(glm::abs(_initialMousePosition - _currentMousePosition) / scale);
    box.SetAnchoredPosition((middle - Runtime::Current().Screen().Size() / 2.0f) / scale);
}

void BoxSelectionController::SelectPartsInside() {
    const Camera& camera = *Object().Get<Camera>();
    // Sorted by axis, so the drag may go in any direction.
    const Vector2 lower = glm::min(_initialMousePosition, _currentMousePosition);
    const Vector2 upper = glm::max(_initialMousePosition, _currentMousePosition);
    const Gender shown = SystemsManager::Instance()->SystemGender();
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        const Gender own = part->_PartInfo()._Gender;
        const Handle<SceneObject> object = part->_PartObject;
        const Handle<ISelectable> script = GetFrom<ISelectable>(object);
        if (!script || (own != shown && own != Gender::SHARED))
            continue;
        // A part counts by the position of its transform, not by its mesh. Places behind the
        // camera have no positive z and are left out.
        const Vector3 place = camera.WorldToScreen(object->Transform().Position());
        const bool isInside = place.z > 0 && place.x >= lower.x && place.y >= lower.y && place.x <= upper.x &&
                              place.y <= upper.y;
        const bool isSelected = selection->IsSelected(id);
        if (isInside && !isSelected && object->IsActive()) // nobody picks what can't be seen
            script->OnSelect();
        else if (!isInside && isSelected)
            script->OnDeselect(true);
    }
}
