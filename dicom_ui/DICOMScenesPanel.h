/*
 * Holds the handles to the parts of the scenes window and has no logic; DICOMScenesUIListeners
 * takes them in its Begin and binds them.
 */
#pragma once

#include "dicom_ui/FileItems.h"
#include "engine/ui/Button.h"
#include "ui/windows/PanelBase.h"

/// The window with the views that the user has kept.
class DICOMScenesPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, DICOMScenesPanel, _WindowTitleRect, _CloseScenesButtonPosition, _SaveSceneButton,
              _NewSceneNameInputfieldPosition, _ScenesButtonsContainer)

    Rect _WindowTitleRect, _CloseScenesButtonPosition;
    // A place only: the input field is created here during set-up.
    Rect _NewSceneNameInputfieldPosition;
    Engine::Handle<Engine::Button> _SaveSceneButton;
    Engine::Handle<FileItems> _ScenesButtonsContainer;
};
