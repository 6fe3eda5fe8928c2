#pragma once

#include "anatomy/BodyRecords.h"
#include "anatomy/ContentLists.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// A part of a region. Where it belongs follows from its address, which ends with the names of its system,
/// its subsystem and itself.
struct RegionalPart : RemoteAssetItem {
    RegionalPart(std::string id, std::string address, const Engine::Vector3& position,
                 const Engine::Vector3& eulerAngles);

    Engine::Vector3 _Position, _EulerAngles, _Scale{1};
    std::string _SubSystemID, _SystemID;
    Gender _Gender = Gender::SHARED;
};

/// A subsystem of a region, with those of its parts that lie there.
struct RegionalSubSystemPart {
    RegionalSubSystemPart(std::string id, const Engine::Vector3& position);

    std::string _Id;
    Engine::Vector3 _Position;
    std::vector<std::string> _PartIds;
    std::string _SystemID; // of its parts
    Gender _Gender;

    void AssignSystemAndPart(const RegionalPart& part);
    /// For people.
    std::string ToString() const;
};

} // namespace Brantor::Anatomy
