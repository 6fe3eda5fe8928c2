/*
 * Opens the ultrasound scene and closes it again. Begin moves the viewer, starts the anatomy
 * managers with the body's transform as model holder, gives the probe that same transform, and
 * opens the windows before the body is spawned. New parts reach the ultrasound manager through a
 * callback. End stops the interface, then the body's managers and the settings, and puts the
 * camera back from the state that MoveCamera saved.
 */
#include "modules/UltrasoundModuleManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "engine/xr/HeadsetRig.h"
#include "modules/MissingContent.h"
#include "multiuser/NetworkUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/windows/WindowManagers.h"
#include "ultrasound/UltrasoundLayers.h"
#include "ultrasound/UltrasoundManager.h"
#include "ultrasound_ui/UltrasoundUIManager.h"

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;

namespace Brantor::Ultrasound {

Routine UltrasoundModuleManager::Begin() {
    const Handle<LoadingUIManager> loading = LoadingUIManager::Instance();
    loading->OpenLoadingScreen(true, "Loading Ultrasound..", "");
    MoveCamera();
    co_await StartBody();
    const Handle<UltrasoundManager> module = UltrasoundManager::Instance();
    module->CreateProbe(*_body);
    co_await StartWindows();
    loading->SetTotalProgress("Loading Body..");
    co_await module->SpawnUSBody();
    co_await module->Probe->Visualization().InitializeFeature(); // pictures of half a body would hold it up
    module->LoadProbe(USProbesIDs::Curved);
    module->Settle();
    FinishStart();
}

Routine UltrasoundModuleManager::StartBody() {
    TellMissingContent(*this);
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->SetModelHolder(*_body);
    co_await data->InitializeFeature();
    // The manager is looked up anew for each part, so a part that comes when there is none is
    // simply passed over.
    data->ActionOnNewPart = [](SceneObject& part, const std::string&, Anatomy::PartState& state, bool) {
        if (const Handle<UltrasoundManager> module = UltrasoundManager::Instance())
            module->AssignPartSelectionScript(part, state);
    };
    co_await RegionalManager::Instance()->InitializeFeature();
    co_await SystemsManager::Instance()->InitializeFeature();
}

/// The systems first, which listen to the others: the next module begins with fresh ones.
Routine UltrasoundModuleManager::StopBody() {
    co_await SystemsManager::Instance()->DestroyFeature();
    co_await RegionalManager::Instance()->DestroyFeature();
    co_await AnatomyDataManager::Instance()->DestroyFeature();
}

Routine UltrasoundModuleManager::StartWindows() {
    const Template& windows = Platform::Current().FormOf(_UIModuleDesktop, _UIModulePhone, _UIModuleVR);
    SceneObject& canvas = windows.Instantiate(Scene(), &Transform());
    co_await StartSettings("Ultrasound", canvas.Get<AnchoredRect>());
    co_await canvas.FindInChildren<UltrasoundUIManager>()->InitializeFeature();
    ThemeManager::Instance()->InitializeTheme();
}

void UltrasoundModuleManager::FinishStart() {
    if (const Handle<HeadsetRig> user = HeadsetRig::Current())
        user->StandAhead();
    LoadingUIManager::Instance()->CloseLoadingScreen();
    ScreenTransitionUIManager::Instance()->TurnScreenOn(1);
    using Scheduling::Coroutines::CoroutineInvoker;
    // Both room checks are handed to the invoker and not awaited, so Begin can end before they
    // have run. The one for creating a room is enlisted ahead of the one for joining.
    const Handle<NetworkUIManager> rooms = NetworkUIManager::Instance();
    CoroutineInvoker::Instance()->EnlistSequenceFeature(rooms->CheckForCreateLobbyRoom());
    CoroutineInvoker::Instance()->EnlistSequenceFeature(rooms->CheckForJoinLobbyRoom());
}

Routine UltrasoundModuleManager::End() {
    // The interface is found among the children because StartWindows placed its canvas under this
    // transform; it has to stop before the object is destroyed.
    co_await Object().FindInChildren<UltrasoundUIManager>()->DestroyFeature();
    co_await StopBody();
    co_await StopSettings();
    ReturnCamera();
    Object().Destroy();
    co_await NextFrame();
}

void UltrasoundModuleManager::MoveCamera() {
    const Handle<Camera> camera = Session::Current().PlayerCamera();
    if (!camera)
        return;
    Engine::Transform& eye = Eye(*camera);
    // Saved before anything is changed. Without a player camera this stays empty, and ReturnCamera
    // then has nothing to restore.
    _cameraBefore = {eye.Position(), eye.Rotation(), camera->Layers()};
    // The mask keeps all bits but one: if Layers::Parts were 3, the shift would give 8 and the
    // mask 0xFFFFFFF7.
    camera->SetLayers(~(1u << Layers::Parts)); // only the probe sees inside
    const Engine::Transform& place = HeadsetRig::Current() ? *_user : *_camera;
    eye.SetPosition(place.Position());
    eye.SetRotation(place.Rotation());
}

void UltrasoundModuleManager::ReturnCamera() {
    const Handle<Camera> camera = Session::Current().PlayerCamera();
    // Both are needed: the camera may be gone by now, or may not have been there when the module
    // began.
    if (!camera || !_cameraBefore)
        return;
    camera->SetLayers(_cameraBefore->layers);
    Eye(*camera).SetPosition(_cameraBefore->position);
    Eye(*camera).SetRotation(_cameraBefore->rotation);
}

// Saving, moving and restoring all go through here, so that they act on the same transform: the
// rig's with a headset, otherwise the camera's own.
Engine::Transform& UltrasoundModuleManager::Eye(Camera& camera) {
    const Handle<HeadsetRig> user = HeadsetRig::Current(); // whose head moves the camera
    return user ? user->Transform() : camera.Transform();
}

} // namespace Brantor::Ultrasound
