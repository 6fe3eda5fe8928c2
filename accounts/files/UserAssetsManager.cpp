#include "accounts/files/UserAssetsManager.h"

#include "core/Platform.h"
#include "core/Session.h"
#include "core/util/Consts.h"
#include "core/util/DICOMConstants.h"
#include "core/util/HelperFunctions.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"

#include <memory>

using namespace Engine;
using namespace Brantor;

Handle<UserAssetsManager> UserAssetsManager::Instance() {
    return Runtime::Current().Single<UserAssetsManager>();
}

void UserAssetsManager::Initialize(Action<> onComplete) {
    _fileTypeLocalDictionaries = {};
    _ready = false;
    RefreshFiles(std::move(onComplete));
}

void UserAssetsManager::RefreshFiles(Action<> onComplete) {
    const int refresh = ++_refreshes;
    const auto found = std::make_shared<FilesOfTypes>(_fileTypeLocalDictionaries);
    const std::filesystem::path user = Session::Current()._UserPath;
    Runtime::Current().Tasks().Run([=, types = FileTypes()] { ScanLocalFiles(user, types, *found); },
                                   [=, self = Handle(*this)](std::exception_ptr) {
                                       if (!self)
                                           return;
                                       if (refresh == self->_refreshes) {
                                           self->_fileTypeLocalDictionaries = std::move(*found);
                                           self->_ready = true;
                                           HelperFunctions::InitializeTransferFunctions();
                                       }
                                       onComplete();
                                   });
}

bool UserAssetsManager::LocalAssetFileExists(const std::string& name, const std::string& fileType) const {
    const Files* files = _fileTypeLocalDictionaries.Find(fileType);
    Require(files != nullptr, "A file's type is one of this build's");
    return files->Find(name) != nullptr;
}

std::vector<AssetFile> UserAssetsManager::EnumarateLocalFilesByType(const std::string& fileType) const {
    const Files* files = _fileTypeLocalDictionaries.Find(fileType);
    Require(files != nullptr, "A file's type is one of this build's");
    std::vector<AssetFile> all;
    for (const auto& [name, file] : *files)
        all.push_back(file);
    return all;
}

std::vector<std::string> UserAssetsManager::FileTypes() {
    const bool vr = Platform::Current()._IsVR();
    const auto either = [vr](std::string_view forHeadsets, std::string_view forOthers) {
        return std::string(vr ? forHeadsets : forOthers);
    };
    return {either(Consts::ANATOMY_VR_SCENE_FILE_TYPE, Consts::ANATOMY_SCENE_FILE_TYPE),
            std::string(Consts::DICOM_FILE_TYPE),
            either(Consts::DICOM_VR_SCENE_FILE_TYPE, Consts::DICOM_SCENE_FILE_TYPE),
            std::string(Consts::DICOM_PRESET_FILE_TYPE),
            std::string(Consts::ANATOMY_QUESTION_FILE_TYPE),
            either(Consts::DICOM_VR_RESTORE_SCENE_FILE_TYPE, Consts::DICOM_RESTORE_SCENE_FILE_TYPE)};
}

std::filesystem::path UserAssetsManager::GetFileTypeDirectory(const std::filesystem::path& user,
                                                              const std::string& fileType) {
    const std::map<std::string_view, std::string_view> folders = {
        {Consts::ANATOMY_SCENE_FILE_TYPE, "Scenes"},
        {Consts::ANATOMY_VR_SCENE_FILE_TYPE, "Scenes"},
        {Consts::ANATOMY_QUESTION_FILE_TYPE, "QuestionAnatomy"},
        {Consts::DICOM_FILE_TYPE, DICOMConstants::LOCAL_DICOM_LIBRARY},
        {Consts::DICOM_PRESET_FILE_TYPE, DICOMConstants::LOCAL_PRESETS_LIBRARY},
        {Consts::DICOM_SCENE_FILE_TYPE, DICOMConstants::LOCAL_SCENES_LIBRARY},
        {Consts::DICOM_VR_SCENE_FILE_TYPE, DICOMConstants::LOCAL_SCENES_LIBRARY},
        {Consts::DICOM_RESTORE_SCENE_FILE_TYPE, DICOMConstants::LOCAL_SCENES_LIBRARY},
        {Consts::DICOM_VR_RESTORE_SCENE_FILE_TYPE, DICOMConstants::LOCAL_SCENES_LIBRARY}};
    const auto found = folders.find(fileType);
    Require(found != folders.end(), "Invalid file type: " + fileType);
    return user / found->second;
}

/// Every type has a list afterwards; that of a folder which can't be read stays as it was.
void UserAssetsManager::ScanLocalFiles(const std::filesystem::path& user,
                                       const std::vector<std::string>& fileTypes, FilesOfTypes& lists) {
    for (const std::string& type : fileTypes) {
        Files& files = lists[type];
        try {
            files = ListFiles(GetFileTypeDirectory(user, type), type);
        } catch (...) {
            Log::Exception("The user's files can't be listed");
        }
    }
}

UserAssetsManager::Files UserAssetsManager::ListFiles(const std::filesystem::path& folder,
                                                      const std::string& type) {
    constexpr std::string_view MetaData = ".metadata", Resources = ".res";
    Files files;
    std::filesystem::create_directories(folder);
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        const std::string path = entry.path().string(), name = entry.path().filename().string();
        const std::string metaData = path + std::string(MetaData), resources = path + std::string(Resources);
        if (!entry.is_regular_file() || name.ends_with(MetaData) || name.ends_with(Resources) ||
            !std::filesystem::exists(metaData))
            continue;
        files[name] = {name, type, path, metaData,
                       std::filesystem::exists(resources) ? std::optional(resources) : std::nullopt};
    }
    return files;
}
