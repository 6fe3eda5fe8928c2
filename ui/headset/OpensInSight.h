#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "ui/windows/PanelBase.h"

/// On the place of a window that stands in the world: when the window opens, it comes to where the user
/// looks, and keeps its height.
class OpensInSight : public Engine::Component {
public:
    RECORD(OpensInSight, _window, _distance)

protected:
    void OnCreated() override;

private:
    void Come();

    Engine::Handle<PanelBase> _window;
    float _distance = 1; // from the eyes, along the floor, in metres
};
