#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "engine/xr/ArSession.h"

#include <map>

namespace Engine {

/// Gives each plane that the session finds an object which rays hit. While it is disabled they stay as they
/// are.
class ArPlaneManager : public Component {
public:
    /// `_plane` has a rectangle in millimetres below it, which gets the plane's size.
    RECORD(ArPlaneManager, _session, _plane)

    void SetTrackablesActive(bool active);

protected:
    void OnUpdate(float seconds) override;

private:
    struct Trackable {
        FoundPlane plane;
        Handle<SceneObject> object;
    };
    void Show(Trackable& trackable) const;

    Handle<ArSession> _session;
    Template _plane;
    std::map<std::uint64_t, Trackable> _trackables; // by the planes' numbers
};

} // namespace Engine
