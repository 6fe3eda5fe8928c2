#include "dicom/DICOMCullingToolsManager.h"

#include "core/Session.h"
#include "core/util/DICOMConstants.h"
#include "dicom/CrossSectionPlane.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/SlicingPlane.h"
#include "engine/Camera.h"
#include "engine/Runtime.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Angle = SlicingPlaneAngle;

namespace {

DICOMInfoHolder& Holder() { return *DICOMInfoHolder::instance(); }
DICOMVolumeScene& View() { return Holder()._GlobalInfo->_VolumeScene; }
bool HasVolume() { return Holder()._Volume->_GlobalDataset != nullptr; }

int AxisOf(Angle angle) { return angle == Angle::Sagittal ? 0 : angle == Angle::Frontal ? 1 : 2; }

void MoveAlong(Transform& object, int axis, float value) {
    Vector3 place = object.LocalPosition();
    place[axis] = value;
    object.SetLocalPosition(place);
}

} // namespace

Handle<DICOMCullingToolsManager> DICOMCullingToolsManager::Instance() {
    return Runtime::Current().Single<DICOMCullingToolsManager>();
}

Routine DICOMCullingToolsManager::Begin() {
    Scene& scene = Holder().Scene();
    for (const Template& plane : UIData().DICOMSlicingPanelsTemplates) {
        _activeSlicingPlanes.push_back(plane.Instantiate(scene, &Holder()._SliceHolder->Transform()));
        _activeSlicingPlanes.back()->SetActive(false);
    }
    _cutoffTool = UIData()._DICOMCutoffBoxTemplate.Instantiate<CutoutBox>(
        scene, &Holder()._CutoffBoxHolder->Transform());
    _cutoffTool->Object().SetActive(false);
    HandleToolVisibility(false, DICOMConstants::_SLICE_TOOL_LAYER);
    HandleToolVisibility(false, DICOMConstants::_CUTOFF_TOOL_LAYER);

    OnResetSlice.Add(*this, [this] {
        UpdateSlicePosition(Angle::Sagittal, -DICOMConstants::_SLICE_AXIS_DEFAULT);
        UpdateSlicePosition(Angle::Frontal, -DICOMConstants::_SLICE_AXIS_DEFAULT);
        UpdateSlicePosition(Angle::Transverse, DICOMConstants::_SLICE_AXIS_DEFAULT);
    });
    OnResetCutoff.Add(*this, [this] { ResetCutOff(); });
    ResetSettings();
    co_await NextFrame();
}

Routine DICOMCullingToolsManager::End() {
    for (const Handle<SceneObject>& plane : _activeSlicingPlanes) {
        if (plane)
            plane->Destroy();
    }
    if (_cutoffTool)
        _cutoffTool->Object().Destroy();
    HandleToolVisibility(true, DICOMConstants::_SLICE_TOOL_LAYER);
    HandleToolVisibility(true, DICOMConstants::_CUTOFF_TOOL_LAYER);
    co_return;
}

void DICOMCullingToolsManager::HandleToolVisibility(bool enabled, int layer) {
    const Handle<SceneObject> player = Brantor::Session::Current()._PlayerController;
    const Handle<Camera> camera = player ? player->FindInChildren<Camera>() : nullptr;
    if (!camera)
        return;
    const std::uint32_t bit = 1u << layer;
    camera->SetLayers(enabled ? camera->Layers() | bit : camera->Layers() & ~bit);
}

Routine DICOMCullingToolsManager::UpdateValues(Handle<VolumeRenderedObject> volume,
                                               DICOMInformationRef information) {
    const DICOMVolumeScene view = information ? information->_VolumeScene : View(); // a reset writes there
    for (const Handle<SceneObject>& plane : _activeSlicingPlanes) {
        plane->Get<SlicingPlane>()->Follow(*volume);
        plane->FindInChildren<CrossSectionPlane>(Inactive::Include)->targetObject = volume;
    }
    _cutoffTool->targetObject = volume;
    for (const Handle<FollowTarget>& holder : {Holder()._SliceHolder, Holder()._CutoffBoxHolder})
        holder->Transform().SetLocalScale(Vector3(Holder()._StartScaleModifier));

    ResetSettings();
    if (view._SlicingEnabled)
        RestoreSlice(view);
    else if (view._CutoffEnabled)
        RestoreCutoff(view);
    co_return;
}

void DICOMCullingToolsManager::RestoreSlice(const DICOMVolumeScene& view) {
    SetCurrentSlicingPlane(view._SliceAngle);
    UpdateSlicePosition(view._SliceAngle, view._SlicingPanelPosition[AxisOf(view._SliceAngle)]);
    SetSlicePosition(view._SliceAngle, view._SlicingPanelPosition);
}

void DICOMCullingToolsManager::RestoreCutoff(const DICOMVolumeScene& view) {
    MarkCut(false, true);
    ActivateBox(true);
    _cutoffTool->Transform().SetLocalPosition(view._CutOutBoxPosition);
    View()._CutOutBoxPosition = view._CutOutBoxPosition;
    UpdateCutoffScale(view._CutOutBoxScale.x);
    ChangeCutoffMode(view._CutOutMode);
    SetCutoffPosition(view._CutOutBoxPosition);
    SetCutoffScale(view._CutOutBoxScale);
    SetCutoutTypeButton(view._CutOutMode);
}

void DICOMCullingToolsManager::ResetSettings() {
    OnResetSlice();
    OnResetCutoff();
    ActivatePlane(_slicingModeActive);
    ActivateBox(_cutoffModeActive);
    MarkCut(_slicingModeActive, _cutoffModeActive);
}

void DICOMCullingToolsManager::MarkCut(bool isSliced, bool isCutOff) const {
    View()._SlicingEnabled = isSliced;
    View()._CutoffEnabled = isCutOff;
}

void DICOMCullingToolsManager::ActivatePlane(bool isActive) {
    for (std::size_t i = 0; i < _activeSlicingPlanes.size(); ++i)
        _activeSlicingPlanes[i]->SetActive(isActive && HasVolume() && i == std::size_t(_CurrentPlaneAngle));
}

void DICOMCullingToolsManager::ActivateBox(bool isActive) {
    _cutoffTool->Object().SetActive(isActive && HasVolume());
}

void DICOMCullingToolsManager::ToggleSliceToolMode(bool isOn) {
    _slicingModeActive = isOn;
    HandleToolVisibility(isOn, DICOMConstants::_SLICE_TOOL_LAYER);
    ActivateBox(false);
    ActivatePlane(true);
    if (isOn)
        MarkCut(true, false);
}

void DICOMCullingToolsManager::ToggleCutoffToolMode(bool isOn) {
    _cutoffModeActive = isOn;
    HandleToolVisibility(isOn, DICOMConstants::_CUTOFF_TOOL_LAYER);
    ActivatePlane(false);
    ActivateBox(true);
    if (isOn)
        MarkCut(false, true);
}

void DICOMCullingToolsManager::SetCurrentSlicingPlane(SlicingPlaneAngle angle) {
    _CurrentPlaneAngle = View()._SliceAngle = angle;
    MarkCut(true, false);
    ActivateBox(false);
    ActivatePlane(true);
}

void DICOMCullingToolsManager::UpdateSlicePosition(SlicingPlaneAngle angle, float value) {
    if (std::size_t(angle) >= _activeSlicingPlanes.size())
        return;
    Transform& plane = _activeSlicingPlanes[std::size_t(angle)]->Transform();
    MoveAlong(plane, AxisOf(angle), value);
    if (angle == _CurrentPlaneAngle) {
        View()._SlicingPanelPosition = plane.LocalPosition();
        View()._SlicingPanelRotation = plane.LocalRotation();
    }
}

void DICOMCullingToolsManager::UpdateCutoffPosition(CutoffBoxAxis axis, float value) {
    constexpr struct {
        int axis;
        float sign;
    } Places[] = {{0, -1}, {2, 1}, {1, -1}};
    const auto& [along, sign] = Places[int(axis)];
    MoveAlong(_cutoffTool->Transform(), along, sign * value);
    View()._CutOutBoxPosition = _cutoffTool->Transform().LocalPosition();
    if (_cutoffModeActive)
        ShareAction(RoomActions::DicomCutoffPosition, int(axis), value);
}

void DICOMCullingToolsManager::UpdateCutoffScale(float scale) {
    _cutoffTool->Transform().SetLocalScale(Vector3(scale));
    View()._CutOutBoxScale = Vector3(scale);
    if (_cutoffModeActive)
        ShareAction(RoomActions::DicomCutoffScale, scale);
}

void DICOMCullingToolsManager::ChangeCutoffMode(CutoutType mode) {
    _cutoffTool->cutoutType = View()._CutOutMode = mode;
    if (_cutoffModeActive)
        ShareAction(RoomActions::DicomCutoffMode, int(mode));
}

/// Where the window's sliders stand then.
void DICOMCullingToolsManager::ResetCutOff() {
    using Constants = DICOMConstants;
    Transform& box = _cutoffTool->Transform();
    box.SetLocalPosition({-Constants::_CUTOFF_X_AXIS_DEFAULT, -Constants::_CUTOFF_Z_AXIS_DEFAULT,
                          Constants::_CUTOFF_Y_AXIS_DEFAULT});
    box.SetLocalRotation({1, 0, 0, 0});
    box.SetLocalScale(Vector3(Constants::_CUTOFF_SCALE_DEFAULT));
    _cutoffTool->cutoutType = CutoutType::Exclusive;
    DICOMVolumeScene& view = View();
    view._CutOutBoxPosition = box.LocalPosition();
    view._CutOutBoxRotation = box.LocalRotation();
    view._CutOutBoxScale = box.LocalScale();
    view._CutOutMode = CutoutType::Exclusive;
    if (_cutoffModeActive)
        ShareAction(RoomActions::DicomCutoffReset, Holder()._CurrentDistanceModifier);
}
