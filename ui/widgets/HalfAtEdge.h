#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Layout.h"

#include <optional>

/// On a view whose row of buttons scrolls sideways: spreads them until the view cuts one about in half, so
/// that everybody sees that there are more.
class HalfAtEdge : public Engine::Component, public Engine::LaidOutHandler {
public:
    RECORD(HalfAtEdge)

    void OnLaidOut() override;

private:
    std::optional<float> _authored; // space between two
};
