/*
 * Declares the window for the spread level: its title, two buttons and the adjusting control.
 */
#pragma once

#include "engine/AnchoredRect.h"
#include "tools_ui/ToolWindow.h"
#include "ui/windows/AdjustToolSettingsLayout.h"

/// How far the parts are spread.
class ExplodeToolPanel : public ToolWindow {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(ToolWindow, ExplodeToolPanel, _ExplodeTitleRect, _ExitExplodeSettingsRect, _ResetRect,
              _ExplosionValue)

    Rect _ExplodeTitleRect, _ExitExplodeSettingsRect, _ResetRect;
    Engine::Handle<AdjustToolSettingsLayout> _ExplosionValue;

    // Explode must be there already, as its level is read at once. The exit button is made even
    // without an action.
    void Initialize(Engine::Action<> onClose, const char* closeIcon = "I0120");

private:
    void ShowLevel();
};
