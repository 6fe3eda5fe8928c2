#pragma once

#include "anatomy/Topographic.h"
#include "engine/Result.h"
#include "multiuser/wire/NetValues.h"
#include "scenes/SceneXML.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// What is shown, as one program in a room tells it to another: a scene, and what brings back parts that have
/// been hidden, faded or replaced for a while. What scenes do without besides comes as actions.
struct RoomWorkspace {
    using Ids = std::vector<std::string>;

    SceneXML scene;
    std::string function; // of the menu; the last one when all are closed, and none while nothing is shown
    bool isFunctionOpen = false;
    Ids leftOut, beforeSwitch;
    std::int32_t muscleLevel = 0;
    std::optional<PartsBeforeRegions> beforeRegions;

    struct Isolation {
        Ids parts, hidden;
        ModelHolderNonVRTransformValues model; // before it
        Engine::Vector3 camera{0};
        std::optional<LookedAt> lookedAt;
    };
    std::optional<Isolation> isolation;

    static RoomWorkspace Now();

    // Parts that nobody has touched travel by their ids alone, the others by themselves.
    std::vector<PartStateData> ChangedParts() const;
    NetValues WithoutChangedParts() const;
    /// Refuses what no program would send.
    static Engine::Result<RoomWorkspace> ReadWithoutChangedParts(const NetValues& values);
    std::size_t missing = 0; // of them
    void AddChangedParts(const std::vector<PartStateData>& parts);
};

} // namespace Brantor::Anatomy
