#pragma once

#include "engine/Handle.h"
#include "engine/ui/Toggle.h"

#include <vector>

namespace Brantor {

/// What the gesture that leads back does on phones and tablets, where it comes as the key Escape.
class WayBack : public Engine::Tracked {
public:
    static WayBack& Current();

    /// What it shows may have no button to close it.
    void Follow(Engine::Toggle& toggle);
    /// Closes what was opened last, or else asks whether to leave the module.
    void Go();

    /// Whoever has a way of its own, or something to ask first, takes care of it and says so.
    Engine::Event<bool&> OnGoing;

private:
    bool SwitchOffLast();

    std::vector<Engine::Handle<Engine::Toggle>> _switchedOn; // the last one at the end
};

} // namespace Brantor
