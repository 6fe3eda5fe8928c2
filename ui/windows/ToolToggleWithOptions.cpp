/*
 * Keeps a tool's toggle, its options and the width of its name in step. AssignToggle comes first,
 * since the other steps use the toggle and the name's end that it stores. Each change of status
 * then switches the options and fits the name beside them.
 */
#include "ui/windows/ToolToggleWithOptions.h"

#include "engine/ui/Layout.h"
#include "ui/widgets/ScrollingText_Legacy.h"

using namespace Engine;

static AnchoredRect& NameOf(const MenuToggleInfo& toggle) {
    return *AsRect(toggle._Label->Transform().Parent());
}

void ToolToggleWithOptions::AssignToggle(MenuToggleInfo& menuToggleInfo) {
    _MenuToggleInfo = menuToggleInfo;
    _Toggle = menuToggleInfo._Toggle;
    // Kept from before any fitting, so that repeated calls to FitName don't shorten the name
    // further each time.
    _nameEnd = NameOf(menuToggleInfo).OffsetMax().x;
}

void ToolToggleWithOptions::SetOnWithoutNotify(bool status) {
    _MenuToggleInfo->SetIsOnWithoutNotify(status);
    SetOptionsPanelStatus(status);
}

void ToolToggleWithOptions::SetChildTogglesToChangeStatusInsteadOfPanel(
    std::vector<Handle<SceneObject>> toggles, std::function<bool()> condition) {
    _childTogglesToSetStatus = std::move(toggles);
    _conditionToChangeListener = std::move(condition);
}

void ToolToggleWithOptions::SetOptionsPanelStatus(bool status) {
    for (const Handle<SceneObject>& toggle : _childTogglesToSetStatus)
        toggle->SetActive(status);
    // Without a condition, the holder simply follows the status.
    _OptionsHolder->Object().SetActive(status ||
                                       (_conditionToChangeListener && _conditionToChangeListener()));
    // A holder that was moved out of this row takes no room from the name.
    if (_OptionsHolder->IsWithin(Transform()))
        FitName();
}

void ToolToggleWithOptions::FitName() {
    const bool areShown = _OptionsHolder->Object().IsSwitchedOn();
    AnchoredRect& name = NameOf(*_MenuToggleInfo);
    // With _nameEnd at -10 and options 60 wide, the name ends at -70; once they are hidden, at -10
    // again.
    const float options = areShown ? PreferredSize(*AsRect(_OptionsHolder.Get())).x : 0,
                end = options > 0 ? _nameEnd - options : _nameEnd;
    if (name.OffsetMax().x == end)
        return;
    name.SetOffsetMax({end, name.OffsetMax().y});
    if (const auto scrolling = _MenuToggleInfo->_Label->Object().Get<ScrollingText_Legacy>())
        scrolling->ConfigureTextRectTransform();
}
