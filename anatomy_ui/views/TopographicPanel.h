#pragma once

#include "anatomy_ui/views/TopographicMapLines.h"
#include "engine/AnchoredRect.h"
#include "engine/Routine.h"
#include "engine/Template.h"
#include "ui/windows/InactivableGOPanel.h"
#include "ui/windows/MenuToggleInfo.h"

#include <optional>
#include <string>
#include <vector>

/// A region of the body in the topographic window, with a toggle for each body system that has parts there.
class TopographicSubPanel : public Engine::Component {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD(TopographicSubPanel, _TitleRect, _ToggleHolder, _ToggleRect)

    struct SystemToggle {
        std::string subsystem; // the shared or the male one
        Engine::Handle<MenuToggleInfo> toggle;
    };

    Rect _TitleRect, _ToggleHolder; // the first one in a header, the second one with a grid
    Rect _ToggleRect;               // a place like all toggles have

    std::vector<SystemToggle> Toggles;
    Engine::Handle<TopographicMapLines> _LineRenderer;
};

/// The window of the topographic view: two columns of regions, one at each side of the body.
class TopographicPanel : public InactivableGOPanel {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(InactivableGOPanel, TopographicPanel, _TopographicSettingsPanel, _SettingsRect, Lines,
              _LineTemplate, _TopographicPanels, TopographicLeftPanel, _CloseButtonPosition,
              _ResetButtonPosition, _LinesTogglePosition, _Header)

    /// Of the titles, in the order of the regions.
    static const std::vector<std::string> TopographicPanelsHeaderIds;

    Rect _TopographicSettingsPanel, _SettingsRect; // a row, and a place like all its elements have
    Engine::Handle<Engine::SceneObject> Lines;     // switched on while they are shown
    Engine::Template _LineTemplate;
    std::vector<Engine::Handle<TopographicSubPanel>> _TopographicPanels;   // each named by its region's id
    Rect TopographicLeftPanel;                                             // makes room for the tools
    Rect _CloseButtonPosition, _ResetButtonPosition, _LinesTogglePosition; // of icons alone
    Rect _Header;
    // Each of these four may be missing. Without places of their own, reset and lines stand in the row.

    /// Makes room for the tools, or takes it back. In a room, only for those who may use them.
    void MoveLeftPanel(float panelWidth, bool status);

private:
    Engine::Running _panelHandleCoroutine;
    std::optional<float> _initialPositionX;
};
