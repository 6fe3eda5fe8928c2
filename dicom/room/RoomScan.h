#pragma once

#include "dicom/DICOMInformation.h"
#include "dicom/room/RoomCopy.h"

#include <memory>
#include <optional>
#include <string>

/// A volume that the room shows, as a file that everybody there can fetch.
struct RoomScan {
    RoomCopy file;
    std::string name; // of the file
    bool isScene = false;
    std::string room = {};
    std::weak_ptr<const VolumeDataset> volume = {};
    DICOMInformationRef view = {}; // with which the file opens; null: the usual one

    /// That which was shared or fetched last.
    static std::optional<RoomScan>& Latest();
    /// Null unless it is shown here.
    static const RoomScan* Present();
};
