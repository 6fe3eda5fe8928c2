#include "tools/notes/ScreenNoteLinePanel.h"

#include "core/util/HelperFunctions.h"
#include "engine/Picking.h"
#include "engine/Runtime.h"
#include "interaction/CameraController.h"
#include "interaction/ISelectable.h"
#include "tools/notes/ScreenNote.h"

using namespace Engine;

namespace Brantor::Tools {

namespace {

constexpr float Furthest = 100; // metres

std::optional<PickHit> PartAt(const Vector2& pixel) {
    if (HelperFunctions::IsPointerOverUIElement(Runtime::Current().Pointing().HitsAt(pixel), InterfaceLayer))
        return std::nullopt;
    const Ray ray = CameraController::s_Instance()->_CameraRef->ScreenToRay(pixel);
    const std::optional<PickHit> hit =
        Runtime::Current().Single<Picking>()->Cast(ray, Picking::AllLayers, Furthest);
    return hit && hit->collider->Object().Get<ISelectable>() ? hit : std::nullopt;
}

} // namespace

void ScreenNoteLinePanel::OnDragBegin(const PointerEvent& event) {
    _screenNote->DetachTransform();
    OnDrag(event);
}

void ScreenNoteLinePanel::OnDrag(const PointerEvent& event) {
    _screenNote->_Line->SetLinePosition(event.position);
}

void ScreenNoteLinePanel::OnDragEnd(const PointerEvent& event) {
    if (const std::optional<PickHit> hit = PartAt(event.position))
        _screenNote->AttachTransform(hit->collider->Transform(), hit->corner);
    else
        _screenNote->DetachTransform();
}

} // namespace Brantor::Tools
