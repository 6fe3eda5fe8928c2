#pragma once

#include "accounts/files/UserAssetsManager.h"
#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "files_ui/AssetItem.h"
#include "files_ui/FilePictures.h"
#include "ui/files/FileBrowser.h"
#include "ui/windows/PanelBase.h"

#include <filesystem>
#include <string>
#include <vector>

/// The lobby's window "Files": all files of the user, here and in the cloud, one kind at a time and a page of
/// it. It is filled when it is first opened.
class UserAssetsUIManager : public PanelBase {
public:
    RECORD_ON(PanelBase, UserAssetsUIManager, _titleRect, _exitButtonRect, _importRect, _tabHolderTransform,
              _tabRect, _gridHolder, _entryTemplateRect, _numberOfItems, _Message, _PlaceToOpen, _Pages,
              _previousPageButtonRect, _nextPageButtonRect, _pageText, _slider, _FileBrowser, _ItemTemplate,
              _BadgeTemplate, _TempVolume)

    void OpenPanel(bool OpenObject) override;
    void ClosePanel(bool CloseObject) override;

    /// Another type of file, from its first page.
    void ChangeCategory(const std::string& fileType);
    void NextPage() { ShowPage(_currentPage + 1); }
    void PreviousPage() { ShowPage(_currentPage - 1); }
    /// After files have come or gone. A page beyond the last one becomes the last one.
    void RefreshItems();

    /// A folder of slices that has been chosen. Asks before a dataset of the same name is replaced.
    void ImportFolder(const std::filesystem::path& folder);

private:
    using Existing = UserAssetsManager::Existing;
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    using PageButton = Engine::Handle<Engine::Button>;

    void Initialize();
    void CreateHeader();
    void CreateTabs();
    void CreateItem();
    PageButton CreatePageButton(const Rect& place, float direction, Engine::Action<> onClicked);

    void ShowPage(int page);
    void AskToDelete(const CommonFile& file);
    void DeleteLocalEntry(const AssetFile& file, Engine::Action<> onDeleted = {});
    void DeleteCloudEntry(const FileData& file);
    void UploadEntry(const AssetFile& file);
    void DownloadEntry(const FileData& file);
    /// Refreshes the window, if there still is one, after news.
    Engine::Action<> After(const char* toast);

    void OpenFileBrowser();
    void Import(const std::filesystem::path& folder, Existing existing);
    void ShowImported(const std::string& name);

    Rect _titleRect, _exitButtonRect, _importRect;
    Engine::Handle<Engine::Transform> _tabHolderTransform, _gridHolder;
    Rect _tabRect, _entryTemplateRect;
    int _numberOfItems = 15;                    // on a page
    Engine::Handle<Engine::Label> _Message;     // instead of items
    Engine::Handle<Engine::Label> _PlaceToOpen; // says in which window the shown files can be opened
    Engine::Handle<Engine::SceneObject> _Pages; // the buttons and the counter between them
    Rect _previousPageButtonRect, _nextPageButtonRect;
    Engine::Handle<Engine::Label> _pageText;
    Engine::Handle<Engine::SceneObject> _slider; // how much room is left in the cloud
    Engine::Handle<FileBrowser> _FileBrowser;
    Engine::Template _ItemTemplate, _BadgeTemplate;
    Engine::Template _TempVolume; // draws what is imported, for its picture

    std::string _currentFileType;
    int _currentPage = 0;
    std::vector<Engine::Handle<AssetItem>> _items; // none before the first opening
    Engine::Handle<Engine::SceneObject> _importButton;
    PageButton _previousPageButton, _nextPageButton;
    FilePictures _pictures;
};
