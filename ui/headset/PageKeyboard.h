#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

/// Brings the keyboard in the air whenever the user writes into the page beside it.
class PageKeyboard : public Engine::Component {
public:
    RECORD(PageKeyboard)

protected:
    void OnStarted() override;
};
