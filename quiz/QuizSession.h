#pragma once

#include "engine/Errand.h"
#include "engine/Event.h"
#include "engine/SceneObject.h"
#include "quiz/QuizFadeController.h"
#include "quiz/QuizSelectionController.h"
#include "quiz/QuizXml.h"

#include <string>

/// The quiz while it is open: how far the user is in it, its questions, and the model that shows them.
class QuizSession : public Engine::Tracked {
public:
    enum class QuizModules { SelectQuiz, Exam, Result };

    /// Null while the quiz isn't open.
    static Engine::Handle<QuizSession> Instance();

    explicit QuizSession(Engine::SceneObject& modelHolder);

    /// Parts can be picked, and the time runs, in an exam alone. A question to the user in its middle makes
    /// it wait as `Result`.
    QuizModules QuizModule = QuizModules::SelectQuiz;
    /// In the user's first language, as far as there are any in it.
    const QuizXml& _quiz() const { return _questions; }
    void ChangeQuizLanguage();

    /// In place of what is shown; completes also for an unknown view.
    void SpawnRegional(const std::string& regionalId, Engine::Action<> oncomplete = {});
    /// Begins to read its models, so that it comes at once when it is asked for.
    static void PrepareRegional(const std::string& regionalId);
    /// Behind the windows that need the whole screen it isn't seen.
    void ShowModel(bool isShown) { _ModelHolder->SetActive(isShown); }

    const Engine::Handle<Engine::SceneObject> _ModelHolder;
    // They act on the model's parts.
    QuizSelectionController _QuizSelectionController;
    QuizFadeController _QuizFadeController;

private:
    QuizXml _questions;
    Engine::Errand _view; // the last that was asked for
};
