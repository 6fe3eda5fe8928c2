#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/ui/Toggle.h"
#include "interaction/panels/VrUiDrag.h"
#include "ui/windows/UIInfoBase.h"

#include <vector>

/// The main panel of a headset: it stands in the world or, pinned, is carried on the user's hand.
class LeftPanelVRUIManager : public Engine::Component {
public:
    RECORD(LeftPanelVRUIManager, _unpinedParent, _pinedParent, _pinToggleRectTransform, _pinnedPositionInHand,
           _sceneToggleRectTransform, _Draggables)

    std::vector<Engine::Handle<UIInfoBase>> _ColoredElements;
    const Engine::Handle<Engine::AnchoredRect>& SceneToggleRectTransform() const {
        return _sceneToggleRectTransform;
    }

    /// `mainPanelToggle` shows and hides the panel while it is pinned; a module may have none.
    Engine::Routine InitializeFeature(Engine::Action<LeftPanelVRUIManager&> actionOnSelf,
                                      Engine::Handle<Engine::Toggle> mainPanelToggle);

    void SendToPin();
    void SendToUnpin();
    bool IsPinned() const { return _isPinned; }

    Engine::Event<> OnPinned; // or back where it stood

protected:
    void OnCreated() override;

private:
    struct Place {
        Engine::Vector3 position{0}, rotation{0}, scale{1};
    };
    void Move(const Engine::Handle<Engine::Transform>& parent, const Place& place, bool isPinned);

    Engine::Handle<Engine::Transform> _unpinedParent, _pinedParent, _pinnedPositionInHand;
    Engine::Handle<Engine::AnchoredRect> _pinToggleRectTransform, _sceneToggleRectTransform;
    std::vector<Engine::Handle<VrUiDrag>> _Draggables;
    Engine::Handle<Engine::Toggle> _VrMainPanelToggle;
    Place _unpined, _pined; // in canvas units and degrees
    bool _isPinned = false;
};
