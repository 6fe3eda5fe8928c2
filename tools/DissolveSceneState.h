#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "multiuser/wire/WireForm.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Whether the cut goes through a body system.
struct FunctionDissolvedData {
    std::string _FunctionId;
    bool _IsDissolved = false;
    RECORD(FunctionDissolvedData, _FunctionId, _IsDissolved)
    WIRE_FORM(247, 0)
};

/// The cut through the body, as scenes store it. What the plane's up axis leads to stays.
struct DissolveSceneState {
    bool _IsActive = false, _IsVisible = false;
    Engine::Vector3 _StartPos{0}; // the plane's place in the model
    Engine::Vector3 _EndPos{0};   // how it is turned there, in degrees
    std::vector<FunctionDissolvedData> _Filters;
    RECORD(DissolveSceneState, _IsActive, _IsVisible, _StartPos, _EndPos, _Filters)
    WIRE_FORM(246, 8)
};

/// The same for headsets, whose plane stands in the world.
struct DissolveSceneStateVR {
    bool _IsActive = false, _IsVisible = false;
    Engine::Vector3 _PlanePosition{0}, _PlaneRotation{0}; // degrees
    std::vector<FunctionDissolvedData> _Filters;
    RECORD(DissolveSceneStateVR, _IsActive, _IsVisible, _PlanePosition, _PlaneRotation, _Filters)
    WIRE_FORM(244, 8)
};

} // namespace Brantor::Anatomy
