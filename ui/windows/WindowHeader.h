#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "ui/windows/ItemTextInfo.h"
#include "ui/windows/PanelBase.h"

#include <string>

/// Places for what most windows have.
struct WindowHeader {
    Engine::Handle<Engine::AnchoredRect> title, close;
};

/// Gives a window its title and a button that closes it, and lets the user drag it, where there is room for
/// that.
ItemTextInfo& SetUpHeader(PanelBase& window, const WindowHeader& places, const std::string& titleId,
                          Engine::Action<> onClose, const std::string& closeIcon = "I0120");
