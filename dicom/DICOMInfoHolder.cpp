/*
 * Keeps the one holder of the volume, together with its sizes and the record of the present view.
 * On creation it makes the volume as its child and begins a fresh record. For another volume,
 * UpdateValues takes its size and the ratio of a saved view, which TakePoseFromVolume uses when it
 * moves pose and scale from the volume to the holder. After that, OnLateUpdate compares the
 * holder's scale with the last one seen and tells listeners the factor between them.
 */
#include "dicom/DICOMInfoHolder.h"

#include "core/Platform.h"
#include "core/util/DICOMConstants.h"
#include "interaction/camera/CameraController.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace {

Handle<DICOMInfoHolder> s_instance;

float Largest(const Vector3& size) { return std::max({size.x, size.y, size.z}); }

} // namespace

Handle<DICOMInfoHolder> DICOMInfoHolder::instance() { return s_instance; }

void DICOMInfoHolder::OnCreated() {
    // A second holder destroys itself and leaves the first one in charge.
    if (s_instance)
        return Destroy();
    s_instance = this;
    _defaultPosition = Transform().LocalPosition();
    _defaultRotation = Transform().LocalRotation();
    _Volume = _TemplateDICOM.Instantiate<VolumeRenderedObject>(Scene(), &Transform());
    Require(bool(_Volume), "The template of the volume can show one");
    for (const Handle<FollowTarget>& holder : {_SliceHolder, _CutoffBoxHolder}) {
        if (holder)
            holder->_Target = _Volume->Transform();
    }
    // Comes last, since the record reads the volume's dataset and both transforms.
    InitializeDICOMInformation();
}

float DICOMInfoHolder::DefaultScale() const {
    constexpr float Comfortable = 0.8f, Least = 0.5f; // metres; and as small as hands can make it
    // A size still at zero ends here too, so nothing is divided by it. Further down, a side of 1 m
    // gives 0.8, while one of 2 m would give 0.4 and is held at 0.5.
    if (CameraController::s_Instance() || _StartScaleModifier <= Comfortable)
        return 1;
    return std::max(Comfortable / _StartScaleModifier, Least);
}

bool DICOMInfoHolder::IsDICOM_Visible() const {
    return _Volume && _Volume->_GlobalDataset && _Volume->IsVisible();
}

void DICOMInfoHolder::OnLateUpdate(float) {
    const float scale = Transform().LocalScale().x;
    if (scale == _followedScale)
        return;
    // From a scale of 1 to 0.5 the factor is 0.5, and a volume of 1.6 m is then seen at 0.8 m. The
    // exchange stores the new scale in the same step, so a holder left alone raises no further
    // event.
    _CurrentScaleModifier = scale / std::exchange(_followedScale, scale);
    _CurrentDistanceModifier = _StartScaleModifier * scale;
    UpdateScale(_CurrentScaleModifier);
}

void DICOMInfoHolder::TakePoseFromVolume() {
    Engine::Transform& volume = _Volume->Transform();
    // The holder must take the volume's pose in the world before the local one is cleared below,
    // or that pose would be lost.
    Transform().SetPosition(volume.Position());
    Transform().SetRotation(volume.Rotation());
    Transform().SetLocalScale(Vector3(_ScaledDatasetRatio));
    // Noted as already seen, or the next OnLateUpdate would announce this as a scaling.
    _followedScale = _ScaledDatasetRatio;
    volume.SetLocalPosition(Vector3(0));
    volume.SetLocalRotation({1, 0, 0, 0});
    volume.SetLocalScale(_startingScale);
}

void DICOMInfoHolder::InitializeDICOMInformation() {
    const auto information = std::make_shared<DICOMInformation>();
    DICOMVolumePreset& preset = *information->_VolumePreset;
    preset._Position = _Volume->Transform().LocalPosition();
    preset._ParentPosition = Transform().LocalPosition();
    preset._Rotation = Transform().LocalRotation();
    preset._Scale = _Volume->Transform().LocalScale();
    if (const TransferFunctionRef colors = TransferFunctionDatabase::CreateTransferFunction())
        preset.serializedTransferFunction = TransferFunctionDatabase::SerializeTransferFunction(*colors);
    preset._Density = DICOMConstants::_DENSITYDEFAULT;
    preset._VisibleRangeMin = 0;
    preset._VisibleRangeMax = 1;
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        preset._CameraPositionPC = camera->Transform().LocalPosition();
        preset._CameraRotationPC = camera->Transform().LocalRotation();
    }

    const Quaternion straight(1, 0, 0, 0);
    DICOMVolumeScene& scene = information->_VolumeScene;
    scene._VolumeDataset = _Volume->_GlobalDataset;
    scene._SliceAngle =
        Brantor::Platform::Current().FormOf(SlicingPlaneAngle::Transverse, SlicingPlaneAngle::Frontal);
    scene._SlicingPanelPosition = {0, 0, DICOMConstants::_SLICE_AXIS_DEFAULT};
    scene._SlicingPanelRotation = straight;
    scene._CutOutBoxPosition = {0, 0, DICOMConstants::_CUTOFF_Y_AXIS_DEFAULT};
    scene._CutOutBoxRotation = straight;
    scene._CutOutBoxScale = Vector3(DICOMConstants::_CUTOFF_SCALE_DEFAULT);
    _GlobalInfo = information;
}

void DICOMInfoHolder::UpdateValues(const DICOMInformationRef& information) {
    if (const VolumeDatasetRef dataset = _Volume->_GlobalDataset) {
        _startingScale = dataset->Extent();
        _StartScaleModifier = _CurrentScaleModifier = _CurrentDistanceModifier = Largest(_startingScale);
    }
    if (!information)
        return InitializeDICOMInformation();
    _GlobalInfo->_VolumeScene._VolumeDataset = _Volume->_GlobalDataset;
    const float saved = information->_VolumePreset->_Scale.x;
    // Saved at 0.6 m and scanned at 0.3 m, the ratio is 2. A zero on either side, as in a new
    // preset, gives 1.
    _ScaledDatasetRatio = _startingScale.x > 0 && saved > 0 ? saved / _startingScale.x : 1;
}
