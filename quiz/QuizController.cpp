/*
 * Runs an exam on the anatomy model, from the choice of questions to the review of the answers.
 * Each change of difficulty or systems fills `_availableQuestions` anew; `CreateQuiz` draws
 * `_exam` from it, and has to come before `StartQuiz`. Starting, stepping and reviewing all go
 * through `Show`, which asks for the model, and `TakeShown`, which goes on once it is there and
 * tells the windows. `_stage` decides which calls count: answers are taken only in `Answering`,
 * and a review begins only after the end. The parts hidden by the user are kept in `_cachedParts`,
 * and come back with each reset of the selection.
 */
#include "quiz/QuizController.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Scheduler.h"
#include "engine/Text.h"
#include "engine/picking/MeshCollider.h"
#include "quiz/QuizFadeController.h"
#include "quiz/QuizSelectionController.h"
#include "quiz/QuizSession.h"
#include "quiz/SaveQuizHistoryXml.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>
#include <numeric>

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;
using QuizModules = QuizSession::QuizModules;

namespace {

constexpr int SecondsPerMinute = 60;

QuizSession& TheQuiz() { return *QuizSession::Instance(); }

/// "S05" as the questions write it.
std::string TranslateSystemId(const std::string& systemId) { return "N" + systemId.substr(1, 2) + "000000"; }

std::string TwoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

} // namespace

Handle<QuizController> QuizController::Instance() { return Runtime::Current().Single<QuizController>(); }

Routine QuizController::Begin() {
    // The names stand in the order of the enumerators, so that `SetDifficultyLevel` can turn a
    // place in this list into a value.
    for (const auto& [name, difficulty] : EnumeratorsOf(QUIZDIFFICULTY()))
        _DifficultyOptions.emplace_back(name);
    TheQuiz().QuizModule = QuizModules::SelectQuiz;
    OnSelectionChange.Add(*this, [this] { LightAnswer(); });
    // Parts can also finish spawning after `TakeShown` has run. What it did to the model is then
    // done again, so that it holds for the new parts too.
    RegionalManager::Instance()->OnFinishedSpawning.Add(*this, [this](bool) {
        if (!TheQuiz()._ModelHolder->IsSwitchedOn())
            return; // else these came later than the others
        if (_stage == Stage::Answering) {
            ReachThroughGlass();
            LightAnswer();
        } else if (_stage == Stage::Reviewing) {
            ShowQuizResultsOnRegional(_exam[_currentQuestion]._Question.CorrectParts());
        }
    });
    co_await NextFrame();
}

Routine QuizController::End() {
    Runtime::Current().Drop<QuizController>();
    co_await NextFrame();
}

void QuizController::SetDifficultyLevel(int index) {
    // An index outside the list counts as `RANDOM`, which lets all difficulties through.
    const bool isKnown = index >= 0 && index < int(EnumeratorsOf(QUIZDIFFICULTY()).size());
    _difficulty = isKnown ? QUIZDIFFICULTY(index) : QUIZDIFFICULTY::RANDOM;
    FilterQuestions();
}

void QuizController::AddSystem(const std::string& systemId) {
    // Kept in the form of the questions, "S05" as "N05000000", so that `FilterQuestions` can
    // compare them directly.
    _selectedSystems.push_back(TranslateSystemId(systemId));
    FilterQuestions();
}

void QuizController::RemoveSystem(const std::string& systemId) {
    // Takes out one entry: a system that was added twice has to be removed twice. An unknown one
    // changes nothing, but the number is still announced.
    const auto found = std::ranges::find(_selectedSystems, TranslateSystemId(systemId));
    if (found != _selectedSystems.end())
        _selectedSystems.erase(found);
    FilterQuestions();
}

// While no system is chosen nothing matches, so there are 0 questions, whatever the difficulty.
void QuizController::FilterQuestions() {
    _availableQuestions.clear();
    for (const QuizXml::XmlQuestion& question : TheQuiz()._quiz().Questions) {
        if (!FilterQuestionByDifficulty(question))
            continue;
        for (const std::string& system : question.BodySystemIDs) { // one of several systems can come twice
            if (std::ranges::find(_selectedSystems, Trimmed(system)) != _selectedSystems.end())
                _availableQuestions.push_back({question});
        }
    }
    OnSelectedSystemsUpdated(int(_availableQuestions.size()));
}

bool QuizController::FilterQuestionByDifficulty(const QuizXml::XmlQuestion& question) const {
    // A question whose own difficulty can't be read counts as `RANDOM`, and so comes up only when
    // `RANDOM` is chosen.
    return _difficulty == QUIZDIFFICULTY::RANDOM || _difficulty == GetQuestionDifficulty(question.Difficulty);
}

QUIZDIFFICULTY QuizController::GetQuestionDifficulty(const std::string& difficulty) {
    std::string_view digits = Trimmed(difficulty);
    // The plus sign is taken off before the number is parsed: "+3" becomes 3, which is `HARD`.
    // What isn't a number becomes 0 and ends at the default.
    if (digits.starts_with('+'))
        digits.remove_prefix(1);
    switch (ParseInt(digits).value_or(0)) {
    case 1:
        return QUIZDIFFICULTY::EASY;
    case 2:
        return QUIZDIFFICULTY::MODERATE;
    case 3:
    case 4:
    case 5:
        return QUIZDIFFICULTY::HARD;
    default:
        return QUIZDIFFICULTY::RANDOM;
    }
}

void QuizController::CreateQuiz(int numOfQuestions) {
    // The earlier exam is gone even if the number is refused; `StartQuiz` then finds nothing and
    // does nothing.
    _exam.clear();
    if (numOfQuestions < 1 || numOfQuestions > int(_availableQuestions.size()))
        return;
    // Places are shuffled instead of questions, so the pool keeps its order and no entry is drawn
    // twice.
    std::vector<std::size_t> drawn(_availableQuestions.size());
    std::iota(drawn.begin(), drawn.end(), std::size_t(0));
    std::ranges::shuffle(drawn, _random);
    drawn.resize(std::size_t(numOfQuestions));
    for (const std::size_t index : drawn) {
        _exam.push_back(_availableQuestions[index]);
        // Taken after the question was added, so the first gets 1. `ShowQuizResults` counts back
        // from it.
        _exam.back()._CurrentIndex = int(_exam.size());
    }
}

void QuizController::StartQuiz() {
    if (_exam.empty())
        return;
    // No answers are taken yet; `TakeShown` goes on to `Answering` when a question is on show.
    _stage = Stage::Starting;
    _currentQuestion = 0;
    SetTimer(0);
    Show();
}

void QuizController::Go(int steps) {
    if (_stage == Stage::Choosing || _stage == Stage::Ended)
        return;
    const int count = int(_exam.size());
    // Adding the count keeps the sum from falling below 0: of 10 questions, one step back from the
    // first gives (0 + 10 - 1) % 10 = 9, the last.
    _currentQuestion = std::size_t((int(_currentQuestion) + count + steps) % count);
    Show();
}

void QuizController::Show(Action<> onShown) {
    ResetSelection();
    const std::string& view = _exam[_currentQuestion]._Question.RegionalID;
    if (view != RegionalManager::Instance()->_CurrentTextAssetName)
        TheQuiz().ShowModel(false); // to draw each piece as it comes would take longer than all at once
    // A new errand for each call, so after quick steps only the last one gets to `TakeShown`.
    _show = Errand(*this);
    TheQuiz().SpawnRegional(view, _show.Answer([this, onShown] {
        TakeShown();
        onShown();
    }));
}

void QuizController::TakeShown() {
    TheQuiz().ShowModel(true);
    const CurrentAnswerInfo question = _exam[_currentQuestion]; // a window may begin something else
    if (_stage == Stage::Reviewing) {
        OnAnswerSelected(question);
        ShowQuizResultsOnRegional(question._Question.CorrectParts());
    } else {
        ReachThroughGlass();
        LightAnswer();
        OnQuestionSelected(question);
    }
    // The handlers of `OnQuestionSelected` have run before this, so at the first question
    // `CanApplyAnswer` is still false for them.
    if (_stage == Stage::Starting) {
        _stage = Stage::Answering;
        TheQuiz().QuizModule = QuizModules::Exam;
    }
    Runtime::Current().Scene().Routines().Start(PrepareNeighbours(this));
}

Routine QuizController::PrepareNeighbours(Handle<QuizController> self) {
    // Taken before the waits and asked before `self` is used again: if another question was asked
    // for meanwhile, or the exam has ended, its neighbours are no longer of interest.
    const Errand::Watch isShown = self->_show.Watched();
    co_await NextFrame(); // the one that draws the present question
    co_await NextFrame();
    if (!isShown)
        co_return;
    const std::size_t count = self->_exam.size();
    // One step forward and one back in the ring, without going below 0: from the first of 5
    // questions these are places 1 and 4. With two questions both steps lead to the same one.
    for (const std::size_t steps : {std::size_t(1), count - 1}) {
        const CurrentAnswerInfo& neighbour = self->_exam[(self->_currentQuestion + steps) % count];
        QuizSession::PrepareRegional(neighbour._Question.RegionalID);
    }
}

void QuizController::ReachThroughGlass() {
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        // Set in both directions, so a part that is no longer faded can be picked again. Inactive
        // pieces are included, as they may be shown later.
        for (const auto& collider : part->_PartObject->FindAllInChildren<MeshCollider>(Inactive::Include))
            collider->SetEnabled(!part->_Fade());
    }
}

void QuizController::ApplyAnswer() {
    const Handle<QuizSelectablePart> picked = QuizSelectablePart::S_SelectedPart();
    if (!picked || _stage != Stage::Answering)
        return;
    CurrentAnswerInfo& question = _exam[_currentQuestion];
    question.ApplyAnswer(AnswerOf(picked->_Id(), question._Question));
    OnAnswerApplied();
}

bool QuizController::IsAnswered() const {
    // False in a review, so `LightAnswer` doesn't light the user's own answer among the right
    // parts.
    return _stage == Stage::Answering && _exam[_currentQuestion]._AnswerId;
}

bool QuizController::CanApplyAnswer() const {
    const Handle<QuizSelectablePart> picked = QuizSelectablePart::S_SelectedPart();
    if (!picked || _stage != Stage::Answering)
        return false;
    const CurrentAnswerInfo& question = _exam[_currentQuestion];
    // Compared in the question's words, so another piece of a whole that is already the answer
    // counts as nothing new. Without an answer yet, each picked part differs.
    return AnswerOf(picked->_Id(), question._Question) != question._AnswerId;
}

std::string QuizController::AnswerOf(const std::string& pickedId, const QuizXml::XmlQuestion& question) {
    // It is enough that the id stands somewhere in the distractor's text. Such a part is meant by
    // itself; for others the whole is taken, which can then be found among the right parts.
    const auto names = [&](const std::string& ids) { return ids.find(pickedId) != ids.npos; };
    return std::ranges::any_of(question.Distractors, names)
               ? pickedId
               : AnatomyDataManager::Instance()->WholePartOf(pickedId);
}

int QuizController::RightAnswers() const {
    return int(std::ranges::count_if(_exam, &CurrentAnswerInfo::_AnswerIsCorrect));
}

int QuizController::OpenQuestions() const {
    // Counts the questions whose `_AnswerId` equals an empty optional.
    return int(std::ranges::count(_exam, std::optional<std::string>(), &CurrentAnswerInfo::_AnswerId));
}

Result<> QuizController::Submit() {
    // Outside the exam nothing is saved, and that is no error; so a second call adds no second
    // entry to the history.
    if (_stage != Stage::Answering)
        return {};
    // The handlers of `OnExamEnded` run before the result is saved. They mustn't change `_exam` or
    // the clock, or the history would get the changed ones.
    EndExam();
    return SaveQuizHistoryXml::SaveResulttoHistoryXml(std::to_string(RightAnswers()), CompletionTime(),
                                                      _exam);
}

void QuizController::EndExam() {
    if (_stage != Stage::Answering)
        return;
    // Changed before the reset, so that an `OnSelectionChange` during it finds `IsAnswered` false
    // and lights no answer again.
    _stage = Stage::Ended;
    // A question still on its way would otherwise bring the model back after the end.
    _show.End();
    ResetSelection();
    TheQuiz().QuizModule = QuizModules::Result;
    TheQuiz().ShowModel(false);
    OnExamEnded();
}

void QuizController::ShowQuizResults(const CurrentAnswerInfo& currentanswerinfo, Action<> oncomplete) {
    if (_stage != Stage::Ended && _stage != Stage::Reviewing)
        return;
    _stage = Stage::Reviewing;
    TheQuiz().QuizModule = QuizModules::Result;
    // The index counts from 1, so 3 means place 2. It has to come from this exam: a question that
    // wasn't drawn has 0.
    _currentQuestion = std::size_t(currentanswerinfo._CurrentIndex - 1);
    Show(std::move(oncomplete));
}

void QuizController::ShowQuizResultsOnRegional(const std::vector<std::string>& selectionids) {
    QuizSession& quiz = TheQuiz();
    quiz._QuizSelectionController.SelectParts(selectionids);
    quiz._QuizFadeController.FadeOther(selectionids);
}

void QuizController::ResetSelection() {
    QuizSelectablePart::DeselectSelectedPart();
    TheQuiz()._QuizSelectionController.DeselectSelectedParts();
    // The list is emptied before the first part is shown again, while the loop goes through the
    // old one.
    for (const std::string& id : std::exchange(_cachedParts, {}))
        SetPartHidden(id, false);
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        if (const auto script = Brantor::Anatomy::ScriptOf<QuizSelectablePart>(part))
            script->ResetPartTransfrom();
    }
}

void QuizController::LightAnswer() {
    QuizSelectionController& lights = TheQuiz()._QuizSelectionController;
    if (const Handle<QuizSelectablePart> picked = QuizSelectablePart::S_SelectedPart()) {
        lights.DeselectSelectedParts();
        picked->Highlight(); // it may be a piece of the answer
    } else if (IsAnswered()) {
        // Only with nothing picked. If the question has no answer either, the lights stay as they
        // are.
        lights.LightParts({*_exam[_currentQuestion]._AnswerId});
    }
}

void QuizController::SetPartHidden(const std::string& id, bool isHidden) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // An id with a part state goes through the part itself; for others the spawned object is
    // switched. An id known to neither does nothing.
    if (const auto part = data->GetPartState(id))
        isHidden ? part->HidePart() : part->Reinitialize();
    else if (const Handle<SceneObject> subpart = data->SpawnedObject(id))
        subpart->SetActive(!isHidden);
}

void QuizController::Hide(bool status) {
    const Handle<QuizSelectablePart> picked = QuizSelectablePart::S_SelectedPart();
    // Hiding twice would put the part into `_cachedParts` twice, and `Back` would then have a step
    // without effect.
    if (!picked || status == IsSelectedPartHidden())
        return;
    SetPartHidden(picked->_Id(), status);
    if (status)
        _cachedParts.push_back(picked->_Id());
    else
        std::erase(_cachedParts, picked->_Id());
    OnSelectionChange();
}

bool QuizController::IsSelectedPartHidden() const {
    const Handle<QuizSelectablePart> picked = QuizSelectablePart::S_SelectedPart();
    return picked && std::ranges::find(_cachedParts, picked->_Id()) != _cachedParts.end();
}

void QuizController::Back() {
    if (_cachedParts.empty())
        return;
    SetPartHidden(_cachedParts.back(), false);
    _cachedParts.pop_back();
    OnSelectionChange(); // it may be the picked one
}

void QuizController::ReturnToMainPanel() {
    // `_exam` and the difficulty stay; `Go` does nothing in this stage, so the old exam can't be
    // stepped through.
    _stage = Stage::Choosing;
    _show.End();
    ResetSelection();
    TheQuiz().ShowModel(false);
    _availableQuestions.clear();
    _selectedSystems.clear();
    ResetTimer();
}

void QuizController::ResetTimer() {
    _SelectedTime = 0;
    SetTimer(0);
}

// Whole minutes are compared: with 2 chosen, 119.9 seconds give 1 and the time isn't up, 120 give
// 2 and it is. With 0 chosen it is up at once.
bool QuizController::IsTimeUp() const { return int(timer) / SecondsPerMinute >= int(_SelectedTime); }

void QuizController::SetTimer(double seconds) {
    timer = seconds;
    timerinminutestext = TwoDigits(int(seconds) / SecondsPerMinute);
    const std::string text = timerinminutestext + " : " + TwoDigits(int(seconds) % SecondsPerMinute);
    // The event comes only when the text changes, however often the clock is moved: 462.2 and
    // 462.8 seconds both read "07 : 42".
    if (std::exchange(timerinminutesandseconds, text) != text)
        OnTimerChanged();
}

std::string QuizController::CompletionTime() const {
    // Seconds are left out, not rounded: 462 seconds are given as "07".
    return Languages::Translated("QX0158") + " " + timerinminutestext + " " + Languages::Translated("QX0159");
}
