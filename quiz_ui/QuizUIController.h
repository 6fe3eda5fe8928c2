#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "quiz/CurrentAnswerInfo.h"

class QuizReferencies;

/// Lets the panels of the quiz take turns, as the user and the exam want it. It is on their canvas.
class QuizUIController : public Engine::Component, public Brantor::Manager {
public:
    RECORD(QuizUIController)

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void RegisterPanels();
    void FollowPanels();
    void FollowExam();
    void PrepareForVR();

    void StartExam(int questions);
    void Submit();
    void OpenResultsPanel();
    void Exit();
    /// To the choice of questions, where nothing is chosen any more.
    void ReturnToMainPanel();

    Engine::Handle<QuizReferencies> _quizreferencies;
    bool _isFirstShown = false; // the first question, already while its model comes
};
