/*
 * Shifts the menu's arrow and its neighbours along one axis, chosen in OnCreated, when tools need
 * room or the menu slides away. Targets are always computed from the stored home, so repeated
 * moves don't add up.
 */
#include "anatomy_ui/menu/MainMenuPanel.h"

#include "anatomy_ui/shell/SidePanel.h"

#include <algorithm>
#include <utility>

using namespace Engine;

void MainMenuPanel::OnCreated() {
    PanelBase::OnCreated();
    if (!_MenuPanelArrowRoot) // it doesn't slide
        return;
    _axis = _MenuPanelArrowRoot->AnchorMin().y == 1 ? 1 : 0; // it points away from the menu
    _arrowHome = _MenuPanelArrowRoot->AnchoredPosition();
    for (const Rect& rect : _Neighbours)
        _places.push_back({rect, rect->AnchoredPosition()[_axis], bool(rect->Object().Get<SidePanel>()), {}});
}

void MainMenuPanel::MoveSelectedObjectDataHolderPanel(const Vector2& tools) {
    if (!_MenuPanelArrowRoot)
        return;
    const float panelWidth = tools[_axis];
    Vector2 arrow = _arrowHome;
    arrow[_axis] += panelWidth;
    _MenuPanelArrowRoot->SetAnchoredPosition(arrow);
    // The exchange stores the new room and yields the old one. Going from 300 to 0, a neighbour
    // 200 aside, still sliding, goes home, while one at 350 stays where the user put it.
    const float furthest = std::max(panelWidth, std::exchange(_room, panelWidth));
    for (Place& place : _places) {
        const float aside = place.rect->AnchoredPosition()[_axis] - place.home;
        if (place.isList || (aside >= 0 && aside <= furthest))
            SlideBeside(place);
    }
}

void MainMenuPanel::TakeListsAlong(bool isMenuShown) {
    _beyondEdge = isMenuShown ? 0 : _MenuPanelBackground->Size()[_axis];
    for (Place& place : _places) {
        if (place.isList)
            SlideBeside(place);
    }
}

void MainMenuPanel::SlideBeside(Place& place) {
    constexpr float Duration = 0.5f;
    const float target = place.home + _room - (place.isList ? _beyondEdge : 0);
    // Two running slides would both write the same coordinate.
    place.slide.Stop();
    place.slide = Start(Slide(place.rect, _axis, target, Duration));
}
