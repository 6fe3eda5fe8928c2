#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "quiz/QuizXml.h"

#include <string>

/// The root of the quiz while it is open: starts everything that belongs to it in order, and stops everything
/// again. It knows no windows: those are managers on its canvas, which start when the model is ready.
class QuizModuleManager : public Engine::Component, public Brantor::Manager {
public:
    RECORD(QuizModuleManager, _vrModelHolder, _pcModelHolder, _mobileModelHolder, _QuizCanvas, _QuizCanvasVR,
           _QuizCanvasPhone)

    enum class QuizModules { SelectQuiz, Exam, Result };

    /// Null while the quiz isn't open.
    static Engine::Handle<QuizModuleManager> Instance();

    /// Parts can be picked, and the time runs, in an exam alone. A question to the user in its middle makes
    /// it wait as `Result`.
    QuizModules QuizModule = QuizModules::SelectQuiz;
    /// In the user's first language.
    const QuizXml& _quiz() const { return _questions; }

    /// In place of what is shown; completes also for an unknown view.
    void SpawnRegional(const std::string& regionalId, Engine::Action<> oncomplete = {});

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    Engine::Template _vrModelHolder, _pcModelHolder, _mobileModelHolder;
    Engine::Template _QuizCanvas, _QuizCanvasVR, _QuizCanvasPhone;
    QuizXml _questions;
};
