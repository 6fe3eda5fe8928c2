/*
 * Gathers handles to the windows on one canvas, so that code elsewhere reaches them through
 * s_Instance() instead of searching the scene. The windows of the tools come from the ToolWindows
 * base, and the Manager base gives it a start and an end that can be awaited. A canvas needn't
 * have every window, so a handle has to be checked before use.
 */
#pragma once

#include "core/scheduling/Manager.h"
#include "tools/ToolWindows.h"

/// All windows of the anatomy module's canvas. Those that a canvas doesn't have are null.
class CanvasUIReferencesHolder : public ToolWindows, public Brantor::Manager {
public:
    // Names the fields declared below, in their order; the two lists have to be kept in step.
    RECORD_ON(ToolWindows, CanvasUIReferencesHolder, _Referencies, _SystemsPanel, _RegionalPanel,
              _ActionsPanel, _MicroPanel, _SearchPanel, _PartToolsPanel, _TopographicPanel,
              _ActionControlsPanel, _ScenesPanel, _MainMenuPanel, _ViewportPanel, _CadaverFullScreenPanel,
              _DiagramPanel, _AnatomyQuestionPanel, _NetworkPanel, _NetworkInfoPanel, _MenuUiController,
              _NetworkChatPanel, _LeftHandPanel, _RightHandPanel)

    static Engine::Handle<CanvasUIReferencesHolder> s_Instance();

    Engine::Handle<Engine::Component> _Referencies; // the module's other references
    Panel _SystemsPanel, _RegionalPanel, _ActionsPanel, _MicroPanel, _SearchPanel, _PartToolsPanel,
        _TopographicPanel, _ActionControlsPanel, _ScenesPanel, _MainMenuPanel, _ViewportPanel,
        _CadaverFullScreenPanel, _DiagramPanel, _AnatomyQuestionPanel, _NetworkPanel, _NetworkInfoPanel,
        _MenuUiController, _NetworkChatPanel, _LeftHandPanel, _RightHandPanel;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;
};
