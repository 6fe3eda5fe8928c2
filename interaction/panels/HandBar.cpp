/*
 * Puts toggles and buttons on the bar of the user's hand through the menu factory of AppUIManager.
 * Both functions pass a template, the parent of `place` and an action, and finish the new element
 * in a callback that names it, shapes it as a tile and keeps it painted.
 */
#include "interaction/panels/HandBar.h"

#include "engine/ui/ToggleGroup.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::AppUIManager;

Handle<Toggle> AddToHandBar(const Handle<AnchoredRect>& place, const char* icon, const char* name,
                            Action<bool> use) {
    // Filled by reference from the callback below, which therefore has to run before
    // CreateMenuToggle returns; else the result would be null.
    Handle<Toggle> made;
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *place->Parent(), icon, "", ItemStatus::Active, std::move(use), place,
        [&](MenuToggleInfo& toggle) {
            toggle.Object().SetName(name);
            AppUIManager::ShowAsTile(toggle);
            // The group is looked up on the parent of `place`, so toggles that are to exclude each
            // other need the same parent.
            toggle._Toggle->SetGroup(place->Parent()->Object().Get<ToggleGroup>());
            KeepPainted(toggle);
            made = toggle._Toggle;
        });
    return made;
}

void AddOtherHand(const Handle<AnchoredRect>& place, Action<> switchHands) {
    AppUIManager::Instance()->CreateMenuButton(UIData()._MenuButtonTemplate, *place->Parent(), "I0111", "",
                                               ItemStatus::Active, std::move(switchHands), place,
                                               [](MenuButtonInfo& button) {
                                                   button.Object().SetName("OtherHand");
                                                   AppUIManager::ShowAsTile(button);
                                                   KeepPainted(button);
                                               });
}
