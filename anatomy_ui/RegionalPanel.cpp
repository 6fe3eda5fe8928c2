/*
 * Answers a theme change by having the regional manager repaint.
 */
#include "anatomy_ui/RegionalPanel.h"

#include "anatomy_ui/RegionalUIManager.h"

using Brantor::Anatomy::RegionalUIManager;

void RegionalPanel::SetUiTheme(const UITheme&) { RegionalUIManager::Instance()->Paint(); }
