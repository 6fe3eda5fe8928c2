#include "quiz_ui/ScrolledMiddle.h"

#include "engine/SceneObject.h"

#include <algorithm>

using namespace Engine;

void ScrolledMiddle::OnLateUpdate(float) {
    AnchoredRect& own = *AsRect(&Transform());
    const Vector2 room = own.ParentRect()->Size();
    const float share = room.y > room.x ? _share : 1;
    const float wanted = _Header->Height() + _Content->Height() + _Footer->Height();
    own.SetHeight(std::min(wanted, share * room.y - 2 * _margin));
    _View->SetOffsetMax({_View->OffsetMax().x, -_Header->Height()});
    _View->SetOffsetMin({_View->OffsetMin().x, _Footer->Height()});
}
