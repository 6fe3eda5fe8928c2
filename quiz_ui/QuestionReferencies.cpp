/*
 * Shows one question at a time, in the exam or in the review, and passes clicks on to the quiz
 * controller, whose events in turn refresh the time, the progress line and the tools for the
 * picked part. Initialize connects all this once, Begin starts each exam, and the two Update
 * methods show a question in their form. When the form changes, they first lay out all questions
 * to find the tallest, then show the wanted one. The shuffled answers are kept by question index,
 * so that going back shows the same order.
 */
#include "quiz_ui/QuestionReferencies.h"

#include "quiz/QuizController.h"
#include "quiz/QuizSelectablePart.h"
#include "quiz_ui/AsWideAsText.h"
#include "quiz_ui/ScrolledMiddle.h"
#include "ui/factory/AppUIManager.h"
#include "ui/factory/ElementParts.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using Brantor::AppUIManager;
using Languages::Translated;

namespace {

constexpr const char* ToPick = "Choose the part in the model";

QuizController& Exam() { return *QuizController::Instance(); }

/// Takes no room without a text.
void SetText(Label& label, const std::string& text) {
    label.SetText(text);
    label.Object().SetActive(!text.empty());
}

} // namespace

void QuestionReferencies::Initialize() {
    // Has to come first: UpdateUIOnSelection at the end of this method already uses _Hide, which
    // is set in here.
    CreatePartTools();
    _Back->OnClicked.Add(*this, [] { Exam().PreviousQuestion(); });
    _Next->OnClicked.Add(*this, [] { Exam().NextQuestion(); });
    Apply->OnClicked.Add(*this, [] { Exam().ApplyAnswer(); });
    _Submit->OnClicked.Add(*this, [this] { OnSubmit(); });
    ExitButton->OnClicked.Add(*this, [this] { OnExit(); });
    // The listed answers can't be picked here. A click on them brings a hint to use the model
    // instead.
    _QuestionsButtonsParent->Add<PointerHooks>().OnClicked.Add(*this, [this](const PointerEvent&) {
        if (Apply->IsActive()) // not in a review
            ToastMessageUIManager::Instance()->ShowToastTranslatedMessage(ToPick, 1);
    });

    Exam().OnTimerChanged.Add(*this, [this] { ShowTime(); });
    Exam().OnSelectionChange.Add(*this, [this] { UpdateUIOnSelection(); });
    Exam().OnAnswerApplied.Add(*this, [this] {
        _confirmation.Stop(); // each answer has its own time
        _confirmation = Start(EnableConfirmedMessage());
    });
    UpdateUIOnSelection();
}

void QuestionReferencies::CreatePartTools() {
    AppUIManager& elements = *AppUIManager::Instance();
    elements.CreateMenuToggle(
        UIData()._MenuToggleTemplate, *_HideRect->Parent(), "I0027", "QX0036", ItemStatus::Active,
        [](bool isOn) { Exam().Hide(isOn); }, _HideRect,
        [&](MenuToggleInfo& info) {
            _Hide = info;
            KeepPaintedAndWide(info);
        });
    elements.CreateMenuButton(
        UIData()._MenuButtonTemplate, *BackButton->Parent(), "I0005", "QX0164", ItemStatus::Active,
        [] { Exam().Back(); }, BackButton, KeepPaintedAndWide);
}

void QuestionReferencies::Show(const CurrentAnswerInfo& question, Form form) {
    const QuizXml::XmlQuestion& texts = question._Question;
    const bool hasCase = !texts.QuestionLead.empty(); // else the stem itself is what is asked
    SetText(*_CaseStudyText, hasCase ? texts.QuestionStem : "");
    SetText(*_QuestionsText, hasCase ? texts.QuestionLead : texts.QuestionStem);
    _RationaleText->SetText(texts.Rationale);

    const bool isReview = form == Form::Review;
    _RationaleParent->SetActive(isReview);
    _SettingsPanel->SetActive(!isReview);
    Apply->Object().SetActive(!isReview);
    _TimeLimit->Object().SetActive(!isReview);
}

void QuestionReferencies::ShowAnswer(std::size_t line, const std::string& text) {
    RightOrWrong& answer = *_QuestionsButtons[line];
    // The lines are used again for each question, so a mark that ShowReview has set must go before
    // the new text comes.
    answer.Hide();
    answer.Object().SetActive(!text.empty());
    // Inactive ones are included because the line may have been switched off just above or with
    // its parent.
    answer.Object().FindInChildren<Label>(Inactive::Include)->SetText(text);
}

void QuestionReferencies::Begin(const CurrentAnswerInfo& question, bool areChoicesShown) {
    // A new exam has other questions although the form may still be Exam. Without this,
    // KeepNextInPlace would return early and keep the height of the former exam.
    _form.reset();
    UpdateCurrentQuestionUI(question, areChoicesShown);
}

void QuestionReferencies::ShowExam(const CurrentAnswerInfo& question, bool areChoicesShown) {
    Show(question, Form::Exam);
    std::array<std::string, 5>& answers = _answers[question._CurrentIndex];
    // A stored order stays as long as it holds the same five texts: {C, A, B, "", ""} still fits
    // {A, B, C, "", ""}. A new entry, or one that an earlier exam left under this index, doesn't
    // fit and is filled and shuffled again. Empty texts are shuffled along with the others;
    // ShowAnswer hides their lines wherever they land.
    if (!std::ranges::is_permutation(answers, question._Question.TextDistractors)) {
        answers = question._Question.TextDistractors;
        std::ranges::shuffle(answers, _random);
    }
    for (std::size_t i = 0; i < answers.size(); ++i)
        ShowAnswer(i, answers[i]);
    _QuestionsButtonsParent->SetActive(areChoicesShown);
}

void QuestionReferencies::UpdateCurrentQuestionUI(const CurrentAnswerInfo& question, bool areChoicesShown) {
    KeepNextInPlace(Form::Exam, [&](const CurrentAnswerInfo& each) { ShowExam(each, areChoicesShown); });
    // Needed after the call above too, since measuring leaves the last question of the exam in the
    // window.
    ShowExam(question, areChoicesShown);
    _QuestionsHolderText->SetText(Translated("QX0152") + " " + std::to_string(question._CurrentIndex) + "/" +
                                  std::to_string(Exam()._questions().size()));
    ShowTime();
    ShowProgress();
    // The fraction is cut off, just as beside the slider where the time was chosen: 12.7 reads "/
    // 12".
    _TimeLimit->SetText("/ " + std::to_string(int(Exam()._SelectedTime)) + " " + Translated("QX0159"));
}

ScrolledMiddle& QuestionReferencies::Window() const {
    return *Object().FindInChildren<ScrolledMiddle>(Inactive::Include);
}

void QuestionReferencies::KeepNextInPlace(Form form,
                                          const std::function<void(const CurrentAnswerInfo&)>& show) {
    // The new form is stored and the old one compared, so the work below is done once for each
    // form. After Begin the first question is measured with all the others, the next ones return
    // here, and the first review measures again.
    if (std::exchange(_form, form) == form)
        return;
    float tallest = 0;
    for (const CurrentAnswerInfo& question : Exam()._questions()) {
        // The window can only measure what it holds, so each question is really shown in turn.
        // Contents 300, 520 and 410 high give 520, and the footer is placed for that.
        show(question);
        tallest = std::max(tallest, Window().MeasureContent());
    }
    Window().KeepFooterFor(tallest);
}

void QuestionReferencies::ShowReview(const CurrentAnswerInfo& question) {
    Show(question, Form::Review);
    const QuizXml::XmlQuestion& texts = question._Question;
    for (std::size_t i = 0; i < texts.TextDistractors.size(); ++i) {
        // Goes by the text, not by the line: another line with the same words as the right one is
        // marked right as well.
        const bool isRight = texts.TextDistractors[i] == texts.TextDistractorCorrect();
        ShowAnswer(i, texts.TextDistractors[i]);
        // The right line is marked whatever was picked, so a list of ids with "," in
        // Distractors[0] needn't be split. Another line is marked wrong only if it was picked.
        // Without an answer the optional is empty and equals no id.
        if (isRight || texts.Distractors[i] == question._AnswerId)
            _QuestionsButtons[i]->Show(isRight);
    }
    // The exam may have hidden the choices, but the review needs them for its marks.
    _QuestionsButtonsParent->SetActive(true);
}

void QuestionReferencies::UpdateCurrentAnswerUI(const CurrentAnswerInfo& question) {
    KeepNextInPlace(Form::Review, [this](const CurrentAnswerInfo& each) { ShowReview(each); });
    ShowReview(question);
    _ConfirmedMessage->SetText(question._AnswerId
                                   ? Translated("Your answer") + ": " + Translated(*question._AnswerId)
                                   : Translated("Not answered"));
    _QuestionsHolderText->SetText(std::to_string(Exam().RightAnswers()) + " " + Translated("QX0154") + " " +
                                  std::to_string(Exam()._questions().size()));
    _TimerHolder->SetText(Exam().CompletionTime());
}

void QuestionReferencies::ShowTime() { _TimerHolder->SetText(Exam().timerinminutesandseconds); }

void QuestionReferencies::UpdateUIOnSelection() {
    _SelectionPanel->SetActive(bool(QuizSelectablePart::S_SelectedPart()));
    // Another pick ends the half second of the confirmation early; otherwise the routine would go
    // on beside the new state.
    _confirmation.Stop();
    ShowProgress();
    // The toggle only follows the picked part here. With a notification its handler would call
    // Hide on the controller.
    _Hide->SetIsOnWithoutNotify(Exam().IsSelectedPartHidden());
}

Routine QuestionReferencies::EnableConfirmedMessage() {
    // Called for the state of Apply; the message it writes is replaced at once. The second call,
    // after the wait, brings the message back.
    ShowProgress();
    ElementParts::SetText(_ConfirmedMessage, "QX0174");
    co_await Seconds(0.5f);
    ShowProgress();
}

void QuestionReferencies::ShowProgress() {
    const bool canApply = Exam().CanApplyAnswer(), isAnswered = Exam().IsAnswered();
    Apply->SetInteractable(canApply);
    // Where both hold, the part that waits to be applied comes before the answer already given.
    ElementParts::SetText(_ConfirmedMessage, canApply     ? "Press Apply to answer"
                                             : isAnswered ? "Answered. Choose another part to change it"
                                                          : ToPick);
}
