#pragma once

#include "anatomy_ui/scenes/AnatomyScenesPanel.h"
#include "core/scheduling/Manager.h"
#include "scenes/SceneXML.h"
#include "ui/windows/ItemTextInfo.h"

#include <memory>
#include <set>
#include <string>
#include <vector>

/// Fills the window "Scenes": the workspace is saved under a name, and a click on its picture brings it back.
class WorkSpaceSceneUIManager : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<WorkSpaceSceneUIManager> Instance();

    /// Asks for a name, then for categories.
    void SaveNewScene();
    void CreateCategoryDialog();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    using Metadata = Brantor::Anatomy::SceneMetadataXML;
    struct Scene {
        std::string name;
        std::shared_ptr<const Metadata> metadata; // none until it has come
        std::shared_ptr<ThumbnailGrid::Item> item;
    };

    void CreateSections();
    void CreateCategoryToggle(const std::string& category);
    void SetTitle(const std::string& text);

    void ListScenes();
    void CreateSceneButton(const std::string& sceneName);
    void TakeMetadata(const std::string& sceneName, const Metadata& metadata);
    /// After something has happened to it, or to its copies.
    void RefreshButton(const std::string& sceneName);
    void ShowScenes();
    bool PassesFilter(const Metadata& metadata) const;
    Scene* Find(const std::string& sceneName);

    void FillItem(ItemButtonInfo& item, const std::string& sceneName, Brantor::Anatomy::ModelModes mode);

    void Load(const std::string& sceneName);
    void AskToDelete(const std::string& sceneName);
    void ChooseCategories(const std::string& sceneName);

    Engine::Handle<AnatomyScenesPanel> _scenePanel;
    Engine::Handle<ItemTextInfo> _title;
    std::vector<Scene> _scenes; // those here, then those that are only in the cloud
    std::set<std::string> _selectedCategories;
    bool _isListed = false;
};
