#pragma once

#include "anatomy/SavedPart.h"
#include "anatomy/Topographic.h"
#include "engine/Routine.h"
#include "interaction/camera/ShownThing.h"
#include "multiuser/bus/Arriving.h"
#include "multiuser/bus/RoomConnection.h"
#include "multiuser/wire/NetValues.h"
#include "scenes/SceneXML.h"

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Brings the host's workspace to the others in the room: to all of them when he has restored a scene or was
/// away, and to whoever enters. Parts that nobody has touched travel by their ids alone, the rest in batches
/// before the scene, and what scenes lack as actions behind it, which wait until the scene stands.
class SceneSync : public Engine::Tracked {
public:
    SceneSync();

    /// As soon as the workspace is whole.
    void ShareWithAll() { ShareWith(""); }

private:
    // The host's side.
    void ShareWith(const std::string& userId);
    static Engine::Routine Serve(Engine::Handle<SceneSync> self);
    void Send();

    // That of the others.
    using Ids = std::vector<std::string>;
    /// What brings back parts that the host has hidden, faded or replaced for a while.
    struct PartTools {
        Ids isolated, hidden, leftOut, beforeSwitch;
        std::vector<SavedPart> cuts;
        std::optional<std::int32_t> muscleLevel;
        ModelHolderNonVRTransformValues holder; // before the isolation
        Engine::Vector3 camera{0};
        std::optional<ShownThing> formerlyShown;
        // What one looks at now.
        std::optional<ShownThing> focused, shown;
        std::optional<Topographic::Kept> beforeRegions;
    };
    struct Arrival {
        SceneXML scene;
        PartTools tools;
        std::size_t changed = 0; // parts that somebody has touched
        bool isWhole = false;
    };
    void ReceiveParts(const std::vector<PartStateData>& parts, bool isFirst);
    void ReceiveScene(const NetValues& values);
    static Engine::Result<Arrival> Read(const NetValues& values);
    void AddParts();
    static Engine::Routine ShowArrivals(Engine::Handle<SceneSync> self);
    static void Show(Arrival arrival, const Engine::Moment& stands);
    static void Finish(const Ids& shownParts, const PartTools& tools);

    Ids _missing; // players who wait for the workspace; an empty id means all
    bool _isServing = false;

    std::vector<PartStateData> ReceivedParts;
    std::size_t _receivedCount = 0; // with those that this body lacks
    double _lastReceived = 0;
    std::optional<Arrival> _next;
    std::optional<Arriving> _arriving; // as long as there is one, or it is being shown
};

} // namespace Brantor::Anatomy
