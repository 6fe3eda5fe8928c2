#pragma once

#include "anatomy_ui/parts/PartToolsPanel.h"
#include "engine/ui/Toggle.h"

namespace Brantor::Anatomy {

/// The toggle in the window of the selected part that takes off half of a microscopic model. It is there
/// where that can be done, and tells whether it was. In a headset a button puts back what hands have pulled
/// out of the model.
class DissectTool : public Engine::Tracked {
public:
    void Create(const ::PartToolsPanel& panel);

private:
    static void CreateReset(Engine::AnchoredRect& place);

    Engine::Handle<Engine::Toggle> _DissectToggle;
};

} // namespace Brantor::Anatomy
