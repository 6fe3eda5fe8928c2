#pragma once

#include "dicom/DICOMManager.h"
#include "engine/Event.h"

/// How the volume is drawn: as a whole or its surface, how finely, and which of its values are seen. The
/// view's preset holds what is applied.
class DICOMShaderManager : public DICOMManager {
public:
    static Engine::Handle<DICOMShaderManager> Instance();

    Engine::Routine UpdateValues(Engine::Handle<VolumeRenderedObject> volume,
                                 DICOMInformationRef information) override;

    // Whoever changes something, the room hears of it, and those who show it by events.

    void SetRenderingMode(VolumeRenderMode mode);
    void ChangeVolumeQuality(int density);
    /// Shares of the scale of the volume's values. What is seen keeps a width of 0.01 around both ends,
    /// whichever is higher.
    void SetMinimumLayer(float layer);
    void SetMaximumLayer(float layer);
    /// The volume as a whole, with all its values.
    void ResetSettings();

    Engine::Event<VolumeRenderMode> SetVolumeRenderMode;
    Engine::Event<float> SetDensitySlider;
    Engine::Event<float, float> SetTissueFilter;

private:
    Engine::Routine Begin() override;

    void ApplyMode(VolumeRenderMode mode);
    void ApplyDensity(float density);
    void ApplyRange(float min, float max);
    void FollowRoom();

    float _minTissue = 0, _maxTissue = 1; // as they were asked for
};
