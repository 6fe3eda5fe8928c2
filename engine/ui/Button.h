#pragma once

#include "engine/ui/Selectable.h"

namespace Engine {

class Button : public Selectable, public ClickHandler {
public:
    RECORD_ON(Selectable, Button)

    Event<> OnClicked;

    /// As if the user had clicked it; nothing when it can't be used.
    void Click();
    void OnClick(const PointerEvent& event) override;
    bool OnSubmit() override;
};

} // namespace Engine
