/*
 * Turns the children of a holder into pages of which one is active at a time. Any change of the
 * pages leads to a delayed rebuild that replaces the dots, makes or hides the arrows and goes back
 * to the first page. Arrows then only move the index, and Show brings pages, dots and arrows in
 * line with it.
 */
#include "anatomy_ui/views/VrPanelWithArrows.h"

#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <utility>

using namespace Engine;
using namespace Brantor;

// Each call stops a rebuild that is still waiting, so several changes within a frame end in a
// single one. While inactive nothing is started, as being enabled calls this again.
void VrPanelWithArrows::ManagePanelsAndArrowsWithDelay() {
    if (!IsActive())
        return;
    StopRoutines();
    Start(Rebuild());
}

Routine VrPanelWithArrows::Rebuild() {
    co_await FrameEnd();
    // The list is emptied before the dots are destroyed, so no old handle remains in it when new
    // ones are added.
    for (const Handle<ItemImageInfo>& dot : std::exchange(_dots, {})) {
        if (dot)
            dot->Object().Destroy();
    }
    const bool hasArrows = PageCount() > 1;
    if (hasArrows) {
        CreateArrow(_leftArrowPosition, "Left", _leftArrowButton);
        CreateArrow(_rightArrowPosition, "Right", _rightArrowButton);
        CreateDots();
    }
    // Arrows are kept once made and only hidden when there is one page or none.
    for (const Handle<Button>& arrow : {_leftArrowButton, _rightArrowButton}) {
        if (arrow)
            arrow->Object().SetActive(hasArrows);
    }
    Show(0);
}

void VrPanelWithArrows::CreateArrow(const Place& place, const std::string& direction, Handle<Button>& arrow) {
    if (arrow)
        return;
    AppUIManager::Instance()->CreateMenuButton(
        UIData()._MenuButtonTemplate, *place->Parent(), "I0004", "", ItemStatus::Active,
        [this, direction] { ManageArrowBehaviour(direction); }, place,
        [&](MenuButtonInfo& made) {
            made.Object().SetName("Page" + direction);
            AppUIManager::ShowAsTile(made);
            // Both arrows share one icon, which is turned half around for the left one.
            if (direction == "Left")
                made._Icon->Transform().SetLocalEuler({0, 0, 180});
            arrow = made._Button;
        });
}

void VrPanelWithArrows::CreateDots() {
    for (int page = 0; page < PageCount(); ++page)
        AppUIManager::Instance()->CreateImageItem(UIData()._ItemImageTemplate, *_panelNumberIndicatorPosition,
                                                  "I0013", {}, [this](ItemImageInfo& dot) {
                                                      dot._ItemImage->SetSprite(UIData()._CircleFullSprite);
                                                      _dots.push_back(dot);
                                                  });
}

// Also works with no pages at all: the loop is skipped and both arrows are disabled.
void VrPanelWithArrows::Show(int page) {
    activePanelIndex = page;
    const UITheme& theme = ThemeManager::Instance()->_CurrentTheme;
    const Color rest = theme._FontColor.WithAlpha(0.45f); // a button's own colour hardly shows on the window
    for (int i = 0; i < PageCount(); ++i) {
        _panelsHolder->Children()[std::size_t(i)]->Object().SetActive(i == page);
        // With a single page no dots are made, so there may be fewer dots than pages.
        if (std::size_t(i) < _dots.size())
            _dots[std::size_t(i)]->_ItemImage->SetColor(i == page ? theme._ButtonColors.pressed : rest);
    }
    if (_leftArrowButton)
        _leftArrowButton->SetInteractable(page > 0);
    // Of three pages the last has index 2, and 2 + 1 < 3 fails, so the right arrow is disabled
    // there.
    if (_rightArrowButton)
        _rightArrowButton->SetInteractable(page + 1 < PageCount());
}

void VrPanelWithArrows::ManageArrowBehaviour(const std::string& direction) {
    const int page = activePanelIndex + (direction == "Left" ? -1 : 1);
    if (page >= 0 && page < PageCount())
        Show(page);
}
