#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Button.h"
#include "ui/windows/ItemImageInfo.h"

#include <string>
#include <vector>

/// Shows one of several pages. Arrows lead to the others, and dots tell which it is.
class VrPanelWithArrows : public Engine::Component {
public:
    RECORD(VrPanelWithArrows, _leftArrowPosition, _rightArrowPosition, _panelNumberIndicatorPosition,
           _panelsHolder)

    /// After the pages have changed. The first one is shown.
    void ManagePanelsAndArrowsWithDelay();
    /// "Left" to the page before, any other text to the next one.
    void ManageArrowBehaviour(const std::string& direction);

protected:
    void OnEnabled() override { ManagePanelsAndArrowsWithDelay(); }

private:
    using Place = Engine::Handle<Engine::AnchoredRect>;

    Engine::Routine Rebuild();
    void CreateArrow(const Place& place, const std::string& direction, Engine::Handle<Engine::Button>& arrow);
    void CreateDots();
    void Show(int page);
    int PageCount() const { return int(_panelsHolder->Children().size()); }

    Place _leftArrowPosition, _rightArrowPosition;
    Engine::Handle<Engine::Transform> _panelNumberIndicatorPosition; // of the dots
    Engine::Handle<Engine::Transform> _panelsHolder;                 // of the pages
    Engine::Handle<Engine::Button> _leftArrowButton, _rightArrowButton;
    std::vector<Engine::Handle<ItemImageInfo>> _dots;
    int activePanelIndex = 0;
};
