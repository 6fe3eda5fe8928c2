#pragma once

#include "engine/Component.h"
#include "engine/Transform.h"

#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

namespace Engine {

enum class Inactive { Skip, Include };

/// The layer of everything whose place is an anchored rectangle, unless it is given another.
constexpr int InterfaceLayer = 5;

/// A thing in the scene: a name, a place, and components. The scene owns it.
class SceneObject final : public Tracked {
public:
    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    const std::string& Tag() const { return _tag; }
    void SetTag(std::string tag) { _tag = std::move(tag); }
    /// 0 to 31; cameras draw and rays hit by layer.
    int Layer() const { return _layer; }
    void SetLayer(int layer);

    Engine::Transform& Transform() const { return *_transform; }
    Engine::Scene& Scene() const { return *_scene; }

    /// Its own flag.
    bool IsSwitchedOn() const { return _active; }
    /// It and all above it.
    bool IsActive() const { return _activeInTree; }
    void SetActive(bool active);
    /// Gone at once for everybody who asks, out of its parent's children at once, freed at the end of the
    /// frame.
    void Destroy();

    template <class T> T& Add() {
        auto component = std::make_unique<T>();
        T& added = *component;
        Attach(std::move(component));
        return added;
    }
    /// `T` may be an interface. The searches go through the tree in order, the object itself first.
    template <class T> Handle<T> Get() const;
    template <class T> std::vector<Handle<T>> GetAll() const;
    template <class T> Handle<T> FindInChildren(Inactive inactive = Inactive::Skip) const;
    template <class T> std::vector<Handle<T>> FindAllInChildren(Inactive inactive = Inactive::Skip) const;
    template <class T> Handle<T> FindInParents() const;

    /// Takes a component made elsewhere. Its creation hook runs now, or together with the rest of a template.
    void Attach(std::unique_ptr<Component> component);
    const std::vector<Component*>& Components() const { return _components; }

private:
    friend class Component;
    friend class Scene;

    SceneObject(Engine::Scene& scene, std::string name);
    ~SceneObject() override;

    Engine::Scene* _scene;
    std::string _name, _tag;
    int _layer = 0;
    bool _active = true;
    bool _activeInTree = false;
    bool _wokenUp = false; // its creation hooks have run
    Engine::Transform* _transform = nullptr;
    std::vector<Component*> _components; // the transform first
};

template <class T> Handle<T> SceneObject::Get() const {
    for (Component* component : _components) {
        if (!component->IsAlive())
            continue;
        if constexpr (std::is_final_v<T>) {
            if (typeid(*component) == typeid(T))
                return static_cast<T*>(component);
        } else if (T* found = dynamic_cast<T*>(component)) {
            return found;
        }
    }
    return nullptr;
}

template <class T> std::vector<Handle<T>> SceneObject::GetAll() const {
    std::vector<Handle<T>> all;
    for (Component* component : _components) {
        if (T* found = component->IsAlive() ? dynamic_cast<T*>(component) : nullptr)
            all.push_back(found);
    }
    return all;
}

template <class T> Handle<T> SceneObject::FindInChildren(Inactive inactive) const {
    if (inactive == Inactive::Skip && !_activeInTree)
        return nullptr;
    if (Handle<T> found = Get<T>())
        return found;
    for (const Engine::Transform* child : _transform->Children()) {
        if (Handle<T> found = child->Object().FindInChildren<T>(inactive))
            return found;
    }
    return nullptr;
}

template <class T> std::vector<Handle<T>> SceneObject::FindAllInChildren(Inactive inactive) const {
    if (inactive == Inactive::Skip && !_activeInTree)
        return {};
    std::vector<Handle<T>> all = GetAll<T>();
    for (const Engine::Transform* child : _transform->Children()) {
        std::vector<Handle<T>> below = child->Object().FindAllInChildren<T>(inactive);
        all.insert(all.end(), below.begin(), below.end());
    }
    return all;
}

template <class T> Handle<T> SceneObject::FindInParents() const {
    for (const Engine::Transform* at = _transform; at; at = at->Parent()) {
        if (Handle<T> found = at->Object().Get<T>())
            return found;
    }
    return nullptr;
}

/// A component of an object that may be gone.
template <class T> Handle<T> GetFrom(const Handle<SceneObject>& object) {
    return object ? object->Get<T>() : nullptr;
}

} // namespace Engine
