/*
 * Counts active children, moves pivots, flattens vectors, clears input fields and hooks plain
 * actions to pointer events, each call standing alone and keeping no state.
 */
#include "core/util/Extensions.h"

#include "engine/Runtime.h"
#include "engine/ui/InputField.h"

#include <algorithm>
#include <iterator>

using namespace Engine;

int TransformExtensions::ChildCountActive(const Transform& transform) {
    return int(std::ranges::count_if(transform.Children(),
                                     [](const Transform* child) { return child->Object().IsSwitchedOn(); }));
}

void RectTransformExtensions::SetPivot(AnchoredRect& rect, const Vector2& pivot) {
    // Going from pivot 0 to 0.5 on an unscaled width of 200 gives 200 * (0 - 0.5) = -100, so the
    // position below moves by +100 along the rectangle's own axis.
    const Vector2 offset = rect.Size() * (rect.Pivot() - pivot) * Vector2(rect.LocalScale());
    const Vector3 place = rect.LocalPosition() - rect.LocalRotation() * Vector3(offset, 0);
    // Comes after the offset is worked out, which still needs the old pivot.
    rect.SetPivot(pivot);
    rect.SetLocalPosition(place);
}

void RectTransformExtensions::RecenterLocally(AnchoredRect& rect) {
    rect.SetAnchors(Vector2(0.5f), Vector2(0.5f));
    rect.SetPivot(Vector2(0.5f));
    rect.SetAnchoredPosition(Vector2(0));
}

std::vector<Vector2> RectTransformExtensions::ToVector2Array(const std::vector<Vector3>& vectors) {
    std::vector<Vector2> flat;
    std::ranges::transform(vectors, std::back_inserter(flat), GetV3fromV2);
    return flat;
}

void InputFieldExtension::Clear(InputField& field) {
    Runtime::Current().Pointing().Focus(field.Object());
    field.SetText("");
}

bool ObjectExtensions::GetActive(const SceneObject& object) { return object.IsActive(); }

void EventTriggerExtensions::AddPointerEventTrigger(PointerHooks& trigger, EventTriggerType type,
                                                    Action<> action) {
    // Indexed by the value of `EventTriggerType`, so both lists must keep the same order, and a
    // new kind of event needs its entry here at the same place.
    constexpr Event<const PointerEvent&> PointerHooks::* Events[] = {
        &PointerHooks::OnEnter,   &PointerHooks::OnExit,    &PointerHooks::OnPressed,
        &PointerHooks::OnClicked, &PointerHooks::OnDragged, &PointerHooks::OnFocused};
    (trigger.*Events[std::size_t(type)]).Add([action = std::move(action)](const PointerEvent&) { action(); });
}
