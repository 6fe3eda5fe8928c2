/*
 * Holds the handles to the parts of the presets window and has no logic; DICOMScenesUIListeners
 * takes them in its Begin and binds them.
 */
#pragma once

#include "dicom_ui/FileItems.h"
#include "engine/ui/Button.h"
#include "ui/windows/PanelBase.h"

/// The window with the looks that the user has kept.
class DICOMPresetsPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, DICOMPresetsPanel, _WindowTitleRect, _ClosePresetsButtonPosition, _SavePresetsButton,
              _NewPresetNameInputfieldPosition, _PresetsButtonsContainer)

    Rect _WindowTitleRect, _ClosePresetsButtonPosition;
    // A place only: the input field is created here during set-up.
    Rect _NewPresetNameInputfieldPosition;
    Engine::Handle<Engine::Button> _SavePresetsButton;
    Engine::Handle<FileItems> _PresetsButtonsContainer;
};
