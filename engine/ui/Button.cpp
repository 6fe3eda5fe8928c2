/*
 * Left clicks and submits both go through Click, which raises OnClicked just while the button is
 * active and usable.
 */
#include "engine/ui/Button.h"

namespace Engine {

void Button::Click() {
    if (IsActive() && IsUsable())
        OnClicked();
}

void Button::OnClick(const PointerEvent& event) {
    if (event.button == MouseButton::Left)
        Click();
}

bool Button::OnSubmit() {
    Click();
    return true;
}

} // namespace Engine
