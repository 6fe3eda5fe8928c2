#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "interaction/PivotController.h"
#include "quiz/QuizXml.h"

#include <memory>
#include <string>

namespace Brantor::Anatomy {
class PartState;
}
class QuizFadeController;
class QuizSelectionController;

/// The root of the quiz while it is open: starts everything that belongs to it in order, and stops everything
/// again. It knows no windows: their managers are on the canvas's own object, and start there in their order
/// once the model is ready.
class QuizModuleManager : public Engine::Component, public Brantor::Manager {
public:
    RECORD(QuizModuleManager, _vrModelHolder, _pcModelHolder, _mobileModelHolder, _QuizCanvas, _QuizCanvasVR,
           _QuizCanvasPhone)

    enum class QuizModules { SelectQuiz, Exam, Result };

    QuizModuleManager();
    ~QuizModuleManager() override;
    /// Null while the quiz isn't open.
    static Engine::Handle<QuizModuleManager> Instance();

    /// Parts can be picked, and the time runs, in an exam alone. A question to the user in its middle makes
    /// it wait as `Result`.
    QuizModules QuizModule = QuizModules::SelectQuiz;
    /// In the user's first language, as far as there are any in it.
    const QuizXml& _quiz() const { return _questions; }

    /// In place of what is shown; completes also for an unknown view.
    void SpawnRegional(const std::string& regionalId, Engine::Action<> oncomplete = {});
    /// Begins to read its models, so that it comes at once when it is asked for.
    static void PrepareRegional(const std::string& regionalId);
    /// Behind the windows that need the whole screen it isn't seen.
    void ShowModel(bool isShown);

    // They act on the model's parts.
    Engine::Handle<QuizSelectionController> _QuizSelectionController() const;
    Engine::Handle<QuizFadeController> _QuizFadeController() const;

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void ChangeQuizLanguage();
    Engine::Routine StartPlayerController();
    Engine::Routine StopPlayerController();
    Engine::Routine StartModel();
    Engine::Routine StopModel();
    Engine::Routine StartWindows();
    Engine::Routine StopWindows();
    void AssignPartSelectionScript(Engine::SceneObject& object, const std::string& id,
                                   Brantor::Anatomy::PartState& partState, bool isSubPart);

    Engine::Template _vrModelHolder, _pcModelHolder, _mobileModelHolder;
    Engine::Template _QuizCanvas, _QuizCanvasVR, _QuizCanvasPhone;
    Engine::Handle<Engine::SceneObject> _modelHolder, _canvas;
    Engine::Handle<PivotController> _pivotController;
    std::unique_ptr<QuizSelectionController> _selection;
    std::unique_ptr<QuizFadeController> _fade;
    QuizXml _questions;
    int _spawns = 0; // views that were asked for
};
