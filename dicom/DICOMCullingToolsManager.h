#pragma once

#include "dicom/CutoutBox.h"
#include "dicom/DICOMManager.h"
#include "engine/Event.h"

#include <vector>

/// Cuts the volume, by one of three planes or by a box. A tool that is switched off leaves its cut and hides
/// only its frame; switching to the other one ends it. The view's scene holds what is cut.
class DICOMCullingToolsManager : public DICOMManager {
public:
    enum class CutoffBoxAxis { X, Y, Z };

    static Engine::Handle<DICOMCullingToolsManager> Instance();

    // Back to where nothing is cut; for the window's controls, too.
    Engine::Event<> OnResetSlice, OnResetCutoff;
    // For the window's controls: a view has brought its own cut.
    Engine::Event<SlicingPlaneAngle, const Engine::Vector3&> SetSlicePosition;
    Engine::Event<const Engine::Vector3&> SetCutoffPosition, SetCutoffScale;
    Engine::Event<CutoutType> SetCutoutTypeButton;

    Engine::Routine UpdateValues(Engine::Handle<VolumeRenderedObject> volume,
                                 DICOMInformationRef information) override;
    void ResetSettings();

    void ToggleSliceToolMode(bool isOn);
    void SetCurrentSlicingPlane(SlicingPlaneAngle angle);
    /// Along the plane's own axis of the volume, in shares of its largest side.
    void UpdateSlicePosition(SlicingPlaneAngle angle, float value);

    void ToggleCutoffToolMode(bool isOn);
    /// As the axes stand before the user; the scale is in shares of the volume's largest side, too.
    void UpdateCutoffPosition(CutoffBoxAxis axis, float value);
    void UpdateCutoffScale(float scale);
    void ChangeCutoffMode(CutoutType mode);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void RestoreSlice(const DICOMVolumeScene& view);
    void RestoreCutoff(const DICOMVolumeScene& view);
    void ResetCutOff();
    /// At most one of the two cuts at a time.
    void ActivatePlane(bool isActive);
    void ActivateBox(bool isActive);
    void MarkCut(bool isSliced, bool isCutOff) const;
    static void HandleToolVisibility(bool enabled, int layer);

    std::vector<Engine::Handle<Engine::SceneObject>> _activeSlicingPlanes; // by their angles
    Engine::Handle<CutoutBox> _cutoffTool;
    SlicingPlaneAngle _CurrentPlaneAngle = SlicingPlaneAngle::Transverse;
    bool _slicingModeActive = false, _cutoffModeActive = false;
};
