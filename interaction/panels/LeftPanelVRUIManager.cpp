/*
 * Moves the main panel between its stand in the world and the user's hand. OnCreated works out
 * both places, InitializeFeature adds the pin toggle, and either way of pinning ends in Move,
 * which sets parent, place and state together and then tells the listeners of OnPinned.
 */
#include "interaction/panels/LeftPanelVRUIManager.h"

#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using namespace Brantor;

void LeftPanelVRUIManager::OnCreated() {
    // Read before anything moves the panel. Unpinning leads back to this place, not to where the
    // user last dragged it.
    _unpined = {Transform().LocalPosition(), Transform().LocalEuler(), Transform().LocalScale()};
    _pined = {_pinnedPositionInHand ? _pinnedPositionInHand->LocalPosition() : Vector3(171.67f, 292.3f, 0),
              {0, 180, 0},
              Vector3(0.8f)};
}

Routine LeftPanelVRUIManager::InitializeFeature(Action<LeftPanelVRUIManager&> actionOnSelf,
                                                Handle<Toggle> mainPanelToggle) {
    _VrMainPanelToggle = mainPanelToggle;
    const auto pin = [this](bool isPinned) {
        isPinned ? SendToPin() : SendToUnpin();
        // On the hand the panel must not be dragged, or it would leave its pinned place.
        for (const Handle<VrUiDrag>& draggable : _Draggables)
            draggable->SetEnabled(!isPinned);
    };
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *_pinToggleRectTransform->Parent(), "I0042", "", ItemStatus::Active,
        pin, _pinToggleRectTransform,
        [this](MenuToggleInfo& toggle) {
            toggle.Object().SetName("Pin");
            AppUIManager::ShowAsTile(toggle);
            _ColoredElements.push_back(toggle);
        },
        {}, "I0024");
    // Runs once the pin toggle has been asked for, so the caller can pin the panel at once.
    actionOnSelf(*this);
    co_await NextFrame();
}

void LeftPanelVRUIManager::SendToPin() { Move(_pinedParent, _pined, true); }

void LeftPanelVRUIManager::SendToUnpin() {
    Move(_unpinedParent, _unpined, false);
    Transform().SetSiblingIndex(0);
}

void LeftPanelVRUIManager::Move(const Handle<Engine::Transform>& parent, const Place& place, bool isPinned) {
    // The parent goes first, because the three values after it are local to it.
    Transform().SetParent(&*parent);
    Transform().SetLocalPosition(place.position);
    Transform().SetLocalEuler(place.rotation);
    Transform().SetLocalScale(place.scale);
    // Set before the toggle and the event, whose listeners may ask IsPinned.
    _isPinned = isPinned;
    if (_VrMainPanelToggle) {
        _VrMainPanelToggle->SetIsOn(isPinned);
        _VrMainPanelToggle->Object().SetActive(isPinned);
    }
    OnPinned();
}
