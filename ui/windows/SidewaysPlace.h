#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"

/// Another place for an element while its parent is wider than high, as on a phone that is held sideways.
class SidewaysPlace : public Engine::Component {
public:
    RECORD(SidewaysPlace, _Place)

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    Engine::Handle<Engine::AnchoredRect> _Place; // a sibling; keeps the upright place meanwhile
    Engine::Vector2 _home{0};
    bool _isSideways = false;
};
