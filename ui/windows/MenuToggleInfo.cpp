/*
 * Sets a toggle silently, then has its sprite and colour follow through the stored actions.
 */
#include "ui/windows/MenuToggleInfo.h"

void MenuToggleInfo::SetIsOnWithoutNotify(bool status) {
    if (!_Toggle)
        return;
    _Toggle->SetIsOnWithoutNotify(status);
    _ChangeMenuToggleSecondarySprite(status);
    _ChangeMenuToggleColorOnSetInOnWithoutNotify(status);
}
