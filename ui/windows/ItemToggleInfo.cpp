/*
 * Sets a toggle silently, then passes the state to the sprite and colour actions.
 */
#include "ui/windows/ItemToggleInfo.h"

void ItemToggleInfo::SetIsOnWithoutNotify(bool status) {
    if (!_Toggle)
        return;
    _Toggle->SetIsOnWithoutNotify(status);
    _ChangeItemToggleSecondarySprite(status);
    _ChangeItemToggleColorOnSetInOnWithoutNotify(status);
}
