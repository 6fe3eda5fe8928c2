#include "modules/DICOMModuleManager.h"

#include "core/Platform.h"
#include "core/Session.h"
#include "core/scheduling/FeaturesInitializer.h"
#include "core/util/DICOMConstants.h"
#include "core/util/HelperFunctions.h"
#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLibraryManager.h"
#include "dicom/DICOMLoader.h"
#include "dicom/DICOMManipulation.h"
#include "dicom/DICOMScenesManager.h"
#include "dicom/DICOMShaderManager.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "interaction/BoxSelectionController.h"
#include "interaction/CameraController.h"
#include "interaction/LabelControllerPC.h"
#include "interaction/ModelTransformInteractionControllerMobile.h"
#include "interaction/ModelTransformInteractionControllerPC.h"
#include "interaction/ZoomController.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/windows/WindowManagers.h"

#include <algorithm>
#include <array>
#include <ranges>

using namespace Engine;
using Brantor::Scheduling::Coroutines::IFeature;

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
                          PART(DICOMColorManager),  PART(DICOMScenesManager)};
#undef PART

SceneObject& Player() { return *Session::Current()._PlayerController; }

/// These belong to the body.
template <class T> void LetRest(bool rests) {
    if (const Handle<T> control = Player().Get<T>())
        control->SetEnabled(!rests);
}

/// The camera may come close to the volume, but not into it.
void KeepCameraOutside() {
    constexpr float ZoomStrength = 1;
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    if (const Handle<ZoomController> zoom = Player().FindInChildren<ZoomController>())
        zoom->LookFrom(holder->Transform().Position().z + holder->_StartScaleModifier / 2, ZoomStrength);
}

} // namespace

Routine DICOMModuleManager::Begin() {
    LoadingUIManager::Instance()->OpenLoadingScreen(true, "", "");
    HelperFunctions::InitializeDICOMFolders();
    PlaceRoot();
    _MainDICOMModule.Instantiate(Scene(), &Transform());
    const Platform& platform = Platform::Current();
    const Template& windows = platform._IsVR()      ? _UIModuleVR
                              : platform._IsPhone() ? _UIModulePhone
                                                    : _UIModuleDesktop;
    windows.Instantiate(Scene(), &Transform());
    co_await StartPlayerController();
    co_await StartVolumeControl();
    for (const Part& part : Parts)
        co_await part.start().Named(part.name);
    const Handle<DICOMLoader> loader = DICOMLoader::Instance();
    loader->OnShown.Add(*this, [](const DICOMInformationRef&) { KeepCameraOutside(); });
    DICOMUIManager::instance()->OnReset.Add(*this, [loader] { loader->ResetModule(); });
    co_await DICOMUIManager::instance()->InitializeFeature();
}

Routine DICOMModuleManager::End() {
    DICOMInfoHolder::instance()->Object().SetActive(false);
    co_await DICOMUIManager::instance()->DestroyFeature();
    for (const Part& part : Parts | std::views::reverse)
        co_await part.stop().Named(part.name);
    co_await StopVolumeControl();
    co_await StopPlayerController();
    Object().Destroy();
    co_await NextFrame();
}

/// In front of the camera, a metre away; further on upright screens, so that a head fits between their sides.
void DICOMModuleManager::PlaceRoot() {
    constexpr float Width = 0.85f; // of the picture, for each of its height
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (Platform::Current()._IsVR() || !camera)
        return Transform().SetPosition(DICOMConstants::_VR_DEFAULT_LOCAL_POSITION);
    const Vector2 screen = Runtime::Current().Screen().Size();
    const float missing = std::max(Width * screen.y / screen.x - 1, 0.0f);
    Transform().SetPosition(DICOMConstants::_DESKTOP_DEFAULT_LOCAL_POSITION +
                            Vector3(0, camera->_CameraStartPos().y, -missing));
}

Routine DICOMModuleManager::StartPlayerController() {
    LetRest<LabelControllerPC>(true);
    LetRest<BoxSelectionController>(true);
    if (Platform::Current()._IsVR()) {
        if (const auto features = Player().FindInChildren<FeaturesInitializer>())
            co_await features->InitializeFeature();
        co_return;
    }
    if (const auto zoom = Player().FindInChildren<ZoomController>())
        co_await dynamic_cast<IFeature&>(*zoom).InitializeFeature();
    KeepCameraOutside();
    CameraController::s_Instance()->ResetCamera(false);
}

Routine DICOMModuleManager::StopPlayerController() {
    LetRest<LabelControllerPC>(false);
    LetRest<BoxSelectionController>(false);
    if (Platform::Current()._IsVR()) {
        if (const auto features = Player().FindInChildren<FeaturesInitializer>())
            co_await features->DestroyFeature();
    } else if (const auto zoom = Player().FindInChildren<ZoomController>()) {
        co_await dynamic_cast<IFeature&>(*zoom).DestroyFeature();
    }
}

Routine DICOMModuleManager::StartVolumeControl() {
    const Platform& platform = Platform::Current();
    if (platform._IsVR())
        co_return;
    SceneObject& volume = DICOMInfoHolder::instance()->_Volume->Object();
    if (platform._IsMobile())
        volume.Add<ModelTransformInteractionControllerMobile>();
    else
        volume.Add<ModelTransformInteractionControllerPC>();
    volume.Get<ModelTransformInteractionControllerNonVrBase>()->TurnInPlace({0, 0, 1}); // the crown
    co_await volume.Get<IFeature>()->InitializeFeature();
}

Routine DICOMModuleManager::StopVolumeControl() {
    if (const Handle<IFeature> control = DICOMInfoHolder::instance()->_Volume->Object().Get<IFeature>())
        co_await control->DestroyFeature();
}

} // namespace Brantor
