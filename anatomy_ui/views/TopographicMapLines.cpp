/*
 * Draws a line from a title to the nearest of its parts, worked out anew in each late update. The
 * title's place on the screen gives the start, the start decides which part is nearest, and both
 * then place the line and the mark at its end. Without a title in sight or a target, line and mark
 * are hidden.
 */
#include "anatomy_ui/views/TopographicMapLines.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"

using namespace Engine;

namespace {

Vector2 ScreenSize() { return Runtime::Current().Screen().Size(); }

/// In a card below the model, not in a column beside it.
bool IsBelowModel(const Rect& title) { return title.width > ScreenSize().x / 2; }

// Beside the model the line leaves from the edge that faces the middle: on a screen 1000 wide, a
// title from 100 to 300 has its centre at 200, so the line starts at 300.
Vector2 StartAt(const Rect& title) {
    if (IsBelowModel(title))
        return {title.x + title.height / 2, title.Top()};
    return {title.Center().x < ScreenSize().x / 2 ? title.Right() : title.x, title.Center().y};
}

} // namespace

void TopographicMapLines::OnLateUpdate(float) {
    const std::optional<Sight> title = _Panel1 ? SightOf(_Panel1->Object()) : std::nullopt;
    const std::optional<Vector2> target = title ? FindTarget(StartAt(title->area)) : std::nullopt;
    UILine->Object().SetActive(target.has_value());
    _Target->Object().SetActive(target.has_value());
    if (target)
        ShowLinesOnModel(title->area, *target);
}

std::optional<Vector2> TopographicMapLines::FindTarget(const Vector2& start) const {
    const Handle<Camera> camera = CameraController::s_Instance()->_CameraRef;
    std::optional<Vector2> nearest;
    for (const Handle<SceneObject>& part : parts) {
        if (!part || !camera)
            continue;
        const Vector3 pixel = camera->WorldToScreen(part->Transform().Position());
        const Vector2 place(pixel);
        // A depth of zero or less isn't in front of the camera, so such a part can't be a target.
        if (pixel.z > 0 && (!nearest || glm::distance(place, start) < glm::distance(*nearest, start)))
            nearest = place;
    }
    return nearest;
}

void TopographicMapLines::ShowLinesOnModel(const Rect& title, const Vector2& target) {
    const Vector2 start = StartAt(title);
    // Below the model the line first runs vertically to the target's height, then across. Beside
    // it, corner and start are the same point, which leaves one straight line.
    const Vector2 corner = IsBelowModel(title) ? Vector2(start.x, target.y) : start; // around the legs
    UILine->SetPoints({start / ScreenSize(), corner / ScreenSize(), target / ScreenSize()});
    _Target->SetLocalPosition(Vector3(Canvas::Of(Transform())->ScreenToCanvas(target), 0));
}
