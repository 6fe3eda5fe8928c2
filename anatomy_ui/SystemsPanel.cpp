/*
 * Keeps the panel as tall as its buttons need, but within what the canvas leaves above the menu,
 * the logo or the window below. The height is fitted on a resize, and in a late update when the
 * margin differs from the one last used.
 */
#include "anatomy_ui/SystemsPanel.h"

#include "anatomy_ui/SystemsUIManager.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Layout.h"

#include <algorithm>

using namespace Engine;

void SystemsPanel::OnCreated() {
    PanelBase::OnCreated();
    Runtime::Current().Screen().OnResized.Add(*this, [this] { FitHeight(); });
}

void SystemsPanel::SetUiTheme(const UITheme&) { Brantor::Anatomy::SystemsUIManager::Instance()->Paint(); }

void SystemsPanel::OnLateUpdate(float) {
    if (_Below && Margins() != _margins)
        FitHeight();
}

float SystemsPanel::Margins() const {
    constexpr float Gap = 44, Top = 24; // the logo stands between them
    const float menuOrLogo = Brantor::Platform::Current()._IsPhone() ? 160 : 72;
    if (!_Below || !_Below->IsPanelActive())
        return menuOrLogo;
    const AnchoredRect& other = *AsRect(&_Below->Transform());
    const AnchoredRect& canvas = *other.ParentRect();
    // The other window's upper right corner, measured from the canvas's lower left one.
    const Vector2 corner = Vector2(other.LocalPosition()) + other.LocalRect().Position() + other.Size() -
                           canvas.LocalRect().Position();
    const bool isBeside = corner.x < canvas.Width() / 2;
    // A window reaching up to 300 makes the margin 24 + 44 + 300 = 368.
    return isBeside ? menuOrLogo : std::max(menuOrLogo, Top + Gap + corner.y);
}

void SystemsPanel::FitHeight() {
    constexpr float Edges = 24;
    AnchoredRect& panel = *AsRect(&Transform());
    const float wished = PreferredSize(*_SystemButtonHolder).y + Edges;
    _margins = Margins();
    panel.SetHeight(std::min(wished, panel.ParentRect()->Height() - _margins));
}
