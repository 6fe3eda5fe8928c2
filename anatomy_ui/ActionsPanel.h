#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/windows/InactivableGOPanel.h"

/// The window of actions: body systems in a column, and beside it either a system's groups, or thumbnails.
class ActionsPanel : public InactivableGOPanel {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(InactivableGOPanel, ActionsPanel, _ActionPanelsContainer, _Shadow, _actionCategoriesHolder,
              _ActionsCategoryRect, _ActionSubCategoriesScrollView, _actionSubCategoriesHolder,
              _SubCategoriesTitlesRect, _SubCategoryRect, _actionSubCategoriesActionButtonsScrollViewGO,
              _ActionsScrollView, _actionSubCategoriesActionButtonsHolder, _ActionItemPosition,
              _SubcategoryTitlePosition, _BackToSubCategoriesButtonRect, _MinimizeActionsTogglePosition,
              _Message, _RowTemplate, _TitleTemplate, _SubCategoryTemplate, _ItemTemplate, _BadgeTemplate)

    Rect _ActionPanelsContainer;                                       // slides in and out
    Engine::Handle<Engine::SceneObject> _Shadow;                       // would be left in sight
    Engine::Handle<Engine::ToggleGroup> _actionCategoriesHolder;       // the column
    Rect _ActionsCategoryRect;                                         // a place like all its rows have
    Engine::Handle<Engine::ScrollView> _ActionSubCategoriesScrollView; // groups with their sub-categories
    Rect _actionSubCategoriesHolder, _SubCategoriesTitlesRect, _SubCategoryRect;
    Engine::Handle<Engine::SceneObject>
        _actionSubCategoriesActionButtonsScrollViewGO; // with title and way back
    Engine::Handle<Engine::ScrollView> _ActionsScrollView;
    Rect _actionSubCategoriesActionButtonsHolder, _ActionItemPosition;
    Rect _SubcategoryTitlePosition, _BackToSubCategoriesButtonRect;
    Rect _MinimizeActionsTogglePosition;    // of the arrow
    Engine::Handle<Engine::Label> _Message; // as long as there are no favourites
    Engine::Template _RowTemplate, _TitleTemplate, _SubCategoryTemplate, _ItemTemplate, _BadgeTemplate;

    void SetUiTheme(const UITheme& theme) override;
    /// Also when it was left out of sight.
    void OpenPanel(bool OpenObject) override;
};
