/*
 * Passes a theme change on to the window's manager, which paints.
 */
#include "anatomy_ui/ActionsPanel.h"

#include "anatomy_ui/ActionsUIManager.h"

using Brantor::Anatomy::ActionsUIManager;

void ActionsPanel::SetUiTheme(const UITheme&) { ActionsUIManager::Instance()->Paint(); }
