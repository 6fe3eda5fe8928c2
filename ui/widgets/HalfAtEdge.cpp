/*
 * Walks along the row once, adding up widths and gaps, and finds the last button whose middle
 * still fits into the view. The spacing is then stretched until that middle lies on the view's
 * edge.
 */
#include "ui/widgets/HalfAtEdge.h"

#include "engine/ui/FingerRoom.h"
#include "engine/ui/ScrollView.h"

#include <algorithm>

using namespace Engine;

void HalfAtEdge::OnLaidOut() {
    constexpr float Divider = 40;               // wider ones are buttons
    constexpr float Half = 0.5f, Nearly = 0.2f; // of one, whose icon and text are in its middle
    const FingerRoom& fingers = FingerRoom::Current();
    const ScrollView& view = *Object().Get<ScrollView>();
    HorizontalLayout& row = *view.Content()->Object().Get<HorizontalLayout>();
    // Kept from the first layout, because `SetSpacing` below overwrites it and later passes would
    // build on their own result.
    if (!_authored)
        _authored = row.Spacing();

    const float room = view.Viewport()->Width();
    float spacing = *_authored, widths = float(row.Edges().left), gaps = 0, before = 0;
    const AnchoredRect* last = nullptr;
    for (const AnchoredRect* element : row.Elements()) {
        const float width = element->Width(), toMiddle = widths + width * Half;
        if (last)
            gaps += std::max(*_authored,
                             fingers.Between(last->Object(), last->Width(), element->Object(), width));
        const float more = (room - toMiddle - gaps) / width; // than half of it is seen
        if (last && width > Divider && more >= 0) {
            // Three buttons of 80 in a room of 300, without a left edge: the third's middle is at
            // 200, so two gaps share 100 and get 50 each.
            const float wanted = (room - toMiddle) / before;
            // Fingers keep the buttons apart anyway.
            spacing = more > Nearly && wanted > fingers.gap ? wanted : *_authored;
        }
        widths += width;
        ++before;
        last = element;
    }
    // Nothing is hidden then, so there is nothing to hint at.
    const bool isAllSeen = widths + gaps + float(row.Edges().right) <= room;
    row.SetSpacing(isAllSeen ? *_authored : spacing);
}
