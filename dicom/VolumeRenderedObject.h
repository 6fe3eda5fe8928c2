#pragma once

#include "dicom/DICOMInformation.h"
#include "dicom/drawing/StepColors.h"
#include "dicom/drawing/VolumeBlocks.h"
#include "engine/Component.h"
#include "engine/Errand.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/Result.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/Ray.h"

#include <array>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

struct VolumeTextures;

/// Draws a dataset, as large as what was scanned. The module has one of these and shows every dataset in it.
class VolumeRenderedObject : public Engine::Component {
public:
    RECORD(VolumeRenderedObject)

    VolumeDatasetRef _GlobalDataset; // null: nothing is shown
    VolumeDatasetMetaData _GlobalMetadata;
    TransferFunctionRef transferFunction;

    /// Prepares what the shader reads beside the frame loop, then shows the dataset with its default look. On
    /// failure the volume before stays, as it does when another one has been asked for meanwhile.
    void InitializeDataset(VolumeDatasetRef dataset, Engine::Action<Engine::Result<>> onComplete);
    /// Also after its nodes have changed. The next picture has the new colours.
    void ShowTransferFunction(TransferFunctionRef function);

    /// Of the volume shader, by its names: "_Density", "_MinVal", "_MaxVal", "_CrossSectionMatrix".
    void SetProperty(const std::string& name, Engine::Material::Value value);
    void SetKeyword(const std::string& keyword, bool isOn);
    /// A panel with the shader "slice", which from now on shows what lies where it stands in the volume.
    void AddSlice(Engine::MeshRenderer& panel);

    /// Where a ray in the volume's own space meets something that is clearly seen: not what is cut away, nor
    /// the air in the box. In lengths of its direction.
    std::optional<float> FirstSeen(const Engine::Ray& ray, float furthest) const;

    bool IsVisible() const;
    void SetVisible(bool isVisible);
    /// Nothing is shown any more, and the memory is free.
    void Clear();

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    Engine::Routine Upload(VolumeDatasetRef dataset, VolumeTextures textures, Engine::Errand::Watch isWanted,
                           Engine::Action<Engine::Result<>> onComplete);
    void Show(VolumeDatasetRef dataset, VolumeTextures textures);
    void MakeMaterials(VolumeTextures textures);
    /// The device has lost what shaders read, so it is made once more. Until then nothing is seen.
    void MakeAnew();
    void WarmUp(Engine::Material whole) const;
    void ShowMode();
    void UpdateSteps();

    Engine::Handle<Engine::MeshRenderer> _renderer;
    std::vector<Engine::Handle<Engine::MeshRenderer>> _slices;
    std::array<std::shared_ptr<const Engine::Material>, 2>
        _materials; // for the whole volume, and for surfaces
    std::set<std::string> _keywords;
    VolumeBlocks _blocks;
    std::optional<StepColors> _steps; // what a ray meets at each
    Engine::Texture3DRef _values;     // as they were measured, for the slices
    Engine::Errand _preparation;      // of the dataset that was asked for last
    std::size_t _warmed = 0;          // of the materials
};
