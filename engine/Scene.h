#pragma once

#include "engine/SceneObject.h"
#include "engine/Scheduler.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// The tree of all objects, and what happens to them in a frame.
class Scene {
public:
    Scene();
    ~Scene();
    /// Destroys all objects and ends all routines.
    void Clear();

    SceneObject& Create(std::string name, Transform* parent = nullptr);
    /// The object's place is an anchored rectangle.
    SceneObject& CreateRect(std::string name, Transform* parent = nullptr);

    /// For those who build whole trees: made without hooks, which run in `WakeUp`, for the entire tree in
    /// order.
    SceneObject& CreateAsleep(std::string name, std::unique_ptr<Transform> transform, Transform* parent);
    void WakeUp(SceneObject& top);

    const std::vector<Transform*>& Roots() const { return _roots; }
    /// By name or path, inactive ones too.
    Handle<SceneObject> Find(std::string_view path) const;
    template <class T> Handle<T> FindComponent(Inactive inactive = Inactive::Skip) const;
    std::size_t ObjectCount() const { return _objectCount; }

    Scheduler& Routines() { return _routines; }

    /// The parts of a frame, in this order.
    void BeginFrame(float seconds) { _routines.BeginFrame(seconds); }
    void StartComponents();
    void Update(float seconds);
    void AdvanceRoutines() { _routines.Advance(); }
    void LateUpdate(float seconds);
    /// Wakes the routines that wait for the end of the frame, then frees what was destroyed.
    void EndFrame();

    /// Something that a camera could show is different now.
    void MarkVisibleChange() { ++_visibleChanges; }
    /// Grows with every one.
    std::uint64_t VisibleChanges() const { return _visibleChanges; }
    bool TakeVisibleChange() { return std::exchange(_shownChanges, _visibleChanges) != _visibleChanges; }

private:
    friend class Component;
    friend class SceneObject;
    friend class Transform;

    enum class Hook { Created, Enabled, Started, Disabled, Destroyed };
    void Call(Component& component, Hook hook);
    void RefreshActive(SceneObject& object);
    void RefreshEnabled(Component& component);
    void ListForUpdates(Component& component);
    void BeginDestroying(SceneObject& object);
    void BeginDestroying(Component& component);
    void FreeDestroyed();

    Scheduler _routines;
    std::vector<Transform*> _roots;
    std::vector<Handle<Component>> _toStart, _updated;
    std::vector<Component*> _goneComponents;
    std::vector<SceneObject*> _goneObjects;
    std::size_t _objectCount = 0;
    std::uint64_t _visibleChanges = 1, _shownChanges = 0;
};

template <class T> Handle<T> Scene::FindComponent(Inactive inactive) const {
    for (const Transform* root : _roots) {
        if (Handle<T> found = root->Object().FindInChildren<T>(inactive))
            return found;
    }
    return nullptr;
}

} // namespace Engine
