#pragma once

#include "accounts/files/UserAssetsManager.h"
#include "core/scheduling/Manager.h"
#include "dicom/DICOMInformation.h"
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

    // Whoever calls these opens the loading screen. What can't be read gives a message, and the view before
    // stays.
    void LoadSceneFile(const AssetFile& file);
    void LoadPresetFile(const AssetFile& file);

private:
    Engine::Routine Begin() override { co_return; }
    Engine::Routine End() override { co_return; }

    using Information = Engine::Result<DICOMInformationRef>;
    void Load(const std::string& name, std::function<Information()> read,
              Engine::Action<const DICOMInformationRef&> show);
};
