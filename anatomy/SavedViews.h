#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"

#include <string>
#include <string_view>
#include <vector>

// How the model and the camera stand in a view that an author has saved. A document that is refused changes
// nothing.

namespace Brantor::DevelopmentTools {

struct SavedPose {
    Engine::Vector3 ModelPosition;
    Engine::Quaternion ModelRotation;
    Engine::Vector3 CameraPosition;
    RECORD(SavedPose, ModelPosition, ModelRotation, CameraPosition)
};

/// Of a region or an action. A region's parts are texts of `SavedPart`, an action's are bare ids.
struct Precon : SavedPose {
    std::vector<std::string> Parts;
    RECORD_ON(SavedPose, Precon, Parts)

    Engine::Result<> LoadXMLFromTextAsset(std::string_view text);
};

/// Of a microscopic model.
struct Micro : SavedPose {
    bool Dissect = false;
    std::vector<std::string> Parts;
    RECORD_ON(SavedPose, Micro, Dissect, Parts)

    Engine::Result<> LoadXMLFromTextAsset(std::string_view text);
};

} // namespace Brantor::DevelopmentTools

/// The pose of a microscopic model alone.
struct LoadMicroscopicPositions : Brantor::DevelopmentTools::SavedPose {
    RECORD_ON(SavedPose, LoadMicroscopicPositions)

    Engine::Result<> LoadMicrosscopicPositionsXml(std::string_view text);
};

/// A region in the older form, for documents in which `Precon` finds no parts. Both lists are parallel.
struct LoadIDRemoteContent {
    std::vector<std::string> AllChildrenItemNames; // part ids
    std::vector<bool> AllChildrenFadeBool;
    RECORD(LoadIDRemoteContent, AllChildrenItemNames)

    Engine::Result<> LoadXMLFromTextAsset(std::string_view text);
};

/// An action in the older form: paths whose last segments begin with the parts' ids.
struct LoadXmlAnimations {
    std::vector<std::string> AllChildsItemsNames;
    RECORD(LoadXmlAnimations, AllChildsItemsNames)

    Engine::Result<> LoadXMLFromTextAsset(std::string_view text);
};
