#pragma once

#include "anatomy_ui/views/RegionalPanel.h"
#include "core/scheduling/Manager.h"
#include "engine/files/AssetLoad.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"

#include <map>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Fills the window of the regional views, from which the user chooses what the model shows.
class RegionalUIManager : public Engine::Tracked, public Manager {
public:
    /// A view's document; its name begins with the two digits of its body system.
    using View = Engine::TextAsset;

    static Engine::Handle<RegionalUIManager> Instance();

    Engine::Event<> OnThumbnailsCreated;

    /// Lists the views of a body system, such as "S01", or the favourites.
    void ShowCategory(const std::string& category);
    /// Chooses it, among the thumbnails of its body system.
    void ShowView(const std::string& view);
    /// Merging is off, and the first body system chosen.
    void ResetRegionalUI();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Thumbnail {
        std::string view;
        Engine::Handle<ItemButtonInfo> button;
    };

    void ListViews();
    void CreateHeaderVR();
    void SetLabelVR(const std::string& label);
    void CreateCategories();
    MenuToggleInfo& CreateRow(const std::string& icon, const std::string& label,
                              Engine::Action<bool> onSwitch);
    void CreateDivider();
    void FollowModel();

    void CreateRegionalButtons(const std::string& category);
    void DestroyRegionalButtons();
    void ShowFavorites();
    /// Where the next thumbnail goes: in VR, there are pages.
    Engine::AnchoredRect& GetRegionalPanel();
    void EnableRegionalButtons(const View& view);
    void MarkChosen();
    const View* Find(const std::string& category, const std::string& name) const;

    static void Choose(const std::string& view);

    std::map<std::string, std::vector<View>> _regionalCategories;        // by body system
    std::map<std::string, std::string> _regionalThumbnailsRemoteContent; // addresses by view
    std::vector<Thumbnail> _currentRegionalButtons;
    Engine::Handle<RegionalPanel> _regionalPanel;
    Engine::Handle<MenuToggleInfo> _mergeToggle;
    std::map<std::string, Engine::Handle<MenuToggleInfo>> _categoryToggles;
    std::string _firstCategory;
    std::vector<RegionalPanel::Rect> _VrRegionalPanels; // after the first page
    Engine::Handle<Engine::Label> _vrTextLabel;
    std::string _chosen; // the view that was shown last
};

} // namespace Brantor::Anatomy
