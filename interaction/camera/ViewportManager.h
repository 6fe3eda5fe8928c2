#pragma once

#include "core/util/Consts.h"
#include "engine/Component.h"
#include "engine/Transform.h"

#include <map>

namespace Brantor::Anatomy {
struct KeptView;
}

/// Turns what is studied, on whose object it is, to one of its sides, or brings it back to the middle: for
/// everybody in the room.
class ViewportManager : public Engine::Component {
public:
    using Faces = std::map<ViewObjectFace, Engine::Vector3>; // local rotations, in degrees

    /// That of the open module.
    static Engine::Handle<ViewportManager> Instance();

    /// What the user turns within the object, if it isn't that itself, is put straight together with it.
    void Initialize(const Faces& faces, Engine::Handle<Engine::Transform> within = {});

    void ChangeObjectView(ViewObjectFace face);
    void ResetObjectPositionAndZoom();

private:
    /// Of a model that isn't shown here, as another one in the room sees it.
    void ChangeKeptView(Brantor::Anatomy::KeptView& kept, int view) const;

    Faces _targetObjectFaces;
    Engine::Handle<Engine::Transform> _within;
};
