#include "ui/windows/DragArea.h"

#include "engine/SceneObject.h"

using namespace Engine;

namespace {

// The lower limit wins when the part is larger than the area and lies beyond it.
float Limited(float value, float lowest, float highest) {
    return value < lowest ? lowest : value > highest ? highest : value;
}

} // namespace

AnchoredRect& OutermostRect(Transform& from) {
    auto* outermost = dynamic_cast<AnchoredRect*>(&from);
    while (auto* parent = dynamic_cast<AnchoredRect*>(outermost->Parent()))
        outermost = parent;
    return *outermost;
}

void KeepInside(const AnchoredRect& area, AnchoredRect& window, const AnchoredRect& part) {
    const Rect outer = area.LocalRect(), inner = part.LocalRect();
    const Vector3 position = window.LocalPosition();
    window.SetLocalPosition({Limited(position.x, outer.x - inner.x, outer.Right() - inner.Right()),
                             Limited(position.y, outer.y - inner.y, outer.Top() - inner.Top()), position.z});
}
