#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

/// Marks an object whose appearance is being looked into. It does nothing.
class EnableTester : public Engine::Component {
public:
    RECORD(EnableTester)
};
