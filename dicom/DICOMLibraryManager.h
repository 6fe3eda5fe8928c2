#pragma once

#include "accounts/files/UserAssetsManager.h"
#include "dicom/DICOMManager.h"
#include "engine/Event.h"
#include "engine/Result.h"

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

/// The library of volumes: those that the user has kept, and the samples that come along. A volume that is
/// new becomes a document of the user's as soon as it is shown.
class DICOMLibraryManager : public DICOMManager {
public:
    static Engine::Handle<DICOMLibraryManager> Instance();

    struct DefaultDICOM {
        std::string name;
        VolumeDatasetMetaData metaData;
    };
    const std::vector<DefaultDICOM>& _DefaultDICOMFiles() const { return _defaultFiles; }
    bool HasLocalFile(const std::string& name) const;

    /// A volume has become a document, perhaps in place of an older one.
    Engine::Event<const AssetFile&> OnStored;

    using Existing = UserAssetsManager::Existing;
    /// A folder of slices. A document of the folder's name stays, or goes when the new one is complete.
    void Import(const std::filesystem::path& folder, Existing existing);
    /// Among the user's datasets, on a background task.
    static void Write(VolumeDatasetRef dataset, const VolumeDatasetMetaData& metaData, Existing existing,
                      UserAssetsManager::OnWritten onComplete);
    /// A document that has come from somebody else, unless the user has one of this name.
    void Keep(const std::string& name, const CloudFileContentRef& document, Engine::Action<> onComplete);
    // What can't be read gives a message, and the volume before stays.
    void LoadDICOMFile(const std::string& name);
    void LoadDefaultDICOMFile(const std::string& name);

    Engine::Routine UpdateValues(Engine::Handle<VolumeRenderedObject> volume,
                                 DICOMInformationRef information) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine LoadDefault(std::string name);
    Engine::Routine WriteDICOMToDisk(Engine::Handle<VolumeRenderedObject> volume, Existing existing);
    void Load(const std::string& name, std::function<Engine::Result<std::string>()> readPacked);

    std::vector<DefaultDICOM> _defaultFiles;
    Existing _existing = Existing::Keep; // what becomes of the old document when the next volume has its name
};
