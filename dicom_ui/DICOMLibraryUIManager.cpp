/*
 * Connects the library window with DICOMLibraryManager, which does the loading and storing. Begin
 * fetches the window and the manager, sets up the fixed parts, lists the samples and then the
 * user's files, and binds the list to the load methods. Imports pass through ImportFolder, which
 * asks before it replaces something, and then Import. Files from the list, fetched files and
 * shared ones end in LoadLocal, samples in LoadDefault. Each path covers the screen before it
 * hands the work to the manager.
 */
#include "dicom_ui/DICOMLibraryUIManager.h"

#include "core/Platform.h"
#include "core/util/AnalyticsManager.h"
#include "core/util/Consts.h"
#include "dicom/DICOMLoader.h"
#include "dicom/SeriesImport.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Runtime.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"

using namespace Engine;
using namespace Brantor;
using Existing = DICOMLibraryManager::Existing;

namespace {

// The window is set up and switched off under this one name, so both uses have to agree.
constexpr const char* Function = "Library";

} // namespace

Routine DICOMLibraryUIManager::Begin() {
    _DICOMLibraryPanel =
        DICOMUIManager::instance()->Window<DICOMLibraryPanel>(&DICOMUIManager::_DICOMLibraryPanel);
    _library = DICOMLibraryManager::Instance();
    SetUpWindow();
    FileItems& items = *_DICOMLibraryPanel->_DICOMButtonsContainer;
    // The samples are added before the wait for the user's own files. Each click handler keeps its
    // own copy of the name, as the loop variable is gone by the time of a click.
    for (const DICOMLibraryManager::DefaultDICOM& dataset : _library->_DefaultDICOMFiles())
        items.AddSample(dataset.name, dataset.metaData, [this, name = dataset.name] { LoadDefault(name); });
    co_await items.List(std::string(Consts::DICOM_FILE_TYPE));
    items.OnChosen.Add(*this, [this](const AssetFile& file) { LoadLocal(file._Name, "QX0337"); });
    items.OnFetched.Add(*this,
                        [this](const AssetFile& file) { LoadLocal(file._Name, FileItems::OpeningFetched); });
    _library->OnStored.Add(*this, [&items](const AssetFile& file) { items.Add(file); });
    // A null information means that no saved view came with the volume. Outside VR the library
    // then closes; in VR it stays open.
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
    // Decides both whether the import button is active and which text the empty list shows, so
    // that the message doesn't speak of importing where that can't be done.
    const bool canImport = !Platform::Current()._IsVRStandAlone();
    Button& import = *panel._OpenBrowserButton;
    Languages::LanguagesController::Instance()->Translate(*import.Object().FindInChildren<Label>(), "QX0295");
    import.OnClicked.Add(*this, [this] { OpenBrowser(); });
    import.Object().SetActive(canImport);
    Languages::LanguagesController::Instance()->Translate(*panel._Message,
                                                          canImport ? "QX0485" : "No files yet");
}

void DICOMLibraryUIManager::OpenBrowser() {
    DICOMUIManager::instance()->_FileBrowser->Choose(
        {.canOpen = CouldBeSlice, .title = "QX0485", .submit = "QX0295"},
        [self = Handle(this)](const std::filesystem::path& folder) {
            // The folder is chosen some time after this method has returned. The handle tells
            // whether the manager still exists by then; if not, the choice is dropped.
            if (self)
                self->ImportFolder(folder);
        });
}

// The dataset's name is derived from the folder. A new name is imported at once with
// Existing::Keep; a known one needs a yes first and is then imported with Existing::Replace.
void DICOMLibraryUIManager::ImportFolder(const std::filesystem::path& folder) {
    AnalyticsManager::RegisterEntry("Dicom/Import");
    const std::string name = DatasetNameOf(folder);
    if (!_library->HasLocalFile(name))
        return Import(folder, Existing::Keep);
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        "QX0373", [this, folder] { Import(folder, Existing::Replace); }, {}, {}, {}, name, "#name#", name);
}

void DICOMLibraryUIManager::Import(const std::filesystem::path& folder, Existing existing) {
    LoadingUIManager::Instance()->Cover();
    _library->Import(folder, existing);
}

bool DICOMLibraryUIManager::TakeShared(const AssetFile& file) {
    // The type is tested before anything is listed, so a false result leaves the window as it was
    // and the caller can offer the file elsewhere.
    if (file._FileType != Consts::DICOM_FILE_TYPE)
        return false;
    _DICOMLibraryPanel->_DICOMButtonsContainer->AddShared(file);
    LoadLocal(file._Name, FileItems::OpeningFetched);
    return true;
}

void DICOMLibraryUIManager::LoadLocal(const std::string& name, const char* description) {
    LoadingUIManager::Instance()->Cover(description);
    _library->LoadDICOMFile(name);
}

void DICOMLibraryUIManager::LoadDefault(const std::string& name) {
    // Refused before the screen is covered, so there is nothing to undo when the dialogue opens.
    if (NetworkManager::Instance()->CheckIfRoom())
        return DialogueUIManager::Instance()->OpenOkDialogue("Can't Use Default Models in Room");
    LoadingUIManager::Instance()->Cover();
    _library->LoadDefaultDICOMFile(name);
}
