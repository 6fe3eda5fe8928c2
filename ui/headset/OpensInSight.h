#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "ui/headset/Bearing.h"
#include "ui/windows/PanelBase.h"

#include <vector>

/// On the place of a window that stands in the world: when the window opens, it comes to where the user
/// looks, and keeps its height.
class OpensInSight : public Engine::Component {
public:
    RECORD(OpensInSight, _window, _distance, _beside, _besideControls)

    /// For a window that is only made when it opens.
    void Come();

protected:
    void OnCreated() override;

private:
    std::vector<Bearing> Others(const Engine::Vector3& eyes) const;

    Engine::Handle<PanelBase> _window;
    float _distance = 1;                         // from the eyes, along the floor, in metres
    Engine::Handle<Engine::SceneObject> _beside; // whose windows it leaves in sight
    std::vector<Engine::Handle<Engine::SceneObject>> _besideControls; // it may cover an edge without any
};
