#pragma once

#include "anatomy_ui/shell/SidePanel.h"
#include "engine/AnchoredRect.h"
#include "engine/Template.h"

/// The window of the microscopic models: a thumbnail of each.
class MicroscopicPanel : public SidePanel {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(SidePanel, MicroscopicPanel, _Window, _MicroButtonHolder, _MicroButton, _ItemTemplate,
              _CloseMicroTogglePosition, _TitlePosition)

    Rect _Window;            // slides in and out
    Rect _MicroButtonHolder; // a grid
    Rect _MicroButton;       // a place like all thumbnails have
    Engine::Template _ItemTemplate;
    Rect _CloseMicroTogglePosition; // of the arrow, in VR of the button that closes the window
    Rect _TitlePosition;            // in VR
};
