#include "anatomy_ui/MicroscopicPanel.h"

#include "anatomy_ui/MicroscopicUIManager.h"

using Brantor::Anatomy::MicroscopicUIManager;

void MicroscopicPanel::SetUiTheme(const UITheme&) { MicroscopicUIManager::Instance()->Paint(); }

void MicroscopicPanel::OpenPanel(bool OpenObject) {
    InactivableGOPanel::OpenPanel(OpenObject);
    MicroscopicUIManager::Instance()->SlideIn();
}
