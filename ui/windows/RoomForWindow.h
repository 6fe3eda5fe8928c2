#pragma once

#include "engine/ui/Layout.h"
#include "ui/windows/PanelBase.h"

/// An empty element of a column, as high as a window while that is open: so the column ends above it.
class RoomForWindow : public Engine::Component {
public:
    RECORD(RoomForWindow, _Window)

protected:
    void OnLateUpdate(float) override {
        const bool isOpen = _Window->IsPanelActive();
        Object().Get<Engine::LayoutElement>()->SetIgnored(!isOpen);
        if (isOpen)
            Engine::AsRect(&Transform())->SetHeight(Engine::AsRect(&_Window->Transform())->Height());
    }

private:
    Engine::Handle<PanelBase> _Window;
};
