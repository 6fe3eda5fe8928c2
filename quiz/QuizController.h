#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Errand.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/Result.h"
#include "quiz/CurrentAnswerInfo.h"

#include <random>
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
    /// Draws them. None if there aren't so many.
    void CreateQuiz(int numOfQuestions);
    /// Shows the first one; then the time runs.
    void StartQuiz();
    const std::vector<CurrentAnswerInfo>& _questions() const { return _exam; }
    int RightAnswers() const;
    int OpenQuestions() const; // without an answer
    // Round in a ring; in a review too.
    void NextQuestion() { Go(1); }
    void PreviousQuestion() { Go(-1); }
    /// The picked part is the answer. Without one nothing happens.
    void ApplyAnswer();
    bool IsAnswered() const; // the present question
    /// A part is picked that isn't the answer yet.
    bool CanApplyAnswer() const;
    Engine::Event<const CurrentAnswerInfo&> OnQuestionSelected; // is on show, to be answered
    Engine::Event<> OnAnswerApplied;
    /// Ends the exam by the user's wish, and keeps its result in the history. What went wrong there is fit to
    /// be shown.
    Engine::Result<> Submit();
    /// Without keeping it: the time is over.
    void EndExam();
    Engine::Event<> OnExamEnded; // in either way: the results can be shown

    // The picked part.
    void Hide(bool status);
    bool IsSelectedPartHidden() const;
    /// Shows the part that was hidden last.
    void Back();
    Engine::Event<> OnSelectionChange; // another part is picked, or none; or it is hidden or shown

    // The review.
    /// One of the exam's questions, with its right parts lit.
    void ShowQuizResults(const CurrentAnswerInfo& currentanswerinfo, Engine::Action<> oncomplete = {});
    Engine::Event<const CurrentAnswerInfo&> OnAnswerSelected; // is on show, to be reviewed
    /// Lights these parts, and fades the others.
    void ShowQuizResultsOnRegional(const std::vector<std::string>& selectionids);

    /// Leaves exam or review, and forgets the choice of systems and the time.
    void ReturnToMainPanel();

    // The clock, which `QuizTimeController` moves.
    double timer = 0; // seconds
    bool IsTimeUp() const;
    void SetTimer(double seconds);
    void ResetTimer();
    std::string timerinminutestext;       // "07"
    std::string timerinminutesandseconds; // "07 : 42"
    std::string CompletionTime() const;   // "Finished in 07 min", in the user's language
    Engine::Event<> OnTimerChanged;       // with its texts

    static QUIZDIFFICULTY GetQuestionDifficulty(const std::string& difficulty);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void FilterQuestions();
    bool FilterQuestionByDifficulty(const QuizXml::XmlQuestion& question) const;
    void Go(int steps);
    /// The present question. What was asked for before and is still on its way no longer counts.
    void Show(Engine::Action<> onShown = {});
    void TakeShown();
    /// They come at once then.
    static Engine::Routine PrepareNeighbours(Engine::Handle<QuizController> self);
    /// Parts that only show where the others lie are no answers, and don't keep clicks from them.
    static void ReachThroughGlass();
    /// The part in the question's words: it may ask for a whole one of which a piece was picked.
    static std::string AnswerOf(const std::string& pickedId, const QuizXml::XmlQuestion& question);
    void ResetSelection();
    /// Shows on the model how the present question is answered, while no other part is picked.
    void LightAnswer();
    static void SetPartHidden(const std::string& id, bool isHidden);

    QUIZDIFFICULTY _difficulty = QUIZDIFFICULTY::RANDOM;
    std::vector<std::string> _selectedSystems; // by ids like "N01000000"
    std::vector<CurrentAnswerInfo> _availableQuestions, _exam;
    std::size_t _currentQuestion = 0;      // in the exam
    std::vector<std::string> _cachedParts; // hidden, the last one at the end
    enum class Stage { Choosing, Starting, Answering, Ended, Reviewing } _stage = Stage::Choosing;
    Engine::Errand _show; // of the present question
    std::mt19937 _random{std::random_device{}()};
};
