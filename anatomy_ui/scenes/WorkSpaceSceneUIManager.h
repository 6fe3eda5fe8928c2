#pragma once

#include "accounts/files/CommonFile.h"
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
        CommonFile file;                          // here, with its copy in the cloud, or only there
        std::shared_ptr<const Metadata> metadata; // none until it has come
        std::shared_ptr<ThumbnailGrid::Item> item;
    };

    void CreateSections();
    void CreateCategoryToggle(const std::string& category);
    void SetTitle(const std::string& text);

    /// What is new, and what has changed on any device.
    void ListScenes();
    /// The same for one here whose content has changed.
    void TakeSaved(const std::string& sceneName);
    void LoadMetadata(const CommonFile& file);
    /// It may have gone or changed meanwhile.
    void TakeMetadata(const CommonFile& file, const Metadata& metadata);
    void MakeItem(Scene& scene);
    void ShowScenes();
    bool PassesFilter(const Metadata& metadata) const;
    /// The one here or the one that is only in the cloud, as the file is.
    Scene* Find(const CommonFile& file);
    Scene* FindHere(const std::string& sceneName);

    void FillItem(ItemButtonInfo& item, const CommonFile& file, Brantor::Anatomy::ModelModes mode);

    void Load(const CommonFile& file);
    void AskToDelete(const std::string& sceneName);
    void ChooseCategories(const std::string& sceneName);

    Engine::Handle<AnatomyScenesPanel> _scenePanel;
    Engine::Handle<ItemTextInfo> _title;
    std::vector<Scene> _scenes; // those here, then those that are only in the cloud
    std::set<std::string> _selectedCategories;
    bool _isListed = false;
};
