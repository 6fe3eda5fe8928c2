#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Image.h"

/// The row of a body system in the statistics.
class QuizAnalyticsSystemButton : public Engine::Component {
public:
    RECORD(QuizAnalyticsSystemButton, _SystemImage)

    Engine::Handle<Engine::Image> _SystemImage;
};
