#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"

/// Fills the window of the statistics. It starts after the quiz's other windows.
class QuizAnalyticsUIController : public Engine::Component, public Brantor::Manager {
public:
    RECORD(QuizAnalyticsUIController)

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override { co_return; } // the window goes with the canvas
};
