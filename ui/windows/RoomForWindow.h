#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/Sight.h"
#include "ui/windows/PanelBase.h"

/// An empty element of a column, as high as a window while that is open below: so the column ends above it.
class RoomForWindow : public Engine::Component {
public:
    RECORD(RoomForWindow, _Window)

protected:
    void OnLateUpdate(float) override {
        const bool isBelow = _Window->IsPanelActive() && !StandsAside();
        Object().Get<Engine::LayoutElement>()->SetIgnored(!isBelow);
        if (isBelow)
            Engine::AsRect(&Transform())->SetHeight(Engine::AsRect(&_Window->Transform())->Height());
    }

private:
    /// As on a phone that is held sideways.
    bool StandsAside() const {
        const Engine::Rect window = Engine::AreaOnScreen(_Window->Object()),
                           column = Engine::AreaOnScreen(Transform().Parent()->Object());
        return window.Right() <= column.x;
    }

    Engine::Handle<PanelBase> _Window;
};
