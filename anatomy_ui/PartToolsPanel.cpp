#include "anatomy_ui/PartToolsPanel.h"

#include "anatomy_ui/PartToolsUIManager.h"

void PartToolsPanel::SetUiTheme(const UITheme&) {
    Brantor::Anatomy::PartToolsUIManager::s_Instance()->Paint();
}
