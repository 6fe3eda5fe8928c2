#pragma once

#include "dicom/CutoutBox.h"
#include "dicom/DICOMManager.h"
#include "engine/Event.h"
#include "engine/xr/Pose.h"
#include "interaction/hands/CarriedByHand.h"

#include <optional>
#include <vector>

/// Cuts the volume, by one of three planes or by a box: by that which was moved or switched on last, whoever
/// in the room has done so. A tool that is switched off leaves its cut and hides only its frame. The view's
/// scene holds what is cut.
class DICOMCullingToolsManager : public DICOMManager {
public:
    enum class CutoffBoxAxis { X, Y, Z };

    static Engine::Handle<DICOMCullingToolsManager> Instance();

    Engine::Routine UpdateValues(Engine::Handle<VolumeRenderedObject> volume,
                                 DICOMInformationRef information) override;
    void ResetSettings();

    // Places go along the axes as they stand before the user, in shares of the volume's largest side, and so
    // does the box's scale. Whoever changes something, the room hears of it, and those who show it by events.

    void ToggleSliceToolMode(bool isOn);
    void SetCurrentSlicingPlane(SlicingPlaneAngle angle);
    void UpdateSlicePosition(SlicingPlaneAngle angle, float value);
    /// To where nothing is cut, as is the next one.
    void ResetSlice();
    /// Where the planes' sliders stand; none where hands carry them.
    std::optional<Engine::Vector3> SlicePlaces() const;
    Engine::Event<SlicingPlaneAngle> OnPlaneInUse;
    Engine::Event<SlicingPlaneAngle, float> SetSlicePosition;

    void ToggleCutoffToolMode(bool isOn);
    void UpdateCutoffPosition(CutoffBoxAxis axis, float value);
    void UpdateCutoffScale(float scale);
    void ChangeCutoffMode(CutoutType mode);
    void ResetCutOff();
    Engine::Event<CutoffBoxAxis, float> SetCutoffPosition;
    Engine::Event<float> SetCutoffScale;
    Engine::Event<CutoutType> SetCutoutTypeButton;

    /// In headsets: what hands carry now, instead of the volume; null while no tool is on.
    Engine::Handle<CarriedByHand> ToolForHands() const;
    /// By that tool again, when somebody else has brought the other one.
    void CutByTool();
    /// There, it is shared together with where the tool is.
    void ShareTool(bool isSlicing, bool isOpen) const;
    /// In the view, after they have been moved there.
    void KeepPlaces() const;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    enum class Cut { None, Plane, Box };
    /// Nothing without a volume.
    void CutBy(Cut cut);
    void Restore(const DICOMVolumeScene& view);
    void RestoreSlice(const DICOMVolumeScene& view);
    void RestoreCutoff(const DICOMVolumeScene& view);
    void PlacePlane(SlicingPlaneAngle angle, float value);
    void PlacePlanesAtEdge();
    float PlaceOf(SlicingPlaneAngle angle) const;
    void PlaceBoxAtStart();
    void PlaceBox(CutoffBoxAxis axis, float value);
    void SizeBox(float scale);
    void UseBox(CutoutType mode);
    Engine::SceneObject& PlaneInUse() const;
    void SharePlane(std::optional<bool> isOpen) const;
    void ShareBox() const;
    void FollowHands();
    static void Guide(const Engine::SceneObject& cut, const Engine::Pose& pose,
                      const std::optional<Engine::Vector3>& localPosition,
                      const std::optional<Engine::Quaternion>& localRotation);
    void FollowSliders();
    void FollowRoom();
    static void HandleToolVisibility(bool enabled, int layer);

    // By their angles. Headsets have only the frontal one.
    std::vector<Engine::Handle<Engine::SceneObject>> _activeSlicingPlanes;
    Engine::Handle<CutoutBox> _cutoffTool;
    SlicingPlaneAngle _CurrentPlaneAngle = SlicingPlaneAngle::Transverse;
    bool _slicingModeActive = false, _cutoffModeActive = false;
};
