#include "ui/menu/ShrinkToParent.h"

#include "engine/SceneObject.h"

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
    if (!parent || (parent->Size() == _room && height == _wantedSize.y))
        return;
    _room = parent->Size();
    _wantedSize.y = height;
    own->SetSize(glm::min(_wantedSize, _room - Vector2(2 * _margin)));
}
