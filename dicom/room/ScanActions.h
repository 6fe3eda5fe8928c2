#pragma once

#include "dicom/DICOMInformation.h"
#include "multiuser/bus/RoomActions.h"

/// How what the host has open reaches the members. Files travel by the service, and only their share codes
/// come by the room. The host numbers what he wants to be confirmed; who has it already loads nothing when it
/// only comes for others.
namespace ScanActions {

using std::string;
using All = AllStateactions;
using Number = std::optional<std::int32_t>;
using Flag = std::optional<bool>;

constexpr std::int32_t CloudFile = 1; // the only "FileType"

inline constexpr RoomAction<std::int32_t, string, string, Number, Flag, Flag> Dataset{
    All::SetLoadDicomFile, {"FileType", "FileName", "UniqueHash", "Number", "IsForOthers", "IsTemporary"}};
inline constexpr RoomAction<std::optional<string>, string, Number, Flag, Flag> Scene{
    All::SetLoadDicomScene, {"FileName", "UniqueHash", "Number", "IsForOthers", "IsTemporary"}};

/// The look of the volume that all have; the rest comes when it is the sender's present view.
inline constexpr RoomAction<DICOMVolumePreset, TransferFunctionDatabase::TF1DSerialisationData, bool,
                            std::optional<string>, std::optional<DICOMVolumeScene>, Flag, Flag, Number,
                            std::optional<string>, std::optional<Engine::Vector3>>
    Preset{All::SetLoadDicomPreset,
           {"DicomPreset", "DicomTF1", "IsRestorePreset", "ToolData", "VolumeScene", "SliceVisible",
            "BoxVisible", "Number", "MarkNames", "SlicePlaces"}};

/// A member to the host: he has got it, or never will. The server says who.
inline constexpr RoomAction<string, std::int32_t, string> Loaded{
    All::SetDicomModelLoaded, {"UserLoadedModel", "Number", "UserID"}, {"WorkspaceMissed", false}};

} // namespace ScanActions
