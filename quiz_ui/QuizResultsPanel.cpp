/*
 * Fills the results panel from the answers of an exam: first the title, scores and time, then one
 * row per question, made from a template. A click on a row raises OnQuestionChosen with its
 * question.
 */
#include "quiz_ui/QuizResultsPanel.h"

#include "quiz_ui/QuizResultButton.h"
#include "ui/factory/ElementParts.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>

using namespace Engine;

void QuizResultsPanel::ShowResults(const std::vector<CurrentAnswerInfo>& questions,
                                   const std::string& minutes, bool isTimeUp) {
    Languages::LanguagesController::Instance()->Translate(*_Title, isTimeUp ? "The time is up" : "QX0178");
    const auto right = std::ranges::count_if(questions, &CurrentAnswerInfo::_AnswerIsCorrect);
    _ResultRightScore->SetText(std::to_string(right));
    // Whatever isn't marked correct counts as wrong: 10 questions with 7 right ones show 3.
    _ResultWrongScore->SetText(std::to_string(std::ssize(questions) - right));
    _Timer->SetText(minutes);
    // The exchange empties the list before the old rows go, so that it holds just the new ones
    // afterwards.
    for (const Handle<SceneObject>& row : std::exchange(ResultsButtonsList, {}))
        row->Destroy();
    for (const CurrentAnswerInfo& question : questions)
        AddRow(question);
    _ResultScrollView->SetPosition({0, 1});
}

void QuizResultsPanel::AddRow(const CurrentAnswerInfo& question) {
    const auto row = _QuizResultButton.Instantiate<QuizResultButton>(Scene(), &*_ResultScrollView->Content());
    const std::string word = Languages::Translated("QX0152");
    row->_QuizQuestionId->SetText(word + " " + std::to_string(question._CurrentIndex));
    row->_QuizCircle->Show(question._AnswerIsCorrect);
    row->QuizQuestionText->SetText(question._Question.QuestionStem);
    ElementParts::LetScroll(row->QuizQuestionText);
    // The handler keeps its own copy of the question, since the reference needn't outlive this
    // call.
    row->_Button->OnClicked.Add(*this, [this, question] { OnQuestionChosen(question); });
    ResultsButtonsList.push_back(row->Object());
}
