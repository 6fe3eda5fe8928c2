#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

/// Gives its object's mesh the colour that its parent's has at the start.
class ParentColor : public Engine::Component {
public:
    RECORD(ParentColor)

protected:
    void OnStarted() override;
};
