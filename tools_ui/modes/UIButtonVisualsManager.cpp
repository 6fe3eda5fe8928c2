/*
 * Tints tool mode buttons by setting the colour of their Image. Main buttons share one active
 * button; sub-buttons are grouped by mode, and each group has its own current button. Hovering
 * paints the selected colour, and leaving restores the default unless the button still counts as
 * selected. Groups exist only after AddNewModeSubButton.
 */
#include "tools_ui/modes/UIButtonVisualsManager.h"

#include "engine/ui/Image.h"

#include <algorithm>

using namespace Engine;

namespace {

Handle<UIButtonVisualsManager> s_instance;

// An empty handle is skipped, so callers can pass a current button that isn't set. A real button
// needs an Image on its object.
void Paint(const Handle<Button>& button, const Color& color) {
    if (button)
        button->Object().Get<Image>()->SetColor(color);
}

} // namespace

Handle<UIButtonVisualsManager> UIButtonVisualsManager::instance() { return s_instance; }

void UIButtonVisualsManager::OnCreated() {
    // A second copy removes itself, and the first stays the instance.
    if (s_instance)
        return Destroy();
    s_instance = this;
}

void UIButtonVisualsManager::HoverButton(const Button& button) const { Paint(button, _SelectedButtonColor); }

void UIButtonVisualsManager::ExitHoverButton(const Button& button) const {
    if (button != _CurrentActiveButton)
        Paint(button, _DefaultButtonColor);
}

void UIButtonVisualsManager::SelectModeButton(const Button& button) {
    // The old button is reset before the handle changes, as it can't be reached afterwards.
    // Pressing the active button again leaves null, which the last Paint ignores.
    Paint(_CurrentActiveButton, _DefaultButtonColor);
    _CurrentActiveButton = button == _CurrentActiveButton ? nullptr : button;
    Paint(_CurrentActiveButton, _SelectedButtonColor);
}

// The pointer goes into the vector, so adding a group can invalidate it. Use it at once and don't
// store it.
SubModeButtons* UIButtonVisualsManager::GroupOf(MainMode mode) {
    const auto found = std::ranges::find(_ModeSubButtons, mode, &SubModeButtons::_Mode);
    if (found != _ModeSubButtons.end())
        return &*found;
    return _ModeSubButtons.empty() ? nullptr : &_ModeSubButtons.front();
}

void UIButtonVisualsManager::AddNewModeSubButton(MainMode mode, const Button& button, bool canGetToggled) {
    const auto found = std::ranges::find(_ModeSubButtons, mode, &SubModeButtons::_Mode);
    // canGetToggled counts only for the first button of a mode; later ones join the group as it
    // is.
    if (found == _ModeSubButtons.end())
        _ModeSubButtons.push_back({mode, {button}, nullptr, canGetToggled});
    else
        found->_ModeButtons.push_back(button);
}

void UIButtonVisualsManager::SelectModeSubButton(MainMode mode, const Button& button) {
    SubModeButtons* group = GroupOf(mode);
    if (!group)
        return;
    Paint(group->_CurrentButton, _DefaultButtonColor);
    if (group->_CanGetToggled && button == group->_CurrentButton) {
        group->_CurrentButton = nullptr;
        return;
    }
    if (!group->_CanGetToggled)
        group->_CurrentButton = button;
    Paint(button, _SelectedButtonColor);
}

void UIButtonVisualsManager::ExitHoverSubButton(MainMode mode, const Button& button, bool canGetToggled,
                                                bool isCurrent) {
    const SubModeButtons* group = GroupOf(mode);
    if (group && !(canGetToggled ? isCurrent : button == group->_CurrentButton))
        Paint(button, _DefaultButtonColor);
}

void UIButtonVisualsManager::ExitHoverAllSubModeButtons(MainMode mode) {
    const SubModeButtons* group = GroupOf(mode);
    if (!group)
        return;
    for (const Button& button : group->_ModeButtons) {
        if (button != group->_CurrentButton)
            Paint(button, _DefaultButtonColor);
    }
}
