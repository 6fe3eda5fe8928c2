#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"

#include <string>

namespace Brantor::Ultrasound {

/// Finds out which organ lies at a place in the probe's picture, and makes that one shine there. The others
/// in the room see it.
class UltrasoundSelection : public Engine::Component {
public:
    RECORD(UltrasoundSelection, rayRange)

    /// The place is a share of the picture, from the lower left. Where nothing is, nothing is picked any
    /// more.
    void CheckForOrgan(const Engine::Vector2& place);
    std::string SelectedId() const;             // empty: none
    Engine::Event<const std::string&> OnPicked; // its id, as above

protected:
    void OnStarted() override;

private:
    /// The next one behind the picture.
    Engine::Handle<Engine::SceneObject> FindOrgan(const Engine::Vector2& place) const;
    void HighlightPart(Engine::Handle<Engine::SceneObject> part);

    float rayRange = 2; // in metres
    Engine::Handle<Engine::SceneObject> _selected;
};

} // namespace Brantor::Ultrasound
