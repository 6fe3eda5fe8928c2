/*
 * Repaints the part tools on a change of theme: first the manager's elements, then those under the
 * scroll area, inactive ones included.
 */
#include "anatomy_ui/PartToolsPanel.h"

#include "anatomy_ui/PartToolsUIManager.h"
#include "ui/windows/UIInfoBase.h"

using namespace Engine;

void PartToolsPanel::SetUiTheme(const UITheme&) {
    Brantor::Anatomy::PartToolsUIManager::s_Instance()->Paint();
    for (const auto& element :
         PartScrollViewHolder->Object().FindAllInChildren<UIInfoBase>(Inactive::Include))
        element->_OnChangeTheme();
}
