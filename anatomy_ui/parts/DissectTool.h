#pragma once

#include "anatomy_ui/parts/PartToolsPanel.h"
#include "engine/ui/Toggle.h"

namespace Brantor::Anatomy {

/// The toggle in the window of the selected part that takes off half of a microscopic model. It is there
/// where that can be done, and tells whether it was.
class DissectTool : public Engine::Tracked {
public:
    void Create(const ::PartToolsPanel& panel);

private:
    Engine::Handle<Engine::Toggle> _DissectToggle;
};

} // namespace Brantor::Anatomy
