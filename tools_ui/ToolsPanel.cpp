/*
 * Passes a change of theme on to ToolsUIManager's Paint.
 */
#include "tools_ui/ToolsPanel.h"

#include "engine/Runtime.h"
#include "tools_ui/ToolsUIManager.h"

void ToolsPanel::SetUiTheme(const UITheme&) {
    Engine::Runtime::Current().Single<Brantor::Tools::ToolsUIManager>()->Paint();
}
