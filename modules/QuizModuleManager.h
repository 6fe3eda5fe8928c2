#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Template.h"
#include "modules/UserControls.h"
#include "quiz/QuizSession.h"

#include <memory>
#include <string>

/// The root of the quiz while it is open: starts everything that belongs to it in order, and stops everything
/// again. The managers of its windows are on the canvas's own object, and start there in their order once the
/// model is ready.
class QuizModuleManager : public Engine::Component, public Brantor::Manager {
public:
    RECORD(QuizModuleManager, _vrModelHolder, _pcModelHolder, _QuizCanvas, _QuizCanvasVR, _QuizCanvasPhone)

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void OpenSession();
    Engine::Routine StartModel();
    Engine::Routine StopModel();
    Engine::Routine StartWindows();
    Engine::Routine StopWindows();
    void AssignPartSelectionScript(Engine::SceneObject& object, const std::string& id,
                                   Brantor::Anatomy::PartState& partState, bool isSubPart);

    Engine::Template _vrModelHolder, _pcModelHolder;
    Engine::Template _QuizCanvas, _QuizCanvasVR, _QuizCanvasPhone;
    Engine::Handle<Engine::SceneObject> _canvas;
    std::unique_ptr<QuizSession> _session;
    Brantor::UserControls _controls;
};
