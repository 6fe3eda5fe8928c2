#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

/// Stands on eyes whose device shows the user's room by itself: nothing has to be switched.
class VivePassthrough : public Engine::Component {
public:
    RECORD(VivePassthrough)
};
