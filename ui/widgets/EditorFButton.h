#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/ui/Button.h"

/// Beside a button: lets others press it as a user does.
class EditorFButton : public Engine::Component {
public:
    RECORD(EditorFButton, RegionalTG, FavoritesTG)

    Engine::Handle<Engine::Button> BT; // its own
    Engine::Handle<Engine::SceneObject> RegionalTG, FavoritesTG;

    void TriggerButton() { BT->OnClicked(); }
    /// While the favourites are on: flips the regional views and presses the button.
    void CheckFavorites();

protected:
    void OnStarted() override { BT = Object().Get<Engine::Button>(); }
};
