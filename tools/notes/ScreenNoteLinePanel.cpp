/*
 * Lets the user pull a note's line to a selectable part, with the pointer or, in VR, with a
 * controller. Beginning a drag or a grab detaches the note; then the line's end follows the aim or
 * the hand, and the release casts a ray and attaches the note to the part it hits. A release that
 * hits no such part leaves the note detached.
 */
#include "tools/notes/ScreenNoteLinePanel.h"

#include "core/Platform.h"
#include "interaction/pointer/ModelPointer.h"
#include "interaction/selection/ISelectable.h"
#include "tools/notes/ScreenNote.h"

#include <utility>

using namespace Engine;

namespace Brantor::Tools {

namespace {

constexpr float HandLength = 0.5f; // from a controller to the line's end

/// Nothing for what is no part.
std::optional<PickHit> OnPart(std::optional<PickHit> hit) {
    return hit && hit->collider->Object().Get<ISelectable>() ? hit : std::nullopt;
}

Ray Along(const Engine::Transform& controller) {
    return {controller.Position(), controller.Rotation() * Vector3(0, 0, 1)};
}

} // namespace

void ScreenNoteLinePanel::OnDragBegin(const PointerEvent& event) {
    _screenNote->DetachTransform();
    OnDrag(event);
}

void ScreenNoteLinePanel::OnDrag(const PointerEvent& event) {
    if (!Platform::Current()._IsVR()) // where a hand does it
        _screenNote->_Line->SetLinePosition(event.aim);
}

void ScreenNoteLinePanel::OnDragEnd(const PointerEvent& event) {
    if (Platform::Current()._IsVR())
        return;
    // Over a window the ray isn't asked at all, so a part behind the window can't be hit through
    // it.
    const ModelPointer pointer(event.aim);
    if (const auto hit = pointer.IsOnWindow() ? std::nullopt : OnPart(pointer.Hit()))
        _screenNote->AttachTransform(hit->collider->Transform(), hit->corner);
    else
        _screenNote->DetachTransform();
}

void ScreenNoteLinePanel::OnGrab(Engine::Transform& controller) {
    _screenNote->DetachTransform();
    _grabbingController = controller;
}

void ScreenNoteLinePanel::OnGrabRelease() {
    // Emptied before the ray is cast, so that OnLateUpdate stops moving the line whether or not a
    // part is hit.
    const Handle<Engine::Transform> controller = std::exchange(_grabbingController, nullptr);
    if (const auto hit = controller ? OnPart(ModelPointer(Along(*controller)).Hit(HandLength)) : std::nullopt)
        _screenNote->AttachTransform(hit->collider->Transform());
    else
        _screenNote->DetachTransform();
}

void ScreenNoteLinePanel::OnLateUpdate(float) {
    if (_grabbingController)
        _screenNote->_Line->SetLinePosition(
            Vector2(_screenNote->View().WorldToScreen(Along(*_grabbingController).At(HandLength))));
}

} // namespace Brantor::Tools
