/*
 * Turns the grips and triggers of both hands into uses of the active tool. Press gives the tool to
 * one hand, which keeps it in `_closed` until Release. A tool that isn't continuous acts at once
 * in Press, while a continuous one is fed by OnUpdate and finished by Release. Apart from that,
 * OnLateUpdate moves a ball to each hand that could work now.
 */
#include "dicom/tools/ToolHands.h"

#include "dicom/DICOMToolsManager.h"
#include "dicom/HandsOnVolume.h"
#include "engine/xr/HandMeshes.h"
#include "engine/xr/TrackedHand.h"
#include "interaction/hands/Vit_VRInteractorController.h"
#include "tools/marks/TubeMesh.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using Brantor::Input::InputManager;

namespace Brantor::Tools {

namespace {

DICOMToolsManager& Tools() { return *DICOMToolsManager::Instance(); }

// Null when there is no tool of the active type, so callers check it.
Handle<VolumeTool> ActiveTool() { return Tools().GetToolByType(Tools().ActiveTool()); }

} // namespace

void ToolHands::OnCreated() {
    // The actions hold a handle and check it, so one that comes after this component has gone does
    // nothing.
    const auto on = [self = Handle(this)](void (ToolHands::*act)(HandSide), HandSide side) {
        return [=](const InputAction::Context&) {
            if (self)
                (self.Get()->*act)(side);
        };
    };
    using Self = ToolHands;
    _actions = {InputManager::SetSelectRightPressDownAction(on(&Self::Press, HandSide::Right)),
                InputManager::SetSelectLeftPressDownAction(on(&Self::Press, HandSide::Left)),
                InputManager::SetSelectRightPressUpAction(on(&Self::Open, HandSide::Right)),
                InputManager::SetSelectLeftPressUpAction(on(&Self::Open, HandSide::Left)),
                InputManager::SetTriggerRightPressDownAction(on(&Self::Pull, HandSide::Right)),
                InputManager::SetTriggerLeftPressDownAction(on(&Self::Pull, HandSide::Left)),
                InputManager::SetTriggerRightPressUpAction(on(&Self::Open, HandSide::Right)),
                InputManager::SetTriggerLeftPressUpAction(on(&Self::Open, HandSide::Left))};
    for (Handle<MeshRenderer>& tip : _tips) {
        tip = AddShape(Transform(), "Tip", DotMesh(), {});
        tip->Transform().SetParent(nullptr); // it belongs to the hand, and is seen before windows
    }
}

void ToolHands::OnDestroyed() {
    for (const Input::ActionHolder& action : _actions)
        InputManager::RemoveAction(action);
    // Without a parent the balls don't go with this object, so they are destroyed here, unless
    // they have gone already.
    for (const Handle<MeshRenderer>& tip : _tips) {
        if (tip)
            tip->Object().Destroy();
    }
}

std::optional<Vector3> ToolHands::TipOf(HandSide side) {
    const auto hand = Vit_VRInteractorController::Of(side);
    const auto tracked = hand && hand->IsActive() ? hand->Object().Get<TrackedHand>() : nullptr;
    if (!tracked || !tracked->IsTracked() || !Tools().CanPlaceTool())
        return std::nullopt;
    return tracked->Tip();
}

void ToolHands::Press(HandSide side) {
    const std::optional<Vector3> tip = TipOf(side);
    const Handle<VolumeTool> tool = ActiveTool();
    // The first hand to close has the tool, and the other is ignored until that one lets go.
    if (!tip || !tool || _closed)
        return;
    // Set for a tool that acts only once, too: pulling the trigger with the grip still closed then
    // leaves no second mark.
    _closed = side;
    _goesOn = tool->IsContinuous();
    if (!_goesOn)
        return Tools().ActivateTool(*tip);
    _last = *tip;
    _heldFor = 0;
}

void ToolHands::Pull(HandSide side) {
    const Handle<Vit_VRInteractorController> hand = Vit_VRInteractorController::Of(side);
    // What the hand points at in the interface takes the trigger before the tool does.
    if (!hand || hand->Object().Get<TrackedHand>()->InterfaceHit())
        return;
    const Handle<SceneObject> pointed = hand->Pointed();
    if (!pointed || pointed->Get<HandsOnVolume>()) // and not at a mark, which it takes
        Press(side);
}

void ToolHands::OnUpdate(float seconds) {
    constexpr float LongEnough = 0.3f, Step = 0.001f; // metres
    if (!_closed || !_goesOn)
        return;
    const std::optional<Vector3> tip = TipOf(*_closed);
    // A hand that is lost while it holds the tool ends the mark at its last place.
    if (!tip)
        return Release(*_closed);
    _heldFor += seconds;
    const bool hasMoved = glm::distance(*tip, _last) >= Step;
    // A hand that has moved by 0.0005 begins nothing at 0.2 seconds, but does at 0.3. One that has
    // moved by 0.001 begins at once.
    if (!_hasBegun && !hasMoved && _heldFor < LongEnough)
        return; // a short press leaves nothing
    // `_last` is still where the hand closed, so the mark starts there and goes on to the present
    // tip in the same frame.
    if (!std::exchange(_hasBegun, true))
        Tools().UseContinousTool(_last);
    else if (!hasMoved)
        return;
    Tools().UseContinousTool(*tip);
    // Changes only when a place is used, so slow movements add up until they make a step.
    _last = *tip;
}

void ToolHands::Open(HandSide side) {
    // Grip and trigger both come here, so letting go of one doesn't end the use while the hand
    // still counts as closed.
    if (!TrackedHand::IsClosed(side))
        Release(side);
}

void ToolHands::Release(HandSide side) {
    // Also true when no hand has the tool.
    if (_closed != side)
        return;
    _closed.reset();
    // A press too short to begin anything has nothing to finish. The last place is used because
    // the tip may be lost by now.
    if (std::exchange(_hasBegun, false))
        Tools().ReleaseContinousTool(_last);
}

void ToolHands::OnLateUpdate(float) {
    const Handle<VolumeTool> tool = ActiveTool();
    for (const HandSide side : HandSides) {
        MeshRenderer& ball = *_tips[std::size_t(side)];
        const std::optional<Vector3> tip = tool && tool->IsVisible() ? TipOf(side) : std::nullopt;
        ball.Object().SetActive(bool(tip));
        if (!tip)
            continue;
        ball.Transform().SetPosition(*tip);
        // A tool with a thickness of 0.006 gets a scale of 0.003.
        ball.Transform().SetLocalScale(Vector3(tool->Thickness() / 2));
        ball.SetColor("color", tool->ToolColor());
    }
}

} // namespace Brantor::Tools
