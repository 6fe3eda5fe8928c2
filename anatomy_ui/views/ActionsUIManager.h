#pragma once

#include "anatomy/ActionLists.h"
#include "anatomy_ui/views/ActionControllsPanel.h"
#include "anatomy_ui/views/ActionsPanel.h"
#include "core/scheduling/Manager.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"

#include <map>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Fills the window of actions, from which the user chooses what moves, and opens the one that plays them.
class ActionsUIManager : public Engine::Tracked, public Manager {
public:
    using Ids = std::vector<std::string>;

    static Engine::Handle<ActionsUIManager> Instance();

    /// Lists the groups of a body system, such as "S01", or the favourites.
    void ShowCategory(const std::string& category);
    void CreateActionButtons(const Ids& actionsIDs, const std::string& categoryTitle);
    /// The first body system is chosen, and the controls wait for an action.
    void ResetActionsUI();
    void EnableControlsPanel(bool status);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Category {
        std::string id;
        std::size_t place; // among the list's categories
    };
    struct Thumbnail {
        std::string action;
        Engine::Handle<ItemButtonInfo> button;
    };

    void ReadLists(const std::string& actions, const std::string& names);
    void FollowModel();
    void ShowWhetherEmpty();
    void CreateCategories();
    void ShowFirstCategory();
    MenuToggleInfo& CreateRow(const std::string& icon, const std::string& label,
                              Engine::Action<bool> onSwitch);
    void CreateHeaderVR();
    /// What is listed: the text of a body system's name, or that of the favourites.
    void SetLabelVR(const std::string& label);
    void CreateBackButton();
    void CreateSubCategories(const Category& category);
    void CreateGroup(const CategoriesSet& group);
    void ShowFavorites();
    void EnableActions(const Ids& actionsIDs);
    void ClearSubCategoriesPanel();
    void DeleteActionButtons();
    void MarkChosen();
    void Choose(const std::string& action);
    /// The one that is on show, whoever has chosen it.
    void FollowAction();
    void OfferControls(const std::string& action);
    std::string NameOf(const Ids& names, std::int32_t number) const;

    AnimationDataStructure ListAnimStructure;
    AnimationCategoriesIds _names;
    std::vector<Category> _actionCategories;
    std::map<std::string, std::string> _actionThumbnailsRemoteContent; // addresses by action
    std::vector<Thumbnail> _currentActionButtons;
    std::vector<Engine::Handle<Engine::SceneObject>> _currentActionSubcategories; // titles and buttons
    std::map<std::string, Engine::Handle<MenuToggleInfo>> _categoryToggles;
    Engine::Handle<ActionsPanel> _actionsPanel;
    Engine::Handle<ActionControllsPanel> actionControlsPanel;
    Engine::Handle<Engine::SceneObject> _backButton;
    Engine::Handle<Engine::Label> _title, _vrTextLabel; // the latter only in VR
    std::string _currentCategoryID, currentid;          // of the list, and the action that was chosen last
    bool _playerInitialized = false;                    // an action that was chosen has come
};

} // namespace Brantor::Anatomy
