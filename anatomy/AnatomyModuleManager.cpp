/*
 * Opens the scene of the anatomy module, runs it, and takes it apart again. Begin goes step by
 * step under a dark screen: model holder, canvas, player's controls, managers, the callbacks
 * between them, and windows; FinishStart then uncovers the result. Later steps use what earlier
 * ones leave in _ModelHolder, _PlayerController and _pivotController, so the order is binding.
 * While the module is open, ChangeModelMode and the resets decide what the holder shows. End stops
 * the parts one after another and destroys the holder only when nobody needs it any more.
 */
#include "anatomy/AnatomyModuleManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/ModelUIManager.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/scheduling/FeaturesInitializer.h"
#include "core/util/LerpFunctions.h"
#include "engine/Camera.h"
#include "engine/Runtime.h"
#include "engine/ScriptPlayer.h"
#include "interaction/BonePartSelectableOnlyDemo.h"
#include "interaction/BoxSelectionController.h"
#include "interaction/CameraController.h"
#include "interaction/LabelControllerPC.h"
#include "interaction/ModelTransformInteractionControllerMobile.h"
#include "interaction/ModelTransformInteractionControllerPC.h"
#include "interaction/PartOnScreen.h"
#include "interaction/PartToolsManager.h"
#include "interaction/PcZoomController.h"
#include "interaction/PivotController.h"
#include "interaction/Vit_MobileInteractorController.h"
#include "interaction/Vit_MouseInteractorController.h"
#include "multiuser/NetworkUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"

#include <functional>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;
using Brantor::Scheduling::Coroutines::IFeature;

namespace Brantor::Anatomy {

namespace {

// Set by the first manager that is created and emptied in End. Callbacks that outlive a call look
// here instead of holding a pointer.
Handle<AnatomyModuleManager> s_instance;

// Does nothing while several parts may be selected at once. Otherwise the model control also loses
// the transform it rotates around, which could belong to the part just deselected.
void ForceDeselect() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    if (!selection || SelectionController::s_MultiSelectionEnabled())
        return;
    selection->DeselectSelectedPart();
    if (const Handle<AnatomyModuleManager> module = s_instance;
        module && module->ModelTransformInteractionControllerNonVrBase)
        module->ModelTransformInteractionControllerNonVrBase->SetTransformToRotateAround(nullptr);
}

} // namespace

Handle<AnatomyModuleManager> AnatomyModuleManager::Instance() { return s_instance; }

// A second manager destroys itself and leaves the first in charge.
void AnatomyModuleManager::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

void AnatomyModuleManager::OnStarted() {
    CoroutineInvoker::Instance()->EnlistSequenceFeature(InitializeFeature());
}

Routine AnatomyModuleManager::Begin() {
    const Platform& platform = Platform::Current();
    ScreenTransitionUIManager::Instance()->TurnScreenOff(0);
    // In VR the holder starts empty, so a later change to the body really fetches it. Elsewhere
    // the body counts as shown from the start, and the same change would complete at once.
    _modelMode = platform._IsVR() ? ModelModes::None : ModelModes::Model;
    _PlayerController = Session::Current()._PlayerController;
    CreateModelHolder();
    const Handle<ModelUIManager> windows = ModelUIManager::s_Instance();
    windows->CreateCanvas();
    // Not every player has a label. It goes onto the canvas, which therefore has to be created
    // first.
    if (const Handle<LabelControllerPC> label = _PlayerController->Get<LabelControllerPC>())
        label->CreateLabelAndAssignOnCanvas(windows->_Canvas->Transform());
    // Before the managers, because StartModelTransform hands its control to the pivot controller
    // that is found here.
    co_await StartPlayerController();

    const Handle<LoadingUIManager> loadingScreen = LoadingUIManager::Instance();
    loadingScreen->OpenLoadingScreen(true, "1/3", "");
    co_await StartManagers();
    loadingScreen->SetTotalProgress("2/3");
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->ResetCamera(false);
    co_await ConnectManagers();
    co_await ModelUIManager::s_Instance()->InitializeFeature();
    FinishStart();
}

// VR is asked first, so a device that counts as both VR and mobile gets the holder for VR.
void AnatomyModuleManager::CreateModelHolder() {
    const Platform& platform = Platform::Current();
    const Template& holder = platform._IsVR()       ? _vrModelHolder
                             : platform._IsMobile() ? _mobileModelHolder
                                                    : _pcModelHolder;
    _ModelHolder = holder.Instantiate(Scene());
}

// In VR and on mobile devices the player lists its own features, and a missing list is accepted.
// On a desktop the three controllers are started by name and must be on the player.
Routine AnatomyModuleManager::StartPlayerController() {
    const Platform& platform = Platform::Current();
    SceneObject& player = *_PlayerController;
    if (platform._IsVR() || platform._IsMobile()) {
        if (const Handle<FeaturesInitializer> features = player.FindInChildren<FeaturesInitializer>())
            co_await features->InitializeFeature();
        if (const auto interactor = player.FindInChildren<Vit_MobileInteractorController>())
            interactor->OnForceDeselect = [] { ForceDeselect(); };
    } else {
        const auto interactor = player.Get<Vit_MouseInteractorController>();
        // The mouse control also keeps a flag for a focused part, which has to go with the
        // selection.
        interactor->OnForceDeselect = [] {
            ForceDeselect();
            ModelTransformInteractionControllerPC::s_HasFocusedPart() = false;
        };
        co_await interactor->InitializeFeature();
        co_await player.Get<PcZoomController>()->InitializeFeature();
        co_await player.Get<BoxSelectionController>()->InitializeFeature();
    }
    // May be none. Every later use asks for it first.
    _pivotController = player.Get<PivotController>();
    if (_pivotController)
        co_await _pivotController->InitializeFeature();
}

// Mirrors the start, but goes by what the player carries: without a mouse control it falls back to
// the list of features. The platform is still asked, because on a mobile device the list did the
// starting even if a mouse control is there.
Routine AnatomyModuleManager::StopPlayerController() {
    SceneObject& player = *_PlayerController;
    if (const auto interactor = player.Get<Vit_MouseInteractorController>();
        interactor && !Platform::Current()._IsMobile()) {
        co_await interactor->DestroyFeature();
        co_await player.Get<BoxSelectionController>()->DestroyFeature();
        co_await player.Get<PcZoomController>()->DestroyFeature();
    } else if (const Handle<FeaturesInitializer> features = player.FindInChildren<FeaturesInitializer>()) {
        co_await features->DestroyFeature();
    }
    if (_pivotController)
        co_await _pivotController->DestroyFeature();
}

// One after another, not together: the data manager needs the holder before it starts, and the
// other two come after the data.
Routine AnatomyModuleManager::StartModel() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->SetModelHolder(_ModelHolder->Transform());
    co_await data->InitializeFeature();
    co_await RegionalManager::Instance()->InitializeFeature();
    co_await SystemsManager::Instance()->InitializeFeature();
}

// An outline of the skin alone still counts as something to turn, even with no system in the
// scene.
bool AnatomyModuleManager::IsEmpty() {
    return AnatomyDataManager::Instance()->_SpawnedSystems.IsEmpty() &&
           !SystemsManager::Instance()->_SkinOutlineIsOn();
}

Routine AnatomyModuleManager::StartModelTransform() {
    // The function itself is handed over, not its present result, so the answer changes as systems
    // come and go.
    if (const auto mouse = _ModelHolder->Get<ModelTransformInteractionControllerPC>())
        mouse->_IsInteractionBlocked = IsEmpty;
    const Handle<IFeature> control = _ModelHolder->Get<IFeature>();
    if (!control) // in VR
        co_return;
    co_await control->InitializeFeature();
    if (_pivotController)
        _pivotController->_interactionControllerNonVrBase = ModelTransformInteractionControllerNonVrBase;
}

Routine AnatomyModuleManager::StopModelTransform() {
    if (const Handle<IFeature> control = _ModelHolder->Get<IFeature>())
        co_await control->DestroyFeature();
}

// The three run side by side, so none may count on another being ready. Within the first, the
// order of StartModel still holds.
Routine AnatomyModuleManager::StartManagers() {
    std::vector<Routine> starts;
    starts.push_back(StartModel());
    starts.push_back(PartToolsManager::s_Instance()->InitializeFeature());
    starts.push_back(StartModelTransform());
    co_await CoroutineInvoker::Instance()->WaitConcurrentCoroutines(std::move(starts));
}

// Has to be done before FinishStart asks for the first system: parts that come without
// ActionOnNewPart would not become selectable.
Routine AnatomyModuleManager::ConnectManagers() {
    co_await NextFrame();
    Runtime::Current().Single<ScriptAnswers>()->partOnScreen = PartOnScreen;
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // Looks the manager up at each call, since End empties s_instance while the data manager may
    // still hold this.
    data->ActionOnNewPart = [](SceneObject& object, const std::string& id, PartState& part, bool isSubPart) {
        if (s_instance)
            s_instance->AssignPartSelectionScript(object, id, part, isSubPart);
    };
    _OnSelectionData = [data] {
        if (data)
            data->SelectionObjectData();
    };
    RegionalManager::Instance()->fadeController = PartToolsManager::s_FadeController();
    // The fade controller is asked for at each event and may be none by then.
    data->FadeOutPartInScene.Add(*this, [](const std::string& id) {
        if (const Handle<AnatomyFadeController> fade = PartToolsManager::s_FadeController())
            fade->ForceFadeOutPart(id);
    });
}

// Gives a new part what makes it selectable and, where the player has a pivot controller, connects
// the two. In VR nothing is added.
void AnatomyModuleManager::AssignPartSelectionScript(SceneObject& object, const std::string& id,
                                                     PartState& partState, bool isSubPart) {
    if (Platform::Current()._IsVR())
        return;
    BonePartSelectableOnlyDemo& part = object.Add<BonePartSelectableOnlyDemo>();
    // Set before Initialize, so that it is known there already.
    part._IsSubPart = isSubPart;
    part.Initialize(id, partState);
    if (!_pivotController)
        return;
    // The pivot controller is named as the listener and captured itself, so the connection doesn't
    // depend on this manager.
    part.OnSelectNotifyPivot.Add(*_pivotController, [pivot = _pivotController](Engine::Transform& target) {
        pivot->SelectTransformToRotateAround(target);
    });
    part.OnDeSelectNotifyPivot.Add(*_pivotController, [pivot = _pivotController](Engine::Transform& target) {
        pivot->DeselectTransformToRotateAround(target);
    });
}

void AnatomyModuleManager::FinishStart() {
    _InitializationFinished = true;
    ScreenTransitionUIManager::Instance()->TurnScreenOn(1);
    LoadingUIManager::TryRunInstanceMethod([](LoadingUIManager& screen) {
        screen.SetTotalProgress("");
        screen.SetProgressDescription("");
    });
    // Uncovers the module and then lets the rooms check whether to join or to create one. In VR it
    // runs at once, as nothing is loaded; elsewhere it waits for the first system, so the loading
    // screen covers the model until that is there.
    const auto open = [] {
        LoadingUIManager::Instance()->CloseLoadingScreen();
        const Handle<NetworkUIManager> rooms = NetworkUIManager::Instance();
        CoroutineInvoker::Instance()->EnlistSequenceFeature(rooms->CheckForJoinLobbyRoom());
        CoroutineInvoker::Instance()->EnlistSequenceFeature(rooms->CheckForCreateLobbyRoom());
    };
    if (Platform::Current()._IsVR())
        return open();
    ModelUIManager::s_Instance()->TriggerPanelStatusToggle();
    SystemsManager::Instance()->EnableSystem(true, "S01", open);
}

// Only the body has parts to keep; for the other modes nothing is done.
void AnatomyModuleManager::PutAway(ModelModes shown) {
    if (shown == ModelModes::Model)
        AnatomyDataManager::Instance()->DeleteAndCacheSpawnedParts();
}

// Example: from none to the body, PutAway has nothing to do and SelectModelMode brings the kept
// parts. From the body to none, the tools panel closes first, then the parts are kept and
// onComplete runs at once, still with the old mode.
void AnatomyModuleManager::ChangeModelMode(ModelModes modelMode, Action<> onComplete) {
    if (modelMode == _modelMode)
        return onComplete();
    if (modelMode == ModelModes::None)
        _ClosePartToolsPanel();
    PutAway(_modelMode);
    if (modelMode == ModelModes::Model)
        AnatomyDataManager::Instance()->SelectModelMode(onComplete);
    else
        onComplete();
    _modelMode = modelMode; // those above still see the old one
    _OnModeChange(modelMode);
}

void AnatomyModuleManager::ResetAnatomy() {
    RegionalManager::Instance()->ResetRegional();
    ShowSkeletonAlone();
    SystemsManager::Instance()->ResetMuscleLevel();
}

// Clears the kept parts before it returns to the body, else the mode change could bring them back.
// The holder then moves to its start over a second, while the system is already being enabled.
void AnatomyModuleManager::ShowSkeletonAlone() {
    LoadingUIManager::Instance()->EnableLoadingScreen(true);
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    systems->_SystemLock = false; // else nothing would come back
    AnatomyDataManager::Instance()->DeleteAndClearCachedSpawnedParts();
    _ResetToolsUI();
    SetModelModeAndNotifyUI(ModelModes::Model);
    ResetModelHolder(false);
    systems->SetSubSystemsOutlineActive(systems->_SkinOutlineIsOn()); // it went with the parts
    LoadingUIManager::Instance()->EnableLoadingScreen(true);          // the mode may have taken it away
    systems->EnableSystem(true, "S01", [] { LoadingUIManager::Instance()->EnableLoadingScreen(false); });
}

// Brings the holder to the origin, without rotation and at scale 1, all three within the same
// second. Callers don't wait; onComplete tells when it is done.
void AnatomyModuleManager::ResetModelHolder(bool isHardReset, Action<> onComplete) {
    constexpr float Duration = 1;
    const Handle<Engine::Transform> holder = _ModelHolder->Transform();
    // The camera's reset rides on the scaling and is repeated with each value. The holder is
    // checked because the module may close meanwhile.
    const auto scaleAndResetCamera = [holder, isHardReset](const Vector3& scale) {
        if (holder)
            holder->SetLocalScale(scale);
        if (const Handle<CameraController> camera = CameraController::s_Instance())
            camera->ResetCamera(isHardReset);
    };
    std::vector<Routine> steps;
    steps.push_back(LerpFunctions::LerpWorldPosition(holder, Vector3(0), Duration));
    steps.push_back(LerpFunctions::LerpWorldRotation(holder, Quaternion(1, 0, 0, 0), Duration));
    steps.push_back(
        LerpFunctions::LerpVector3(holder->LocalScale(), Vector3(1), Duration, scaleAndResetCamera));
    // Only the model control depends on the manager being there still; onComplete is called either
    // way.
    CoroutineInvoker::Instance()->RunConcurrentCoroutines(
        std::move(steps), [self = Handle(this), onComplete] {
            if (self && self->ModelTransformInteractionControllerNonVrBase)
                self->ModelTransformInteractionControllerNonVrBase->ResetTargetPosition();
            onComplete();
        });
}

// Remembers one state, which the next call overwrites. The holder's scale isn't part of it.
void AnatomyModuleManager::CacheModelHolderAndCameraPos() {
    _ModelHolderPos = _ModelHolder->Transform().Position();
    _ModelHolderRot = ToEuler(_ModelHolder->Transform().Rotation());
    _CameraZoomPos = CameraController::s_Instance()->GetCurrentCameraPosition();
}

// Expects an earlier CacheModelHolderAndCameraPos. The rotation was kept as Euler angles and is
// turned back here; the scale stays as it is.
void AnatomyModuleManager::ApplyModelHolderAndCameraPos() {
    _ModelHolder->Transform().SetPosition(_ModelHolderPos);
    _ModelHolder->Transform().SetRotation(FromEuler(_ModelHolderRot));
    CameraController::s_Instance()->SetCameraPosition(_CameraZoomPos);
}

// Roughly the start in reverse: windows and controls stop before the managers, and the data
// manager ends last, after the two that were started on top of it.
Routine AnatomyModuleManager::End() {
    Runtime::Current().Single<ScriptAnswers>()->partOnScreen = nullptr;
    // Hidden first, so that the user doesn't watch the model being taken apart. It must still
    // exist for StopModelTransform, which finds its control there.
    _ModelHolder->SetActive(false);
    co_await ModelUIManager::s_Instance()->DestroyFeature();
    co_await StopPlayerController();
    co_await StopModelTransform();
    co_await PartToolsManager::s_Instance()->DestroyFeature();
    co_await SystemsManager::Instance()->DestroyFeature();
    co_await RegionalManager::Instance()->DestroyFeature();
    co_await AnatomyDataManager::Instance()->DestroyFeature();
    _ModelHolder->Destroy();
    // Emptied before the object goes, so that the next manager can take the place in OnCreated.
    s_instance = nullptr;
    Object().Destroy();
    co_await NextFrame();
}

} // namespace Brantor::Anatomy
