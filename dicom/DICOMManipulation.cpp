/*
 * Moves the volume, its container (the DICOMInfoHolder) and the camera between the starting pose,
 * a saved preset and the pose of the moment. Capture and Place are counterparts: the first folds
 * the container's turn into the volume's own pose, the second restores that pose with the
 * container at its default turn. FitToPresent adapts a look that was saved of another volume or
 * kind of device before it gets to Place. UpdateValues places or resets, makes the volume visible
 * and then takes its thumbnail, in this order.
 */
#include "dicom/DICOMManipulation.h"

#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/Consts.h"
#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/VolumePicture.h"
#include "engine/Runtime.h"
#include "engine/xr/HeadsetRig.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/PartInSight.h"
#include "ui/headset/StandsBeforeUser.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/Subject.h"

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

const Quaternion Straight(1, 0, 0, 0);

/// Of a flat screen, a metre ahead of its camera.
Rect SightOf(const Camera& camera) {
    // Turns the pixel's ray into the camera's own space and stretches it to depth 1: a direction
    // of (0.3, 0.15, 0.6) meets that plane at (0.5, 0.25).
    const auto ahead = [&](const Vector2& pixel) {
        const Vector3 way = glm::inverse(camera.Transform().Rotation()) * camera.ScreenToRay(pixel).direction;
        return Vector2(way) / way.z;
    };
    const Vector2 lowest = ahead(Vector2(0)), size = ahead(camera.PixelSize()) - lowest;
    return {lowest.x, lowest.y, size.x, size.y};
}

/// A record that was never filled has no rotation at all.
Quaternion RotationOf(const Quaternion& saved) {
    return glm::length(saved) > 0 ? glm::normalize(saved) : Straight;
}

/// Presets don't name their volume, but hardly two have the same proportions.
bool IsOf(const Vector3& volume, const DICOMVolumePreset& look) {
    // The size may differ, the proportions may not. For an extent of (0.2, 0.2, 0.1), a scale of
    // (0.4, 0.4, 0.2) gives (2, 2, 2) and, divided by x, (1, 1, 1): a match. A scale of (0.4, 0.4,
    // 0.4) gives (1, 1, 2): none. The test of x comes first, since a scale of 0 would be divided
    // by itself.
    const Vector3 enlarged = look._Scale / volume;
    return enlarged.x > 0 && AlmostEqual(enlarged / enlarged.x, Vector3(1));
}

/// Headsets have no camera to save, and their users put volumes anywhere in the room.
bool IsOfSuchDevice(const DICOMVolumePreset& look) {
    // True if there is a camera both here and in the preset, or in neither. Capture writes the
    // camera's rotation only where there is a CameraController, so a length of 0 marks a look from
    // a headset.
    return bool(CameraController::s_Instance()) == (glm::length(look._CameraRotationPC) > 0);
}

} // namespace

Handle<DICOMManipulation> DICOMManipulation::Instance() {
    return Runtime::Current().Single<DICOMManipulation>();
}

Routine DICOMManipulation::Begin() {
    OnResetDICOM.Add(*this, [this] { ResetPose(); });
    OnResetDICOM.Add(*this, [] {
        if (const Handle<CameraController> camera = CameraController::s_Instance())
            camera->ResetCamera(false);
        Subject::Current()->Choose();
    });
    co_await NextFrame();
}

Routine DICOMManipulation::End() {
    // Made on first use by GetTextureFromScreenshot, so there may be none.
    if (_ScreenshotCamera)
        _ScreenshotCamera->Object().Destroy();
    co_return;
}

void DICOMManipulation::ResetPose() {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    if (!holder || !holder->_Volume->_GlobalDataset)
        return;
    constexpr float Duration = Consts::LERPING_SPEED;
    Transform &volume = holder->_Volume->Transform(), &container = holder->Transform();
    // The five glides run side by side, and this method returns before they are through; whoever
    // reads the pose afterwards has to end them first, as Capture does. The array is needed
    // because routines are moved out of it, which the constant elements of a bare braced list
    // wouldn't allow.
    for (Routine& glide : std::to_array<Routine>(
             {LerpFunctions::LerpLocalPosition(volume, Vector3(0), Duration),
              LerpFunctions::LerpLocalRotation(volume, Straight, Duration),
              LerpFunctions::LerpLocalPosition(container, holder->_ContainerDefaultPosition(), Duration),
              LerpFunctions::LerpLocalRotation(container, holder->DefaultRotation(), Duration),
              LerpFunctions::LerpLocalScale(container, Vector3(holder->DefaultScale()), Duration)}))
        CoroutineInvoker::Instance()->Start(std::move(glide));
}

void DICOMManipulation::Capture(DICOMVolumePreset& preset) {
    // Otherwise a pose halfway through a glide would be saved.
    Gliding::EndAll();
    const DICOMInfoHolder& holder = *DICOMInfoHolder::instance();
    const Transform &container = holder.Transform(), &volume = holder._Volume->Transform();
    // What the container is turned beyond its default goes into the volume's pose. With the
    // container 90 degrees past its default and the volume unturned, the saved rotation is those
    // 90 degrees; Place then sets the container to its default and turns the volume instead, which
    // looks the same.
    const Quaternion turn = glm::inverse(holder.DefaultRotation()) * container.LocalRotation();
    preset._Position = turn * volume.LocalPosition();
    preset._Rotation = turn * volume.LocalRotation();
    // The size as a whole, by which IsOf recognises the volume later. Place doesn't read it, but
    // sets the scale from the holder's values.
    preset._Scale = volume.LocalScale() * container.LocalScale();
    preset._ParentPosition = container.LocalPosition();
    preset._ScaleModifier = holder._CurrentScaleModifier;
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        preset._CameraPositionPC = camera->Transform().LocalPosition();
        preset._CameraRotationPC = camera->Transform().LocalRotation();
    }
}

DICOMVolumePreset DICOMManipulation::FitToPresent(DICOMVolumePreset look) {
    const DICOMInfoHolder& holder = *DICOMInfoHolder::instance();
    const Vector3 size = holder._Volume->_GlobalDataset->Extent();
    if (IsOf(size, look) && IsOfSuchDevice(look))
        return look;
    // The rotation isn't touched, which keeps the side from which the volume is seen.
    look._Position = Vector3(0);
    look._ParentPosition = holder._ContainerDefaultPosition();
    // Such a look passes IsOf from now on: divided by the extent, it gives the default scale on
    // all three axes.
    look._Scale = size * holder.DefaultScale();
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        look._CameraPositionPC = camera->_CameraStartPos();
    return look;
}

void DICOMManipulation::Place(const DICOMVolumePreset& preset) {
    DICOMInfoHolder& holder = *DICOMInfoHolder::instance();
    Transform& volume = holder._Volume->Transform();
    holder.Transform().SetLocalRotation(holder.DefaultRotation()); // saved views count the holder's turn in
    holder.Transform().SetLocalScale(Vector3(1));
    holder.Transform().SetLocalPosition(preset._ParentPosition);
    volume.SetLocalPosition(preset._Position);
    volume.SetLocalRotation(RotationOf(preset._Rotation));
    volume.SetLocalScale(holder._startingScale * holder._ScaledDatasetRatio);
    holder._CurrentScaleModifier = preset._ScaleModifier;
    holder._CurrentDistanceModifier = holder._StartScaleModifier * holder._ScaledDatasetRatio;
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (camera) {
        camera->SetCameraPosition(preset._CameraPositionPC);
    } else {
        holder.TakePoseFromVolume();
        StandsBeforeUser::ShowUser(holder.Transform(), Vector3(0));
    }
    PartInSight::Tell(PartInSight::MovedBy::Others); // another screen may have saved it
}

Routine DICOMManipulation::UpdateValues(Handle<VolumeRenderedObject> volume,
                                        DICOMInformationRef information) {
    if (information)
        Place(*information->_VolumePreset);
    else
        OnResetDICOM();
    // Placed first, so that it doesn't appear where the last one stood, and visible before the
    // picture, which GetTextureFromScreenshot refuses while IsDICOM_Visible is false. Without a
    // picture the metadata keeps the thumbnail it has.
    volume->SetVisible(true);
    if (const std::optional<Picture> picture = GetTextureFromScreenshot())
        volume->_GlobalMetadata.SetThumbnail(*picture);
    co_await NextFrame();
}

std::optional<Picture> DICOMManipulation::GetTextureFromScreenshot() {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    if (!holder || !holder->IsDICOM_Visible())
        return std::nullopt;
    if (!_ScreenshotCamera)
        _ScreenshotCamera = UIData()._DICOMScreenshotCamera.Instantiate<Camera>(holder->Scene());
    // The scales of volume and container are multiplied, since either of them can enlarge what is
    // seen.
    return TakeVolumePicture(*_ScreenshotCamera, holder->_Volume->Transform(),
                             holder->_Volume->Transform().LocalScale() * holder->Transform().LocalScale());
}

std::optional<Picture> DICOMManipulation::PictureOfView() {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    if (!holder || !holder->IsDICOM_Visible())
        return std::nullopt;
    Gliding::EndAll(); // it is saved as it will be then
    Pose eye;
    // At depth 1 this reaches 1 to each side, which is 45 degrees each way. It holds unless a flat
    // screen's camera gives its own rectangle below.
    Rect sight(-1, -1, 2, 2);
    if (const Handle<CameraController> controller = CameraController::s_Instance()) {
        const Camera& screen = *controller->_CameraRef;
        eye = {screen.Transform().Position(), screen.Transform().Rotation()};
        sight = SightOf(screen);
    } else if (const Handle<HeadsetRig> rig = HeadsetRig::Current(); rig && rig->Eyes()) {
        eye.position = rig->Eyes()->Transform().Position(); // which look at a window just now
        eye.rotation = LookAlong(holder->_Volume->Transform().Position() - eye.position);
    }
    // A camera for this one picture, so the kept _ScreenshotCamera isn't moved to the user's eye.
    const Handle<Camera> camera = UIData()._DICOMScreenshotCamera.Instantiate<Camera>(holder->Scene());
    std::optional<Picture> picture = TakePictureFrom(*camera, eye, sight);
    camera->Object().Destroy();
    // If nothing came of the user's view, the picture from the front takes its place.
    return picture ? std::move(picture) : GetTextureFromScreenshot();
}
