#include "ui/widgets/HalfAtEdge.h"

#include "engine/ui/FingerRoom.h"
#include "engine/ui/ScrollView.h"

#include <algorithm>

using namespace Engine;

void HalfAtEdge::OnLaidOut() {
    constexpr float Divider = 40; // wider ones are buttons
    const FingerRoom& fingers = FingerRoom::Current();
    const ScrollView& view = *Object().Get<ScrollView>();
    HorizontalLayout& row = *view.Content()->Object().Get<HorizontalLayout>();
    if (!_authored)
        _authored = row.Spacing();

    const float room = view.Viewport()->Width();
    float spacing = *_authored, widths = float(row.Edges().left), gaps = 0, before = 0;
    const AnchoredRect* last = nullptr;
    for (const AnchoredRect* element : row.Elements()) {
        const float width = element->Width(), toMiddle = widths + width / 2;
        if (last)
            gaps += std::max(*_authored,
                             fingers.Between(last->Object(), last->Width(), element->Object(), width));
        if (last && width > Divider && toMiddle + gaps <= room) {
            const float wanted = (room - toMiddle) / before;
            spacing = wanted > fingers.gap ? wanted : *_authored; // fingers keep the buttons apart anyway
        }
        widths += width;
        ++before;
        last = element;
    }
    const bool isAllSeen = widths + gaps + float(row.Edges().right) <= room;
    row.SetSpacing(isAllSeen ? *_authored : spacing);
}
