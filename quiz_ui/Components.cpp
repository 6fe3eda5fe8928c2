/*
 * Makes the components of the quiz's windows known to the engine in a single call. AsWideAsText
 * isn't in the list, as code adds it to buttons once they are made.
 */
#include "quiz_ui/Components.h"

#include "engine/Template.h"
#include "quiz_ui/QuizAnalyticsSystemButton.h"
#include "quiz_ui/QuizAnalyticsUIController.h"
#include "quiz_ui/QuizReferencies.h"
#include "quiz_ui/QuizResultButton.h"
#include "quiz_ui/QuizUIController.h"
#include "quiz_ui/ScrolledMiddle.h"

void RegisterQuizUiComponents() {
    Engine::RegisterComponents<QuestionReferencies, QuizAnalyticsPanel, QuizAnalyticsSystemButton,
                               QuizAnalyticsUIController, QuizMainPanelReferencies, QuizReferencies,
                               QuizResultButton, QuizResultsPanel, QuizUIController, RightOrWrong,
                               ScrolledMiddle>();
}
