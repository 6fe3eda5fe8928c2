#pragma once

#include "engine/Routine.h"
#include "multiuser/bus/Arriving.h"
#include "multiuser/bus/RoomConnection.h"
#include "scenes/BesideScene.h"
#include "scenes/RoomWorkspace.h"

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Tells the workspace to whoever in the room lacks it: somebody who enters or has lost the connection, and
/// all when a scene has been opened here. Parts that nobody has touched travel by their ids alone, the rest
/// in batches before the scene, and what scenes lack as actions behind it. Here, what comes like that repairs
/// what differs.
class SceneSync : public Engine::Tracked {
public:
    SceneSync();

    /// This user has opened another one.
    void ShareWithAll();

private:
    // For others.
    void ShareWith(const std::string& userId);
    static Engine::Routine Serve(Engine::Handle<SceneSync> self);
    bool IsReady() const;
    void Send();

    // From others.
    void ReceiveParts(const std::vector<PartStateData>& parts, bool isFirst);
    void ReceiveScene(const NetValues& values);
    static Engine::Routine AwaitParts(Engine::Handle<SceneSync> self);
    void Follow(RoomWorkspace there);
    void TakeBehind(int key, const NetValues& values);
    static Engine::Routine FinishLater(Engine::Handle<SceneSync> self);
    void Finish();
    void Cover();
    void Uncover();

    std::vector<std::string> _missing; // players who wait for the workspace; an empty id means all
    bool _isServing = false;

    std::vector<PartStateData> ReceivedParts;
    std::size_t _receivedCount = 0; // with those that this body lacks
    double _lastReceived = 0;
    std::optional<RoomWorkspace> _next;     // whose parts haven't all been told yet
    std::optional<Arriving> _arriving;      // as long as there is one
    std::optional<RoomWorkspace> _followed; // until all that it leads to is here
    StepsBeside _beside;                    // its actions
    std::size_t _missingBeside = 0;
    Engine::Running _finishing;

    bool _knowsRoom = true;   // what it shows
    bool _isCovered = false;  // until the first one stands
    std::string _openedScene; // or none; the same for all who go on with it
};

} // namespace Brantor::Anatomy
