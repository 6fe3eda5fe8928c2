#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/input/Pointing.h"

#include <vector>

namespace Engine {
class InputField;
}

// Small things that many builders of windows do to objects of the engine.

struct TransformExtensions {
    /// Direct children that are switched on themselves.
    static int ChildCountActive(const Engine::Transform& transform);
};

struct RectTransformExtensions {
    /// The rectangle stays where it is.
    static void SetPivot(Engine::AnchoredRect& rect, const Engine::Vector2& pivot);
    /// In the middle of its parent.
    static void RecenterLocally(Engine::AnchoredRect& rect);
    static std::vector<Engine::Vector2> ToVector2Array(const std::vector<Engine::Vector3>& vectors);
    static Engine::Vector2 GetV3fromV2(const Engine::Vector3& vector) { return vector; }
};

struct InputFieldExtension {
    /// Also gives it the focus.
    static void Clear(Engine::InputField& field);
};

struct ObjectExtensions {
    static bool GetActive(const Engine::SceneObject& object);
};

enum class EventTriggerType { PointerEnter, PointerExit, PointerDown, PointerClick, Drag, Select };

struct EventTriggerExtensions {
    static void AddPointerEventTrigger(Engine::PointerHooks& trigger, EventTriggerType type,
                                       Engine::Action<> action);
};
