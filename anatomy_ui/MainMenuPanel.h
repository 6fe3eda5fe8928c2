#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "ui/windows/PanelBase.h"

/// The menu on the left, with the functions of the anatomy module.
class MainMenuPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, MainMenuPanel, _MainFunctionButtonsHolder, _MainFunctionButtonRect,
              _MenuPanelBackground, _MenuPanelArrowPosition, _MenuPanelArrowRoot, _SelectedObjectDataHolder0,
              _PathRow, _PathSeparator, _AnatomyButton)

    Engine::Handle<Engine::SceneObject> _MainFunctionButtonsHolder; // with the group of the modes
    Rect _MainFunctionButtonRect;                                   // a place like all items have
    Rect _MenuPanelBackground;                                      // slides in and out
    Rect _MenuPanelArrowPosition, _MenuPanelArrowRoot;
    Engine::Handle<Engine::SceneObject> _SelectedObjectDataHolder0; // the path to the selected part
    Engine::Template _PathRow, _PathSeparator, _AnatomyButton;

    void SetUiTheme(const UITheme& theme) override;
};
