#pragma once

#include "engine/Transform.h"
#include "ui/windows/PanelBase.h"

/// What the tools have on the canvas of the anatomy module. Windows that a canvas lacks are null.
class ToolWindows : public Engine::Component {
public:
    using Panel = Engine::Handle<PanelBase>;
    RECORD(ToolWindows, ScreenShotFlashPanel, _GenericToolsPanel, _DissolveSettingsPanel, _ToolsPanel,
           _VideoPlayerPanel, _ExplodeToolPanel, _ShareToolPanel, _ImageToolFullScreenPanel,
           _ScreenNotesHolder, _BesideNotes, _FileBrowser, _DesktopToolsPanelHolder)

    /// Those of the open module.
    static Engine::Handle<ToolWindows> Instance();

    Engine::Handle<Engine::SceneObject> ScreenShotFlashPanel;
    Panel _GenericToolsPanel, _DissolveSettingsPanel, _ToolsPanel, _VideoPlayerPanel, _ExplodeToolPanel,
        _ShareToolPanel, _ImageToolFullScreenPanel;
    Engine::Handle<Engine::Transform> _ScreenNotesHolder; // notes lie there, around its origin
    Panel _BesideNotes;                                   // a list at the right edge, which they leave free
    Panel _FileBrowser;
    Engine::Handle<Engine::Transform> _DesktopToolsPanelHolder; // pages of the web lie there

protected:
    void OnCreated() override;
};

/// A window as what it is; null for one that the canvas doesn't have.
template <class T> Engine::Handle<T> PanelOf(const Engine::Handle<PanelBase>& panel) {
    return panel ? panel->Object().Get<T>() : nullptr;
}
