#pragma once

#include "engine/Record.h"
#include "multiuser/wire/WireForm.h"
#include "tools/ToolsIds.h"

namespace Brantor::Tools {

/// How a tool stands in the menu, as scenes store it.
struct ToolsUISceneElement {
    Anatomy::ToolsIds _ToolId = Anatomy::ToolsIds::Growth;
    bool _IsActive = false, _IsVisible = false, _IsSettingsOpen = false;
    RECORD(ToolsUISceneElement, _ToolId, _IsActive, _IsVisible, _IsSettingsOpen)
    WIRE_FORM(245, 0)
};

} // namespace Brantor::Tools
