/*
 * Finds the picture of a file in its metadata, which is read from the local file if there is one
 * and downloaded otherwise. Both ways end in ReadBesideFrames, which decodes in a task and then
 * makes the sprite. Results for cloud files are kept by hash until Clear, while local ones are
 * read anew each time.
 */
#include "files_ui/FilePictures.h"

#include "accounts/files/UserAssetsManager.h"
#include "core/util/Consts.h"
#include "core/util/HelperFunctions.h"
#include "dicom/DICOMInformation.h"
#include "dicom/VolumePicture.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/Json.h"
#include "engine/files/Xml.h"
#include "ui/factory/AppUIManager.h"

#include <functional>
#include <optional>

using namespace Engine;

namespace {

/// What is needed of the record beside a scene of the body.
struct SceneMetadataXML {
    std::string _Thumbnail; // a PNG as Base64, as in the other record
    RECORD(SceneMetadataXML, _Thumbnail)
};

// Metadata that can't be parsed gives a record without a thumbnail instead of an error.
VolumeDatasetMetaData ReadRecord(const std::string& fileType, const std::string& metaData) {
    if (fileType == Consts::ANATOMY_SCENE_FILE_TYPE || fileType == Consts::ANATOMY_VR_SCENE_FILE_TYPE) {
        const auto scene = FromXml<SceneMetadataXML>(metaData, SceneMetadataXML::RecordName);
        return {.m_ThumbnailCompressed = scene ? scene->_Thumbnail : ""};
    }
    const auto volume = FromJson<VolumeDatasetMetaData>(metaData);
    return volume ? *volume : VolumeDatasetMetaData();
}

void ReadBesideFrames(const std::string& fileType, std::function<Result<std::string>()> readMetaData,
                      FilePictures::OnPicture onPicture) {
    // Shared, because the task fills it and the function after the task reads it. It starts as an
    // error, so when the metadata can't be had, or reading it throws, null is handed over.
    const auto picture = std::make_shared<Result<Picture>>(Error("It hasn't been read"));
    const auto read = [=] {
        if (const Result<std::string> metaData = readMetaData())
            *picture = ReadRecord(fileType, *metaData).Thumbnail();
        if (*picture && fileType == Consts::DICOM_PRESET_FILE_TYPE)
            *picture = TurnedRight(**picture);
    };
    Runtime::Current().Tasks().Run(read, [=](std::exception_ptr) {
        onPicture(*picture ? HelperFunctions::CreateThumbnail(std::move(**picture)) : nullptr);
    });
}

} // namespace

void FilePictures::Read(const CommonFile& file, OnPicture onPicture) {
    if (const std::optional<AssetFile>& local = file._AssetFile)
        return ReadBesideFrames(
            local->_FileType, [local] { return local->GetMetaDataString(); }, std::move(onPicture));

    const FileData& remote = *file._FileData;
    // A null picture is kept as well, so a file known to have none isn't downloaded again.
    if (const auto known = _ofCloudFiles->find(remote.unique_hash); known != _ofCloudFiles->end())
        return onPicture(known->second);
    // Holds the map itself and not this object. After Clear, a late answer goes into the old map,
    // which lives as long as such a callback does, and the new one stays empty.
    const auto keep = [pictures = _ofCloudFiles, hash = remote.unique_hash,
                       onPicture](const SpriteRef& picture) {
        (*pictures)[hash] = picture;
        onPicture(picture);
    };
    UserAssetsManager::Instance()->DownloadFileMetaData(
        remote, [type = remote.file_type, keep, onPicture](const Result<std::string>& metaData) {
            // This icon isn't kept, so the next Read tries the download again.
            if (!metaData)
                return onPicture(Brantor::AppUIManager::Instance()->GetWhiteIcon("I0121"));
            ReadBesideFrames(type, [metaData] { return metaData; }, keep);
        });
}
