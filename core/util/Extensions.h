#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/Pointing.h"

#include <vector>

namespace Engine {
class InputField;
}

// Small things that many builders of windows do to objects of the engine.

struct TransformExtensions {
    /// Direct children that are switched on themselves, whatever their parents are.
    static int ChildCountActive(const Engine::Transform& transform);
};

struct RectTransformExtensions {
    /// The rectangle stays where it is.
    static void SetPivot(Engine::AnchoredRect& rect, const Engine::Vector2& pivot);
    /// Into the middle of its parent.
    static void RecenterLocally(Engine::AnchoredRect& rect);
    static std::vector<Engine::Vector2> ToVector2Array(const std::vector<Engine::Vector3>& points);
    static Engine::Vector2 GetV3fromV2(const Engine::Vector3& point) { return {point.x, point.y}; }
};

struct InputFieldExtension {
    /// Also gives it the focus.
    static void Clear(Engine::InputField& field);
};

enum class EventTriggerType { PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick };

struct EventTriggerExtensions {
    static void AddPointerEventTrigger(Engine::PointerHooks& trigger, EventTriggerType type,
                                       Engine::Action<> action);
};

struct ObjectExtensions {
    static bool GetActive(const Engine::SceneObject& object) { return object.IsActive(); }
};
