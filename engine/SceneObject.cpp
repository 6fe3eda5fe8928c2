/*
 * Holds the components it owns as raw pointers, from `Attach` until the destructor disposes of
 * them, and hands changes of activity or life on to the scene, which runs the hooks.
 */
#include "engine/SceneObject.h"

#include "engine/Scene.h"

namespace Engine {

SceneObject::SceneObject(Engine::Scene& scene, std::string name) : _scene(&scene), _name(std::move(name)) {}

SceneObject::~SceneObject() {
    for (Component* component : _components) {
        component->_object = nullptr;
        Dispose(component);
    }
}

void SceneObject::SetLayer(int layer) {
    Require(layer >= 0 && layer < 32, "A layer lies between 0 and 31");
    _layer = layer;
    _scene->MarkVisibleChange();
}

void SceneObject::SetActive(bool active) {
    if (_active == active)
        return;
    _active = active;
    _scene->RefreshActive(*this);
}

void SceneObject::Destroy() {
    if (IsAlive())
        _scene->BeginDestroying(*this);
}

void SceneObject::Attach(std::unique_ptr<Component> component) {
    Require(IsAlive(), "Nothing is added to what has been destroyed");
    Component& added = *component.release();
    added._object = this;
    _components.push_back(&added);
    // Until the object has been woken the component is only stored; its hooks run later, with
    // those of the whole tree.
    if (!_wokenUp)
        return;
    added._created = true;
    _scene->Call(added, Scene::Hook::Created);
    // The creation hook may have destroyed the component it ran for.
    if (added.IsAlive())
        _scene->RefreshEnabled(added);
}

} // namespace Engine
