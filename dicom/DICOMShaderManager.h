#pragma once

#include "dicom/DICOMManager.h"
#include "engine/Event.h"

/// How the volume is drawn: as a whole or its surface, how finely, and which of its values are seen. The
/// view's preset holds what is applied.
class DICOMShaderManager : public DICOMManager {
public:
    static Engine::Handle<DICOMShaderManager> Instance();

    // For the window with the settings: they all go back to the usual ones, or a view has brought others,
    // which are applied already.
    Engine::Event<> OnReset;
    Engine::Event<VolumeRenderMode> SetVolumeRenderMode;
    Engine::Event<float> SetDensitySlider;
    Engine::Event<float, float> SetTissueFilter;

    Engine::Routine UpdateValues(Engine::Handle<VolumeRenderedObject> volume,
                                 DICOMInformationRef information) override;

    void SetRenderingMode(VolumeRenderMode mode);
    void ChangeVolumeQuality(int density);
    /// Shares of the scale of the volume's values. What is seen keeps a width of 0.01 around both ends,
    /// whichever is higher.
    void SetMinimumLayer(float layer);
    void SetMaximumLayer(float layer);
    float MinTissue() const { return _minTissue; }
    float MaxTissue() const { return _maxTissue; }

    void ResetSettings() { OnReset(); }

private:
    void ApplyMode(VolumeRenderMode mode);
    void ApplyRange();

    float _minTissue = 0, _maxTissue = 1; // as they were asked for
};
