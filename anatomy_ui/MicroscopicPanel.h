#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "ui/windows/InactivableGOPanel.h"

/// The window of the microscopic models: a thumbnail of each.
class MicroscopicPanel : public InactivableGOPanel {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(InactivableGOPanel, MicroscopicPanel, _Window, _Shadow, _MicroButtonHolder, _MicroButton,
              _ItemTemplate, _CloseMicroTogglePosition, _TitlePosition)

    Rect _Window;                                // slides in and out
    Engine::Handle<Engine::SceneObject> _Shadow; // would be left in sight
    Rect _MicroButtonHolder;                     // a grid
    Rect _MicroButton;                           // a place like all thumbnails have
    Engine::Template _ItemTemplate;
    Rect _CloseMicroTogglePosition; // of the arrow, in VR of the button that closes the window
    Rect _TitlePosition;            // in VR

    void SetUiTheme(const UITheme& theme) override;
    /// Also when it was left out of sight.
    void OpenPanel(bool OpenObject) override;
};
