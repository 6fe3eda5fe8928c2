#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/Result.h"
#include "quiz/CurrentAnswerInfo.h"

#include <string>
#include <vector>

enum class QUIZDIFFICULTY { RANDOM, EASY, MODERATE, HARD };
ENUMERATION(QUIZDIFFICULTY, RANDOM, EASY, MODERATE, HARD)

/// The exam: which questions can be drawn, those that were, and the user's way through them. Windows call it
/// and follow its events.
class QuizController : public Engine::Tracked, public Brantor::Manager {
public:
    /// Each opening of the quiz has its own.
    static Engine::Handle<QuizController> Instance();

    // What the user chooses.
    /// The names of the difficulties, in the order in which they are offered.
    std::vector<std::string> _DifficultyOptions;
    void SetDifficultyLevel(int index);
    QUIZDIFFICULTY _SelectedDifficulty() const { return _difficulty; }
    // By ids like "S01".
    void AddSystem(const std::string& systemId);
    void RemoveSystem(const std::string& systemId);
    /// Gets the number of questions that there are for this choice.
    Engine::Event<int> OnSelectedSystemsUpdated;
    static constexpr float _maxtimervalue = 120;
    float _SelectedTime = 0; // in minutes, of which the whole ones count

    // The exam.
    /// Draws them. No more than there are.
    void CreateQuiz(int numOfQuestions);
    /// Shows the first one; then the time runs.
    void StartQuiz();
    const std::vector<CurrentAnswerInfo>& _questions() const { return _exam; }
    int RightAnswers() const;
    // Round in a ring; in a review too.
    void NextQuestion();
    void PreviousQuestion();
    /// The picked part is the answer. Without one nothing happens.
    void ApplyAnswer();
    Engine::Event<const CurrentAnswerInfo&> OnQuestionSelected; // is on show, to be answered
    Engine::Event<> OnAnswerApplied;
    /// Ends the exam and keeps its result for the user. What went wrong with the latter is fit to be shown.
    Engine::Result<> Submit();
    Engine::Event<> OnExamEnded; // by the user or by the clock: it is time for the results

    // The picked part.
    void Hide(bool status);
    bool IsSelectedPartHidden() const;
    /// Shows the part that was hidden last.
    void Back();
    Engine::Event<> OnSelectionChange; // another part is picked, or none

    // The review.
    /// One of the exam's questions, with its right parts lit.
    void ShowQuizResults(const CurrentAnswerInfo& currentanswerinfo, Engine::Action<> oncomplete = {});
    Engine::Event<const CurrentAnswerInfo&> OnAnswerSelected; // is on show, to be reviewed

    /// Leaves exam or review, and forgets the choice of systems and the time.
    void ReturnToMainPanel();

    // The clock, which `QuizTimeController` moves.
    float timer = 0;                      // seconds
    std::string timerinminutestext;       // "07"
    std::string timerinminutesandseconds; // "07 : 42"
    Engine::Event<> OnTimerChanged;       // its texts have
    void EndExam();

    static QUIZDIFFICULTY GetQuestionDifficulty(const std::string& difficulty);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void FilterQuestions();
    bool FilterQuestionByDifficulty(const QuizXml::XmlQuestion& question) const;

    QUIZDIFFICULTY _difficulty = QUIZDIFFICULTY::RANDOM;
    std::vector<std::string> _selectedSystems; // by ids like "N01000000"
    std::vector<CurrentAnswerInfo> _availableQuestions, _exam;
};
