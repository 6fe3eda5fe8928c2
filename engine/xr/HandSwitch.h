#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/xr/HeadsetReport.h"

#include <map>
#include <utility>

namespace Engine {

/// Shows what stands for the user's bare hands, or for the controllers, whichever they use.
class HandSwitch : public Component {
public:
    RECORD(HandSwitch)

    Event<> OnFingersBegan, OnFingersEnded, OnControllersBegan, OnControllersEnded;

    /// From now on this one is switched on and off. What stood there before stays off.
    void Install(HandSide side, HandKind kind, SceneObject& object);
    Handle<SceneObject> Installed(HandSide side, HandKind kind) const;

protected:
    void OnCreated() override;
    /// Those that the user has had from the beginning give way, too.
    void OnStarted() override;

private:
    void Take(HandKind kind);

    std::map<std::pair<HandSide, HandKind>, Handle<SceneObject>> _objects;
    HandKind _kind = HandKind::None;
};

} // namespace Engine
