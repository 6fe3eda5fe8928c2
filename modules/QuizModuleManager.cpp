/*
 * Carries a quiz from its loading screen to its teardown. Begin makes the session first, because
 * the controls, the model and the fade callback work on what it holds; then come the controls, the
 * anatomy managers, a fresh quiz controller and at last the windows on their canvas. New parts
 * come back from the data manager through a callback, which makes them selectable and hands them
 * to the controls. End hides the model, then stops windows, controls, controller and model before
 * it lets the session go.
 */
#include "modules/QuizModuleManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/input/ScriptPlayer.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/PartOnScreen.h"
#include "modules/MissingContent.h"
#include "quiz/QuizController.h"
#include "quiz/QuizSelectablePart.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Anatomy;
using Brantor::Scheduling::Coroutines::IFeature;
using Languages::LanguagesController;

void QuizModuleManager::OnCreated() {
    // The session is only made later, in OpenSession, so one that exists already belongs to
    // another opening, and this object gives way to it.
    if (QuizSession::Instance())
        Destroy();
}

Routine QuizModuleManager::Begin() {
    LoadingUIManager::TryRunInstanceMethod(
        [](LoadingUIManager& screen) { screen.OpenLoadingScreen(true, "", ""); });
    OpenSession();
    // The second function looks up the spawned systems when it is called, not now, since the model
    // is only started further down.
    co_await _controls.Start(_session->_ModelHolder,
                             {QuizSelectablePart::DeselectSelectedPart,
                              [] { return AnatomyDataManager::Instance()->_SpawnedSystems.IsEmpty(); }});
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->ResetCamera(false);
    co_await StartModel();
    Runtime::Current().Drop<QuizController>(); // each opening has its own
    co_await QuizController::Instance()->InitializeFeature();
    co_await StartWindows();
    LoadingUIManager::TryRunInstanceMethod([](LoadingUIManager& screen) { screen.CloseLoadingScreen(); });
    ScreenTransitionUIManager::Instance()->TurnScreenOn(1);
}

Routine QuizModuleManager::End() {
    // The language callback reaches into _session, so it is taken off before the session is reset.
    LanguagesController::Instance()->_SetPrimaryLanguage.RemoveOwner(*this);
    _session->ShowModel(false);
    co_await StopWindows();
    co_await _controls.Stop();
    co_await QuizController::Instance()->DestroyFeature();
    // The fade callback of the data manager uses the session too, which is why the model stops
    // before the reset.
    co_await StopModel();
    _session.reset();
    Object().Destroy();
    co_await NextFrame();
}

void QuizModuleManager::OpenSession() {
    const Template& holder = Platform::Current().FormOf(_pcModelHolder, _vrModelHolder);
    _session = std::make_unique<QuizSession>(holder.Instantiate(Scene(), &Transform()));
    LanguagesController::Instance()->_SetPrimaryLanguage.Add(*this,
                                                             [this] { _session->ChangeQuizLanguage(); });
    // Called once directly as well, so that the session has its language before any change is
    // reported.
    _session->ChangeQuizLanguage();
}

Routine QuizModuleManager::StartModel() {
    TellMissingContent(*this);
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->SetModelHolder(_session->_ModelHolder->Transform());
    co_await data->InitializeFeature();
    // The callback holds a handle instead of a bare this, and ignores new parts once this object
    // is gone.
    data->ActionOnNewPart = [self = Handle(this)](SceneObject& object, const std::string& id, PartState& part,
                                                  bool isSubPart) {
        if (self)
            self->AssignPartSelectionScript(object, id, part, isSubPart);
    };
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    co_await regional->InitializeFeature();
    co_await ModelView::Instance()->InitializeFeature();
    regional->fadeController = _session->_QuizFadeController;
    data->FadeOutPartInScene.Add(
        *this, [this](const std::string& id) { _session->_QuizFadeController.ForceFadeOutPart(id); });
    regional->OnChangeGender.Add(*this, [regional](Gender gender) {
        regional->ChangeRegionalGenderMode(gender); // a view brings all that it shows
    });
    Runtime::Current().Single<ScriptAnswers>()->partOnScreen = PartOnScreen;
    // Leaves the model hidden at the end of the start; this class never shows it itself.
    _session->ShowModel(false);
}

// Undoes StartModel backwards: the view first, then the regions, and last the data they were
// started after.
Routine QuizModuleManager::StopModel() {
    Runtime::Current().Single<ScriptAnswers>()->partOnScreen = nullptr;
    co_await ModelView::Instance()->DestroyFeature();
    co_await RegionalManager::Instance()->DestroyFeature();
    co_await AnatomyDataManager::Instance()->DestroyFeature();
}

void QuizModuleManager::AssignPartSelectionScript(SceneObject& object, const std::string& id,
                                                  PartState& partState, bool isSubPart) {
    QuizSelectablePart& part = object.Add<QuizSelectablePart>();
    part.Initialize(id, partState, isSubPart);
    // This needs running controls, so Begin starts them before the model brings its first part.
    _controls.TurnAround(part);
}

Routine QuizModuleManager::StartWindows() {
    _canvas = Platform::Current()
                  .FormOf(_QuizCanvas, _QuizCanvasPhone, _QuizCanvasVR)
                  .Instantiate(Scene(), &Transform());
    const std::vector<Handle<IFeature>> windows = _canvas->GetAll<IFeature>();
    // One window has finished starting before the next begins, so their order on the canvas
    // matters.
    for (const Handle<IFeature>& window : windows)
        co_await window->InitializeFeature();
}

Routine QuizModuleManager::StopWindows() {
    const std::vector<Handle<IFeature>> windows = _canvas->GetAll<IFeature>();
    for (const Handle<IFeature>& window : windows)
        co_await window->DestroyFeature();
    if (_canvas)
        _canvas->Destroy();
}
