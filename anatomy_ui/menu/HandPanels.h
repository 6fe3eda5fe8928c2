#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/ui/Toggle.h"

namespace Brantor::Anatomy {

/// The bar at the user's hand. It opens the tools and the menu that is pinned there, one of them at a time,
/// and gives them to the other hand.
class HandPanels : public Engine::Component {
public:
    RECORD(HandPanels, _VrToolsTogglePosition, _VrPinedPanelsHolder)

    void Create();
    /// There while the menu is pinned.
    const Engine::Handle<Engine::Toggle>& MainPanelToggle() const { return _vrMainPanelToggle; }

protected:
    void OnUpdate(float seconds) override;

private:
    void CreateTools();
    /// The last of the tools.
    void CreateSearch();

    Engine::Handle<Engine::AnchoredRect> _VrToolsTogglePosition; // a place like all in the bar have
    Engine::Handle<Engine::SceneObject> _VrPinedPanelsHolder;
    Engine::Handle<Engine::Toggle> _vrMainPanelToggle, _toolsToggle,
        _searchCurrentToggleVR; // null where the canvas has no search
};

} // namespace Brantor::Anatomy
