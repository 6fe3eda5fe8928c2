#pragma once

#include "anatomy_ui/shell/SidePanel.h"
#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/ToggleGroup.h"

/// The window of actions: body systems in a column, and beside it either a system's groups, or thumbnails.
class ActionsPanel : public SidePanel {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(SidePanel, ActionsPanel, _ActionPanelsContainer, _actionCategoriesHolder, _ActionsCategoryRect,
              _ActionSubCategoriesScrollView, _actionSubCategoriesHolder, _SubCategoriesTitlesRect,
              _SubCategoryRect, _actionSubCategoriesActionButtonsScrollViewGO, _ActionsScrollView,
              _actionSubCategoriesActionButtonsHolder, _ActionItemPosition, _SubcategoryTitlePosition,
              _BackToSubCategoriesButtonRect, _MinimizeActionsTogglePosition, _CloseActionsPosition, _Header,
              _Message, _NoAction, _RowTemplate, _TitleTemplate, _SubCategoryTemplate, _ItemTemplate,
              _BadgeTemplate)

    Rect _ActionPanelsContainer;                                       // slides in and out
    Engine::Handle<Engine::ToggleGroup> _actionCategoriesHolder;       // the column
    Rect _ActionsCategoryRect;                                         // a place like all its rows have
    Engine::Handle<Engine::ScrollView> _ActionSubCategoriesScrollView; // groups with their sub-categories
    Rect _actionSubCategoriesHolder, _SubCategoriesTitlesRect, _SubCategoryRect;
    Engine::Handle<Engine::SceneObject>
        _actionSubCategoriesActionButtonsScrollViewGO; // with title and way back
    Engine::Handle<Engine::ScrollView> _ActionsScrollView;
    Rect _actionSubCategoriesActionButtonsHolder, _ActionItemPosition;
    Rect _SubcategoryTitlePosition, _BackToSubCategoriesButtonRect;
    Rect _MinimizeActionsTogglePosition;           // of the arrow
    Rect _CloseActionsPosition, _Header;           // in VR, where there is no arrow
    Engine::Handle<Engine::Label> _Message;        // as long as there are no favourites
    Engine::Handle<Engine::SceneObject> _NoAction; // in the model's place; null where windows cover that
    Engine::Template _RowTemplate, _TitleTemplate, _SubCategoryTemplate, _ItemTemplate, _BadgeTemplate;
};
