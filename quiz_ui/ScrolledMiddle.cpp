/*
 * Sets the window's height on each late update, and fits the view between header and footer.
 * Callers measure new content with MeasureContent and can pass the tallest height to
 * KeepFooterFor.
 */
#include "quiz_ui/ScrolledMiddle.h"

#include "engine/SceneObject.h"
#include "engine/ui/Layout.h"

#include <algorithm>
#include <utility>

using namespace Engine;

float ScrolledMiddle::MeasureContent() {
    LayOutNow(*_Content);
    return _Content->Height();
}

void ScrolledMiddle::OnLateUpdate(float) {
    AnchoredRect& own = *AsRect(&Transform());
    const Vector2 room = own.ParentRect()->Size();
    const float share = room.y > room.x ? _share : 1;
    const auto heightFor = [&](float content) {
        return std::min(_Header->Height() + content + _Footer->Height(), share * room.y - 2 * _margin);
    };
    const float height = heightFor(_Content->Height()), tallest = heightFor(_tallestContent);
    own.SetHeight(height);
    // With the pivot at 0.5, a tallest height of 600 and a present one of 400, the window goes
    // down by 100 and its lower edge stays put. Only the change since the last update is applied,
    // so that the shift doesn't add up.
    const float lowered = own.Pivot().y * std::max(tallest - height, 0.0f);
    own.SetAnchoredPosition(own.AnchoredPosition() - Vector2(0, lowered - std::exchange(_lowered, lowered)));
    _View->SetOffsetMax({_View->OffsetMax().x, -_Header->Height()});
    _View->SetOffsetMin({_View->OffsetMin().x, _Footer->Height()});
}
