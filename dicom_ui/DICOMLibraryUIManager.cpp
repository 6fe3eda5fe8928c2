#include "dicom_ui/DICOMLibraryUIManager.h"

#include "core/Platform.h"
#include "core/util/AnalyticsManager.h"
#include "core/util/HelperFunctions.h"
#include "dicom/DICOMLoader.h"
#include "dicom/SeriesImport.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Json.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/themes/ThemeManager.h"

#include <memory>
#include <optional>

using namespace Engine;
using namespace Brantor;
using Existing = DICOMLibraryManager::Existing;

namespace {

constexpr const char* Function = "Library";

void KeepPainted(UIInfoBase& element) { ThemeManager::Instance()->KeepPainted(element); }

std::string Translated(const std::string& textId) {
    return Languages::LanguagesController::Instance()->ReturnTranslationofId(textId);
}

void OpenLoadingScreen(const std::string& textId = {}) {
    LoadingUIManager::Instance()->OpenLoadingScreen(false, "", textId.empty() ? "" : Translated(textId));
}

/// Reads the picture beside the frame loop. An item without one stays dark.
void ShowThumbnail(Handle<Image> image, std::function<VolumeDatasetMetaData()> readMetaData) {
    const auto picture = std::make_shared<std::optional<Picture>>();
    Runtime::Current().Tasks().Run([=] { *picture = readMetaData().Thumbnail(); },
                                   [image, picture](std::exception_ptr) {
                                       if (!image || !*picture)
                                           return;
                                       image->SetSprite(
                                           HelperFunctions::CreateThumbnail(std::move(**picture)));
                                       image->Object().SetActive(true);
                                   });
}

VolumeDatasetMetaData ReadMetaData(const AssetFile& file) {
    const Result<std::string> text = file.GetMetaDataString();
    const auto metaData =
        text ? FromJson<VolumeDatasetMetaData>(*text) : Result<VolumeDatasetMetaData>(Error(text.Why()));
    return metaData ? *metaData : VolumeDatasetMetaData();
}

} // namespace

Routine DICOMLibraryUIManager::Begin() {
    _DICOMLibraryPanel =
        DICOMUIManager::instance()->Window<DICOMLibraryPanel>(&DICOMUIManager::_DICOMLibraryPanel);
    _library = DICOMLibraryManager::Instance();
    SetUpWindow();
    for (const DICOMLibraryManager::DefaultDICOM& dataset : _library->_DefaultDICOMFiles())
        AddDefault(dataset);
    for (const AssetFile& file : _library->LocalDICOMFiles())
        AddLocal(file);
    ShowWhetherEmpty();
    _library->OnStored.Add(*this, [this](const AssetFile& file) { AddLocal(file); });
    DICOMLoader::Instance()->OnShown.Add(*this, [](const DICOMInformationRef& information) {
        if (!information && !Platform::Current()._IsVR())
            DICOMUIManager::instance()->Switch(Function, false);
    });
    co_await NextFrame();
}

Routine DICOMLibraryUIManager::End() {
    Runtime::Current().Drop<DICOMLibraryUIManager>(); // with what it has bound
    co_await NextFrame();
}

void DICOMLibraryUIManager::SetUpWindow() {
    DICOMLibraryPanel& panel = *_DICOMLibraryPanel;
    DICOMUIManager::instance()->SetUpWindow(
        panel, Function, {panel._WindowTitleRect, panel._CloseLibraryButtonPosition, nullptr}, "QX0423");
    Button& import = *panel._OpenBrowserButton;
    import.Object().SetActive(!Platform::Current()._IsVRStandAlone());
    Languages::LanguagesController::Instance()->Translate(*import.Object().FindInChildren<Label>(), "QX0295");
    import.OnClicked.Add(*this, [this] { OpenBrowser(); });
    Languages::LanguagesController::Instance()->Translate(*panel._Message, "QX0485");
}

void DICOMLibraryUIManager::ShowWhetherEmpty() {
    _DICOMLibraryPanel->_Message->Object().SetActive(_localItems.IsEmpty() && _defaultItems.IsEmpty());
}

void DICOMLibraryUIManager::OpenBrowser() {
    DICOMUIManager::instance()->_FileBrowser->Choose(
        {.canOpen = CouldBeSlice, .title = "QX0485", .submit = "QX0295"},
        [self = Handle(this)](const std::filesystem::path& folder) {
            if (self)
                self->ImportFolder(folder);
        });
}

void DICOMLibraryUIManager::ImportFolder(const std::filesystem::path& chosen) {
    AnalyticsManager::RegisterEntry("Dicom/Import");
    const std::filesystem::path folder = chosen.has_filename() ? chosen : chosen.parent_path();
    const std::string name = folder.filename().string();
    if (!_library->HasLocalFile(name))
        return Import(folder, Existing::Keep);
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        "QX0373", [this, folder] { Import(folder, Existing::Replace); }, {}, {}, {}, name, "#name#", name);
}

void DICOMLibraryUIManager::Import(const std::filesystem::path& folder, Existing existing) {
    OpenLoadingScreen();
    _library->Import(folder, existing);
}

ItemButtonInfo& DICOMLibraryUIManager::CreateItem(const std::string& name, Action<> onClicked) {
    SceneObject& item = AppUIManager::Instance()->CreateItemButton(
        _DICOMLibraryPanel->_ItemTemplate, *_DICOMLibraryPanel->_DICOMButtonsContainer, "", "",
        std::move(onClicked), _DICOMLibraryPanel->_DICOMButtonRect, [&name](ItemButtonInfo& info) {
            info._Foreground->Object().SetActive(false); // until there is a picture
            info._Label->SetActive(true);
            info._LabelText->SetText(name); // the user's own word, which is never translated
            info.ActivateBorderOnHover();
            KeepPainted(info);
        });
    item.SetName(name);
    return *item.Get<ItemButtonInfo>();
}

void DICOMLibraryUIManager::AddDefault(const DICOMLibraryManager::DefaultDICOM& dataset) {
    ItemButtonInfo& item = CreateItem(dataset.name, [this, name = dataset.name] { LoadDefault(name); });
    ShowThumbnail(item._Foreground, [metaData = dataset.metaData] { return metaData; });
    _defaultItems[dataset.name] = item;
}

void DICOMLibraryUIManager::AddLocal(const AssetFile& file) {
    const std::string& name = file._Name;
    RemoveLocal(name);
    ItemButtonInfo& item = CreateItem(name, [this, name] { LoadLocal(name); });
    SceneObject& bin = AppUIManager::Instance()->CreateMenuButton(
        _DICOMLibraryPanel->_BadgeTemplate, *item._ButtonsLayout, "I0116", "", ItemStatus::Active,
        [this, name] { ConfirmDICOMDeletion(name); }, item._ButtonPosition, KeepPainted, {}, 3);
    if (constexpr float ForFingers = 1.6f; Platform::Current()._IsMobile())
        bin.Get<AnchoredRect>()->SetSize(ForFingers * item._ButtonPosition->Size());
    ShowThumbnail(item._Foreground, [file] { return ReadMetaData(file); });
    _localItems[name] = item;
    if (const auto* sample = _defaultItems.Find(name))
        (*sample)->Object().SetActive(false);
    ShowWhetherEmpty();
}

void DICOMLibraryUIManager::RemoveLocal(const std::string& name) {
    if (const auto* item = _localItems.Find(name))
        (*item)->Object().Destroy();
    _localItems.Erase(name);
    if (const auto* sample = _defaultItems.Find(name))
        (*sample)->Object().SetActive(true);
    ShowWhetherEmpty();
}

void DICOMLibraryUIManager::LoadLocal(const std::string& name) {
    AnalyticsManager::RegisterEntry("Dicom/File/LocalLoad");
    OpenLoadingScreen("QX0337");
    _library->LoadDICOMFile(name);
}

void DICOMLibraryUIManager::LoadDefault(const std::string& name) {
    if (NetworkManager::Instance()->CheckIfRoom())
        return DialogueUIManager::Instance()->OpenOkDialogue("Can't Use Default Models in Room");
    OpenLoadingScreen();
    _library->LoadDefaultDICOMFile(name);
}

void DICOMLibraryUIManager::ConfirmDICOMDeletion(const std::string& name) {
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        "QX0372", [this, name] { Delete(name); }, {}, {}, {}, name, "#name#", name);
}

void DICOMLibraryUIManager::Delete(const std::string& name) {
    if (const Result<> deleted = _library->DeleteDICOMFile(name))
        RemoveLocal(name);
    else
        DialogueUIManager::Instance()->OpenOkDialogue(deleted.Why());
}
