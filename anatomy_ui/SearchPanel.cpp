/*
 * Keeps the search panel within the canvas and sizes its parts to their content. The place it had
 * when created is remembered as home, and each late update lowers the panel from there when the
 * systems window leaves too little room above it.
 */
#include "anatomy_ui/SearchPanel.h"

#include "engine/ui/Layout.h"
#include "ui/factory/ElementParts.h"

#include <algorithm>

using namespace Engine;

void SearchPanel::OnCreated() {
    PanelBase::OnCreated();
    _home = AsRect(&Transform())->AnchoredPosition();
}

void SearchPanel::OnLateUpdate(float) {
    constexpr float Gap = 24;
    AnchoredRect& own = *AsRect(&Transform());
    const AnchoredRect* systems = own.ParentRect();
    const AnchoredRect* canvas = systems ? systems->ParentRect() : nullptr;
    if (!canvas)
        return;
    const auto topOf = [](const AnchoredRect& rect) {
        return rect.LocalRect().Position().y + rect.LocalRect().Size().y;
    };
    // Room between the top of the systems window and that of the canvas: tops at 500 and 540 leave
    // 40, so y becomes at most 16.
    const float above = topOf(*canvas) - systems->LocalPosition().y - topOf(*systems);
    own.SetAnchoredPosition({_home.x, std::min(_home.y, above - Gap)});
}

void SearchPanel::SetHeightOfResults(float height) {
    constexpr float BelowResults = 12;
    AnchoredRect& results = *_ScrollViewOfButtonsRectTransform;
    results.SetHeight(height);
    // The list hangs below its anchor, so its negative y adds to the height: 200 of results at y
    // -100 need 312.
    _Surface->SetHeight(height + BelowResults - results.AnchoredPosition().y);
}

void SearchPanel::FitOptions() {
    constexpr float BesideText = 30;
    const SearchPanel::Toggle options[] = {_PartOnly, _DeepSearch, _CameraFocus};
    for (const SearchPanel::Toggle& option : options) {
        const float text = option->Object().FindInChildren<Label>()->PreferredWidth();
        option->Object().Get<LayoutElement>()->SetPreferred({BesideText + text, -1});
    }
    for (const SearchPanel::Toggle& option : options) // each gets its place from the others
        ElementParts::LetScroll(option->Object().FindInChildren<Label>());
}
