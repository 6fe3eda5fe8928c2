#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "ui/windows/PanelBase.h"

/// Beside the choice of questions: a row for each body system, and a place for earlier exams.
class QuizAnalyticsPanel : public PanelBase {
public:
    RECORD_ON(PanelBase, QuizAnalyticsPanel, _ExitRect, _SystemSliderHolder, _QuizAnalyticsSystemButton)

    Engine::Handle<Engine::AnchoredRect> _ExitRect;
    Engine::Handle<Engine::Transform> _SystemSliderHolder; // of the rows
    Engine::Template _QuizAnalyticsSystemButton;
};
