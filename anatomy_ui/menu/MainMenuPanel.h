#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Routine.h"
#include "engine/Template.h"
#include "ui/windows/PanelBase.h"

#include <vector>

/// The menu on the left, with the functions of the anatomy module.
class MainMenuPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, MainMenuPanel, _MainFunctionButtonsHolder, _MainFunctionButtonRect,
              _MenuPanelBackground, _MenuPanelArrowPosition, _MenuPanelArrowRoot, _SelectedObjectDataHolder0,
              _PathRow, _PathSeparator, _AnatomyButton, _Neighbours, _Header, _SecondaryFunctionButtonsHolder,
              _VRSecondaryFunctionsRectTransform, _BehindSettings)

    Engine::Handle<Engine::SceneObject> _MainFunctionButtonsHolder; // with the group of the modes
    Rect _MainFunctionButtonRect;                                   // a place like all items have
    Rect _MenuPanelBackground;                                      // slides in and out
    Rect _MenuPanelArrowPosition, _MenuPanelArrowRoot;
    Engine::Handle<Engine::SceneObject> _SelectedObjectDataHolder0; // the path to the selected part
    Engine::Template _PathRow, _PathSeparator, _AnatomyButton;
    std::vector<Rect> _Neighbours; // windows and whatever else makes room for the tools

    // In VR.
    Rect _Header;
    Rect _SecondaryFunctionButtonsHolder;                             // of functions that are only an icon
    Rect _VRSecondaryFunctionsRectTransform;                          // a place like all of these have
    std::vector<Engine::Handle<Engine::SceneObject>> _BehindSettings; // away while those are open

    /// Makes room for tools of this size beside the menu, or above one at the bottom, and takes it back with
    /// 0: the arrow jumps there, the neighbours slide. What the user has put elsewhere stays there.
    void MoveSelectedObjectDataHolderPanel(const Engine::Vector2& tools);
    /// Those that slide out from behind the menu go with its edge when it slides away and back.
    void TakeListsAlong(bool isMenuShown);

protected:
    void OnCreated() override;

private:
    struct Place {
        Rect rect;
        float home;
        bool isList; // which slides out from behind the menu
        Engine::Running slide;
    };

    void SlideBeside(Place& place);

    std::vector<Place> _places; // of the neighbours
    Engine::Vector2 _arrowHome{0};
    int _axis = 0;
    float _room = 0;       // for the tools
    float _beyondEdge = 0; // so much of the menu
};
