#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"

#include <optional>

/// Keeps a window below another one, or above one that stands at the lower edge. The user may drag it away
/// from there.
class WindowNextTo : public Engine::Component {
public:
    RECORD(WindowNextTo, _Window, _Gap)

protected:
    void OnLateUpdate(float seconds) override;

private:
    bool IsBelow() const;

    Engine::Handle<Engine::AnchoredRect> _Window; // a sibling
    float _Gap = 24;
    std::optional<Engine::Vector2> _place; // where it was put last
};
