#include "ui/menu/ShrinkToParent.h"

#include "engine/SceneObject.h"

using namespace Engine;

void ShrinkToParent::OnCreated() { _authoredSize = Object().Get<AnchoredRect>()->Size(); }

void ShrinkToParent::Shrink() {
    const Handle<AnchoredRect> own = Object().Get<AnchoredRect>();
    const auto* parent = dynamic_cast<const AnchoredRect*>(own->Parent());
    if (!parent || parent->Size() == _room)
        return;
    _room = parent->Size();
    own->SetSize(glm::min(_authoredSize, _room - Vector2(2 * _margin)));
}
