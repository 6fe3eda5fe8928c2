#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"

/// Lets a window have its authored size, or as much of it as there is room for.
class ShrinkToParent : public Engine::Component {
public:
    RECORD(ShrinkToParent, _margin)

protected:
    void OnCreated() override;
    void OnEnabled() override { Shrink(); }
    void OnLateUpdate(float seconds) override { Shrink(); }

private:
    void Shrink();

    float _margin = 0; // on every side
    Engine::Vector2 _authoredSize{0}, _room{0};
};
