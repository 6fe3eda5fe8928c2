/*
 * Repaints the menu on a change of theme and slides its neighbours aside for the tools window,
 * along the height on phones and along the width elsewhere.
 */
#include "anatomy_ui/MainMenuPanel.h"

#include "anatomy_ui/AnatomyDataUIManager.h"
#include "anatomy_ui/ModelUIManager.h"
#include "anatomy_ui/SlidingArrow.h"
#include "core/Platform.h"

#include <algorithm>
#include <utility>

using namespace Engine;

void MainMenuPanel::OnCreated() {
    PanelBase::OnCreated();
    _axis = Brantor::Platform::Current()._IsPhone() ? 1 : 0;
    // Moves are measured from these places, so repeated calls don't add up.
    for (const Rect& rect : _Neighbours)
        _places.push_back({rect, rect->AnchoredPosition()[_axis], {}});
}

void MainMenuPanel::SetUiTheme(const UITheme&) {
    if (const auto menu = Brantor::Anatomy::ModelUIManager::s_Instance())
        menu->PaintMenu();
    Brantor::Anatomy::AnatomyDataUIManager::Instance()->Paint();
}

void MainMenuPanel::MoveSelectedObjectDataHolderPanel(float panelWidth) {
    constexpr float Duration = 0.5f;
    // The earlier room counts too: items pushed aside by 300 are still within reach when 0 sends
    // them home, while those standing elsewhere are left alone.
    const float furthest = std::max(panelWidth, std::exchange(_room, panelWidth));
    for (Place& place : _places) {
        const float aside = place.rect->AnchoredPosition()[_axis] - place.home;
        if (aside < 0 || aside > furthest)
            continue;
        place.slide.Stop();
        place.slide = Start(Slide(place.rect, _axis, place.home + panelWidth, Duration));
    }
}
