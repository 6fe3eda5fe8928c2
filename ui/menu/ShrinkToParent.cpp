/*
 * Fits a window into its parent on every late update, from a wanted size that is remembered apart
 * from the current one.
 */
#include "ui/menu/ShrinkToParent.h"

#include "engine/SceneObject.h"

#include <algorithm>

using namespace Engine;

void ShrinkToParent::OnEnabled() {
    // Zero means not read yet. Reading again on a later enabling could take a shrunken size for
    // the wanted one.
    if (_wantedSize == Vector2(0)) // fingers may have made it larger than its template says
        _wantedSize = Object().Get<AnchoredRect>()->Size();
    Shrink();
}

void ShrinkToParent::Shrink() {
    constexpr float Rounding = 0.01f;
    const Handle<AnchoredRect> own = Object().Get<AnchoredRect>();
    const auto* parent = dynamic_cast<const AnchoredRect*>(own->Parent());
    if (!parent)
        return;
    if (_content)
        _wantedSize.y = _content->Height();
    const bool standsAtBottom = own->AnchorMax().y == 0 && own->Pivot().y == 0;
    const Vector2 begin(_margin, standsAtBottom ? std::max(own->AnchoredPosition().y, _margin) : _margin);
    // With a parent 400 high, a margin of 10 and a lower edge at 50, the height is at most 400 -
    // 50 - 10 = 340.
    const Vector2 size = glm::min(_wantedSize, parent->Size() - begin - _margin);
    // Spares the layout a new size when only rounding differs.
    if (glm::distance(own->Size(), size) > Rounding)
        own->SetSize(size);
}
