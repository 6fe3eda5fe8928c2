#include "modules/DICOMModuleManager.h"

#include "core/Platform.h"
#include "core/Session.h"
#include "core/util/DICOMConstants.h"
#include "core/util/HelperFunctions.h"
#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLibraryManager.h"
#include "dicom/DICOMLoader.h"
#include "dicom/DICOMManipulation.h"
#include "dicom/DICOMModule.h"
#include "dicom/DICOMScenesManager.h"
#include "dicom/DICOMShaderManager.h"
#include "dicom/DICOMToolsManager.h"
#include "dicom/HandsOnVolume.h"
#include "dicom/ShareHashManager.h"
#include "dicom/room/ScanFollowing.h"
#include "dicom/room/ScanSharing.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelTransformInteractionControllerVR.h"
#include "interaction/camera/ViewportManager.h"
#include "interaction/camera/ZoomController.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/windows/Subject.h"
#include "ui/windows/WindowManagers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ranges>
#include <utility>

using namespace Engine;

namespace Brantor {

namespace {

/// Those that care for the volume, in the order of their starts.
struct Part {
    const char* name;
    Routine (*start)();
    Routine (*stop)();
};
template <class T> Routine StopAndDrop() {
    co_await StopOne<T>();
    Runtime::Current().Drop<T>();
}
#define PART(Type) {#Type, StartNew<Type>, StopAndDrop<Type>}
constexpr Part Parts[] = {PART(DICOMManipulation),  PART(DICOMLibraryManager),
                          PART(DICOMShaderManager), PART(DICOMCullingToolsManager),
                          PART(DICOMColorManager),  PART(DICOMScenesManager),
                          PART(ShareHashManager),   PART(DICOMModule),
                          PART(DICOMToolsManager),  PART(ScanSharing),
                          PART(ScanFollowing)};
#undef PART

/// In front of the flat camera, a metre away.
Vector3 PlaceOnDesktops() {
    return DICOMConstants::_DESKTOP_DEFAULT_LOCAL_POSITION +
           Vector3(0, CameraController::s_Instance()->_CameraStartPos().y, 0);
}

/// The camera may come close to the volume, but not into it.
void KeepCameraOutside() {
    constexpr float ZoomStrength = 1;
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    const auto zoom = Session::Current()._PlayerController->FindInChildren<ZoomController>();
    if (!zoom)
        return;
    const float camera = CameraController::s_Instance()->_CameraStartPos().z,
                place = holder->Transform().Position().z;
    zoom->LookFrom(place + holder->_StartScaleModifier / 2, ZoomStrength);
    zoom->StandFurther((camera - place) / (camera - PlaceOnDesktops().z));
}

/// From where the camera begins, whichever of its sides it sees. The front of what lies in it fills its
/// height, but hardly its breadth.
Rect AreaOfVolume() {
    const CameraController& camera = *CameraController::s_Instance();
    const DICOMInfoHolder& holder = *DICOMInfoHolder::instance();
    const Vector3 half = holder._startingScale / 2.0f;
    const float distance = camera._CameraStartPos().z - holder.Transform().Position().z,
                slope = std::tan(glm::radians(camera._CameraRef->FieldOfView()) / 2);
    const float toFront = std::max(distance - half.y, distance / 2);
    const Vector2 reach = Vector2(std::max(half.x, half.y) / distance, half.z / toFront) / slope;
    return {-reach.x, -reach.y, 2 * reach.x, 2 * reach.y};
}

} // namespace

Routine DICOMModuleManager::Begin() {
    LoadingUIManager::Instance()->OpenLoadingScreen(true, "", "");
    HelperFunctions::InitializeDICOMFolders();
    PlaceRoot();
    _MainDICOMModule.Instantiate(Scene(), &Transform());
    Platform::Current()
        .FormOf(_UIModuleDesktop, _UIModulePhone, _UIModuleVR)
        .Instantiate(Scene(), &Transform());
    if (Platform::Current()._IsVR())
        _HandToolsVR.Instantiate(Scene(), &Transform());
    co_await StartControls();
    for (const Part& part : Parts)
        co_await part.start().Named(part.name);
    DICOMLoader::Instance()->OnShown.Add(*this, [this](const DICOMInformationRef& view) {
        KeepCameraOutside();
        TellSubject(view);
    });
    co_await DICOMUIManager::instance()->InitializeFeature();
}

Routine DICOMModuleManager::End() {
    DICOMInfoHolder::instance()->Object().SetActive(false);
    Subject::Current()->area.reset();
    co_await DICOMUIManager::instance()->DestroyFeature();
    for (const Part& part : Parts | std::views::reverse)
        co_await part.stop().Named(part.name);
    co_await _controls.Stop();
    Object().Destroy();
    co_await NextFrame();
}

/// As on desktops, but further away on upright screens, so that a head fits between their sides.
/// In a headset within reach of whoever stands in the middle of their floor, who can walk around it.
void DICOMModuleManager::PlaceRoot() {
    constexpr float Width = 0.85f; // of the picture, for each of its height
    constexpr Vector3 BeforeUser(0, 0.85f, 2.05f);
    if (!CameraController::s_Instance())
        return Transform().SetPosition(DICOMConstants::_VR_DEFAULT_LOCAL_POSITION + BeforeUser);
    const Vector2 screen = Runtime::Current().Screen().Size();
    const float missing = std::max(Width * screen.y / screen.x - 1, 0.0f);
    Transform().SetPosition(PlaceOnDesktops() - Vector3(0, 0, missing));
}

/// Another look of the same volume leaves it where one sees it, unless that look is from nearer.
void DICOMModuleManager::TellSubject(const DICOMInformationRef& view) {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera)
        return;
    const VolumeDatasetRef volume = DICOMInfoHolder::instance()->_Volume->_GlobalDataset;
    const bool isSame = volume == std::exchange(_shown, volume).lock(),
               isWhole = AlmostEqual(camera->GetCurrentCameraPosition(), camera->_CameraStartPos());
    Subject& subject = *Subject::Current();
    subject.area = AreaOfVolume();
    if (!view || !isSame || !isWhole)
        subject.Choose(view ? std::optional(1.0f) : std::nullopt); // saved views count on that
}

/// The pointer turns the volume here, and the buttons for its sides the holder. Hands move the holder.
Routine DICOMModuleManager::StartControls() {
    const DICOMInfoHolder& holder = *DICOMInfoHolder::instance();
    holder.Object().Add<ViewportManager>().Initialize(Consts::DICOM_OBJECT_FACES,
                                                      holder._Volume->Transform());
    const bool isForHands = Platform::Current()._IsVR();
    co_await _controls.Start(isForHands ? holder.Object() : holder._Volume->Object());
    if (isForHands)
        holder._Volume->Object().Add<HandsOnVolume>();
    constexpr Vector3 Crown(0, 0, 1);
    if (const auto control = ModelTransformInteractionControllerNonVrBase::Current()) {
        control->TurnInPlace(Crown);
        control->StandBesideDesktops(Transform().Position() - PlaceOnDesktops());
    }
    if (const auto hands = ModelTransformInteractionControllerVR::s_Instance()) {
        hands->_OwnUpright = Crown;
        hands->_SecondsToNewSize = 0.3f;
    }
    KeepCameraOutside();
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->ResetCamera(false);
}

} // namespace Brantor
