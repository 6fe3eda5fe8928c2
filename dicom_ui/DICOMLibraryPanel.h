#pragma once

#include "dicom_ui/FileItems.h"
#include "engine/AnchoredRect.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "ui/windows/PanelBase.h"

/// The window with the datasets that can be opened.
class DICOMLibraryPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, DICOMLibraryPanel, _WindowTitleRect, _CloseLibraryButtonPosition, _OpenBrowserButton,
              _DICOMButtonsContainer, _Message)

    Rect _WindowTitleRect, _CloseLibraryButtonPosition;
    Engine::Handle<Engine::Button> _OpenBrowserButton; // imports a folder
    Engine::Handle<FileItems> _DICOMButtonsContainer;
    Engine::Handle<Engine::Label> _Message; // as long as there are no datasets
};
