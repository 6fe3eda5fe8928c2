/*
 * Turns a file into a share code that others can fetch, preferring the user's own cloud and
 * falling back on a temporary copy. Make looks for the same content first, uploads second, and
 * hands over to MakeTemporary where that can't be done or fails.
 */
#include "dicom/room/RoomCopy.h"

#include "accounts/files/FilesOfType.h"
#include "multiuser/bus/NetworkManager.h"

using namespace Engine;

void RoomCopy::Make(const AssetFile& file, OnMade onMade, OnProgress onProgress) {
    const auto send = [=](const CloudFileTaskData& outcome) {
        // A failed upload isn't reported yet: the temporary copy is tried first, and only its
        // failure reaches onMade as an error.
        if (outcome._State == CloudFileTaskState::Success)
            onMade(RoomCopy{outcome._FileData->unique_hash});
        else
            MakeTemporary(file, onMade, onProgress);
    };
    UserAssetsManager::Instance()->FindSameInCloud(file, [=](const std::optional<FileData>& same) {
        // The same content is looked for before the name, so a taken name only matters when its
        // content differs.
        if (same)
            onMade(RoomCopy{same->unique_hash});
        else if (FilesOfType(file._FileType).InCloud(file._Name) ||
                 !UserAssetsManager::Instance()->HasCloud())
            MakeTemporary(file, onMade, onProgress);
        else
            UserAssetsManager::Instance()->AddCloudFile(file, send, UserAssetsManager::Existing::Keep,
                                                        onProgress);
    });
}

void RoomCopy::MakeTemporary(const AssetFile& file, OnMade onMade, OnProgress onProgress) {
    UserAssetsManager::Instance()->AddTempCloudFile(
        file, NetworkManager::Instance()->Connection().Room().name,
        [onMade](const CloudFileTaskData& outcome) {
            if (outcome._State == CloudFileTaskState::Success)
                onMade(RoomCopy{outcome._FileData->unique_hash, true});
            else
                onMade(Error(outcome._Message));
        },
        onProgress);
}
