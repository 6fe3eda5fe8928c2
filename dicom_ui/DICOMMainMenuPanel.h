#pragma once

#include "engine/AnchoredRect.h"
#include "ui/windows/PanelBase.h"

/// The menu with the functions of the DICOM module.
class DICOMMainMenuPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, DICOMMainMenuPanel, _ToggleContainer, _secondaryContainer, _ToggleRect,
              _secondaryButtonRect, _PanelBackground, _MinimizeMainBarArrowPosition, _PanelTitleRect,
              _MainFunctionsVR)

    Engine::Handle<Engine::Transform> _ToggleContainer;
    Rect _ToggleRect;                   // a place like all functions have
    Rect _PanelBackground;              // slides in and out
    Rect _MinimizeMainBarArrowPosition; // none in VR, where the menu stays
    // There, it has a title, and icons for functions of less weight. The others go while the settings are
    // open.
    Rect _PanelTitleRect;
    Engine::Handle<Engine::SceneObject> _MainFunctionsVR;
    bool HasIcons() const { return bool(_secondaryContainer); }

    /// For functions of less weight; the same as for the others where the menu has no place of their own.
    Engine::Handle<Engine::Transform> _SecondaryContainer() const {
        return _secondaryContainer ? _secondaryContainer : _ToggleContainer;
    }
    Rect _SecondaryButtonRect() const { return _secondaryButtonRect ? _secondaryButtonRect : _ToggleRect; }

private:
    Engine::Handle<Engine::Transform> _secondaryContainer;
    Rect _secondaryButtonRect;
};
