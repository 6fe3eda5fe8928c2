#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/Label.h"
#include "tools_ui/ToolWindow.h"

/// Says that a video is being recorded, and for how long already.
class RecordingWindow : public ToolWindow {
public:
    RECORD_ON(ToolWindow, RecordingWindow, _Time, _RecordMask, _StopRecordingRect)

    Engine::Handle<Engine::Label> _Time;
    Engine::Handle<Engine::SceneObject> _RecordMask; // the light, while it records
    Engine::Handle<Engine::AnchoredRect> _StopRecordingRect;

    void Initialize(Engine::Action<> onStop);
    /// In the place of the stop button, while that isn't there.
    void AddWayBack(Engine::Action<> onBack);
    void ShowStopButton(bool isShown);

protected:
    void OnUpdate(float seconds) override;

private:
    Engine::Handle<Engine::SceneObject> _stopButton, _wayBack; // there may be none
};
