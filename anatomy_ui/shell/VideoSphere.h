#pragma once

#include "anatomy/AnatomyModule.h"
#include "engine/Component.h"
#include "engine/drawing/MeshRenderer.h"
#include "ui/windows/PanelBase.h"

/// Shows a headset's videos all around the viewer, as long as the window of the recorded ones is open. Its
/// parent's z axis points to where a video begins ahead.
class VideoSphere : public Engine::Component {
public:
    RECORD(VideoSphere)

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;
    void OnLateUpdate(float seconds) override;

private:
    void Open();
    void Close();
    Engine::Routine Shrink();

    Engine::Handle<Engine::MeshRenderer> _sphere;
    bool _isOpen = false;
    Brantor::Anatomy::ModelModes _lastModelMode{}; // before it opened
    Engine::Handle<PanelBase> _hiddenWindow;
    Engine::Running _growth;
};
