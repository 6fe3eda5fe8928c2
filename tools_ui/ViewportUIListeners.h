#pragma once

#include "core/scheduling/Manager.h"
#include "core/util/Consts.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Transform.h"

#include <array>
#include <map>

/// Turns what is studied to one of its sides, or brings it back to the middle. On the window with the buttons
/// for that.
class ViewportUIListeners : public Engine::Component, public Brantor::Manager {
public:
    RECORD(ViewportUIListeners)
    using Faces = std::map<ViewObjectFace, Engine::Vector3>; // local rotations, in degrees

    /// That of the open module.
    static Engine::Handle<ViewportUIListeners> instance();

    /// Comes before the start. What the user turns within the target, if it isn't that itself, is put
    /// straight together with it.
    void SetTarget(Engine::Transform& target, const Faces& faces,
                   Engine::Handle<Engine::Transform> within = {});

    void ChangeObjectView(ViewObjectFace face);
    void ResetObjectPositionAndZoom();

protected:
    void OnCreated() override;

private:
    struct Button;
    static const Button Buttons[];

    Engine::Routine Begin() override;
    Engine::Routine End() override;

    /// The number of a face, or a higher one for the middle.
    void Show(int view);

    Engine::Handle<Engine::Transform> _TargetObject, _within;
    Faces _targetObjectFaces;
    std::array<Engine::Running, 2> _turns, _moves; // of both; a new one replaces that which goes on
};
