#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

/// Counts the time of an exam and ends it when the chosen minutes are over.
class QuizTimeController : public Engine::Component {
public:
    RECORD(QuizTimeController)

protected:
    void OnUpdate(float seconds) override;
};
