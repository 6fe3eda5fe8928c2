#include "anatomy_ui/menu/MainMenuPanel.h"

#include "core/Platform.h"
#include "ui/widgets/SlidingArrow.h"

#include <algorithm>
#include <utility>

using namespace Engine;

void MainMenuPanel::OnCreated() {
    PanelBase::OnCreated();
    _axis = Brantor::Platform::Current()._IsPhone() ? 1 : 0;
    _arrowHome = _MenuPanelArrowRoot->AnchoredPosition();
    for (const Rect& rect : _Neighbours)
        _places.push_back({rect, rect->AnchoredPosition()[_axis], {}});
}

void MainMenuPanel::MoveSelectedObjectDataHolderPanel(float panelWidth) {
    constexpr float Duration = 0.5f;
    Vector2 arrow = _arrowHome;
    arrow[_axis] += panelWidth;
    _MenuPanelArrowRoot->SetAnchoredPosition(arrow);
    const float furthest = std::max(panelWidth, std::exchange(_room, panelWidth));
    for (Place& place : _places) {
        const float aside = place.rect->AnchoredPosition()[_axis] - place.home;
        if (aside < 0 || aside > furthest)
            continue;
        place.slide.Stop();
        place.slide = Start(Slide(place.rect, _axis, place.home + panelWidth, Duration));
    }
}
