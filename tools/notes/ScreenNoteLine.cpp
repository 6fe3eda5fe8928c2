/*
 * Draws a line from a note's nearest corner to an end point; aiming and resetting only set that
 * end's state, then share one redraw.
 */
#include "tools/notes/ScreenNoteLine.h"

#include "engine/ui/Canvas.h"

#include <algorithm>
#include <optional>

using namespace Engine;

namespace Brantor::Tools {

void ScreenNoteLine::SetLinePosition(const Aim& aim) {
    const std::optional<Vector2> place = PointOn(*AsRect(&Transform()), aim);
    // An aim that yields no point leaves the line as it was.
    if (!place)
        return;
    _isOut = true;
    _linePointImage->Transform().SetLocalPosition(Vector3(*place, 0));
    // Comes last, since the corner is chosen by its distance to the end's new position.
    SetLinerendererInitialPosition();
}

void ScreenNoteLine::ResetLinePosition() {
    _isOut = false;
    SetLinerendererInitialPosition();
}

void ScreenNoteLine::SetLinerendererInitialPosition() {
    Engine::Transform& end = _linePointImage->Transform();
    end.Object().SetActive(_isOut);
    if (!_isOut) {
        end.SetPosition(_Handle->Transform().Position());
        return _uiLineRenderer->SetPoints({});
    }
    const auto distance = [&](const Handle<AnchoredRect>& corner) {
        return glm::distance(corner->Position(), end.Position());
    };
    // Needs at least one corner; of equally near ones the first wins.
    const Handle<AnchoredRect> start = *std::ranges::min_element(_LineRendererPos, {}, distance);
    // The corner is converted into this object's space; the end's local position must already be
    // in it.
    _uiLineRenderer->SetPoints(
        {Vector2(Transform().PointToLocal(start->Position())), Vector2(end.LocalPosition())});
}

void ScreenNoteLine::SetColor(const Color& color) {
    _uiLineRenderer->SetColor(color);
    _linePointImage->SetColor(color);
    _Handle->SetColor(color);
}

} // namespace Brantor::Tools
