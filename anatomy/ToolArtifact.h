#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "multiuser/wire/WireForm.h"

#include <string>

namespace Brantor::Anatomy {

/// A mark that a tool has set on a part. Its pose is relative to that part.
struct ToolArtifact {
    int _PoolType = 0; // the tool
    std::string _PartId;
    Engine::Vector3 _LocalPosition{0}, _LocalRotation{0}, _LocalScale{1}; // degrees
    Engine::Color _Color;
    std::string _ArtId;
    RECORD(ToolArtifact, _PoolType, _PartId, _LocalPosition, _LocalRotation, _LocalScale, _Color, _ArtId)
    WIRE_FORM(252, 16)
};

} // namespace Brantor::Anatomy
