#include "core/util/Extensions.h"

#include "engine/Runtime.h"
#include "engine/ui/InputField.h"

using namespace Engine;

void RectTransformExtensions::SetPivot(AnchoredRect& rect, const Vector2& pivot) {
    const Vector2 offset = rect.Size() * (rect.Pivot() - pivot) * Vector2(rect.LocalScale());
    const Vector3 place = rect.LocalPosition() - rect.LocalRotation() * Vector3(offset, 0);
    rect.SetPivot(pivot);
    rect.SetLocalPosition(place);
}

void InputFieldExtension::Clear(InputField& field) {
    Runtime::Current().Pointing().Focus(field.Object());
    field.SetText("");
}

void EventTriggerExtensions::AddPointerEventTrigger(PointerHooks& trigger, EventTriggerType type,
                                                    Action<> action) {
    Event<const PointerEvent&>& event =
        type == EventTriggerType::PointerEnter ? trigger.OnEnter : trigger.OnExit;
    event.Add([action = std::move(action)](const PointerEvent&) { action(); });
}
