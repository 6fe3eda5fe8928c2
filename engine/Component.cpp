#include "engine/Component.h"

#include "engine/Log.h"
#include "engine/Scene.h"

namespace Engine {

SceneObject& Component::Object() const {
    Require(_object != nullptr, "A component is asked for its object only while that exists");
    return *_object;
}

Transform& Component::Transform() const { return Object().Transform(); }
Scene& Component::Scene() const { return Object().Scene(); }

void Component::SetEnabled(bool enabled) {
    if (_enabled == enabled)
        return;
    _enabled = enabled;
    Scene().RefreshEnabled(*this);
}

bool Component::IsActive() const { return _enabled && IsAlive() && _object && _object->IsActive(); }

void Component::Destroy() {
    Require(dynamic_cast<Engine::Transform*>(this) == nullptr, "A transform is destroyed with its object");
    if (IsAlive())
        Scene().BeginDestroying(*this);
}

Running Component::Start(Routine routine) {
    if (!IsAlive() || !Object().IsActive()) {
        Log::Error("A routine was started on an inactive object", this);
        return {};
    }
    ForgetEndedRoutines();
    const Running running = Scene().Routines().Prepare(std::move(routine));
    _routines.push_back(running); // its first step may end this component
    Scene().Routines().Begin(running);
    return running;
}

void Component::StopRoutines() {
    const std::vector<Running> routines = std::move(_routines);
    _routines.clear();
    for (const Running& running : routines)
        running.Stop();
}

void Component::ForgetEndedRoutines() {
    std::erase_if(_routines, [](const Running& running) { return running.HasEnded(); });
}

void Component::ResumeUpdates() {
    if (!std::exchange(_updates, true))
        Scene().ListForUpdates(*this);
}

void Component::OnUpdate(float) { _updates = false; }
void Component::OnLateUpdate(float) { _lateUpdates = false; }

} // namespace Engine
