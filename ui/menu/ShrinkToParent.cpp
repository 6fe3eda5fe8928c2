#include "ui/menu/ShrinkToParent.h"

#include "engine/SceneObject.h"

#include <algorithm>

using namespace Engine;

void ShrinkToParent::OnEnabled() {
    if (_wantedSize == Vector2(0)) // fingers may have made it larger than its template says
        _wantedSize = Object().Get<AnchoredRect>()->Size();
    Shrink();
}

void ShrinkToParent::Shrink() {
    const Handle<AnchoredRect> own = Object().Get<AnchoredRect>();
    const auto* parent = dynamic_cast<const AnchoredRect*>(own->Parent());
    const float height = _content ? _content->Height() : _wantedSize.y;
    if (!parent || (parent->Size() == _room && height == _wantedSize.y && own->Size() == _shrunk))
        return;
    _room = parent->Size();
    _wantedSize.y = height;
    const bool standsAtBottom = own->AnchorMax().y == 0 && own->Pivot().y == 0;
    const Vector2 begin(_margin, standsAtBottom ? std::max(own->AnchoredPosition().y, _margin) : _margin);
    own->SetSize(glm::min(_wantedSize, _room - begin - _margin));
    _shrunk = own->Size();
}
