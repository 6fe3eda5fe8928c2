#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/input/Pointing.h"

namespace Engine {
class InputField;
}

// Small things that many builders of windows do to objects of the engine.

struct RectTransformExtensions {
    /// The rectangle stays where it is.
    static void SetPivot(Engine::AnchoredRect& rect, const Engine::Vector2& pivot);
};

struct InputFieldExtension {
    /// Also gives it the focus.
    static void Clear(Engine::InputField& field);
};

enum class EventTriggerType { PointerEnter, PointerExit };

struct EventTriggerExtensions {
    static void AddPointerEventTrigger(Engine::PointerHooks& trigger, EventTriggerType type,
                                       Engine::Action<> action);
};
