/*
 * Shifts and enlarges an authored element once, at its creation, and leaves it alone where fingers
 * need no room.
 */
#include "ui/widgets/ForFingers.h"

#include "engine/SceneObject.h"
#include "engine/ui/FingerRoom.h"
#include "engine/ui/Layout.h"

using namespace Engine;

void ForFingers::OnCreated() {
    if (!FingerRoom::Current().IsNeeded())
        return;
    AnchoredRect& area = *AsRect(&Transform());
    area.SetAnchoredPosition(area.AnchoredPosition() + _moved);
    area.SetSizeDelta(area.SizeDelta() + _grown);
    if (const Handle<LayoutGroup> layout = Object().Get<LayoutGroup>(); layout && _paddedRight > 0) {
        Padding edges = layout->Edges();
        edges.right += _paddedRight;
        layout->SetEdges(edges);
    }
    const Handle<LayoutElement> wish = Object().Get<LayoutElement>();
    // The preferred height grows with the area: 30 and a `_grown.y` of 12 make 42. One below 0
    // stays as it is.
    if (wish && wish->Preferred().y >= 0)
        wish->SetPreferred(wish->Preferred() + Vector2(0, _grown.y));
}
