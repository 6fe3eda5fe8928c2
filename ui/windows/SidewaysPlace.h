#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"

/// Another place for an element while its parent is wider than high, as on a phone that is held sideways. A
/// third one while another window stands there.
class SidewaysPlace : public Engine::Component {
public:
    RECORD(SidewaysPlace, _Place, _Other, _Beside)

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    using Rect = Engine::Handle<Engine::AnchoredRect>;

    /// Wherever over the first one's breadth.
    bool IsOtherThere() const;

    Rect _Place, _Beside; // siblings; the used one keeps the upright place meanwhile
    Rect _Other;          // may come to the first one, or be missing
    Rect _used;
    Engine::Vector2 _home{0};
};
