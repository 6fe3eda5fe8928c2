#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

/// Brings its object before the user's eyes, where it then stays.
class AttatchOverlayCanvasToVRCamera : public Engine::Component {
public:
    RECORD(AttatchOverlayCanvasToVRCamera)

protected:
    void OnStarted() override;

private:
    Engine::Routine Attach();
};
