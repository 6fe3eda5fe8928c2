#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Errand.h"
#include "engine/Routine.h"
#include "engine/SceneObject.h"

#include <cstdint>

/// What surrounds the user of a headset: nothing, their own room, or one of three places. The choice stays
/// from run to run.
class EnvironmentManager : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<EnvironmentManager> Instance();

    /// The next one.
    void CycleEnvironmets();
    /// Videos bring surroundings of their own: false hides these.
    void DisableEnvironmentOnVideoLoading(bool status);

private:
    enum Index : std::int32_t { Nothing, OwnRoom, FirstPlace };

    Engine::Routine Begin() override;
    Engine::Routine End() override;

    /// At the present index.
    Engine::Routine Spawn(Engine::Action<> onComplete);
    void Keep(Engine::SceneObject& environment, std::int32_t index);
    void Release();
    void SetBackground() const;
    void SetPassthrough(bool status) const;

    bool _isRunning = false;
    int _loads = 0; // behind the loading screen
    std::int32_t _currentEnviromentIndex = Nothing;
    Engine::Errand _late; // brings the present place when the connection is back
    Engine::Handle<Engine::SceneObject> _currentEnviromentObject;
};
