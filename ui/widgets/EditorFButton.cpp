/*
 * Flips the regional toggle before it presses the button; with favourites off, neither happens.
 */
#include "ui/widgets/EditorFButton.h"

#include "ui/widgets/EditorFToggle.h"

using namespace Engine;

void EditorFButton::CheckFavorites() {
    if (!FavoritesTG->Get<Toggle>()->IsOn())
        return;
    RegionalTG->Get<EditorFToggle>()->TriggerToggle();
    TriggerButton();
}
