/*
 * Bundles the parts of one result row; QuizResultsPanel::AddRow makes it from a template, fills in
 * the texts and mark, and connects the button.
 */
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "quiz_ui/RightOrWrong.h"

/// A question of the exam among the results.
class QuizResultButton : public Engine::Component {
public:
    RECORD(QuizResultButton, _QuizQuestionId, _QuizCircle, QuizQuestionText, _Button)

    Engine::Handle<Engine::Label> _QuizQuestionId, QuizQuestionText;
    Engine::Handle<RightOrWrong> _QuizCircle;
    Engine::Handle<Engine::Button> _Button;
};
