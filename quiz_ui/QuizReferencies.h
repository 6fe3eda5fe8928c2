/*
 * Holds one handle to each panel of the quiz, so that QuizUIController finds them all through a
 * single component on its own object; it has no behaviour of its own.
 */
#pragma once

#include "quiz_ui/QuestionReferencies.h"
#include "quiz_ui/QuizAnalyticsPanel.h"
#include "quiz_ui/QuizMainPanelReferencies.h"
#include "quiz_ui/QuizResultsPanel.h"

/// The panels of the quiz on its canvas.
class QuizReferencies : public Engine::Component {
public:
    RECORD(QuizReferencies, _MainQuizPanel, _QuestionsPanel, _QuizResultsPanel, _QuizAnalyticsPanel)

    Engine::Handle<QuizMainPanelReferencies> _MainQuizPanel;
    Engine::Handle<QuestionReferencies> _QuestionsPanel;
    Engine::Handle<QuizResultsPanel> _QuizResultsPanel;
    Engine::Handle<QuizAnalyticsPanel> _QuizAnalyticsPanel;
};
