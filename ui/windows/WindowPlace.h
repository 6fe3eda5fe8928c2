#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "ui/windows/PanelBase.h"

#include <optional>
#include <vector>

/// Keeps a window at its place, and at another one while a window is open that needs the first. When it
/// would open under the pointer, it stands lower. The user may drag it away from there.
class WindowPlace : public Engine::Component {
public:
    RECORD(WindowPlace, _Home, _Aside, _Others, _Crossing, _Above, _Edges, _AtRight)

    /// It goes further to the right when the window there slides away.
    bool IsBesideEdge() const { return !_Edges.empty() && _isAside; }

protected:
    void OnLateUpdate(float seconds) override;

private:
    /// How much lower it stands when it has opened under the pointer: a second click is meant for the model.
    float BelowPointer();

    Engine::Handle<Engine::AnchoredRect> _Home, _Aside; // siblings
    std::vector<Engine::Handle<PanelBase>> _Others;     // none: those at the edge, while they are seen
    std::vector<Engine::Handle<PanelBase>> _Crossing;   // these only where they reach into the first place
    Engine::Handle<Engine::AnchoredRect> _Above;        // reaches down to its first place while it is seen
    // Windows at the right edge, which the second place leaves free.
    std::vector<Engine::Handle<Engine::AnchoredRect>> _Edges;
    // These need the first place while they stand in the right half of the screen.
    std::vector<Engine::Handle<Engine::AnchoredRect>> _AtRight;
    std::optional<Engine::Vector2> _place; // where it was put last
    bool _isAside = false, _wasOpen = false;
    Engine::Vector2 _openedAt{0}; // where the pointer was then
    float _lowered = 0;           // out of its way
};
