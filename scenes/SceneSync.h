#pragma once

#include "engine/Routine.h"
#include "multiuser/wire/NetValues.h"
#include "scenes/SceneXML.h"

#include <vector>

namespace Brantor::Anatomy {

/// Brings a scene that the host of a room has restored to the others there, notes and all. Parts that nobody
/// has touched travel by their ids alone, and the rest in batches before the scene.
class SceneSync : public Engine::Tracked {
public:
    SceneSync();

    void Send(SceneXML scene);

private:
    static Engine::Routine SceneSyncSender(SceneXML scene);
    static Engine::Routine SceneLoadListener(Engine::Handle<SceneSync> self, SceneXML scene, int changed);
    void ReceiveScene(const NetValues& values);

    std::vector<PartStateData> ReceivedParts; // those that somebody has touched
};

} // namespace Brantor::Anatomy
