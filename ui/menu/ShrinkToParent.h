#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"

/// Lets a window have its authored size, or as much of it as there is room for. With a content its height is
/// that one's instead.
class ShrinkToParent : public Engine::Component {
public:
    RECORD(ShrinkToParent, _margin, _content)

protected:
    void OnEnabled() override;
    void OnLateUpdate(float seconds) override { Shrink(); }

private:
    void Shrink();

    float _margin = 0; // on every side; what stands higher above the lower edge has less room
    Engine::Handle<Engine::AnchoredRect> _content;
    Engine::Vector2 _wantedSize{0};
};
