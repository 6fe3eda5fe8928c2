/*
 * Cuts the volume by a slicing plane or by a box, one at a time. Begin creates both, UpdateValues
 * ties them to a volume and restores its saved view, and CutBy decides which of them is active. A
 * change is applied to the object and recorded in the global information's _VolumeScene; the
 * methods for the user's changes also send it to the room. With headsets, hands carry the objects
 * and whole poses are exchanged; elsewhere there is one number per axis. FollowRoom handles the
 * messages that both kinds have in common.
 */
#include "dicom/DICOMCullingToolsManager.h"

#include "core/Platform.h"
#include "core/Session.h"
#include "core/util/DICOMConstants.h"
#include "dicom/CrossSectionPlane.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMModule.h"
#include "dicom/SlicingPlane.h"
#include "engine/Runtime.h"
#include "engine/drawing/Camera.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <iterator>

using namespace Engine;
using Constants = DICOMConstants;
using Angle = SlicingPlaneAngle;
using BoxAxis = DICOMCullingToolsManager::CutoffBoxAxis;

namespace {

DICOMInfoHolder& Holder() { return *DICOMInfoHolder::instance(); }
DICOMVolumeScene& View() { return Holder()._GlobalInfo->_VolumeScene; }
bool HasVolume() { return Holder()._Volume->_GlobalDataset != nullptr; }

/// An axis as it stands before the user: which of the volume's own it is, and its sign there.
struct Axis {
    int own;
    float sign;

    // Undoes Move, since the sign is 1 or -1: for an axis {0, -1}, Move with 0.3 sets x to -0.3,
    // and Read makes 0.3 of it again.
    float Read(const Vector3& place) const { return sign * place[own]; }
    void Move(Transform& object, float value) const {
        Vector3 place = object.LocalPosition();
        place[own] = sign * value;
        object.SetLocalPosition(place);
    }
};
// Indexed by the number of a box's axis as well as by a plane's place in Planes, so these three
// lists must keep the same order.
constexpr Axis Axes[] = {{0, -1}, {2, 1}, {1, -1}};
constexpr BoxAxis BoxAxes[] = {BoxAxis::X, BoxAxis::Y, BoxAxis::Z};
constexpr Angle Planes[] = {Angle::Sagittal, Angle::Transverse, Angle::Frontal}; // that lie across them

float Largest(const Vector3& size) { return std::max({size.x, size.y, size.z}); }

// Values also come from saved views and from the room, so they are limited before a plane is
// placed by them.
float ClampedSlice(float value) {
    return std::clamp(value, Constants::_SLICE_AXIS_MIN, Constants::_SLICE_AXIS_MAX);
}
float ClampedCutoff(float value) {
    return std::clamp(value, Constants::_CUTOFF_AXIS_MIN, Constants::_CUTOFF_AXIS_MAX);
}
float ClampedScale(float scale) {
    return std::clamp(scale, Constants::_CUTOFF_SCALE_MIN, Constants::_CUTOFF_SCALE_MAX);
}

/// In headsets there is one plane, and hands carry it and the box wherever they like. Elsewhere sliders move
/// them along the axes.
bool ArePlacedByHand() { return Brantor::Platform::Current()._IsVR(); }
Angle PlaneFor(Angle wanted) { return ArePlacedByHand() ? Angle::Frontal : wanted; }

void Place(Transform& cut, const Vector3& position, const Quaternion& rotation) {
    cut.SetLocalPosition(position);
    // A rotation that can't be normalized is replaced by none at all, so the cut still gets a
    // valid one.
    cut.SetLocalRotation(Normalized(rotation).value_or(Quaternion(1, 0, 0, 0)));
}

// An angle that isn't in Planes gives 3, which is past the end of Axes. RestoreSlice checks for
// that; PlaceOf and PlacePlane expect one of the three.
int NumberOf(Angle plane) { return int(std::ranges::find(Planes, plane) - Planes); }

} // namespace

Handle<DICOMCullingToolsManager> DICOMCullingToolsManager::Instance() {
    return Runtime::Current().Single<DICOMCullingToolsManager>();
}

Routine DICOMCullingToolsManager::Begin() {
    Scene& scene = Holder().Scene();
    for (const Template& plane : UIData().DICOMSlicingPanelsTemplates) {
        // The list is indexed by angle, so the templates must come in the order of that enum's
        // values.
        const auto angle = Angle(_activeSlicingPlanes.size());
        _activeSlicingPlanes.emplace_back();
        // With headsets only the frontal plane is made. The others keep an empty entry, so that
        // the index still fits the angle.
        if (angle != PlaneFor(angle))
            continue;
        _activeSlicingPlanes.back() = plane.Instantiate(scene, &Holder()._SliceHolder->Transform());
        _activeSlicingPlanes.back()->SetActive(false);
    }
    _CurrentPlaneAngle = PlaneFor(_CurrentPlaneAngle);
    _cutoffTool = UIData()._DICOMCutoffBoxTemplate.Instantiate<CutoutBox>(
        scene, &Holder()._CutoffBoxHolder->Transform());
    _cutoffTool->Object().SetActive(false);
    HandleToolVisibility(false, DICOMConstants::_SLICE_TOOL_LAYER);
    HandleToolVisibility(false, DICOMConstants::_CUTOFF_TOOL_LAYER);

    // Places the planes and the box, so it can't run before they exist.
    ResetSettings();
    if (ArePlacedByHand())
        FollowHands();
    else
        FollowSliders();
    FollowRoom();
    co_await NextFrame();
}

Routine DICOMCullingToolsManager::End() {
    for (const Handle<SceneObject>& plane : _activeSlicingPlanes) {
        if (plane)
            plane->Destroy();
    }
    if (_cutoffTool)
        _cutoffTool->Object().Destroy();
    // Begin took both layers from the player's camera, which isn't destroyed here, so they are
    // given back.
    HandleToolVisibility(true, DICOMConstants::_SLICE_TOOL_LAYER);
    HandleToolVisibility(true, DICOMConstants::_CUTOFF_TOOL_LAYER);
    co_return;
}

void DICOMCullingToolsManager::HandleToolVisibility(bool enabled, int layer) {
    const Handle<Camera> camera = Brantor::Session::Current().PlayerCamera();
    if (!camera)
        return;
    // One bit stands for one layer: layer 3 gives 8, and the other layers stay as they are.
    const std::uint32_t bit = 1u << layer;
    camera->SetLayers(enabled ? camera->Layers() | bit : camera->Layers() & ~bit);
}

Routine DICOMCullingToolsManager::UpdateValues(Handle<VolumeRenderedObject> volume,
                                               DICOMInformationRef information) {
    for (const Handle<SceneObject>& plane : _activeSlicingPlanes) {
        if (!plane)
            continue;
        plane->Get<SlicingPlane>()->Follow(*volume);
        // The child is searched for even if inactive, as planes that don't cut are switched off.
        plane->FindInChildren<CrossSectionPlane>(Inactive::Include)->targetObject = volume;
    }
    _cutoffTool->targetObject = volume;
    // The holders are scaled alike in all directions, so that the cuts aren't distorted: a volume
    // of 0.3, 0.3, 0.2 gives 0.3.
    for (const Handle<FollowTarget>& holder : {Holder()._SliceHolder, Holder()._CutoffBoxHolder})
        holder->Transform().SetLocalScale(Vector3(Largest(volume->Transform().LocalScale())));

    // Comes before Restore, so that whatever the view doesn't bring has its default and nothing is
    // left from the volume before.
    ResetSettings();
    if (information)
        Restore(information->_VolumeScene);
    co_return;
}

void DICOMCullingToolsManager::Restore(const DICOMVolumeScene& view) {
    // Cuts that are off are placed, too, for when they are switched on again. A look alone has none.
    const bool hasCuts = view._CutOutBoxScale.x > 0;
    if (hasCuts || view._SlicingEnabled)
        RestoreSlice(view);
    if (hasCuts || view._CutoffEnabled)
        RestoreCutoff(view);
    // Placing alone switches nothing on, so this comes last. If a view has both cuts enabled, the
    // plane wins.
    if (view._SlicingEnabled || view._CutoffEnabled)
        CutBy(view._SlicingEnabled ? Cut::Plane : Cut::Box);
}

void DICOMCullingToolsManager::RestoreSlice(const DICOMVolumeScene& view) {
    // Must be set before the planes are placed, because PlacePlane records only the plane in use.
    _CurrentPlaneAngle = View()._SliceAngle = PlaneFor(view._SliceAngle);
    OnPlaneInUse(_CurrentPlaneAngle);
    if (ArePlacedByHand()) {
        Place(PlaneInUse().Transform(), view._SlicingPanelPosition, view._SlicingPanelRotation);
        return KeepPlaces();
    }
    for (int i = 0; view._SlicePlaces && i < int(std::size(Planes)); ++i)
        PlacePlane(Planes[i], ClampedSlice((*view._SlicePlaces)[i]));
    // The plane in use is placed last, by its own recorded position, which thus wins over its
    // entry in _SlicePlaces. An angle that isn't in Planes is left out.
    const int number = NumberOf(view._SliceAngle);
    if (number < int(std::size(Planes)))
        PlacePlane(view._SliceAngle, ClampedSlice(Axes[number].Read(view._SlicingPanelPosition)));
}

void DICOMCullingToolsManager::RestoreCutoff(const DICOMVolumeScene& view) {
    if (ArePlacedByHand()) {
        Place(_cutoffTool->Transform(), view._CutOutBoxPosition, view._CutOutBoxRotation);
        KeepPlaces();
    } else {
        for (const BoxAxis axis : BoxAxes)
            PlaceBox(axis, ClampedCutoff(Axes[int(axis)].Read(view._CutOutBoxPosition)));
    }
    // One number is enough, as SizeBox gives all three sides the same scale.
    SizeBox(ClampedScale(view._CutOutBoxScale.x));
    UseBox(view._CutOutMode);
}

void DICOMCullingToolsManager::ResetSettings() {
    _CurrentPlaneAngle = View()._SliceAngle = PlaneFor(Angle::Transverse);
    OnPlaneInUse(_CurrentPlaneAngle);
    PlacePlanesAtEdge();
    PlaceBoxAtStart();
    CutBy(Cut::None);
    if (ArePlacedByHand()) // a hand has to find it, and there it cuts nothing
        CutByTool();
}

// Sets both flags each time, so at most one cut is on. Without a volume the flags are recorded,
// but the objects stay inactive. _CurrentPlaneAngle has to be right before the call, as it picks
// the plane to show.
void DICOMCullingToolsManager::CutBy(Cut cut) {
    View()._SlicingEnabled = cut == Cut::Plane;
    View()._CutoffEnabled = cut == Cut::Box;
    for (std::size_t i = 0; i < _activeSlicingPlanes.size(); ++i) {
        if (const Handle<SceneObject>& plane = _activeSlicingPlanes[i])
            plane->SetActive(cut == Cut::Plane && HasVolume() && i == std::size_t(_CurrentPlaneAngle));
    }
    _cutoffTool->Object().SetActive(cut == Cut::Box && HasVolume());
}

// With both tools open the plane wins; with neither, nothing changes.
void DICOMCullingToolsManager::CutByTool() {
    if (_slicingModeActive || _cutoffModeActive)
        CutBy(_slicingModeActive ? Cut::Plane : Cut::Box);
}

// Closing the tool only hides its layer; the cut itself stays. ToggleCutoffToolMode does the same
// for the box.
void DICOMCullingToolsManager::ToggleSliceToolMode(bool isOn) {
    _slicingModeActive = isOn;
    HandleToolVisibility(isOn, DICOMConstants::_SLICE_TOOL_LAYER);
    if (isOn)
        CutBy(Cut::Plane);
}

void DICOMCullingToolsManager::ToggleCutoffToolMode(bool isOn) {
    _cutoffModeActive = isOn;
    HandleToolVisibility(isOn, DICOMConstants::_CUTOFF_TOOL_LAYER);
    if (isOn)
        CutBy(Cut::Box);
}

void DICOMCullingToolsManager::SetCurrentSlicingPlane(SlicingPlaneAngle angle) {
    // Nothing is done or sent if this plane is already cutting. Otherwise it starts cutting where
    // it stands.
    if (!View()._SlicingEnabled || View()._SliceAngle != angle)
        UpdateSlicePosition(angle, PlaceOf(angle));
}

void DICOMCullingToolsManager::UpdateSlicePosition(SlicingPlaneAngle angle, float value) {
    value = ClampedSlice(value);
    // Comes first: PlacePlane and CutBy both go by the current angle.
    _CurrentPlaneAngle = View()._SliceAngle = angle;
    PlacePlane(angle, value);
    CutBy(Cut::Plane);
    OnPlaneInUse(angle);
    ShareAction(RoomActions::DicomSlice(NumberOf(angle)), value);
}

// Moves the planes back without switching a cut on or off, unlike ResetSettings.
void DICOMCullingToolsManager::ResetSlice() {
    PlacePlanesAtEdge();
    if (ArePlacedByHand())
        ShareAction(RoomActions::DicomSliceHandReset, true, Holder()._CurrentDistanceModifier);
    else
        ShareAction(RoomActions::DicomSliceReset);
}

void DICOMCullingToolsManager::PlacePlanesAtEdge() {
    if (ArePlacedByHand()) { // on the crown
        Place(PlaneInUse().Transform(), Constants::_SLICE_VR_DEFAULT_LOCAL_POSITION,
              FromEuler(Constants::_SLICE_VR_DEFAULT_LOCAL_ROTATION));
        return KeepPlaces();
    }
    for (const Angle plane : Planes)
        PlacePlane(plane, Constants::_SLICE_AXIS_DEFAULT);
}

// The numbers stand in the order of Planes, as RestoreSlice reads them. With headsets two of the
// planes don't exist, so there is nothing to give.
std::optional<Vector3> DICOMCullingToolsManager::SlicePlaces() const {
    if (ArePlacedByHand())
        return std::nullopt;
    return Vector3(PlaceOf(Planes[0]), PlaceOf(Planes[1]), PlaceOf(Planes[2]));
}

float DICOMCullingToolsManager::PlaceOf(SlicingPlaneAngle angle) const {
    return Axes[NumberOf(angle)].Read(_activeSlicingPlanes[std::size_t(angle)]->Transform().LocalPosition());
}

void DICOMCullingToolsManager::PlacePlane(SlicingPlaneAngle angle, float value) {
    Transform& plane = _activeSlicingPlanes[std::size_t(angle)]->Transform();
    Axes[NumberOf(angle)].Move(plane, value);
    // The view has room for one plane's pose, that of the plane in use. Where the others stand is
    // found through SlicePlaces.
    if (angle == _CurrentPlaneAngle) {
        View()._SlicingPanelPosition = plane.LocalPosition();
        View()._SlicingPanelRotation = plane.LocalRotation();
    }
    SetSlicePosition(angle, value);
}

// The Update methods limit the value, switch the cut on and tell the room. PlaceBox, SizeBox and
// PlacePlane only apply and record it, so a reset or a restored view can use them without sending
// each step.
void DICOMCullingToolsManager::UpdateCutoffPosition(CutoffBoxAxis axis, float value) {
    value = ClampedCutoff(value);
    PlaceBox(axis, value);
    CutBy(Cut::Box);
    ShareAction(RoomActions::DicomCutoffPosition, int(axis), value);
}

void DICOMCullingToolsManager::PlaceBox(CutoffBoxAxis axis, float value) {
    Axes[int(axis)].Move(_cutoffTool->Transform(), value);
    View()._CutOutBoxPosition = _cutoffTool->Transform().LocalPosition();
    SetCutoffPosition(axis, value);
}

void DICOMCullingToolsManager::UpdateCutoffScale(float scale) {
    scale = ClampedScale(scale);
    SizeBox(scale);
    CutBy(Cut::Box);
    ShareAction(RoomActions::DicomCutoffScale, scale);
}

void DICOMCullingToolsManager::SizeBox(float scale) {
    _cutoffTool->Transform().SetLocalScale(Vector3(scale));
    View()._CutOutBoxScale = Vector3(scale);
    SetCutoffScale(scale);
}

void DICOMCullingToolsManager::ChangeCutoffMode(CutoutType mode) {
    UseBox(mode);
    CutBy(Cut::Box);
    ShareAction(RoomActions::DicomCutoffMode, int(mode));
}

void DICOMCullingToolsManager::UseBox(CutoutType mode) {
    _cutoffTool->cutoutType = View()._CutOutMode = mode;
    SetCutoutTypeButton(mode);
}

void DICOMCullingToolsManager::ResetCutOff() {
    PlaceBoxAtStart();
    ShareAction(RoomActions::DicomCutoffReset, Holder()._CurrentDistanceModifier);
}

void DICOMCullingToolsManager::PlaceBoxAtStart() {
    _cutoffTool->Transform().SetLocalRotation({1, 0, 0, 0});
    View()._CutOutBoxRotation = {1, 0, 0, 0};
    PlaceBox(BoxAxis::X, Constants::_CUTOFF_X_AXIS_DEFAULT);
    PlaceBox(BoxAxis::Y, Constants::_CUTOFF_Y_AXIS_DEFAULT);
    PlaceBox(BoxAxis::Z, Constants::_CUTOFF_Z_AXIS_DEFAULT);
    SizeBox(Constants::_CUTOFF_SCALE_DEFAULT);
    if (ArePlacedByHand()) { // it stands on the crown
        constexpr float Crown = Constants::_SLICE_VR_DEFAULT_LOCAL_POSITION.z;
        // The box is centred on its position, so half its size puts its face on the crown: with a
        // crown at 0.5 and a scale of 0.4, the centre is at 0.7. KeepPlaces then replaces the
        // position that PlaceBox recorded.
        _cutoffTool->Transform().SetLocalPosition({0, 0, Crown + Constants::_CUTOFF_SCALE_DEFAULT / 2});
        KeepPlaces();
    }
    UseBox(CutoutType::Exclusive);
}

SceneObject& DICOMCullingToolsManager::PlaneInUse() const {
    return *_activeSlicingPlanes[std::size_t(_CurrentPlaneAngle)];
}

Handle<CarriedByHand> DICOMCullingToolsManager::ToolForHands() const {
    if (!HasVolume() || !(_slicingModeActive || _cutoffModeActive))
        return nullptr;
    // Hands find a CarriedByHand only after FollowHands has added it. If both tools are open, they
    // get the plane.
    return (_slicingModeActive ? PlaneInUse() : _cutoffTool->Object()).Get<CarriedByHand>();
}

// Records both poses, whichever of the two has moved.
void DICOMCullingToolsManager::KeepPlaces() const {
    const Transform &plane = PlaneInUse().Transform(), &box = _cutoffTool->Transform();
    View()._SlicingPanelPosition = plane.LocalPosition();
    View()._SlicingPanelRotation = plane.LocalRotation();
    View()._CutOutBoxPosition = box.LocalPosition();
    View()._CutOutBoxRotation = box.LocalRotation();
}

void DICOMCullingToolsManager::SharePlane(std::optional<bool> isOpen) const {
    const Transform& plane = PlaneInUse().Transform();
    // The state goes out twice: as a plain value, which is true if none is given, and as an
    // optional that stays empty when the plane has merely moved.
    ShareAction(RoomActions::DicomSlicePose, isOpen.value_or(true), plane.Position(), plane.Rotation(),
                isOpen, plane.LocalPosition(), plane.LocalRotation());
}

void DICOMCullingToolsManager::ShareBox() const {
    const Transform& box = _cutoffTool->Transform();
    ShareAction(RoomActions::DicomCutoffPose, true, box.Position(), box.Rotation(), box.LocalPosition(),
                box.LocalRotation());
}

void DICOMCullingToolsManager::FollowHands() {
    PlaneInUse().Add<CarriedByHand>().OnMoved.Add(*this, [this] {
        // The new pose is recorded and the cut switched on before the room is told.
        KeepPlaces();
        CutBy(Cut::Plane);
        SharePlane({});
    });
    _cutoffTool->Object().Add<CarriedByHand>().OnMoved.Add(*this, [this] {
        KeepPlaces();
        CutBy(Cut::Box);
        ShareBox();
    });
    using std::optional;
    FollowAction(*this, RoomActions::DicomSlicePose,
                 [this](bool, const Vector3& position, const Quaternion& rotation,
                        const optional<bool>& isOpen, const optional<Vector3>& localPosition,
                        const optional<Quaternion>& localRotation) {
                     // A message without a state comes from a plane that was moved, so it counts
                     // as open.
                     DICOMModule::Instance()->Follow("Slicing", isOpen.value_or(true));
                     Guide(PlaneInUse(), {position, rotation}, localPosition, localRotation);
                 });
    FollowAction(*this, RoomActions::DicomSliceHandReset, [this](bool, float) { ResetSlice(); });
    FollowAction(*this, RoomActions::DicomSliceClosed,
                 [] { DICOMModule::Instance()->Follow("Slicing", false); });
    FollowAction(*this, RoomActions::DicomCutoffPose,
                 [this](bool, const Vector3& position, const Quaternion& rotation,
                        const optional<Vector3>& localPosition, const optional<Quaternion>& localRotation) {
                     DICOMModule::Instance()->Follow("Cutoff", true);
                     Guide(_cutoffTool->Object(), {position, rotation}, localPosition, localRotation);
                 });
    FollowAction(*this, RoomActions::DicomCutoffSwitched,
                 [this](const optional<Vector3>& position, const optional<Quaternion>& rotation,
                        const optional<bool>& isOpen, const optional<bool>& isClosed,
                        const optional<Vector3>& localPosition, const optional<Quaternion>& localRotation) {
                     // That isClosed is there at all means closed, whatever its value; ShareTool
                     // fills it in only when closing.
                     DICOMModule::Instance()->Follow("Cutoff", isOpen.value_or(false) && !isClosed);
                     if (position && rotation)
                         Guide(_cutoffTool->Object(), {*position, *rotation}, localPosition, localRotation);
                 });
}

void DICOMCullingToolsManager::Guide(const SceneObject& cut, const Pose& pose,
                                     const std::optional<Vector3>& localPosition,
                                     const std::optional<Quaternion>& localRotation) {
    CarriedByHand& carried = *cut.Get<CarriedByHand>();
    // A place relative to the parent also fits if the volume stands elsewhere for this user, so it
    // is preferred. The world pose serves messages that lack either local part.
    if (localPosition && localRotation)
        carried.GlideWithin(*localPosition, *localRotation);
    else
        carried.GlideTo(pose.position, pose.rotation);
}

void DICOMCullingToolsManager::ShareTool(bool isSlicing, bool isOpen) const {
    const Transform& box = _cutoffTool->Transform();
    if (isSlicing)
        SharePlane(isOpen);
    else
        ShareAction(RoomActions::DicomCutoffSwitched, box.Position(), box.Rotation(), isOpen,
                    isOpen ? std::optional<bool>() : true, box.LocalPosition(), box.LocalRotation());
}

void DICOMCullingToolsManager::FollowSliders() {
    for (const Angle plane : Planes)
        FollowAction(*this, RoomActions::DicomSlice(NumberOf(plane)), [this, plane](float value) {
            DICOMModule::Instance()->Follow("Slicing", true);
            UpdateSlicePosition(plane, value);
        });
    FollowAction(*this, RoomActions::DicomSliceReset, [this] { ResetSlice(); });
    FollowAction(*this, RoomActions::DicomCutoffPosition, [this](int axis, float value) {
        // The number comes from the room and is used as an index, so -1 or 3 is ignored.
        if (axis < 0 || axis >= int(std::size(BoxAxes)))
            return;
        DICOMModule::Instance()->Follow("Cutoff", true);
        UpdateCutoffPosition(BoxAxes[axis], value);
    });
}

void DICOMCullingToolsManager::FollowRoom() {
    FollowAction(*this, RoomActions::DicomCutoffMode, [this](int mode) {
        DICOMModule::Instance()->Follow("Cutoff", true);
        // A number that isn't Inclusive counts as Exclusive, so an unknown mode can't get into the
        // view.
        ChangeCutoffMode(mode == int(CutoutType::Inclusive) ? CutoutType::Inclusive : CutoutType::Exclusive);
    });
    FollowAction(*this, RoomActions::DicomCutoffScale, [this](float scale) {
        DICOMModule::Instance()->Follow("Cutoff", true);
        UpdateCutoffScale(scale);
    });
    FollowAction(*this, RoomActions::DicomCutoffReset, [this](float) { ResetCutOff(); });
}
