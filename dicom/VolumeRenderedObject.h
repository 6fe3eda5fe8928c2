#pragma once

#include "dicom/DICOMInformation.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Material.h"
#include "engine/Record.h"
#include "engine/Result.h"

#include <string>

/// Draws a dataset, as large as what was scanned. The module has one of these and shows every dataset in it.
class VolumeRenderedObject : public Engine::Component {
public:
    RECORD(VolumeRenderedObject)

    VolumeDatasetRef _GlobalDataset; // null: nothing is shown
    VolumeDatasetMetaData _GlobalMetadata;
    TransferFunctionRef transferFunction;

    /// Prepares what the shader reads beside the frame loop, then shows the dataset with its default look. On
    /// failure the volume before stays.
    void InitializeDataset(VolumeDatasetRef dataset, Engine::Action<Engine::Result<>> onComplete);
    /// Also after its nodes have changed.
    void ShowTransferFunction(TransferFunctionRef function);

    /// Of the volume shader, by its names: "_Density", "_MinVal", "_MaxVal", "_CrossSectionMatrix".
    void SetProperty(const std::string& name, Engine::Material::Value value);
    void SetKeyword(const std::string& keyword, bool isOn);
    /// What slices through the volume read too.
    const Engine::Texture3DRef& DataTexture() const { return _dataTexture; }

    bool IsVisible() const;
    void SetVisible(bool isVisible);
    /// Nothing is shown any more, and the memory is free.
    void Clear();

private:
    Engine::Texture3DRef _dataTexture;
};
