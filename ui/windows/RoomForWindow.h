#pragma once

#include "engine/ui/Layout.h"
#include "ui/windows/BetweenWindows.h"

#include <algorithm>

/// An empty element of a column that stands at the lower edge, as high as what is seen of other windows
/// there: so the column ends above them.
class RoomForWindow : public Engine::Component {
public:
    RECORD(RoomForWindow, _Windows)

protected:
    void OnLateUpdate(float) override {
        const Engine::AnchoredRect& column = *AsRect(Transform().Parent());
        const Engine::Rect area = column.LocalRect();
        float height = 0;
        for (const Engine::Handle<Engine::AnchoredRect>& window : _Windows) {
            const auto seen = BetweenWindows::SeenOn(column, window->Object());
            if (seen && seen->Right() > area.x &&
                seen->x < area.Right()) // else it stands aside, as on a phone that is held sideways
                height = std::max(height, seen->Top() - area.y);
        }
        Object().Get<Engine::LayoutElement>()->SetIgnored(height == 0);
        if (height > 0)
            Engine::AsRect(&Transform())->SetHeight(height);
    }

private:
    std::vector<Engine::Handle<Engine::AnchoredRect>> _Windows;
};
