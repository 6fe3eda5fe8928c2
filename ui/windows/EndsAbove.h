#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"

#include <vector>

/// Lets a window over the height of its canvas end above others that come from below.
class EndsAbove : public Engine::Component {
public:
    RECORD(EndsAbove, _Windows)

protected:
    void OnCreated() override { _home = Engine::AsRect(&Transform())->OffsetMin().y; }
    void OnLateUpdate(float seconds) override;

private:
    std::vector<Engine::Handle<Engine::AnchoredRect>> _Windows;
    float _home = 0;
};
