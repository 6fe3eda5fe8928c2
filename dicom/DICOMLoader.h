#pragma once

#include "dicom/DICOMInformation.h"
#include "engine/Event.h"
#include "engine/Handle.h"
#include "engine/Result.h"
#include "engine/Routine.h"

#include <filesystem>

/// Shows volumes: brings one in, then has each manager take it over, one after another. What fails leaves the
/// volume before.
class DICOMLoader : public Engine::Tracked {
public:
    static Engine::Handle<DICOMLoader> Instance();

    /// Everything has taken over the volume; null: with its usual view.
    Engine::Event<const DICOMInformationRef&> OnShown;
    /// Nothing new is shown, or the new volume isn't kept: why, as a text's id or a sentence.
    Engine::Event<const std::string&> OnFailure;

    /// Whether what was asked for is shown. Nobody is told when the module is left meanwhile.
    using OnEnd = Engine::Action<const Engine::Result<>&>;

    /// Makes a dataset of a folder of slices, which gets the folder's name, and shows nothing.
    void ImportDICOMSlices(const std::filesystem::path& directory,
                           Engine::Action<const VolumeDatasetRef&> OnComplete, Engine::Action<> OnError = {});
    /// The same, and shows it.
    void LoadDICOMSlices(const std::filesystem::path& directory, Engine::Action<> onFailure = {});
    /// A dataset that was read from somewhere.
    void LoadSavedDICOM(VolumeDatasetRef dataset, OnEnd onEnd = {});
    void LoadSavedScene(VolumeDatasetRef dataset, DICOMInformationRef information, OnEnd onEnd = {});
    /// Another look of the present volume; null: the usual one.
    void LoadSavedPreset(DICOMInformationRef information, OnEnd onEnd = {});

    /// The usual look of everything, from the usual side.
    void ResetModule();

private:
    void Show(VolumeDatasetRef dataset, DICOMInformationRef information, OnEnd onEnd);
    void UpdateManagers(DICOMInformationRef information, OnEnd onEnd);
    void Fail(const std::string& why, const OnEnd& onEnd) const;
};
