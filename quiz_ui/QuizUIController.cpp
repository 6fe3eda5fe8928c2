/*
 * Runs the quiz as a sequence of panels: choice, questions, results and back to the choice. Begin
 * registers and initializes the panels, then connects their events and those of the exam, and from
 * then on these events drive everything. StartExam fills the questions panel and starts the exam,
 * Submit asks the user first, and the end of the exam opens the results. The stage is kept in
 * QuizSession, while _isFirstShown links StartExam with the handler of OnQuestionSelected.
 */
#include "quiz_ui/QuizUIController.h"

#include "core/Platform.h"
#include "interaction/camera/CameraController.h"
#include "quiz/QuizController.h"
#include "quiz/QuizSession.h"
#include "quiz_ui/QuizReferencies.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/menu/MenuUIController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/WayBack.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowManagers.h"

#include <utility>

using namespace Engine;
using namespace Brantor;
using Languages::Translated;
using QuizModules = QuizSession::QuizModules;

namespace {

constexpr const char* ThemeCategory = "Quiz";

QuizController& Exam() { return *QuizController::Instance(); }

void SetState(QuizModules state) { QuizSession::Instance()->QuizModule = state; }

std::string WhetherToSubmit() {
    // The second line appears only when something is still open; with 3 such questions it ends in
    // ": 3", with none the dialogue shows the bare question.
    const int open = Exam().OpenQuestions();
    return Translated("QX0175") +
           (open > 0 ? "\n" + Translated("Not answered") + ": " + std::to_string(open) : "");
}

} // namespace

Routine QuizUIController::Begin() {
    _quizreferencies = Object().Get<QuizReferencies>();
    // Awaited before the panels are initialized, because the main panel's Initialize needs a
    // settings window that has already started.
    co_await StartSettings(ThemeCategory, Object().Get<AnchoredRect>());
    RegisterPanels();
    _quizreferencies->_MainQuizPanel->Initialize();
    _quizreferencies->_QuestionsPanel->Initialize();
    _quizreferencies->_QuizResultsPanel->Initialize();
    FollowPanels();
    FollowExam();
    if (Platform::Current()._IsVR())
        PrepareForVR();
    _quizreferencies->_MainQuizPanel->OpenPanel(false);
    co_await NextFrame();
}

Routine QuizUIController::End() {
    co_await StopSettings();
    ThemeManager::Instance()->ClearThemeCategory(ThemeCategory);
}

void QuizUIController::RegisterPanels() {
    const QuizReferencies& panels = *_quizreferencies;
    for (const Handle<PanelBase>& panel :
         {Handle<PanelBase>(panels._MainQuizPanel), Handle<PanelBase>(panels._QuestionsPanel),
          Handle<PanelBase>(panels._QuizResultsPanel), Handle<PanelBase>(panels._QuizAnalyticsPanel)})
        ThemeManager::Instance()->AddPanelToThemeCategory(ThemeCategory, panel);
    ThemeManager::Instance()->InitializeTheme();
}

void QuizUIController::FollowPanels() {
    const QuizReferencies& panels = *_quizreferencies;
    panels._MainQuizPanel->OnStart.Add(*this, [this](int questions) { StartExam(questions); });
    // What is captured is a reference to the QuizReferencies component itself, not to a local of
    // this method, so it stays valid after the return.
    panels._MainQuizPanel->OnStatistics.Add(*this, [&panels] {
        panels._QuizAnalyticsPanel->OpenPanel(false);
        panels._MainQuizPanel->ClosePanel(false);
    });
    panels._QuestionsPanel->OnSubmit.Add(*this, [this] { Submit(); });
    panels._QuestionsPanel->OnExit.Add(*this, [this] { Exit(); });
    panels._QuizResultsPanel->OnQuestionChosen.Add(
        *this, [](const CurrentAnswerInfo& question) { Exam().ShowQuizResults(question); });
    panels._QuizResultsPanel->OnBack.Add(*this, [this] { ReturnToMainPanel(); });
}

void QuizUIController::FollowExam() {
    Exam().OnQuestionSelected.Add(*this, [this](const CurrentAnswerInfo& question) {
        // StartExam has already drawn the first question when it sets the flag, so the first event
        // is skipped if it is for question 1. The exchange clears the flag in any case: when the
        // user comes back to question 1 later, it is false and the question is drawn.
        const bool isNew = !std::exchange(_isFirstShown, false) || question._CurrentIndex != 1;
        if (isNew)
            _quizreferencies->_QuestionsPanel->UpdateCurrentQuestionUI(
                question, _quizreferencies->_MainQuizPanel->AreChoicesShown());
    });
    // An answer can also be announced while the results are open, as in a review; closing them and
    // opening the questions panel brings the question to the front.
    Exam().OnAnswerSelected.Add(*this, [this](const CurrentAnswerInfo& question) {
        _quizreferencies->_QuestionsPanel->UpdateCurrentAnswerUI(question);
        _quizreferencies->_QuizResultsPanel->ClosePanel(false);
        _quizreferencies->_QuestionsPanel->OpenPanel(false);
    });
    Exam().OnExamEnded.Add(*this, [this] { OpenResultsPanel(); });
    WayBack::Current().OnGoing.Add(*this, [this](bool& isDone) {
        const bool isExam = QuizSession::Instance()->QuizModule == QuizModules::Exam;
        // Outside the exam and the results this becomes false, and nothing happens here. While the
        // dialogue of Submit is open the state is Result, so going back again doesn't open a
        // second one.
        isDone = isExam || _quizreferencies->_QuizResultsPanel->IsPanelActive();
        if (isExam)
            Submit(); // the answers would be lost
        else if (isDone)
            ReturnToMainPanel();
    });
}

void QuizUIController::PrepareForVR() {
    MenuUIController& settings = *MenuUIController::Instance(); // it lies over the toggle that opened it
    const auto place = settings.Transform().Find("Header/Close")->Object().Get<AnchoredRect>();
    AppUIManager::Instance()->CreateMenuButton(
        UIData()._MenuButtonTemplate, *place->Parent(), "I0120", "", ItemStatus::Active,
        [&settings] { settings.OnCloseButtonClicked(); }, place, KeepPainted);

    _quizreferencies->_MainQuizPanel->OnSettings.Add(*this, [this](bool areOpen) { // in its place
        _quizreferencies->_MainQuizPanel->SetPanelActive(!areOpen, false);
    });

    GroupFade& canvas = Object().Add<GroupFade>();
    // The handlers belong to the same component that they capture by reference. The first event
    // blocks input on the whole canvas while something loads, the second allows it again.
    const auto follow = [&canvas](Event<>& event, bool isUsable) {
        event.Add(canvas, [&canvas, isUsable] { canvas.SetInteractable(isUsable); });
    };
    LoadingUIManager::TryRunInstanceMethod([&](LoadingUIManager& screen) {
        follow(screen._OnLoadingStarted, false);
        follow(screen._OnLoadingFinished, true);
    });
}

void QuizUIController::StartExam(int questions) {
    QuizMainPanelReferencies& setup = *_quizreferencies->_MainQuizPanel;
    QuestionReferencies& panel = *_quizreferencies->_QuestionsPanel;
    Exam().CreateQuiz(questions);
    // Without questions for this choice the main panel simply stays open, since nothing has been
    // closed yet.
    if (Exam()._questions().empty())
        return;
    setup.CloseSettings();
    setup.ClosePanel(false);
    panel.Begin(Exam()._questions().front(), setup.AreChoicesShown());
    // Set after the panel has got the first question and before StartQuiz, so that the selection
    // event for question 1 finds it and doesn't draw the same question twice.
    _isFirstShown = true;
    panel.OpenPanel(false);
    Exam().StartQuiz();
}

void QuizUIController::Submit() {
    SetState(QuizModules::Result); // no time runs while the user thinks about it
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        WhetherToSubmit(),
        [] {
            if (const Result<> kept = Exam().Submit(); !kept)
                DialogueUIManager::Instance()->OpenOkDialogue(kept.Why());
        },
        [] { SetState(QuizModules::Exam); }, "QX0176", "QX0177");
}

void QuizUIController::OpenResultsPanel() {
    _quizreferencies->_QuestionsPanel->ClosePanel(false);
    _quizreferencies->_QuizResultsPanel->ShowResults(Exam()._questions(), Exam().timerinminutestext,
                                                     Exam().IsTimeUp());
    _quizreferencies->_QuizResultsPanel->OpenPanel(false);
}

void QuizUIController::Exit() {
    SetState(QuizModules::SelectQuiz);
    if (const Handle<CameraController> camera = CameraController::s_Instance();
        camera && Platform::Current()._IsDesktop())
        camera->ResetCamera(false);
    ReturnToMainPanel();
}

void QuizUIController::ReturnToMainPanel() {
    // Drops a flag that is still pending when the user leaves before the first selection event has
    // come.
    _isFirstShown = false;
    Exam().ReturnToMainPanel();
    _quizreferencies->_MainQuizPanel->Reset();
    _quizreferencies->_QuestionsPanel->ClosePanel(false);
    _quizreferencies->_QuizResultsPanel->ClosePanel(false);
    _quizreferencies->_MainQuizPanel->OpenPanel(false);
}
