#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/widgets/ThumbnailGrid.h"
#include "ui/windows/PanelBase.h"

/// The window of the scenes that the user has kept, with their categories as filters.
class AnatomyScenesPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, AnatomyScenesPanel, _ScenesPanelHeader, _SceneExitButtonRect, _Sections,
              _SceneToggleRect, _QuestionsToggleRect, _CategoryButtonHolder, _CategoryButtonRect,
              _NewCategoryButton, _ScenesButtonHolder, _sceneButtonSize, _SaveButtonRect, _SaveAsButtonRect,
              _BadgeTemplate, _Message)

    Rect _ScenesPanelHeader, _SceneExitButtonRect; // places of title and close button
    Engine::Handle<Engine::ToggleGroup> _Sections; // not on phones
    Rect _SceneToggleRect, _QuestionsToggleRect;
    Rect _CategoryButtonHolder; // a row
    Rect _CategoryButtonRect;   // a place like all its toggles have
    Rect _NewCategoryButton;
    Engine::Handle<ThumbnailGrid> _ScenesButtonHolder;
    Rect _sceneButtonSize; // of its thumbnails
    Engine::Handle<Engine::Button> _SaveButtonRect, _SaveAsButtonRect;
    Engine::Handle<Engine::Label> _Message; // as long as there are no scenes
    Engine::Template _BadgeTemplate;        // a small button on a thumbnail
};
