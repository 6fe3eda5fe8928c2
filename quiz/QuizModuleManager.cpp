/*
 * Opens and closes the quiz as one sequence of coroutines: Begin loads the questions, then starts
 * the input, the model, the quiz logic and the windows, and End stops them again. The steps build
 * on each other through shared members: StartPlayerController finds the pivot controller, which
 * StartModel and each new part then use, and StartModel makes the model holder that ShowModel
 * switches on and off. Parts arrive later, when SpawnRegional asks for a view, and a callback on
 * the data manager makes them selectable.
 */
#include "quiz/QuizModuleManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/content/LoadedModels.h"
#include "core/scheduling/FeaturesInitializer.h"
#include "engine/Embedded.h"
#include "engine/Files.h"
#include "engine/Runtime.h"
#include "engine/ScriptPlayer.h"
#include "interaction/CameraController.h"
#include "interaction/ModelTransformInteractionControllerPC.h"
#include "interaction/ModelView.h"
#include "interaction/PartOnScreen.h"
#include "interaction/PcZoomController.h"
#include "interaction/Vit_MobileInteractorController.h"
#include "interaction/Vit_MouseInteractorController.h"
#include "quiz/QuizController.h"
#include "quiz/QuizFadeController.h"
#include "quiz/QuizSelectionController.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Anatomy;
using Brantor::Scheduling::Coroutines::IFeature;
using Languages::LanguagesController;

namespace {

// The Runtime keeps a single one of these, so Instance() needs no global variable for the manager.
struct Open : Tracked {
    Handle<QuizModuleManager> module;
};

/// In the user's language. Where it has none they come in English: as they were fetched, or those of the
/// sample body. None for a language that shall have no quiz.
std::optional<std::string> ReadQuestions() {
    const Handle<Languages::Language> language = LanguagesController::Instance()->_SelectedLanguage;
    // Below zero means no quiz, zero means that only the English files are tried, above zero the
    // language's own file is tried first. With no language selected it counts as zero.
    const int hasQuiz = language ? language->HasQuiz() : 0;
    if (hasQuiz < 0)
        return std::nullopt;
    std::vector<std::filesystem::path> files{Runtime::Current().DataFolder() / "English.xml"};
    // The language's own file goes to the front because the loop returns the first file that can
    // be read. English.xml is then the second choice, and the embedded text the last.
    if (hasQuiz > 0)
        files.insert(files.begin(), language->QuizFile());
    for (const std::filesystem::path& file : files) {
        if (const Result<std::string> text = ReadFile(file))
            return *text;
    }
    return ReadEmbedded("content/quiz/English.xml");
}

// Dereferences the session's controller without a check, so call it only while the session has a
// player.
SceneObject& Player() { return *Session::Current()._PlayerController; }

} // namespace

QuizModuleManager::QuizModuleManager() = default;
QuizModuleManager::~QuizModuleManager() = default;

Handle<QuizModuleManager> QuizModuleManager::Instance() { return Runtime::Current().Single<Open>()->module; }

// The first manager stays the registered one. A second one finds Instance() set and destroys
// itself without registering.
void QuizModuleManager::OnCreated() {
    if (Instance())
        return Destroy();
    Runtime::Current().Single<Open>()->module = this;
}

Routine QuizModuleManager::Begin() {
    LoadingUIManager::TryRunInstanceMethod(
        [](LoadingUIManager& screen) { screen.OpenLoadingScreen(true, "", ""); });
    // Added with this object as the owner, which is how End takes it off again. It answers later
    // changes only, so the first load is called directly below.
    LanguagesController::Instance()->_SetPrimaryLanguage.Add(*this, [this] { ChangeQuizLanguage(); });
    ChangeQuizLanguage();
    // The player comes before the model, because StartModel hands the model's interaction
    // controller to the _pivotController that is found here. The windows come last, when the model
    // and a new QuizController are there for them.
    co_await StartPlayerController();
    co_await StartModel();
    Runtime::Current().Drop<QuizController>(); // each opening has its own
    co_await QuizController::Instance()->InitializeFeature();
    co_await StartWindows();
    LoadingUIManager::TryRunInstanceMethod([](LoadingUIManager& screen) { screen.CloseLoadingScreen(); });
    ScreenTransitionUIManager::Instance()->TurnScreenOn(1);
}

// The language callback goes first, so that no change reloads questions while the rest is
// stopping. The windows stop while the QuizController and the model still exist, and the object
// itself is destroyed only after each feature has been stopped.
Routine QuizModuleManager::End() {
    LanguagesController::Instance()->_SetPrimaryLanguage.RemoveOwner(*this);
    ShowModel(false);
    co_await StopWindows();
    co_await StopPlayerController();
    co_await QuizController::Instance()->DestroyFeature();
    co_await StopModel();
    Object().Destroy();
    co_await NextFrame();
}

void QuizModuleManager::ChangeQuizLanguage() {
    const std::optional<std::string> questions = ReadQuestions();
    // For a language without a quiz the questions loaded before stay as they are; on the first
    // call that means none.
    if (!questions)
        return;
    // LoadQuestionsXml appends, so without this the questions of the former language would stay in
    // front of the new ones.
    _questions = {};
    _questions.LoadQuestionsXml(*questions);
}

Routine QuizModuleManager::StartPlayerController() {
    SceneObject& player = Player();
    // The mouse counts only off mobile platforms. On a mobile one, or where the player has no
    // mouse controller, the features among the player's children are started instead.
    // StopPlayerController repeats the same test, so change both together, or something is stopped
    // that was never started.
    if (const auto mouse = player.Get<Vit_MouseInteractorController>();
        mouse && !Platform::Current()._IsMobile()) {
        // Captures nothing, so it doesn't depend on this manager's lifetime.
        mouse->OnForceDeselect = [] { QuizSelectablePart::DeselectSelectedPart(); };
        co_await player.Get<PcZoomController>()->InitializeFeature();
        co_await mouse->InitializeFeature();
    } else if (const Handle<FeaturesInitializer> features = player.FindInChildren<FeaturesInitializer>()) {
        co_await features->InitializeFeature();
        if (const auto touch = player.FindInChildren<Vit_MobileInteractorController>())
            touch->OnForceDeselect = [] { QuizSelectablePart::DeselectSelectedPart(); };
    }
    // May be null, which is why each later use of the member checks it first.
    _pivotController = player.Get<PivotController>();
    if (_pivotController)
        co_await _pivotController->InitializeFeature();
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->ResetCamera(false);
}

Routine QuizModuleManager::StopPlayerController() {
    SceneObject& player = Player();
    if (const auto mouse = player.Get<Vit_MouseInteractorController>();
        mouse && !Platform::Current()._IsMobile()) {
        co_await player.Get<PcZoomController>()->DestroyFeature();
        co_await mouse->DestroyFeature();
    } else if (const Handle<FeaturesInitializer> features = player.FindInChildren<FeaturesInitializer>()) {
        co_await features->DestroyFeature();
    }
    if (_pivotController)
        co_await _pivotController->DestroyFeature();
}

Routine QuizModuleManager::StartModel() {
    const Platform& platform = Platform::Current();
    // VR is tested before mobile, so a device that reports both gets the VR holder.
    const Template& holder = platform._IsVR()       ? _vrModelHolder
                             : platform._IsMobile() ? _mobileModelHolder
                                                    : _pcModelHolder;
    _modelHolder = holder.Instantiate(Scene(), &Transform());
    // Blocks moving the model as long as no system is spawned: an empty _SpawnedSystems returns
    // true.
    if (const auto mouse = _modelHolder->Get<ModelTransformInteractionControllerPC>())
        mouse->_IsInteractionBlocked = [] {
            return AnatomyDataManager::Instance()->_SpawnedSystems.IsEmpty();
        };
    if (const Handle<IFeature> control = _modelHolder->Get<IFeature>()) // none in VR
        co_await control->InitializeFeature();
    if (_pivotController)
        _pivotController->_interactionControllerNonVrBase =
            ModelTransformInteractionControllerNonVrBase::Current();

    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->SetModelHolder(_modelHolder->Transform());
    co_await data->InitializeFeature();
    // Set before the windows start and can ask for a view, so that parts spawned for them get
    // their QuizSelectablePart. The data manager keeps this callback, so it holds a handle and
    // checks it instead of relying on a bare this.
    data->ActionOnNewPart = [self = Handle(this)](SceneObject& object, const std::string& id, PartState& part,
                                                  bool isSubPart) {
        if (self)
            self->AssignPartSelectionScript(object, id, part, isSubPart);
    };
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    co_await regional->InitializeFeature();
    co_await ModelView::Instance()->InitializeFeature();
    _selection = std::make_unique<QuizSelectionController>();
    _fade = std::make_unique<QuizFadeController>();
    // This manager owns the fade controller through _fade; the regional manager is only given
    // access to it.
    regional->fadeController = *_fade;
    regional->OnChangeGender.Add(*this, [regional](Gender gender, const Action<>& onChanged) {
        regional->ChangeRegionalGenderMode(gender); // a view brings all that it shows
        onChanged();
    });
    // Stays registered beyond this routine, until StopModel sets it back to null.
    Runtime::Current().Single<ScriptAnswers>()->partOnScreen = PartOnScreen;
    // The model starts hidden, and appears only when ShowModel(true) is called.
    ShowModel(false);
}

// Unregisters the script answer first. The last three features stop in the reverse of their
// starting order: the view, then the regional manager, then the data manager, which was started
// before both.
Routine QuizModuleManager::StopModel() {
    Runtime::Current().Single<ScriptAnswers>()->partOnScreen = nullptr;
    if (const Handle<IFeature> control = _modelHolder->Get<IFeature>())
        co_await control->DestroyFeature();
    co_await ModelView::Instance()->DestroyFeature();
    co_await RegionalManager::Instance()->DestroyFeature();
    co_await AnatomyDataManager::Instance()->DestroyFeature();
}

void QuizModuleManager::AssignPartSelectionScript(SceneObject& object, const std::string& id,
                                                  PartState& partState, bool isSubPart) {
    // Initialize has to come before Follow, so that the pivot controller gets a part that already
    // has its id and state.
    QuizSelectablePart& part = object.Add<QuizSelectablePart>();
    part.Initialize(id, partState, isSubPart);
    if (_pivotController)
        _pivotController->Follow(part);
}

Routine QuizModuleManager::StartWindows() {
    const Platform& platform = Platform::Current();
    // Asks for a phone, where StartModel asks for a mobile platform. A tablet that is mobile but
    // no phone thus gets the mobile model holder together with the ordinary canvas.
    const Template& canvas = platform._IsVR()      ? _QuizCanvasVR
                             : platform._IsPhone() ? _QuizCanvasPhone
                                                   : _QuizCanvas;
    _canvas = canvas.Instantiate(Scene(), &Transform());
    const std::vector<Handle<IFeature>> windows = _canvas->GetAll<IFeature>();
    // One after the other: each window's routine has finished before the next one starts.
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

void QuizModuleManager::SpawnRegional(const std::string& regionalId, Action<> oncomplete) {
    const auto wait = [](bool waits) {
        LoadingUIManager::TryRunInstanceMethod(
            [=](LoadingUIManager& screen) { screen.EnableLoadingScreen(waits); });
    };
    wait(true);
    // Each request takes the next number before the spawn begins. If view A gets 1 and view B gets
    // 2 before A is done, A's completion finds 1 against 2 and leaves the loading screen up; B's
    // finds 2 and takes it away. The caller's oncomplete runs for both.
    RegionalManager::Instance()->SpawnNewRegionalById(
        regionalId, [self = Handle(this), spawn = ++_spawns, wait, oncomplete] {
            oncomplete();
            // Checked after oncomplete, since that may itself ask for another view, which raises
            // _spawns and keeps the loading screen, or may end the quiz.
            if (self && spawn == self->_spawns)
                wait(false);
        });
}

// Only starts loading and waits for nothing. Parts that the data manager has no info for are
// passed over.
void QuizModuleManager::PrepareRegional(const std::string& regionalId) {
    const std::vector<TextAsset>& views = RegionalManager::Instance()->_regionalXmlFiles;
    const auto found = std::ranges::find(views, regionalId, &TextAsset::name);
    const Result<RegionalView> view = RegionalView::Read(found == views.end() ? "" : found->text);
    // A view that can't be read gives an empty list, so nothing is loaded. The conditional yields
    // a temporary vector, which the range loop keeps alive until it ends.
    for (const RegionalView::Part& part : view ? view->parts : std::vector<RegionalView::Part>()) {
        if (const PartInfo* info = AnatomyDataManager::Instance()->_partInfos.Find(part.id))
            LoadedModels::Instance()->Load(info->_Address);
    }
}

void QuizModuleManager::ShowModel(bool isShown) { _modelHolder->SetActive(isShown); }

// Both accessors dereference pointers that StartModel fills, so they may be called only after it
// has made the controllers.
Handle<QuizSelectionController> QuizModuleManager::_QuizSelectionController() const { return *_selection; }
Handle<QuizFadeController> QuizModuleManager::_QuizFadeController() const { return *_fade; }
