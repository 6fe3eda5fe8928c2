/*
 * Holds the current tool mode, locks the model while a mode is on, and places, labels and removes
 * pins. The mode is kept both as _currentToolMode and as flags in _ActiveModes; ToggleToolMode
 * changes the two by the same rule, so they stay in step. A press on the canvas goes through
 * HandleToolDICOM to PlacePin, which hooks up the new pin and adds it to _spawnedPins.
 * GetPinProjectionRect and _GetColorPicker have to be set before the methods that call them.
 */
#include "tools_ui/modes/ToolsManagerTester.h"

#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/ui/Image.h"
#include "tools_ui/modes/PinLabel.h"

#include <utility>

using namespace Engine;

namespace {

Handle<ToolsManagerTester> s_instance;

} // namespace

Handle<ToolsManagerTester> ToolsManagerTester::instance() { return s_instance; }

void ToolsManagerTester::OnCreated() {
    // The first instance stays; a later one removes itself.
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine ToolsManagerTester::Begin() {
    for (const ToolMode mode : {ToolMode::NeutralMode, ToolMode::PinMode, ToolMode::DrawMode,
                                ToolMode::DistanceMode, ToolMode::ScreenshotMode})
        _ActiveModes[mode] = false;
    co_return;
}

Routine ToolsManagerTester::End() {
    SetToolBlocker(false);
    Object().Destroy();
    co_return;
}

void ToolsManagerTester::SetToolBlocker(bool isOn) {
    _toolBlocker =
        isOn ? ModelLock{ModelControl::Select, ModelControl::Turn, ModelControl::Move} : ModelLock();
}

void ToolsManagerTester::HandleActiveMode(ToolMode mode) {
    // With DrawMode on, PinMode switches draw off and pin on; PinMode once more leaves all off and
    // lifts the lock.
    for (auto& [each, isOn] : _ActiveModes)
        isOn = each == mode && !isOn;
    SetToolBlocker(_ActiveModes[mode]);
}

void ToolsManagerTester::ChangeToolMode(ToolMode mode) {
    _currentToolMode = mode == _currentToolMode ? ToolMode::NeutralMode : mode;
    // Only lifts the lock. Setting it is up to HandleActiveMode.
    if (_currentToolMode == ToolMode::NeutralMode)
        SetToolBlocker(false);
}

void ToolsManagerTester::ToggleToolMode(ToolMode mode) {
    HandleActiveMode(mode);
    ChangeToolMode(mode);
}

void ToolsManagerTester::HandleToolDICOM(const PointerEvent& press) {
    const Handle<AnchoredRect> canvas = GetPinProjectionRect();
    // The canvas itself must be hit, so a press on a pin doesn't place another one over it.
    if (_currentToolMode != ToolMode::PinMode || _RemovePinsMode || press.button != MouseButton::Left ||
        press.hit != &canvas->Object() || HelperFunctions::IsPointerOverUIElement(press.aim))
        return;
    if (const std::optional<Vector2> place = press.PointOn(*canvas))
        PlacePin(*place);
}

void ToolsManagerTester::PlacePin(const Vector2& place) {
    SceneObject& pin = _PinTemplate.Instantiate(Scene(), GetPinProjectionRect().Get());
    pin.Get<Image>()->SetColor(_CurrentColorPreset);
    pin.Transform().SetLocalPosition(Vector3(place, 0));
    SetupPinEvents(pin);
    _spawnedPins.push_back(pin);
}

void ToolsManagerTester::SetupPinEvents(SceneObject& object) {
    const Handle<SceneObject> pin = object;
    const Handle<PinLabel> label = object.Get<PinLabel>();
    const auto end = [label](const std::string&) { label->_labelRemains = false; };
    label->_LabelText->OnEndEdit.Add(*label, end);
    label->_LabelText->OnSubmitted.Add(*label, end);
    PointerHooks& hooks = object.Add<PointerHooks>();
    hooks.OnEnter.Add(*label, [label](const PointerEvent&) { label->_Label->SetActive(true); });
    hooks.OnExit.Add(*label,
                     [label](const PointerEvent&) { label->_Label->SetActive(label->_labelRemains); });
    hooks.OnPressed.Add(*this, [this, pin, label](const PointerEvent&) {
        if (_RemovePinsMode) {
            // Taken off the list before it is destroyed, so ResetPins doesn't meet it again.
            std::erase(_spawnedPins, pin);
            return pin->Destroy();
        }
        // Keeps the label open when the pointer leaves during writing.
        label->_labelRemains = true;
        Runtime::Current().Pointing().Focus(label->_LabelText->Object());
    });
}

// Pins already placed keep their colour.
void ToolsManagerTester::UpdatePinColor() { _CurrentColorPreset = _GetColorPicker()->CurrentColor; }

void ToolsManagerTester::ToggleColorPicker(bool isShown) { _GetColorPicker()->Object().SetActive(isShown); }

void ToolsManagerTester::ResetPins() {
    for (const Handle<SceneObject>& pin : std::exchange(_spawnedPins, {}))
        pin->Destroy();
}
