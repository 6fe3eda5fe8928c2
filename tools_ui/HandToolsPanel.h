#pragma once

#include "engine/xr/HandLook.h"
#include "tools_ui/ToolsPanel.h"

#include <utility>
#include <vector>

/// The tools on the user's hand. As long as one of them has a window open, that takes the list's place.
class HandToolsPanel : public ToolsPanel {
public:
    RECORD_ON(ToolsPanel, HandToolsPanel, _List, _Windows, _TitleRect, _CloseRect, _RayInteractorRecordColor)

    Engine::Handle<Engine::SceneObject> _List;
    std::vector<Engine::Handle<PanelBase>> _Windows;
    Rect _TitleRect, _CloseRect;
    Engine::Color _RayInteractorRecordColor;

    /// The hands' rays tell that a video is being recorded.
    void TintRays(bool isRecording);

protected:
    void OnLateUpdate(float seconds) override;
    void OnDestroyed() override { TintRays(false); }

private:
    std::vector<std::pair<Engine::Handle<Engine::HandLook>, Engine::Color>> _tinted; // with their own colours
};
