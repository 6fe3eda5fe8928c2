/*
 * Passes a change of theme on to the manager, which repaints.
 */
#include "anatomy_ui/MicroscopicPanel.h"

#include "anatomy_ui/MicroscopicUIManager.h"

using Brantor::Anatomy::MicroscopicUIManager;

void MicroscopicPanel::SetUiTheme(const UITheme&) { MicroscopicUIManager::Instance()->Paint(); }
