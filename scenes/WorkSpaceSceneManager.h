#pragma once

#include "accounts/files/FilesOfType.h"
#include "accounts/files/UserAssetsManager.h"
#include "core/persistence/SimpleXmlList.h"
#include "core/scheduling/Manager.h"
#include "engine/Errand.h"
#include "engine/drawing/Sprite.h"
#include "scenes/AnatomyQuestionManager.h"
#include "scenes/SceneSync.h"
#include "scenes/SceneXML.h"

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Keeps the anatomy workspace as scenes that the user can come back to, here and in the cloud, and restores
/// them.
class WorkSpaceSceneManager : public Engine::Tracked, public Manager {
public:
    using Categories = std::vector<std::string>;
    static constexpr const char *DEFAULT_CATEGORY = "none", *NEW_SCENE = "New Scene";

    /// Made on first use; each opening of the module has its own.
    static Engine::Handle<WorkSpaceSceneManager> Instance();
    /// Headsets have scenes of their own.
    static std::string _currentFileType();

    // The workspace.
    SceneXML SaveSceneData() const;
    SceneImageData SaveImageData(const std::string& sceneName) const;
    /// Restores a stored scene, or without a name the given one, behind the loading screen, where the user
    /// can call it off. False when it can't begin: another one is being restored, or there is none. Else
    /// `onComplete` comes once; a failure without a reason was the user's own wish.
    using OnRestored = Engine::Action<const Engine::Result<>&>;
    bool LoadScene(const std::string& sceneName, OnRestored onComplete = {},
                   std::optional<SceneXML> scene = {});
    /// What is shown belongs to no stored scene any more. Comes with each reset of the module.
    void NewScene();
    bool _isLoading() const { return _restore.IsUnderWay(); }
    /// Something else comes in its place.
    void StopLoading();

    // Saving. The name as it is typed; without one it gets one.
    /// Asks before it replaces a scene with something else: with a view that was chosen since, or with what
    /// has nothing of it.
    void SaveCurrentScene();
    enum class SaveAs { New, Over };
    void SaveAsScene(std::string name, SaveAs how, Categories categories = {});
    void RefreshCategoriesOfScene(const std::string& sceneName, Categories categories);
    /// Whether a new scene may have this name, in spite of what this is called.
    bool SceneExists(const std::string& name) const;

    /// The user's own.
    const Categories& _Categories() const { return _categories->_List(); }
    void AddCategory(const std::string& category);

    // Stored scenes.
    std::vector<std::string> GetSceneLocalFileNames() const { return Files().NamesHere(); }
    std::vector<CommonFile> AllScenes() const { return Files().All(); }
    bool IsLocal(const std::string& sceneName) const { return Files().IsHere(sceneName); }
    bool IsRemote(const std::string& sceneName) const { return Files().InCloud(sceneName).has_value(); }
    bool IsBoth(const std::string& sceneName) const { return IsLocal(sceneName) && IsRemote(sceneName); }
    /// Never answers for a scene whose metadata can't be had.
    void LoadSceneMetadata(const CommonFile& scene, Engine::Action<const SceneMetadataXML&> onLoaded);
    Engine::Result<> DeleteLocalFile(const std::string& sceneName) { return Files().DeleteHere(sceneName); }
    // These ask before anything is lost, and say how it went. `onEnd` comes in every case.
    void UploadScene(const std::string& sceneName, Engine::Action<> onEnd) {
        Files().Upload(sceneName, std::move(onEnd));
    }
    void DownLoadScene(const std::string& sceneName, Engine::Action<> onEnd) {
        Files().Download(sceneName, std::move(onEnd));
    }
    void DeleteRemoteFile(const std::string& sceneName, Engine::Action<> onEnd) {
        Files().DeleteInCloud(sceneName, std::move(onEnd));
    }
    /// Empty for a scene that isn't in the cloud.
    std::string GetShareHash(const std::string& sceneName) const;

    Engine::Event<const std::string&> onNewFileCreated; // a scene was saved as new
    Engine::Event<const std::string&> onFileLoaded;     // the workspace is this one now, or a new one
    Engine::Event<const std::string&> onFileSaved;      // one was saved over, or has other categories
    Engine::Event<const std::string&> OnSaveFailed;     // gets the id of the text that says why
    Engine::Action<> SaveNewSceneAction;                // asks for a name and saves
    std::unique_ptr<AnatomyQuestionManager> _AnatomyQuestionManager; // null where no questions are written
    // Between the tools' menu and the scenes.
    std::function<std::vector<Tools::ToolsUISceneElement>()> GetToolsForScene;
    Engine::Event<const std::vector<Tools::ToolsUISceneElement>&> OnSceneLoadedNotifyUI;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Stored {
        SceneXML scene;
        SceneImageData images;
        Categories categories;
    };
    static Engine::Result<Stored> Read(const AssetFile& file);
    /// "Save" writes over it from now on.
    void SetCurrent(const std::string& name, Categories categories);
    bool _isCurrentSceneNew() const { return _currentLoadedScene == NEW_SCENE; }
    Engine::Routine Restore(std::string name, Stored stored);
    void RestoreTools(const SceneXML& scene, const SceneImageData& images);
    void Cover();
    void CallOff();
    void Finish(const Engine::Result<>& result);

    static FilesOfType Files() { return FilesOfType(_currentFileType()); }

    std::string _currentLoadedScene = NEW_SCENE; // which no stored one is called
    Categories _currentCategories;
    std::set<std::string> _currentlySeen; // of the stored one, as it was last saved or opened
    bool _hasViewReplacedIt = false;      // since then
    std::optional<Utilities::Files::SimpleXmlList<std::string>> _categories;
    std::optional<SceneSync> _sync;
    Engine::Errand _restore; // one at a time
    OnRestored _onRestored;
};

} // namespace Brantor::Anatomy
