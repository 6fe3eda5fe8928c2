/*
 * Lets a user without hands or controllers press things by looking at them. Each update asks
 * IsNeeded, then Target, and starts FillCircle when the target changes; that routine fills the
 * circle and presses at its end. _target holds what is being looked at, and _gazes whether there
 * is something to reset. Looking away stops the routine, so the next look starts from zero.
 */
#include "ui/headset/GazeRaycaster.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/input/Pointing.h"
#include "engine/picking/Picking.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/xr/Headset.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace {

void Press(const Handle<SceneObject>& target) {
    Pointing& pointing = Runtime::Current().Pointing();
    if (GetFrom<InputField>(target)) {
        pointing.Focus(nullptr); // it may have had the focus before anybody could write
        pointing.Focus(target);
        return;
    }
    if (const auto element = GetFrom<Selectable>(target))
        element->OnSubmit();
}

} // namespace

Handle<SceneObject> GazeRaycaster::Target() const {
    constexpr const char* Tag = "VRGazeInteractable";
    const Ray ray{Transform().Position(), Transform().Rotation() * Vector3(0, 0, 1)};
    const std::vector<Pointing::Hit> elements = Runtime::Current().Pointing().HitsAt(ray);
    // Any interface element on the ray hides the models behind it, even if neither it nor its
    // parents carry the tag.
    if (elements.empty()) {
        const auto model = Runtime::Current().Single<Picking>()->Cast(ray);
        const Handle<SceneObject> object = model ? &model->collider->Object() : nullptr;
        return object && object->Tag() == Tag ? object : nullptr;
    }
    for (const Engine::Transform* at = &elements.front().object->Transform(); at; at = at->Parent()) {
        if (at->Object().Tag() == Tag) // the ray meets a button's picture or text
            return at->Object();
    }
    return nullptr;
}

bool GazeRaycaster::IsNeeded() {
    const HeadsetReport& report = Runtime::Current().Headset().Now();
    const bool seesHands =
        std::ranges::any_of(report.hands, [](const HandReport& hand) { return hand.kind != HandKind::None; });
    // Hands seen once count until the headset is taken off, so the gaze doesn't take over whenever
    // they drop out of sight.
    _hasHands = report.isWorn && (_hasHands || seesHands);
    return report.isWorn && report.isHeard && !_hasHands;
}

void GazeRaycaster::OnUpdate(float seconds) {
    const bool isNeeded = IsNeeded();
    isNeeded ? _windows.Stay(Transform(), seconds) : _windows.MoveAlong();
    const Handle<SceneObject> target = isNeeded ? Target() : nullptr;
    if (!target)
        return LookAway();
    _gazes = true;
    // The circle for this target is already running or done; starting again each frame would never
    // let it fill.
    if (target == _target)
        return;
    _target = target;
    lastTargetName = target->Name();
    gazeControl.Stop();
    gazeControl = Start(FillCircle(target));
}

void GazeRaycaster::LookAway() {
    gazeControl.Stop();
    // This runs in every frame without a target, but resets only in the first.
    if (std::exchange(_gazes, false))
        ResetGazer();
}

void GazeRaycaster::OnDisabled() {
    _windows.MoveAlong();
    if (circle) // else it has gone first
        LookAway();
}

void GazeRaycaster::ResetGazer() {
    if (!circle)
        return Log::Error("Please assign target loading image, (ie. circle image)");
    circle->SetFillAmount(0);
    lastTargetName.clear();
    _target = nullptr;
}

Routine GazeRaycaster::FillCircle(Handle<SceneObject> target) {
    const auto fill = [this](float amount) {
        if (circle)
            circle->SetFillAmount(amount);
    };
    fill(0);
    co_await Seconds(delayInSeconds);
    // With a loadingTime of 2 and frames of half a second the circle shows 0.25, 0.5, 0.75 and 1.
    // A loadingTime of 0 skips the loop, and with it the division.
    for (float timer = 0; timer < loadingTime;) {
        co_await NextFrame();
        timer += Runtime::Current().FrameSeconds();
        fill(timer / loadingTime);
    }
    fill(1);
    Press(target);
    ResetGazer();
    // With _target empty, a button still looked at starts a new circle in the next update and is
    // pressed again. For others the target is put back, so OnUpdate sees no change until the user
    // looks elsewhere.
    if (!GetFrom<Button>(target))
        _target = target; // a toggle is switched once a look
}
