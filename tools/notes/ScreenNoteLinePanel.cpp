#include "tools/notes/ScreenNoteLinePanel.h"

#include "core/Platform.h"
#include "core/util/HelperFunctions.h"
#include "engine/Picking.h"
#include "engine/Runtime.h"
#include "interaction/ISelectable.h"
#include "tools/notes/ScreenNote.h"

#include <utility>

using namespace Engine;

namespace Brantor::Tools {

namespace {

constexpr float Furthest = 100;    // metres, for the pointer
constexpr float HandLength = 0.5f; // from a controller to the line's end

std::optional<PickHit> PartOn(const Ray& ray, float furthest) {
    const std::optional<PickHit> hit =
        Runtime::Current().Single<Picking>()->Cast(ray, Picking::AllLayers, furthest);
    return hit && hit->collider->Object().Get<ISelectable>() ? hit : std::nullopt;
}

bool IsOnWindow(const Vector2& pixel) {
    return HelperFunctions::IsPointerOverUIElement(Runtime::Current().Pointing().HitsAt(pixel),
                                                   InterfaceLayer);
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
        _screenNote->_Line->SetLinePosition(event.position);
}

void ScreenNoteLinePanel::OnDragEnd(const PointerEvent& event) {
    if (Platform::Current()._IsVR())
        return;
    const auto hit = IsOnWindow(event.position)
                         ? std::nullopt
                         : PartOn(_screenNote->View().ScreenToRay(event.position), Furthest);
    if (hit)
        _screenNote->AttachTransform(hit->collider->Transform(), hit->corner);
    else
        _screenNote->DetachTransform();
}

void ScreenNoteLinePanel::OnGrab(Engine::Transform& controller) {
    _screenNote->DetachTransform();
    _grabbingController = controller;
}

void ScreenNoteLinePanel::OnGrabRelease() {
    const Handle<Engine::Transform> controller = std::exchange(_grabbingController, nullptr);
    if (const auto hit = controller ? PartOn(Along(*controller), HandLength) : std::nullopt)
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
