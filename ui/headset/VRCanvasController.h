#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/GroupFade.h"

/// A canvas in the world, which can't be used while the loading screen is there.
class VRCanvasController : public Engine::Component {
public:
    RECORD(VRCanvasController, canvasGroup)

    Engine::Handle<Engine::GroupFade> canvasGroup;

    void EnableCanvasInteraction() { canvasGroup->SetInteractable(true); }
    void DisableCanvasInteraction() { canvasGroup->SetInteractable(false); }

protected:
    void OnCreated() override;
};
