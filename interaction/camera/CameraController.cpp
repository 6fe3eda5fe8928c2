#include "interaction/camera/CameraController.h"

#include "anatomy/AnatomyModule.h"
#include "core/Platform.h"
#include "core/settings/ZelqSettingsManager.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "engine/SceneObject.h"

using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Zelq::Settings::ZelqSettingsManager;

namespace {

Handle<CameraController> s_instance;

} // namespace

Handle<CameraController> CameraController::s_Instance() { return s_instance; }

void CameraController::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
    _CameraRef = Object().Get<Camera>();
    const auto& settings = ZelqSettingsManager::s_PlayerControllerSettings();
    _cameraStartPos = settings._PcPlayerControllerSettings.CameraInitialPosition;
    _CameraDestination = _cameraStartPos;
    Transform().SetPosition(_cameraStartPos); // the first time without a glide
    _cameraMoveSmoothness = Brantor::Platform::Current()._IsMobile()
                                ? settings._MobilePlayerControllerSettings._CameraMoveSmoothness
                                : settings._PcPlayerControllerSettings._CameraMoveSmoothness;
}

Vector3 CameraController::_CameraStartPos() const {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    if (!module || !module->_ModelHolder)
        return _cameraStartPos;
    const Vector3 model = module->_ModelHolder->Transform().Position();
    return _cameraStartPos + Vector3(model.x, model.y, 0);
}

Vector3 CameraController::GetCurrentCameraPosition() const {
    return _glide.HasEnded() ? Transform().Position() : _CameraDestination;
}

void CameraController::SetCameraPosition(Vector3 position) {
    const Vector3 start = _CameraStartPos();
    _CameraDestination = position.z > start.z ? start : position;
    Glide();
}

void CameraController::PlaceCamera(const Vector3& position) {
    SetCameraPosition(position);
    _glide.Stop();
    Transform().SetPosition(_CameraDestination);
}

void CameraController::ResetCamera(bool isHardResset) {
    const Vector3 target = isHardResset ? _cameraStartPos : _CameraStartPos();
    const bool isThere = AlmostEqual(GetCurrentCameraPosition(), target);
    _CameraDestination = target; // a trace beside it, edges would fall otherwise than for others in a room
    if (isHardResset || !isThere)
        Glide();
    else if (_glide.HasEnded())
        Transform().SetPosition(target);
}

void CameraController::ResetCameraTransform() {
    _glide.Stop();
    _CameraDestination = _cameraStartPos;
    Transform().SetPosition(_cameraStartPos);
}

void CameraController::Glide() {
    _glide.Stop();
    _glide = Start(MoveToDestination());
}

Routine CameraController::MoveToDestination() {
    co_await LerpFunctions::LerpWorldPosition(Transform(), _CameraDestination, _cameraMoveSmoothness);
    Transform().SetPosition(_CameraDestination); // which may have changed a little meanwhile
}
