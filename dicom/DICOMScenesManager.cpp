/*
 * Saves the present view as a scene, a preset or the device's restore scene, and loads scenes and
 * presets again. Saving begins with CaptureView, whose copy ViewWithoutWindows corrects for open
 * windows; UserAssetsManager then gets a function that writes it, along with the metadata as JSON.
 * Loading reads and checks the file on a task through Load and passes the result to DICOMLoader.
 * OnSceneShown and OnPresetShown fire when the loader reports success, not when the file has been
 * read.
 */
#include "dicom/DICOMScenesManager.h"

#include "accounts/settings/PlayerRegistry.h"
#include "core/Platform.h"
#include "core/settings/Cryptor.h"
#include "core/util/Consts.h"
#include "core/util/Gliding.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLoader.h"
#include "dicom/DICOMManipulation.h"
#include "dicom/DICOMToolsManager.h"
#include "dicom/documents/SceneDocument.h"
#include "dicom/tools/Limits.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "interaction/camera/CameraController.h"
#include "ui/windows/Subject.h"

#include <algorithm>
#include <memory>

using namespace Engine;

namespace {

Result<DICOMInformationRef> ReadPreset(std::string_view text) {
    const Result<DICOMVolumePreset> preset = FromJson<DICOMVolumePreset>(text);
    if (!preset)
        return Error(preset.Why());
    if (!preset->IsSound())
        return Error("The preset holds something that is no number.");
    // The preset alone is filled in. LoadSavedPreset tells by the empty scene that this is just a
    // look, and then keeps the present cuts and marks.
    const auto information = std::make_shared<DICOMInformation>();
    *information->_VolumePreset = *preset;
    return information;
}

/// Windows may have made the picture smaller. Their part isn't saved, so the camera stands further away
/// instead, as far as one has come nearer.
DICOMVolumeScene ViewWithoutWindows() {
    DICOMVolumeScene view = DICOMScenesManager::CaptureView();
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        // The smaller factor wins, so the camera goes back no further than the user had come
        // nearer. With the volume at z 0, the eye at -2, a picture of size 0.5 and an enlargement
        // of 1.5, the factors are 2 and 1.5, and the eye goes to -3. With an enlargement of 3 it
        // would go to -4.
        const float volume = DICOMInfoHolder::instance()->Transform().Position().z,
                    further = std::min(1 / camera->_CameraRef->Place().size, Subject::Current()->enlarged);
        // Changes the copy that CaptureView has made; the real camera stays where it is.
        float& eye = view._VolumePreset->_CameraPositionPC.z;
        eye = volume + further * (eye - volume);
    }
    return view;
}

} // namespace

Handle<DICOMScenesManager> DICOMScenesManager::Instance() {
    return Runtime::Current().Single<DICOMScenesManager>();
}

std::string DICOMScenesManager::SceneFileType() {
    return std::string(
        Brantor::Platform::Current().FormOf(Consts::DICOM_SCENE_FILE_TYPE, Consts::DICOM_VR_SCENE_FILE_TYPE));
}

// One type for all platforms, unlike scenes: FitToPresent adapts a preset that comes from the
// other kind of device.
std::string DICOMScenesManager::PresetFileType() { return std::string(Consts::DICOM_PRESET_FILE_TYPE); }

/// A copy, since the view goes on changing while it is written.
DICOMVolumeScene DICOMScenesManager::CaptureView() {
    // Before anything is copied, or places halfway through a glide would get into the scene.
    Gliding::EndAll();
    DICOMCullingToolsManager::Instance()->KeepPlaces(); // others may have moved them
    const DICOMInfoHolder& holder = *DICOMInfoHolder::instance();
    DICOMVolumeScene scene = holder._GlobalInfo->_VolumeScene;
    scene._VolumeDataset = holder._Volume->_GlobalDataset;
    // Copying the scene copies just the pointer to its preset. Without a new one, Capture and the
    // transfer function below would be written into the holder's _GlobalInfo.
    scene._VolumePreset = std::make_shared<DICOMVolumePreset>(*holder._GlobalInfo->_VolumePreset);
    DICOMManipulation::Capture(*scene._VolumePreset);
    // Taken from the volume itself, so it is the function in use now and not the one the view was
    // loaded with.
    scene._VolumePreset->serializedTransferFunction =
        TransferFunctionDatabase::SerializeTransferFunction(*holder._Volume->transferFunction);
    const DICOMToolsManager& marks = *DICOMToolsManager::Instance();
    if (std::string tools = marks.SaveToolData(); !tools.empty())
        scene._SceneTools = std::move(tools);
    scene._MarkNames = marks.MarkNames();
    scene._SlicePlaces = DICOMCullingToolsManager::Instance()->SlicePlaces();
    return scene;
}

AssetFileContent DICOMScenesManager::DescribeView(const VolumeDatasetMetaData& metadata) {
    // The view is captured here, while the lambda is made, and not when it is called. The lambda
    // owns its copy, so the document shows the moment of saving however late it is written.
    const auto write = [scene = ViewWithoutWindows()](const AssetFileContent::Take& take) {
        return SceneDocument::Write(scene, take);
    };
    return {write, ToJson(metadata)};
}

void DICOMScenesManager::SaveSceneFile(const std::string& nameToSave, const VolumeDatasetMetaData& metadata,
                                       OnWritten onComplete, Existing existing) {
    UserAssetsManager::Instance()->AddLocalAssetFile(nameToSave, SceneFileType(), DescribeView(metadata),
                                                     std::move(onComplete), existing);
}

/// Each device has its own, and keeps it.
std::string DICOMScenesManager::RestoreSceneName() {
    std::string name = PlayerRegistry::GetDicomRestoreScene();
    if (name.empty()) {
        name = Cryptor::GetRandomString(8);
        // The name becomes that of a file, where a slash would part folders and a dot would look
        // like the start of an extension: "x/3.k" becomes "xa3bk".
        std::ranges::replace(name, '/', 'a');
        std::ranges::replace(name, '.', 'b');
        // Kept, so that the next call finds it and SaveRestoreScene replaces the same document
        // instead of adding another.
        PlayerRegistry::SetDicomRestoreScene(name);
    }
    return name;
}

void DICOMScenesManager::SaveRestoreScene(const VolumeDatasetMetaData& metadata, OnWritten onComplete) {
    const std::string_view type = Brantor::Platform::Current().FormOf(
        Consts::DICOM_RESTORE_SCENE_FILE_TYPE, Consts::DICOM_VR_RESTORE_SCENE_FILE_TYPE);
    UserAssetsManager::Instance()->AddLocalAssetFile(RestoreSceneName(), std::string(type),
                                                     DescribeView(metadata), std::move(onComplete),
                                                     Existing::Replace);
}

void DICOMScenesManager::SavePresetFile(const std::string& nameToSave, const VolumeDatasetMetaData& metadata,
                                        OnWritten onComplete, Existing existing) {
    // The text is complete before the function is handed over, so it goes out in a single piece;
    // the rest of the captured view is dropped.
    const auto write = [text = ToJson(*ViewWithoutWindows()._VolumePreset)](
                           const AssetFileContent::Take& take) { return take(text); };
    UserAssetsManager::Instance()->AddLocalAssetFile(nameToSave, PresetFileType(), {write, ToJson(metadata)},
                                                     std::move(onComplete), existing);
}

void DICOMScenesManager::LoadSceneFile(const AssetFile& file) {
    // Runs on the task, so it takes along just the path and touches neither the manager nor the
    // view.
    const auto read = [path = file._FilePath]() -> Information {
        const Result<std::string> packed = ReadFile(path);
        Information view = packed ? SceneDocument::Read(*packed) : Error(packed.Why());
        // Checked before the loader hears of the scene, so one with too many marks counts as
        // unreadable and the present volume stays.
        if (view && Brantor::Tools::VolumeLimits::AreExceeded((*view)->_VolumeScene._SceneTools))
            return Error("It holds more marks than can be shown");
        return view;
    };
    Load(file._Name, read, [self = Handle(this), file](const DICOMInformationRef& view) {
        DICOMLoader::Instance()->LoadSavedScene(view->_VolumeScene._VolumeDataset, view,
                                                [self, file](const Result<>& shown) {
                                                    // The manager may be gone by the time the queue is
                                                    // through. A failure needs nothing here, as the
                                                    // loader has already told OnFailure.
                                                    if (self && shown)
                                                        self->OnSceneShown(file);
                                                });
    });
}

void DICOMScenesManager::LoadPresetFile(const AssetFile& file) {
    const auto read = [path = file._FilePath]() -> Information {
        const Result<std::string> text = ReadFile(path);
        return text ? ReadPreset(*text) : Error(text.Why());
    };
    Load(file._Name, read, [self = Handle(this)](const DICOMInformationRef& view) {
        // Listeners get the preset as it was read, even where the loader has shown a fitted copy
        // of it.
        DICOMLoader::Instance()->LoadSavedPreset(view, [self, view](const Result<>& shown) {
            if (self && shown)
                self->OnPresetShown(view);
        });
    });
}

void DICOMScenesManager::Load(const std::string& name, std::function<Information()> read,
                              Action<const DICOMInformationRef&> show) {
    // This error remains if read throws, as it does when memory runs out, for then nothing is
    // assigned. The completion therefore needs to look at the result alone.
    const auto information = std::make_shared<Information>(Error("There is no memory for it"));
    Runtime::Current().Tasks().Run([=] { *information = read(); },
                                   [=, self = Handle(this)](std::exception_ptr) {
                                       if (!self)
                                           return; // the module has been left meanwhile
                                       if (*information)
                                           return show(**information);
                                       // The exact reason goes to the log with the file's name;
                                       // the user gets one general message for whatever went wrong
                                       // in reading.
                                       Log::Warning(name + ": " + information->Why());
                                       DICOMLoader::Instance()->OnFailure("QX0346");
                                   });
}
