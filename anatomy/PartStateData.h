#pragma once

#include "anatomy/BodyRecords.h"
#include "anatomy/ToolArtifact.h"
#include "multiuser/wire/WireForm.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// What a user has made of a part, as scenes store it and rooms share it. Its pose is relative to the holder
/// of its subsystem.
struct PartStateData {
    std::string _Id;
    bool _IsHidden = false, _IsFaded = false;
    Engine::Vector3 _LocalPositon{0}, _LocalRotation{0}, _LocalScale{0}; // degrees
    bool _IsFeatureMap = false;                                          // shown through its feature map
    bool _isAtStartingPosition = false;
    std::vector<ToolArtifact> _toolArtifacts;
    RECORD(PartStateData, _Id, _IsHidden, _IsFaded, _LocalPositon, _LocalRotation, _LocalScale, _IsFeatureMap,
           _isAtStartingPosition, _toolArtifacts)
    WIRE_FORM_OF(PartStateData, 249, 0, _LocalPositon, _IsHidden, _IsFaded, _LocalRotation, _IsFeatureMap,
                 _toolArtifacts, _isAtStartingPosition)
    static constexpr auto WirePartId = &PartStateData::_Id;

    PartStateData() = default;
    /// As the part is at first.
    explicit PartStateData(const PartInfo& partInfo) { ResetPartStateData(partInfo); }
    void ResetPartStateData(const PartInfo& partInfo);

    /// Rooms send only the ids of parts that nobody has touched; these carry no pose.
    bool HasPose() const { return _LocalPositon.x != 10000; }
};

} // namespace Brantor::Anatomy
