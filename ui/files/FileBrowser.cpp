/*
 * Lets the user walk through folders and hands the chosen path to a callback. Choose stores the
 * request and calls GoTo, which reads the folder in a task; ShowFolder turns the result into
 * _entries, and the list asks ShowRow for its rows by index. A row without a count has AskFor look
 * at the files in a further task, whose answer refreshes the list. The indexes in rows, in _chosen
 * and in those answers refer to _entries, so they hold just until the next listing.
 */
#include "ui/files/FileBrowser.h"

#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/UserFolders.h"
#include "engine/ui/Canvas.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowDragger.h"

using namespace Engine;
using Brantor::AppUIManager;
using Brantor::Platform;
using std::filesystem::path;

namespace {

constexpr float Faint = 0.38f;

void Translate(const SceneObject& element, const std::string& textId) {
    // Inactive labels count too, since Choose sets the submit text before it opens the panel.
    Languages::LanguagesController::Instance()->Translate(*element.FindInChildren<Label>(Inactive::Include),
                                                          textId);
}

} // namespace

void FileBrowser::Choose(Request request, Action<const path&> onChosen, Action<> onCancelled) {
    // A request for a file stays with this window either way, as the system's dialogue is asked
    // for folders alone.
    if (request.picks == Picks::Folder && !SeesUserFolders())
        return ChooseInSystem(std::move(onChosen), std::move(onCancelled));
    // The exchange gives the old value, so the elements are made on the first call and reused
    // later.
    if (!std::exchange(_hasElements, true))
        CreateElements();
    _request = std::move(request);
    _onChosen = std::move(onChosen);
    _onCancelled = std::move(onCancelled);
    Languages::LanguagesController::Instance()->Translate(*_title, _request.title);
    Translate(_Submit->Object(), _request.submit);
    GoTo(!_request.folder.empty() ? _request.folder : !_folder.empty() ? _folder : HomeFolder());
    Transform().SetSiblingIndex(int(Transform().Parent()->Children().size()));
    OpenPanel(false);
}

// A failure is shown to the user and then ends as a cancellation, so the caller still hears about
// it. The callbacks are captured by copy because onCancelled is also passed on by itself.
void FileBrowser::ChooseInSystem(Action<const path&> onChosen, Action<> onCancelled) {
    AskForFolder(
        [=](const Result<path>& chosen) {
            if (chosen)
                return onChosen(*chosen);
            DialogueUIManager::Instance()->OpenOkDialogue(chosen.Why());
            onCancelled();
        },
        onCancelled);
}

void FileBrowser::CreateElements() {
    AppUIManager& elements = *AppUIManager::Instance();
    const UIInitializationSettings& data = UIData();
    elements.CreateTextLabel(
        data._LabelTemplate, *_TitleRect->Parent(), "", data._HeaderTextSettings, _TitleRect, "",
        [&](ItemTextInfo& title) {
            _title = title._LabelText;
            KeepPainted(title);
        },
        true);
    const auto addButton = [&](const Rect& place, const char* icon, Action<> onClicked) {
        elements.CreateIconButton(data._MenuButtonTemplate, *place->Parent(), icon, "", ItemStatus::Active,
                                  std::move(onClicked), place, KeepPainted);
    };
    addButton(_CloseRect, "I0120", [this] { Cancel(); });
    addButton(_UpRect, "arrow-up", [this] { GoTo(_folder.parent_path()); });
    addButton(_HomeRect, "home", [this] { GoTo(HomeFolder()); });
    elements.CreateInputfieldItem(data._InputfieldTemplate, *_PathRect->Parent(), "", {}, _PathRect,
                                  [&](InputFieldInfo& field) {
                                      _path = field._InputField;
                                      KeepPainted(field);
                                  });
    // The callback above has set _path by now; the elements have to be created before anything
    // uses it.
    _path->OnSubmitted.Add(*this, [this](const std::string& text) { GoToTyped(text); });
    Translate(_Cancel->Object(), "QX0301");
    _Cancel->OnClicked.Add(*this, [this] { Cancel(); });
    _Submit->OnClicked.Add(*this, [this] { Submit(); });
    _List->OnShowRow = [this](SceneObject& row, int index) { ShowRow(*row.Get<FileRow>(), index); };
    if (Platform::Current().WindowsCanBeDragged())
        Object().Add<WindowDragger>().InitializeOnSelf(Canvas::Of(Transform())->Object().Get<AnchoredRect>(),
                                                       true);
}

void FileBrowser::GoToTyped(const std::string& text) {
    // "~/scans" leaves "/scans", and relative_path makes that "scans". Without it the absolute
    // right side would replace the home folder instead of extending it.
    const path typed =
        text.starts_with('~') ? HomeFolder() / path(text.substr(1)).relative_path() : path(text);
    // A relative text starts at the shown folder: ".." typed in "/data/a" gives "/data/a/..",
    // which GoTo shortens to "/data".
    GoTo(typed.is_absolute() ? typed : _folder / typed);
}

void FileBrowser::GoTo(path folder) {
    _folder = folder.lexically_normal();
    // "/data/a/" has no file name, and its parent_path is "/data/a". Left as it was, the up button
    // would merely take off the separator. The root has no file name either and must stay.
    if (!_folder.has_filename() && _folder != _folder.root_path())
        _folder = _folder.parent_path(); // without the separator at its end
    _path->SetTextWithoutNotify(_folder.string());
    _listing = Errand(*this);
    // Task and answer share this result, so it lives as long as either needs it. It stays empty if
    // reading throws, which the answer turns into an error.
    const auto found = std::make_shared<std::optional<Result<std::vector<FolderList::Entry>>>>();
    // When a folder is wanted, no filter is passed and all files that aren't hidden are listed, as
    // a hint to what the folder holds.
    const FolderList::CanOpen keepsFile =
        _request.picks == Picks::File ? _request.canOpen : FolderList::CanOpen();
    Runtime::Current().Tasks().Run(
        [found, folder = _folder, keepsFile] { *found = FolderList::Read(folder, keepsFile); },
        _listing.Answer([this, found](std::exception_ptr) {
            ShowFolder(*found ? std::move(**found) : Error("It can't be read"));
        }));
}

void FileBrowser::ShowFolder(const Result<std::vector<FolderList::Entry>>& found) {
    _entries.clear();
    _chosen = -1;
    if (found) {
        for (const FolderList::Entry& entry : *found)
            _entries.push_back({entry, {}});
    }
    _List->Show(int(_entries.size()), UIData()._VerticalItemSize);
    // A failed reading leaves _entries empty as well, so the message appears in both cases and
    // only its text differs.
    _Message->Object().SetActive(_entries.empty());
    Languages::LanguagesController::Instance()->Translate(*_Message, found ? "This folder is empty."
                                                                           : "This folder can’t be read.");
}

void FileBrowser::ShowRow(FileRow& row, int index) {
    // Rows are used again for other entries. The handler is added once, while the index is still
    // -1, and reads the index at the click, not the one from now.
    if (row.index < 0)
        row._Button->OnClicked.Add(*this, [this, row = Handle(&row)] { ClickRow(row->index); });
    row.index = index;
    const Shown& entry = _entries[std::size_t(index)];
    row._Name->SetText(entry.name);
    row._Icon->SetSprite(AppUIManager::Instance()->GetWhiteIcon(entry.isFolder ? "I0019" : "file"));
    row._Button->SetInteractable(entry.isFolder || _request.picks == Picks::File);
    row._Chosen->SetActive(index == _chosen);
    // AskFor writes 0 into this same entry at once, so the lines below draw it as having no files
    // until the answer comes.
    if (!entry.files)
        AskFor(index);
    const int files = entry.files.value_or(0);
    // Folders are never faint. A file has a count of 1 or 0, which decides its look but isn't
    // written out; a folder with 12 files shows "12".
    row._Content->SetAlpha(entry.isFolder || files > 0 ? 1 : Faint);
    row._Count->SetText(entry.isFolder && files > 0 ? std::to_string(files) : "");
}

void FileBrowser::AskFor(int index) {
    Shown& entry = _entries[std::size_t(index)];
    // Set before the task starts, or each redrawing of the row would start another one.
    entry.files = 0;
    if (!_request.canOpen)
        return;
    const auto files = std::make_shared<int>(0);
    Runtime::Current().Tasks().Run(
        [files, isFolder = entry.isFolder, file = _folder / entry.name, canOpen = _request.canOpen] {
            *files = isFolder ? FolderList::CountFiles(file, canOpen) : int(canOpen(file));
        },
        _listing.Answer([this, index, files](std::exception_ptr) {
            // The entry already says 0, so there is nothing to redraw.
            if (*files == 0)
                return;
            _entries[std::size_t(index)].files = *files;
            _List->Refresh();
        }));
}

void FileBrowser::ClickRow(int index) {
    const Shown& entry = _entries[std::size_t(index)];
    if (entry.isFolder)
        return GoTo(_folder / entry.name);
    _chosen = index;
    _List->Refresh();
}

void FileBrowser::Submit() {
    // With folders _chosen stays -1, because ShowRow makes file rows unclickable; the shown folder
    // is then the answer.
    if (_request.picks == Picks::File && _chosen < 0)
        return;
    ClosePanel(false);
    _onChosen(_chosen < 0 ? _folder : _folder / _entries[std::size_t(_chosen)].name);
}

void FileBrowser::Cancel() {
    ClosePanel(false);
    _onCancelled();
}
