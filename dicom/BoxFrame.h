#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

/// Shows the edges of a box whose sides are 1 in its own space, as lines of the same width from everywhere. A
/// side that is scaled to nothing leaves a flat frame.
class BoxFrame : public Engine::Component {
public:
    RECORD(BoxFrame)

protected:
    void OnCreated() override;
};
