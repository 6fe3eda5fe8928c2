/*
 * Starts the anatomy module, joins its managers and takes it all down again. Begin opens the
 * module behind a dark screen, starts the managers, connects them through callbacks, starts the
 * windows and leaves the rest to FinishStart. New parts then come in through ActionOnNewPart and
 * reach AssignPartSelectionScript, which makes them selectable and hands them to the controls.
 * _module is shared by these steps: OpenModule creates it and End resets it, so they are valid
 * only in between.
 */
#include "modules/AnatomyModuleManager.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SearchManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy/Topographic.h"
#include "anatomy_ui/WindowManagers.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "core/Authoring.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "engine/files/Assets.h"
#include "engine/files/Json.h"
#include "engine/input/ScriptPlayer.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelInSight.h"
#include "interaction/camera/ModelTransformInteractionControllerPC.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/camera/ViewportManager.h"
#include "interaction/diagram/DiagramManager.h"
#include "interaction/parts/LabelControllerPC.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/FeatureMapSelection.h"
#include "interaction/selection/FoundParts.h"
#include "interaction/selection/PopulateModelWithInteractionScripts.h"
#include "modules/MissingContent.h"
#include "multiuser/NetworkUIManager.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "scenes/WorkSpaceSceneSequenceManager.h"
#include "tools/GenericToolsManager.h"
#include "tools/groups/SystemIndependentMovementManager.h"
#include "ui/headset/EnvironmentManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"

#include <functional>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

namespace {

// Handed to the controls as a callback in Begin. While several parts are selected it leaves the
// selection, the pivot and the focus flag alone.
void ForceDeselect() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    if (!selection || SelectionController::s_MultiSelectionEnabled())
        return;
    selection->DeselectSelectedPart();
    if (const auto model = ModelTransformInteractionControllerNonVrBase::Current())
        model->SetTransformToRotateAround(nullptr);
    ModelTransformInteractionControllerPC::s_HasFocusedPart() = false;
}

} // namespace

void AnatomyModuleManager::OnCreated() {
    // A second manager removes itself if a module already exists, so the first one keeps it.
    if (AnatomyModule::Instance())
        Destroy();
}

void AnatomyModuleManager::OnStarted() {
    // The start waits for other routines, so it is queued with the invoker instead of being run
    // here.
    CoroutineInvoker::Instance()->EnlistSequenceFeature(InitializeFeature());
}

Routine AnatomyModuleManager::Begin() {
    // The screen stays off until FinishStart turns it on again.
    ScreenTransitionUIManager::Instance()->TurnScreenOff(0);
    // Has to precede the controls and the managers, as both are given the holder from _module.
    OpenModule();
    const Handle<ModelUIManager> windows = ModelUIManager::s_Instance();
    // The label below is attached to this canvas, so the canvas has to be there first.
    windows->CreateCanvas();
    if (const Handle<LabelControllerPC> label =
            Session::Current()._PlayerController->Get<LabelControllerPC>())
        label->CreateLabelAndAssignOnCanvas(windows->_Canvas->Transform());
    // The controls get two callbacks: one takes the selection off, the other tells whether there
    // is any model to handle.
    co_await _controls.Start(_module->_ModelHolder, {ForceDeselect, IsEmpty});

    const Handle<LoadingUIManager> loadingScreen = LoadingUIManager::Instance();
    loadingScreen->OpenLoadingScreen(true, "1/3", Languages::Translated("QX0337"));
    co_await StartManagers();
    loadingScreen->SetTotalProgress("2/3");
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->ResetCamera(false);
    // Comes after StartManagers, since it sets callbacks on managers started there, and before
    // FinishStart, so that ActionOnNewPart is set when the first system is switched on.
    co_await ConnectManagers();
    co_await ModelUIManager::s_Instance()->InitializeFeature();
    co_await WindowManagers::Start();
    if (Platform::Current()._IsVR())
        co_await EnvironmentManager::Instance()->InitializeFeature();
    FinishStart();
}

void AnatomyModuleManager::OpenModule() {
    const Platform& platform = Platform::Current();
    // The holder and the first mode are both chosen by platform. With ModelModes::None,
    // FinishStart later opens the module without switching on a system.
    _module = std::make_unique<AnatomyModule>(
        platform.FormOf(_pcModelHolder, _vrModelHolder).Instantiate(Scene()),
        platform.FormOf(ModelModes::Model, ModelModes::None)); // nothing is shown at first there
    _module->_ModelHolder->Add<ViewportManager>().Initialize(Consts::ANATOMY_OBJECT_FACES);
}

Routine AnatomyModuleManager::StartModel() {
    TellMissingContent(*this);
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // Given before the data manager starts, so that its start can already rely on the holder.
    data->SetModelHolder(_module->_ModelHolder->Transform());
    // From here each start is awaited before the next begins, so a manager can count on those
    // above it but not on those below.
    co_await data->InitializeFeature();
    co_await RegionalManager::Instance()->InitializeFeature();
    co_await SystemsManager::Instance()->InitializeFeature();
    co_await SearchManager::Instance()->InitializeFeature();
    co_await FeatureMappingManager::Instance()->InitializeFeature();
    co_await MicroscopicManager::Instance()->InitializeFeature();
    co_await ActionsManager::Instance()->InitializeFeature();
    co_await ModelView::Instance()->InitializeFeature();
    co_await Topographic::Instance()->InitializeFeature();
    co_await DiagramManager::s_Instance()->InitializeFeature();
    co_await FoundParts::Instance()->InitializeFeature();
}

bool AnatomyModuleManager::IsEmpty() {
    // One source is enough to make this false: with no systems and no pieces spawned, a skin
    // outline that is on still counts as a model.
    return AnatomyDataManager::Instance()->_SpawnedSystems.IsEmpty() &&
           MicroscopicManager::Instance()->_SpawnedMicroscopicPartsObjects.IsEmpty() &&
           ActionsManager::Instance()->_SpawnedActionPartsObjects().IsEmpty() &&
           !SystemsManager::Instance()->_SkinOutlineIsOn();
}

Routine AnatomyModuleManager::StartManagers() {
    std::vector<Routine> starts;
    // The three starts run side by side. Inside StartModel the order is fixed, but neither of the
    // other two may count on it having finished; only the code after the wait can.
    starts.push_back(StartModel());
    starts.push_back(PartToolsManager::s_Instance()->InitializeFeature());
    starts.push_back(Object().Get<Tools::GenericToolsManager>()->InitializeFeature());
    co_await CoroutineInvoker::Instance()->WaitConcurrentCoroutines(std::move(starts));
}

Routine AnatomyModuleManager::ConnectManagers() {
    co_await NextFrame();
    // End drops this object again before it takes anything down.
    const Handle<ScriptAnswers> answers = Runtime::Current().Single<ScriptAnswers>();
    answers->partOnScreen = PartOnScreen;
    answers->modelInSight = [](const auto& names) { return ToJson(ModelInSight::Measure(names)); };
    co_await FeatureMapSelection::Instance()->InitializeFeature();
    co_await WorkSpaceSceneManager::Instance()->InitializeFeature();
    co_await WorkSpaceSceneSequenceManager::Instance()->InitializeFeature();
    // This manager is optional: here and in End it is passed over if it has no instance.
    if (const auto groups = SystemIndependentMovementManager::s_Instance())
        co_await groups->InitializeFeature();
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // Captures a handle instead of a bare `this` and checks it at each call, because the callback
    // stays with the data manager and could be called after this object has gone.
    data->ActionOnNewPart = [self = Handle(this)](SceneObject& object, const std::string& id, PartState& part,
                                                  bool isSubPart) {
        if (self)
            self->AssignPartSelectionScript(object, id, part, isSubPart);
    };
    // One function serves both managers. Their pieces come without a PartState and don't count as
    // subparts, hence nullptr and false.
    MicroscopicManager::Instance()->ActionOnNewPart = ActionsManager::Instance()->ActionOnNewPart =
        [self = Handle(this)](SceneObject& piece, const std::string& id) {
            if (self)
                self->AssignPartSelectionScript(piece, id, nullptr, false);
        };
    RegionalManager::Instance()->fadeController = PartToolsManager::s_FadeController();
    // The fade controller is looked up at each call, so a request that comes while there is none
    // is simply passed over.
    data->FadeOutPartInScene.Add(*this, [](const std::string& id) {
        if (const Handle<AnatomyFadeController> fade = PartToolsManager::s_FadeController())
            fade->ForceFadeOutPart(id);
    });
}

void AnatomyModuleManager::AssignPartSelectionScript(SceneObject& object, const std::string& id,
                                                     Handle<PartState> partState, bool isSubPart) {
    _controls.TurnAround(MakeSelectable(object, id, partState, isSubPart));
}

void AnatomyModuleManager::FinishStart() {
    _module->_InitializationFinished = true;
    if (Runtime::Current().Single<Authoring>()->hasPhotoBooth && Platform::Current()._IsDesktop())
        Runtime::Current()
            .Assets()
            .Template("PhotoBooth")
            .Instantiate(Scene(), &ModelUIManager::s_Instance()->_Canvas->Transform());
    ScreenTransitionUIManager::Instance()->TurnScreenOn(1);
    LoadingUIManager::TryRunInstanceMethod([](LoadingUIManager& screen) {
        screen.SetTotalProgress("");
        screen.SetProgressDescription("");
    });
    // The last step for both ways below: called at once, or handed to EnableSystem as its
    // callback, with the loading screen open until then. It captures nothing, so it can run after
    // FinishStart has returned.
    const auto open = [] {
        LoadingUIManager::Instance()->CloseLoadingScreen();
        const Handle<NetworkUIManager> rooms = NetworkUIManager::Instance();
        CoroutineInvoker::Instance()->EnlistSequenceFeature(rooms->CheckForJoinLobbyRoom());
        CoroutineInvoker::Instance()->EnlistSequenceFeature(rooms->CheckForCreateLobbyRoom());
    };
    // Nothing is shown at first in this mode, so there is no system to wait for.
    if (_module->ModelMode() == ModelModes::None)
        return open();
    ModelUIManager::s_Instance()->TriggerPanelStatusToggle();
    // The id is the one that SelectionController uses for the skeleton.
    SystemsManager::Instance()->EnableSystem(true, "S01", open);
}

Routine AnatomyModuleManager::End() {
    // Goes first, so that scripts get no more answers about a model that is being taken down.
    Runtime::Current().Drop<ScriptAnswers>();
    if (const auto groups = SystemIndependentMovementManager::s_Instance())
        co_await groups->DestroyFeature();
    // Hidden at once, as the steps below take several waits. The holder is destroyed only after
    // the managers that work with it have stopped.
    _module->_ModelHolder->SetActive(false);
    co_await WindowManagers::Stop();
    co_await ModelUIManager::s_Instance()->DestroyFeature();
    if (Platform::Current()._IsVR())
        co_await EnvironmentManager::Instance()->DestroyFeature();
    co_await WorkSpaceSceneSequenceManager::Instance()->DestroyFeature();
    co_await WorkSpaceSceneManager::Instance()->DestroyFeature();
    // The controls stop before the managers that IsEmpty asks, as they hold it as a callback.
    co_await _controls.Stop();
    co_await Object().Get<Tools::GenericToolsManager>()->DestroyFeature();
    co_await FoundParts::Instance()->DestroyFeature();
    co_await DiagramManager::s_Instance()->DestroyFeature();
    co_await Topographic::Instance()->DestroyFeature();
    co_await FeatureMapSelection::Instance()->DestroyFeature();
    co_await FeatureMappingManager::Instance()->DestroyFeature();
    // Goes before the data manager, where the selection looks up its parts.
    co_await PartToolsManager::s_Instance()->DestroyFeature();
    co_await ActionsManager::Instance()->DestroyFeature();
    co_await MicroscopicManager::Instance()->DestroyFeature();
    co_await SearchManager::Instance()->DestroyFeature();
    co_await SystemsManager::Instance()->DestroyFeature();
    co_await RegionalManager::Instance()->DestroyFeature();
    co_await ModelView::Instance()->DestroyFeature();
    // Started first and stopped last of the managers, since others look parts up in it.
    co_await AnatomyDataManager::Instance()->DestroyFeature();
    _module->_ModelHolder->Destroy();
    // Only now, because the holder destroyed above is reached through it.
    _module.reset();
    // No member is used after this, as the object that carries this manager is going away.
    Object().Destroy();
    co_await NextFrame();
}

} // namespace Brantor::Anatomy
