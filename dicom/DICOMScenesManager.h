#pragma once

#include "accounts/files/UserAssetsManager.h"
#include "core/scheduling/Manager.h"
#include "dicom/DICOMInformation.h"
#include "engine/Event.h"
#include "engine/Handle.h"
#include "engine/Result.h"

#include <functional>
#include <string>

/// Keeps what the user has made of a volume, and brings it back: a scene is the whole view with the volume, a
/// preset only its look, which suits others too.
class DICOMScenesManager : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<DICOMScenesManager> Instance();

    /// Headsets have scenes of their own.
    static std::string SceneFileType();
    static std::string PresetFileType();

    using Existing = UserAssetsManager::Existing;
    using OnWritten = UserAssetsManager::OnWritten;
    // The view as it is now, while a volume is shown.
    void SaveSceneFile(const std::string& nameToSave, const VolumeDatasetMetaData& metadata,
                       OnWritten onComplete, Existing existing = Existing::Keep);
    void SavePresetFile(const std::string& nameToSave, const VolumeDatasetMetaData& metadata,
                        OnWritten onComplete, Existing existing = Existing::Keep);

    /// The view as it is now, as it is written into scenes.
    static DICOMVolumeScene CaptureView();
    /// For a moment, to send it to the others in a room. Such a file shows in no list.
    void SaveRestoreScene(const VolumeDatasetMetaData& metadata, OnWritten onComplete);

    /// What the user has opened is shown.
    Engine::Event<const AssetFile&> OnSceneShown;
    Engine::Event<const DICOMInformationRef&> OnPresetShown;

    // Whoever calls these opens the loading screen. What can't be read gives a message, and the view before
    // stays.
    void LoadSceneFile(const AssetFile& file);
    void LoadPresetFile(const AssetFile& file);

private:
    Engine::Routine Begin() override { co_return; }
    Engine::Routine End() override { co_return; }

    static std::string RestoreSceneName();
    static AssetFileContent DescribeView(const VolumeDatasetMetaData& metadata);
    using Information = Engine::Result<DICOMInformationRef>;
    void Load(const std::string& name, std::function<Information()> read,
              Engine::Action<const DICOMInformationRef&> show);
};
