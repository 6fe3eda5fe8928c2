#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"

#include <string>
#include <string_view>
#include <vector>

namespace Brantor::Anatomy {

enum class Gender { MALE, FEMALE, SHARED };
ENUMERATION(Gender, MALE, FEMALE, SHARED)

// Positions and angles (in degrees) are relative to the holder above: a part's to its subsystem, a
// subsystem's to its system.

struct SystemInfo {
    std::string _Id;
    std::vector<std::string> _PartListIds, _SubsystemListIds;
    RECORD(SystemInfo, _Id, _PartListIds, _SubsystemListIds)
};

struct SubSystemInfo {
    std::string _Id;
    Engine::Vector3 _LocalPosition, _LocalRotation;
    std::string _ParentSystemId;
    Gender _Gender = Gender::MALE;
    std::vector<std::string> _PartListIds;
    std::string _OppositeGenderId; // empty for none
    RECORD(SubSystemInfo, _Id, _LocalPosition, _LocalRotation, _ParentSystemId, _Gender, _PartListIds,
           _OppositeGenderId)
};

struct PartInfo {
    std::string _Id, _Address;
    Engine::Vector3 _LocalPosition, _LocalRotation;
    std::string _SubSystemId, _SystemId;
    Gender _Gender = Gender::MALE;
    std::string _OppositeGenderId; // empty for none
    std::vector<std::string> _SubpartsListIds;
    float _FadeAlphaValue = 0; // when not faded
    float _Fade = 0;
    std::string _MaterialName; // while faded
    RECORD(PartInfo, _Id, _Address, _LocalPosition, _LocalRotation, _SubSystemId, _SystemId, _Gender,
           _OppositeGenderId, _SubpartsListIds, _FadeAlphaValue, _Fade, _MaterialName)
};

struct SubPartInfo {
    std::string _Id, _ParentPartId;
    float _FadeAlphaValue = 0, _Fade = 0;
    std::string _MaterialName;
    RECORD(SubPartInfo, _Id, _ParentPartId, _FadeAlphaValue, _Fade, _MaterialName)
};

} // namespace Brantor::Anatomy

/// All systems of the body down to the subparts, as "Assets/AnatomyDataInfo.xml" lists them.
struct LoadAnatomyData {
    std::vector<Brantor::Anatomy::SystemInfo> _SystemInfos;
    std::vector<Brantor::Anatomy::SubSystemInfo> _SubSystemInfos;
    std::vector<Brantor::Anatomy::PartInfo> _PartInfos;
    std::vector<Brantor::Anatomy::SubPartInfo> _SubPartInfos;
    RECORD(LoadAnatomyData, _SystemInfos, _SubSystemInfos, _PartInfos, _SubPartInfos)

    /// A document that is refused changes nothing.
    Engine::Result<> LoadXMLFromString(std::string_view text);
};
