/*
 * Keeps the tree of objects and calls the components' hooks. A new object is hung into the tree
 * asleep and then woken; `RefreshActive` carries activity from parents to children, and
 * `RefreshEnabled` turns it into hooks and into entries of the lists for starting and updating.
 * Destroying only ends lives and queues what is gone; the last hooks and the freeing follow in
 * `FreeDestroyed`, at the frame's end or in `Clear`. Hooks may change the scene at any time, so
 * the loops that call them go over handles, indices or lists taken out beforehand.
 */
#include "engine/Scene.h"

#include "engine/AnchoredRect.h"
#include "engine/Log.h"
#include "engine/Text.h"

#include <algorithm>

namespace Engine {

Scene::Scene() = default;

Scene::~Scene() { Clear(); }

void Scene::Clear() {
    while (!_roots.empty())
        _roots.back()->Object().Destroy();
    FreeDestroyed();
    // Last, because the hooks called while freeing may have started more.
    _routines.StopAll();
}

SceneObject& Scene::Create(std::string name, Transform* parent) {
    SceneObject& object = CreateAsleep(std::move(name), std::make_unique<Transform>(), parent);
    WakeUp(object);
    return object;
}

SceneObject& Scene::CreateRect(std::string name, Transform* parent) {
    SceneObject& object = CreateAsleep(std::move(name), std::make_unique<AnchoredRect>(), parent);
    WakeUp(object);
    return object;
}

// Runs no hook: those of the components wait for `WakeUp`. The new object becomes the last of its
// siblings.
SceneObject& Scene::CreateAsleep(std::string name, std::unique_ptr<Transform> transform, Transform* parent) {
    Require(!parent || parent->IsAlive(), "Nothing is made below what has been destroyed");
    auto* object = new SceneObject(*this, std::move(name));
    ++_objectCount;
    // Noted before `Attach` takes over the ownership.
    object->_transform = transform.get();
    if (dynamic_cast<AnchoredRect*>(transform.get()))
        object->_layer = InterfaceLayer;
    object->Attach(std::move(transform));
    auto& siblings = parent ? parent->_children : _roots;
    object->_transform->_parent = parent;
    siblings.push_back(object->_transform);
    return *object;
}

void Scene::WakeUp(SceneObject& top) {
    // Creation hooks first, for the whole tree: a hook may ask any other component for what it holds.
    std::vector<Handle<Component>> all;
    const auto collect = [&](const auto& self, SceneObject& object) -> void {
        // An object already awake adds nothing, but its children are still visited, as some of
        // them may be asleep.
        if (!object._wokenUp)
            all.insert(all.end(), object._components.begin(), object._components.end());
        object._wokenUp = true;
        for (Transform* child : object._transform->_children)
            self(self, child->Object());
    };
    collect(collect, top);
    for (const Handle<Component>& component : all) {
        // An earlier hook may have destroyed this component or woken it already. The flag goes up
        // before the call, so that the hook runs once even then.
        if (component && !component->_created) {
            component->_created = true;
            Call(*component, Hook::Created);
        }
    }
    // Enabling waits until all creation hooks have run, and is left out if one of them destroyed
    // the top.
    if (top.IsAlive())
        RefreshActive(top);
    MarkVisibleChange();
}

Handle<SceneObject> Scene::Find(std::string_view path) const {
    const auto [first, rest] = SplitOnce(path, '/');
    for (Transform* root : _roots) {
        if (root->Object().Name() != first)
            continue;
        if (rest.empty())
            return root->Object();
        // Roots may share a name: for "a/b", an "a" without a "b" doesn't end the search.
        if (const Handle<Transform> found = root->Find(rest))
            return found->Object();
    }
    return nullptr;
}

void Scene::StartComponents() {
    while (!_toStart.empty()) { // hooks make further components
        const std::vector<Handle<Component>> waiting = std::move(_toStart);
        _toStart.clear();
        for (const Handle<Component>& component : waiting) {
            // One disabled before its start is passed over unmarked, and `RefreshEnabled` queues
            // it again later. One queued twice, by being enabled twice, still starts once.
            if (!component || !component->_enabledNow || component->_started)
                continue;
            component->_started = true;
            Call(*component, Hook::Started);
        }
    }
}

void Scene::Update(float seconds) {
    // Counted beforehand, so what is listed by an update gets none before the next frame. An index
    // stays good when the vector grows; an iterator might not.
    const std::size_t count = _updated.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Handle<Component> component = _updated[i];
        if (!component || !component->_enabledNow || !component->_started || !component->_updates)
            continue;
        try {
            component->OnUpdate(seconds);
        } catch (...) {
            Log::Exception("An update failed");
        }
    }
}

void Scene::LateUpdate(float seconds) {
    const std::size_t count = _updated.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Handle<Component> component = _updated[i];
        if (!component || !component->_enabledNow || !component->_started || !component->_lateUpdates)
            continue;
        try {
            component->OnLateUpdate(seconds);
        } catch (...) {
            Log::Exception("A late update failed");
        }
    }
    // Tidied only after both passes, so that no entry shifts beneath them. Lowering `_listed` lets
    // `ListForUpdates` take the component in again; one disabled and enabled again before this
    // point simply keeps its place.
    std::erase_if(_updated, [](const Handle<Component>& component) {
        if (!component)
            return true;
        const bool wanted = component->_enabledNow && (component->_updates || component->_lateUpdates);
        component->_listed = wanted;
        return !wanted;
    });
}

void Scene::EndFrame() {
    _routines.EndFrame();
    FreeDestroyed();
}

// What a hook throws ends here in the log, so the walk that called it goes on with the others.
void Scene::Call(Component& component, Hook hook) {
    try {
        switch (hook) {
        case Hook::Created:
            return component.OnCreated();
        case Hook::Enabled:
            return component.OnEnabled();
        case Hook::Started:
            return component.OnStarted();
        case Hook::Disabled:
            return component.OnDisabled();
        case Hook::Destroyed:
            return component.OnDestroyed();
        }
    } catch (...) {
        Log::Exception("A component of \"" + component.Object().Name() + "\" failed", &component);
    }
}

void Scene::RefreshActive(SceneObject& object) {
    if (!object._wokenUp || !object.IsAlive())
        return;
    const Transform* parent = object._transform->_parent;
    const bool active = object._active && (!parent || parent->Object()._activeInTree);
    // The walk ends where nothing changes: a child switched off itself stays inactive when its
    // parent goes off, and its own children aren't visited.
    if (active == object._activeInTree)
        return;
    object._activeInTree = active;
    MarkVisibleChange();
    if (object._transform->_parent)
        object._transform->_parent->Announce(News::Size);
    // Copied as handles, because the hooks called below may add or destroy components.
    const std::vector<Handle<Component>> components(object._components.begin(), object._components.end());
    for (const Handle<Component>& component : components) {
        if (component)
            RefreshEnabled(*component);
    }
    const std::vector<Handle<Transform>> children(object._transform->_children.begin(),
                                                  object._transform->_children.end());
    for (const Handle<Transform>& child : children) {
        if (child)
            RefreshActive(child->Object());
    }
}

void Scene::RefreshEnabled(Component& component) {
    // Comes before the comparison, so that a component already disabled also loses its routines
    // when its object goes inactive. Disabling the component alone leaves them running.
    if (!component._object->_activeInTree)
        component.StopRoutines();
    const bool enabled =
        component._created && component._enabled && component.IsAlive() && component._object->_activeInTree;
    if (enabled == component._enabledNow)
        return;
    // Set before the hook is called: one that switches its own component again is then compared
    // with the new state.
    component._enabledNow = enabled;
    MarkVisibleChange();
    component._object->_transform->Announce(News::Size);
    if (!enabled)
        return Call(component, Hook::Disabled);
    // Starting happens once; a component enabled again later is only updated again.
    if (!component._started)
        _toStart.push_back(component);
    ListForUpdates(component);
    Call(component, Hook::Enabled);
}

void Scene::ListForUpdates(Component& component) {
    if (!component._enabledNow || std::exchange(component._listed, true))
        return;
    _updated.push_back(component);
}

void Scene::BeginDestroying(SceneObject& object) {
    object._transform->Detach();
    MarkVisibleChange();
    // All lives in the tree end before the first routine is stopped, so whatever runs while
    // stopping finds the whole tree gone, not half of it.
    const auto end = [&](const auto& self, SceneObject& gone) -> void {
        gone.EndLife();
        for (Component* component : gone._components)
            component->EndLife();
        for (Transform* child : gone._transform->_children)
            self(self, *child->_object);
    };
    end(end, object);
    const auto stop = [&](const auto& self, SceneObject& gone) -> void {
        for (Component* component : gone._components)
            component->StopRoutines();
        for (Transform* child : gone._transform->_children)
            self(self, *child->_object);
    };
    stop(stop, object);
    // Only the top is queued; `FreeDestroyed` reaches the others through the children.
    _goneObjects.push_back(&object);
}

void Scene::BeginDestroying(Component& component) {
    component.EndLife();
    component.StopRoutines();
    MarkVisibleChange();
    component._object->_transform->Announce(News::Size);
    _goneComponents.push_back(&component);
}

void Scene::FreeDestroyed() {
    // Each flag is lowered before its hook, so neither hook comes twice, and a component that was
    // never created gets no farewell.
    const auto leave = [this](Component& component) {
        if (std::exchange(component._enabledNow, false))
            Call(component, Hook::Disabled);
        if (std::exchange(component._created, false))
            Call(component, Hook::Destroyed);
    };
    while (!_goneComponents.empty() || !_goneObjects.empty()) { // hooks may destroy more
        for (Component* component : std::exchange(_goneComponents, {})) {
            leave(*component);
            // Let go only after the hooks, since `Call` needs the object's name for the log if one
            // fails.
            std::erase(component->_object->_components, component);
            component->_object = nullptr;
            Tracked::Dispose(component);
        }
        for (SceneObject* object : std::exchange(_goneObjects, {})) {
            std::vector<SceneObject*> tree{object};
            // The list grows while it is walked, which puts each parent before its children.
            for (std::size_t i = 0; i < tree.size(); ++i) {
                for (Transform* child : tree[i]->_transform->_children)
                    tree.push_back(child->_object);
            }
            for (SceneObject* gone : tree) {
                // By index, as a hook may add a component to the object while it is being left.
                for (std::size_t i = 0; i < gone->_components.size(); ++i)
                    leave(*gone->_components[i]);
            }
            // Single components destroyed by those hooks belong to this tree and go with it.
            std::erase_if(_goneComponents, [&](Component* component) {
                return std::find(tree.begin(), tree.end(), component->_object) != tree.end();
            });
            _objectCount -= tree.size();
            // From the back, so that children are disposed of before their parents.
            for (auto gone = tree.rbegin(); gone != tree.rend(); ++gone)
                Tracked::Dispose(*gone);
        }
    }
}

} // namespace Engine
