/*
 * Moves the flat camera by glides and sets how near it draws. Public moves choose a destination
 * and end in Glide, apart from a Shift at rest, which steps there directly. The calls that place
 * the camera at once start a glide too and then end it. While a glide runs, the destination and
 * not the present place counts as the camera's position, so that further moves build on it.
 */
#include "interaction/camera/CameraController.h"

#include "anatomy/AnatomyModule.h"
#include "core/Platform.h"
#include "core/settings/ZelqSettingsManager.h"
#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/SceneObject.h"
#include "interaction/camera/ZoomController.h"

#include <algorithm>

using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Zelq::Settings::ZelqSettingsManager;

namespace {

Handle<CameraController> s_instance;

} // namespace

Handle<CameraController> CameraController::s_Instance() { return s_instance; }

void CameraController::OnCreated() {
    // The first one stays in charge; a later one destroys itself before it changes anything.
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

// Follows the model sideways and in height but not in depth: a start of (0, 1, 3) and a model at
// (0.5, 0.2, 1) give (0.5, 1.2, 3). Without a model the plain start is used.
Vector3 CameraController::_CameraStartPos() const {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    if (!module || !module->_ModelHolder)
        return _cameraStartPos;
    return StartBefore(module->_ModelHolder->Transform().Position());
}

Vector3 CameraController::GetCurrentCameraPosition() const {
    return _glide.HasEnded() ? Transform().Position() : _CameraDestination;
}

void CameraController::SetCameraPosition(Vector3 position) {
    const Vector3 start = _CameraStartPos();
    // Only the depth is compared, but the whole place is replaced: with a start at z 3, a wish for
    // (1, 1, 4) gives the start, including its x and y.
    GlideTo(position.z > start.z ? start : position);
}

void CameraController::PlaceCamera(const Vector3& position) {
    SetCameraPosition(position);
    // Has to follow the call above, which starts the glide that is ended here.
    Gliding::End(Transform());
}

void CameraController::ResetCamera(bool isHardResset) {
    GlideTo(isHardResset ? _cameraStartPos : _CameraStartPos());
}

void CameraController::ResetCameraTransform() {
    ResetCamera(true);
    Gliding::End(Transform());
}

void CameraController::Shift(const Vector3& way) {
    // Shifts add up during a glide: two of 0.1 lead to 0.2 beyond the first destination. The limit
    // of SetCameraPosition is not applied here.
    _CameraDestination = GetCurrentCameraPosition() + way;
    if (!_glide.HasEnded())
        return Glide();
    Transform().SetPosition(_CameraDestination);
}

void CameraController::GlideTo(const Vector3& place) {
    if (const Handle<ZoomController> zoom = Object().Get<ZoomController>())
        zoom->ForgetWay();
    _CameraDestination = place;
    Glide();
}

/// Toes and fingers may stand close before the camera while the body's middle is far away. So the nearest
/// that is drawn follows from how exact depths have to be there.
void CameraController::OnLateUpdate(float) {
    constexpr float Nearest = 0.0005f, Usual = 0.05f;
    constexpr float Exactness = 1e-5f, Depths = 1 << 24; // metres; as many as are told apart
    const Vector3& eye = Transform().Position();
    // A camera behind the origin counts as being at it, and the lower limit below keeps the result
    // above 0.
    const float way = std::max(eye.z, 0.0f);
    // The divisor is about 168. At 1 metre this gives about 0.006, at 3 metres the usual 0.05 is
    // the limit, and at 0.2 metres the lower limit of 0.0005 holds.
    const float nearest = std::clamp(way * way / (Exactness * Depths), Nearest, Usual);
    const Handle<ZoomController> zoom = Object().Get<ZoomController>();
    // The zoom can only push the near limit further out, even beyond the usual one.
    Object().Get<Camera>()->SetNear(zoom ? std::max(nearest, zoom->UnseenBefore(eye).way) : nearest);
}

// Reads _CameraDestination, so that has to be set before the call.
void CameraController::Glide() {
    _glide = Start(LerpFunctions::LerpWorldPosition(Transform(), _CameraDestination, _cameraMoveSmoothness));
}
