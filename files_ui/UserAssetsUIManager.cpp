/*
 * Runs the window that lists the user's files by type and page. The first opening builds the
 * header, the page buttons, a fixed set of items and the tabs; later ones reuse them. Whatever
 * changes the type, the page or the files ends in RefreshItems, which asks the store for the
 * current page and hands its files to the items. Deletions, transfers and imports may end after
 * the window is gone, so their callbacks hold a Handle to it and check that before refreshing.
 */
#include "files_ui/UserAssetsUIManager.h"

#include "accounts/files/CloudTransfers.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/AnalyticsManager.h"
#include "core/util/Consts.h"
#include "dicom/DatasetImport.h"
#include "dicom/SeriesImport.h"
#include "dicom/SeriesNews.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <climits>

using namespace Engine;
using namespace Brantor;
using Scheduling::Coroutines::CoroutineInvoker;

namespace {

/// What the tabs show. Headsets have scenes of their own.
constexpr struct {
    // The label, module and function are text ids that get translated when they are shown.
    const char* label;
    std::string_view type, typeForHeadsets;
    const char *module, *function; // where they are opened
} Kinds[] = {
    {"QX0420", Consts::DICOM_FILE_TYPE, Consts::DICOM_FILE_TYPE, "QX0420", "Library"},
    {"QX0428", Consts::DICOM_SCENE_FILE_TYPE, Consts::DICOM_VR_SCENE_FILE_TYPE, "QX0420", "QX0270"},
    {"QX0429", Consts::DICOM_PRESET_FILE_TYPE, Consts::DICOM_PRESET_FILE_TYPE, "QX0420", "Presets"},
    {"QX0461", Consts::ANATOMY_SCENE_FILE_TYPE, Consts::ANATOMY_VR_SCENE_FILE_TYPE, "QX0419", "QX0270"},
};

// The type must be one of Kinds, for either platform, as the result of the search is used
// unchecked. A preset, for example, gives "Opened in: ", the name of module QX0420, an arrow and
// the name of "Presets", each translated.
std::string PlaceToOpen(const std::string& fileType) {
    using Languages::Translated;
    const auto* kind = std::ranges::find_if(
        Kinds, [&](const auto& each) { return fileType == each.type || fileType == each.typeForHeadsets; });
    return Translated("Opened in") + ": " + Translated(kind->module) + " \u203A " +
           Translated(kind->function);
}

const std::string Datasets(Consts::DICOM_FILE_TYPE);

// The text is returned untranslated; RefreshItems has it translated.
const char* WhyEmpty(const std::string& fileType) {
    const bool areSomeBuiltIn = fileType == Datasets && !Platform::Current()._IsStandAloneBased();
    return areSomeBuiltIn ? "No files yet. Built-in datasets are in DICOM › Library." : "No files yet";
}

void Uncover() { LoadingUIManager::Instance()->CloseLoadingScreen(); }

void Tell(const char* textId) { ToastMessageUIManager::Instance()->ShowToastTranslatedMessage(textId, 1); }

/// Not in a list, so there is something behind it.
void StandAlone(Selectable& element) {
    element.SetColors(ThemeManager::Instance()->_CurrentTheme._ButtonColors);
}

} // namespace

void UserAssetsUIManager::OpenPanel(bool OpenObject) {
    // Having no items is the sign that nothing has been built yet, so _numberOfItems must be above
    // zero, or each opening would build the window again.
    if (_items.empty())
        Initialize();
    // Shows what the store knows already, before the cloud is asked for news.
    RefreshItems();
    UserAssetsManager::Instance()->RefreshCloud();
    PanelBase::OpenPanel(OpenObject);
}

void UserAssetsUIManager::ClosePanel(bool CloseObject) {
    PanelBase::ClosePanel(CloseObject);
    // Pictures of cloud files are read anew after the next opening.
    _pictures.Clear();
}

void UserAssetsUIManager::Initialize() {
    CreateHeader();
    _previousPageButton = CreatePageButton(_previousPageButtonRect, -1, [this] { PreviousPage(); });
    _nextPageButton = CreatePageButton(_nextPageButtonRect, 1, [this] { NextPage(); });
    for (int i = 0; i < _numberOfItems; ++i)
        CreateItem();
    // After the buttons and items, because switching on a tab leads through ChangeCategory to
    // RefreshItems, which uses them.
    CreateTabs();
    if (!Session::Current().Internet)
        _slider->SetActive(false);
    // A closed window can skip the news, since OpenPanel refreshes it anyway.
    UserAssetsManager::Instance()->OnStorageUpdated.Add(*this, [this](std::int64_t) {
        if (IsPanelActive())
            RefreshItems();
    });
}

void UserAssetsUIManager::CreateHeader() {
    AppUIManager& elements = *AppUIManager::Instance();
    elements.CreateTextLabel(
        UIData()._LabelTemplate, *_titleRect->Parent(), "", UIData()._HeaderTextSettings, _titleRect,
        "QX0459", [](ItemTextInfo& text) { text._LabelText->SetAlignment(Alignment::MiddleCenter); }, true);
    elements.CreateIconButton(
        UIData()._MenuButtonTemplate, *_exitButtonRect->Parent(), "I0120", "", ItemStatus::Active,
        [this] { SetPanelActive(false, false); }, _exitButtonRect);
    // Elsewhere _importButton stays null, which ChangeCategory allows for.
    if (Platform::Current()._IsPcBased())
        _importButton = elements.CreatePartToolButton(
            *_importRect->Parent(), [this] { OpenFileBrowser(); }, "I0019", "QX0460", _importRect, {}, {},
            false, [](PartButtonInfo& import) { StandAlone(*import._Button); });
}

void UserAssetsUIManager::CreateTabs() {
    const Handle<ToggleGroup> group = _tabHolderTransform->Object().Get<ToggleGroup>();
    const auto join = [&group](ItemToggleInfo& tab) {
        StandAlone(*tab._Toggle);
        tab._Toggle->SetGroup(group);
        // The first tab to join finds no active one and is switched on, so the window starts with
        // the first of Kinds. Later tabs find the group active and stay off.
        if (!group->Active())
            tab._Toggle->SetIsOn(true);
    };
    for (const auto& [label, type, typeForHeadsets, module, function] : Kinds) {
        const std::string shown(Platform::Current().FormOf(type, typeForHeadsets));
        // Changing tabs also tells the old one that it is off; ignoring that keeps it from
        // choosing its type again.
        const auto show = [this, shown](bool isOn) {
            if (isOn)
                ChangeCategory(shown);
        };
        AppUIManager::Instance()->CreateLabelToggle(UIData()._ItemToggleTemplate, *_tabHolderTransform, label,
                                                    show, _tabRect->Height(), _tabRect, join);
    }
}

void UserAssetsUIManager::CreateItem() {
    AssetItem& item = AssetItem::Create(_ItemTemplate, _BadgeTemplate, *_gridHolder, _entryTemplateRect);
    // The number is taken before the item joins the list, so names start at Item_0.
    item.Object().SetName("Item_" + std::to_string(_items.size()));
    item.OnDelete.Add([this](const CommonFile& file) { AskToDelete(file); });
    item.OnClicked.Add([this] {
        constexpr float ToRead = 2;
        ToastMessageUIManager::Instance()->ShowToastMessage(PlaceToOpen(_currentFileType), ToRead);
    });
    // The item calls this for a local file and OnDownload for one that isn't, so the record used
    // here is there.
    item.OnUpload.Add([this](const CommonFile& file) { UploadEntry(*file._AssetFile); });
    item.OnDownload.Add([this](const CommonFile& file) { DownloadEntry(*file._FileData); });
    item.OnShare.Add(
        [](const CommonFile& file) { CloudTransfers::CopyShareCode(file._FileData->unique_hash); });
    _items.push_back(item);
}

UserAssetsUIManager::PageButton UserAssetsUIManager::CreatePageButton(const Rect& place, float direction,
                                                                      Action<> onClicked) {
    // Both buttons use the same icon, and a direction of -1 mirrors it. The pivot is put in the
    // middle first, so that the icon is mirrored in place and not flipped out of the button.
    const auto turn = [direction](MenuButtonInfo& button) {
        AnchoredRect& icon = button._Icon->Area();
        icon.SetPivot(Vector2(0.5f));
        icon.SetAnchoredPosition(Vector2(0));
        icon.SetLocalScale({direction, 1, 1});
    };
    SceneObject& button = AppUIManager::Instance()->CreateMenuButton(
        _BadgeTemplate, *place->Parent(), "I0004", "", ItemStatus::Active, std::move(onClicked), place, turn);
    return button.Get<Button>();
}

void UserAssetsUIManager::ChangeCategory(const std::string& fileType) {
    _currentFileType = fileType;
    // Only datasets can be imported here.
    if (_importButton)
        _importButton->SetActive(fileType == Datasets);
    ShowPage(0);
}

void UserAssetsUIManager::ShowPage(int page) {
    // The page may be out of range, as RefreshItems puts it right.
    _currentPage = page;
    RefreshItems();
}

void UserAssetsUIManager::RefreshItems() {
    const UserAssetsManager& store = *UserAssetsManager::Instance();
    const int pages = store.GetNumberOfPages(_currentFileType, _numberOfItems);
    // With 31 files and 15 on a page, the last page is 2. Once one file is deleted there are two
    // pages, and page 2 becomes 1. The inner max keeps the upper bound from falling to -1 when
    // there are no pages, since std::clamp needs bounds in order.
    _currentPage = std::clamp(_currentPage, 0, std::max(pages - 1, 0));
    const std::vector<CommonFile> files =
        store.EnumerateAllFilesByType(_currentFileType, _currentPage, _numberOfItems);
    // Items beyond the last file are hidden, not destroyed, so that a fuller page can use them
    // again.
    for (std::size_t i = 0; i < _items.size(); ++i) {
        if (i < files.size())
            _items[i]->Show(files[i], _pictures);
        else
            _items[i]->Reset();
    }
    _Message->Object().SetActive(files.empty());
    Languages::LanguagesController::Instance()->Translate(*_Message, WhyEmpty(_currentFileType));
    _Pages->SetActive(!files.empty());
    _PlaceToOpen->SetText(PlaceToOpen(_currentFileType));
    // Pages count from 0 inside and from 1 for the user: page 0 of 3 reads "1/3". Without files
    // the counter is hidden by the line for _Pages above.
    _pageText->SetText(std::to_string(_currentPage + 1) + "/" + std::to_string(pages));
    _previousPageButton->SetInteractable(_currentPage > 0);
    _nextPageButton->SetInteractable(_currentPage + 1 < pages);
}

void UserAssetsUIManager::AskToDelete(const CommonFile& file) {
    DialogueUIManager& dialogue = *DialogueUIManager::Instance();
    // The answers keep a copy of the file, because its item may show another one by the time the
    // user decides.
    const auto here = [this, file] { DeleteLocalEntry(*file._AssetFile); };
    const auto there = [this, file] { DeleteCloudEntry(*file._FileData); };
    const std::string& name = file.Name();
    if (!file._IsRemoteAndLocal())
        return dialogue.OpenYesNoDialogue(file._IsLocal() ? "QX0462" : "QX0463",
                                          file._IsLocal() ? Action<>(here) : Action<>(there), {}, {},
                                          "QX0301", "#name#", "#name#", name);
    // The cloud's copy goes only after the local one has been deleted; if that fails, it stays.
    const auto both = [this, file, there] { DeleteLocalEntry(*file._AssetFile, there); };
    dialogue.OpenMultipleAnswerDialogue(
        "QX0464", {{{"QX0465", here}, {"QX0466", there}, {"QX0467", both}, {"QX0301", {}}}}, "#name#",
        "#name#", name);
}

void UserAssetsUIManager::DeleteLocalEntry(const AssetFile& file, Action<> onDeleted) {
    // On failure the reason is shown and onDeleted isn't called, which is what keeps the second
    // step of deleting both from running.
    const Result<> deleted = UserAssetsManager::Instance()->DeleteLocalAssetFile(file._Name, file._FileType);
    if (!deleted)
        return DialogueUIManager::Instance()->OpenOkDialogue(deleted.Why());
    After("QX0454")();
    onDeleted();
}

void UserAssetsUIManager::DeleteCloudEntry(const FileData& file) {
    LoadingUIManager::Instance()->Cover();
    UserAssetsManager::Instance()->DeleteCloudFile(
        file.name, file.file_type,
        [gone = After("QX0455"), stays = After("QX0456")](const Result<>& deleted) {
            Uncover();
            (deleted ? gone : stays)();
        });
}

void UserAssetsUIManager::UploadEntry(const AssetFile& file) {
    // The uploaded record isn't needed, as the refresh asks the store again.
    CloudTransfers::Upload(file, [end = After("QX0457")](const FileData&) { end(); }, {});
}

void UserAssetsUIManager::DownloadEntry(const FileData& file) {
    CloudTransfers::Download(file, [end = After("QX0447")](const AssetFile&) { end(); });
}

Action<> UserAssetsUIManager::After(const char* toast) {
    // The toast is told even when the window is gone. Its id is kept as a bare pointer, so it must
    // outlive the action, as the literals passed here do.
    return [self = Handle(this), toast] {
        Tell(toast);
        if (self)
            self->RefreshItems();
    };
}

void UserAssetsUIManager::OpenFileBrowser() {
    // The choice may come after the window is gone, hence the Handle.
    _FileBrowser->Choose({.canOpen = CouldBeSlice, .title = "QX0485"},
                         [self = Handle(this)](const std::filesystem::path& folder) {
                             if (self)
                                 self->ImportFolder(folder);
                         });
}

void UserAssetsUIManager::ImportFolder(const std::filesystem::path& folder) {
    AnalyticsManager::RegisterEntry("AssetsManagement/DICOM/Import");
    const std::string name = DatasetNameOf(folder);
    // A new name is imported without asking, and with Keep. Replace is used only after the user
    // has agreed to it.
    if (!UserAssetsManager::Instance()->LocalAssetFileExists(name, Datasets))
        return Import(folder, Existing::Keep);
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        "QX0303", [this, folder] { Import(folder, Existing::Replace); }, {}, {}, {}, "#name#", "#name#",
        name);
}

void UserAssetsUIManager::Import(const std::filesystem::path& folder, Existing existing) {
    LoadingUIManager::Instance()->Cover("QX0340");
    // Takes the cover away first, whatever the outcome, so that the dialogue or the news isn't
    // left behind it. What was lacking is told even without a window; only the jump to the new
    // dataset needs one.
    const auto end = [self = Handle(this)](const Result<VolumeDatasetRef>& imported) {
        Uncover();
        if (!imported)
            return DialogueUIManager::Instance()->OpenOkDialogue(imported.Why());
        TellWhatLacked(**imported);
        if (self)
            self->ShowImported((*imported)->DatasetName);
    };
    CoroutineInvoker::Instance()->Start(ImportDataset(folder, existing, _TempVolume, end));
}

/// It may be on another page.
void UserAssetsUIManager::ShowImported(const std::string& name) {
    // One huge page holds all datasets, so a position in this list can be turned into a page
    // number.
    const std::vector<CommonFile> all =
        UserAssetsManager::Instance()->EnumerateAllFilesByType(Datasets, 0, INT_MAX);
    // An import is a local file, so entries that are only in the cloud are passed over even if
    // they have the same name.
    const auto found = std::ranges::find_if(
        all, [&](const CommonFile& file) { return file._AssetFile && file._AssetFile->_Name == name; });
    // With 15 on a page, position 31 is on page 2. If the name isn't found, the position equals
    // the number of files, and RefreshItems brings a page beyond the end back to the last one.
    ShowPage(int(found - all.begin()) / _numberOfItems);
}
