#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "ui/windows/PanelBase.h"

#include <optional>
#include <vector>

/// Keeps a window at its place, and at another one while a window is open that needs the first. The user may
/// drag it away from there.
class WindowPlace : public Engine::Component {
public:
    RECORD(WindowPlace, _Home, _Aside, _Others, _Above, _Edge)

protected:
    void OnLateUpdate(float seconds) override;

private:
    Engine::Handle<Engine::AnchoredRect> _Home, _Aside; // siblings, with the window's pivot
    std::vector<Engine::Handle<PanelBase>> _Others;
    Engine::Handle<Engine::AnchoredRect> _Above; // a column that may reach down to its first place
    Engine::Handle<Engine::AnchoredRect>
        _Edge;                             // a window at the right edge, which the second place leaves free
    std::optional<Engine::Vector2> _place; // where it was put last
};
