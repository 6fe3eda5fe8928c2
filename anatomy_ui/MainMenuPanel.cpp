#include "anatomy_ui/MainMenuPanel.h"

#include "anatomy/AnatomyDataUIManager.h"
#include "anatomy_ui/ModelUIManager.h"

void MainMenuPanel::SetUiTheme(const UITheme&) {
    if (const auto menu = Brantor::Anatomy::ModelUIManager::s_Instance())
        menu->PaintMenu();
    Brantor::Anatomy::AnatomyDataUIManager::Instance()->Paint();
}
