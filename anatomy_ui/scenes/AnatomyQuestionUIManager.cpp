/*
 * Runs the window in which a question is written, and the list of questions in the scenes window.
 * Clicks go to `AnatomyQuestionManager`, which answers through the events bound in `FollowStore`:
 * a row appears when an answer has been added, and the window closes once the question has been
 * saved. The list is kept in `_questions`; `ListQuestions` compares it with the store and
 * `ShowQuestions` hands its items to the grid. `Begin` has to find both windows, or nothing is
 * bound at all.
 */
#include "anatomy_ui/scenes/AnatomyQuestionUIManager.h"

#include "accounts/files/FileFolders.h"
#include "accounts/files/UserAssetsManager.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "engine/Runtime.h"
#include "engine/files/Xml.h"
#include "interaction/parts/PartToolsManager.h"
#include "scenes/AnatomyQuestionData.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "scenes/Workspace.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowHeader.h"

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Anatomy;

namespace {

AnatomyQuestionManager& Questions() { return *WorkSpaceSceneManager::Instance()->_AnatomyQuestionManager; }

void Translate(Label& label, const std::string& textId) {
    Languages::LanguagesController::Instance()->Translate(label, textId);
}

// A document that could not be read or parsed hands on its own error, so the caller learns the
// first thing that went wrong.
Result<Picture> PictureIn(const Result<std::string>& document) {
    const Result<AnatomyQuestionMetaData> metaData =
        document ? FromXml<AnatomyQuestionMetaData>(*document, AnatomyQuestionMetaData::RecordName)
                 : Error(document.Why());
    if (!metaData)
        return Error(metaData.Why());
    return ReadPicture(std::string(metaData->_ImageBytes.begin(), metaData->_ImageBytes.end()));
}

} // namespace

Handle<AnatomyQuestionUIManager> AnatomyQuestionUIManager::Instance() {
    return Runtime::Current().Single<AnatomyQuestionUIManager>();
}

Routine AnatomyQuestionUIManager::Begin() {
    const Handle<CanvasUIReferencesHolder> windows = CanvasUIReferencesHolder::s_Instance();
    _anatomyQuestionPanel = PanelOf<AnatomyQuestionPanel>(windows->_AnatomyQuestionPanel);
    _anatomyScenesPanel = PanelOf<AnatomyScenesPanel>(windows->_ScenesPanel);
    if (!_anatomyQuestionPanel || !_anatomyScenesPanel)
        co_return;
    InitializeQuestionPanel();
    Translate(*_anatomyScenesPanel->_QuestionsMessage, "No questions yet");
    Translate(*_anatomyScenesPanel->_CreateQuestionRect->Object().FindInChildren<Label>(Inactive::Include),
              "QX0451");
    _anatomyScenesPanel->_CreateQuestionRect->OnClicked.Add(*this, [this] { AskForName(); });
    FollowStore();
    ListQuestions();
    UserAssetsManager::Instance()->OnStorageUpdated.Add(
        *this, [this](std::int64_t) { ListQuestions(); }); // the cloud may have others by now
    co_await NextFrame();
    _anatomyQuestionPanel->ForceClosePanel(false);
}

Routine AnatomyQuestionUIManager::End() {
    Runtime::Current().Drop<AnatomyQuestionUIManager>(); // with what it has bound
    co_await NextFrame();
}

void AnatomyQuestionUIManager::InitializeQuestionPanel() {
    AnatomyQuestionPanel& panel = *_anatomyQuestionPanel;
    // The title stays empty here; `OpenOrClosePanel` writes the name of the question into it.
    // Closing by the header does the same as the cancel button.
    _TitleText = SetUpHeader(panel, {panel._TitleRect, panel._ExitButtonRect}, "", [this] { Cancel(); });
    const auto setUp = [this](Button& button, const char* textId, Action<> onClicked) {
        Translate(*button.Object().FindInChildren<Label>(), textId);
        button.OnClicked.Add(*this, std::move(onClicked));
    };
    setUp(*panel.AddSelectionButtonRect, "QX0453", [] { Questions().AddPossibleAnswer(); });
    setUp(*panel.SubmitRectButton, "QX0173", [] { Questions().SaveOrModifyAnatomyQuestion(); });
    setUp(*panel.CancelRectButton, "QX0301", [this] { Cancel(); });
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    // Only selected parts can become answers, so the button follows the selection. It is called
    // once by hand, as the event tells only of later changes. Its owner is the button, not this
    // manager, so it captures handles alone.
    const auto follow = [add = panel.AddSelectionButtonRect, selection] {
        add->SetInteractable(selection->AreAnyPartsSelected());
    };
    follow();
    selection->OnSelectionChange.Add(*panel.AddSelectionButtonRect, follow);
}

void AnatomyQuestionUIManager::FollowStore() {
    AnatomyQuestionManager& questions = Questions();
    questions.OnAnswerAdded.Add(*this, [this](const std::string& id) { CreateSelectedObjectButton(id); });
    questions.OnAnswerRepeated.Add(
        *this, [] { ToastMessageUIManager::Instance()->ShowToastTranslatedMessage("QX0468", 1); });
    questions.OnQuestionSaved.Add(*this, [this](const std::string& name) {
        // Closes the panel directly: `Cancel` would also cancel the question in the store.
        OpenOrClosePanel("", false);
        TakeSaved(name);
    });
    // The window stays open with its rows, so the user can change something and save again.
    questions.OnSaveFailed.Add(
        *this, [](const std::string& why) { DialogueUIManager::Instance()->OpenOkDialogue(why); });
}

void AnatomyQuestionUIManager::AskForName() {
    const auto write = [this](const std::string& name) {
        // Without a name the question gets one made from the time.
        Write(name.empty() ? Workspace::NameByTime("QuestionAnatomy") : name);
    };
    DialogueUIManager::Instance()->AskForName("QX0452", write, [](const std::string& name) {
        return Questions().QuestionFileExists(name) ? nullptr : FileFolders::WhyNot(name);
    });
}

// Opening clears the rows, so it comes before the store begins the question and can report
// answers.
void AnatomyQuestionUIManager::Write(const std::string& name) {
    OpenOrClosePanel(name, true);
    Questions().CreateQuestion(name);
}

// Begins like a new question of that name and then loads the saved one into it.
void AnatomyQuestionUIManager::Modify(const std::string& name) {
    Write(name);
    // The cover is laid as the callback is made, before loading begins, and taken away when the
    // result is there. By then the manager may have been dropped, hence the handle.
    Questions().ModifyOrLoadQuestion(
        name, [self = Handle(this), uncover = CoverUntilDone()](const Result<>& result) {
            if (!self)
                return;
            uncover();
            if (result)
                return;
            // A question that could not be loaded must not stay open as an empty one, which could
            // be saved over the old.
            self->Cancel();
            DialogueUIManager::Instance()->OpenOkDialogue("QX0346");
        });
}

void AnatomyQuestionUIManager::Cancel() {
    OpenOrClosePanel("", false);
    Questions().CancelAnatomyQuestion();
}

// The title counts only for opening. Both ways clear the rows, so no answers of one question
// remain for the next.
void AnatomyQuestionUIManager::OpenOrClosePanel(const std::string& title, bool isOpen) {
    const Handle<ModelUIManager> menu = ModelUIManager::s_Instance();
    if (isOpen) {
        _TitleText->_LabelText->SetText(title);
        // The scenes make way for the systems, where the parts of the answers are selected.
        menu->Switch("Scenes", false);
        AnatomyModule::Instance()->FunctionsListener("Systems", true);
    }
    menu->MakeRoom("Question", ModelUIManager::Left, isOpen);
    ClearSelectionButtonList();
    _anatomyQuestionPanel->SetPanelActive(isOpen, false);
    // Locked while a question is open and freed when it closes. A function that the menu does not
    // have is passed over.
    for (const char* function : {"Scenes", "Microscopic", "Actions", "Diagram", "Topographic"}) {
        if (const auto* toggle = menu->_LeftPanelToggles.Find(function))
            (*toggle)->SetInteractable(!isOpen);
    }
}

void AnatomyQuestionUIManager::CreateSelectedObjectButton(const std::string& id) {
    SceneObject& row = _anatomyQuestionPanel->_SelectedObjectItem.Instantiate(
        _anatomyQuestionPanel->Object().Scene(), &*_anatomyQuestionPanel->_SelectedObjectButtonHolder);
    // The name ties the row to its answer; `DeleteSelectionButton` finds it by this.
    row.SetName(id);
    const SelectedObjectItem& item = *row.Get<SelectedObjectItem>();
    Translate(*item._SelectedButtonNameRect, id);
    AppUIManager::Instance()->CreateMenuButton(
        _anatomyQuestionPanel->_BadgeTemplate, row.Transform(), "I0116", "", ItemStatus::Active,
        [this, id] {
            // Removing takes the id out of the store and the row out of the window here, whereas
            // adding waits for the event of the store.
            Questions().RemoveId(id);
            DeleteSelectionButton(id);
        },
        item._DeleteButtonRect, KeepPainted, {}, 3);
    _SelectedButtonsList.push_back(row);
}

void AnatomyQuestionUIManager::DeleteSelectionButton(const std::string& id) {
    std::erase_if(_SelectedButtonsList, [&](const Handle<SceneObject>& row) {
        // Compared before the row is destroyed, and kept, so that the row isn't touched
        // afterwards.
        const bool goes = row->Name() == id;
        if (goes)
            row->Destroy();
        return goes;
    });
}

void AnatomyQuestionUIManager::ClearSelectionButtonList() {
    for (const Handle<SceneObject>& row : _SelectedButtonsList)
        row->Destroy();
    _SelectedButtonsList.clear();
}

void AnatomyQuestionUIManager::ListQuestions() {
    BringUpToDate(_questions, Questions().AllQuestions(),
                  [this](Question& question) { question.item = CreateQuestionXmlButton(question.file); });
    // Needed at the end even if items have shown themselves: one whose data came at once was not
    // yet in `_questions` at that moment.
    ShowQuestions();
}

// An item is shown at once, with a reader that only fails, and gets its real one when the metadata
// has been found.
AnatomyQuestionUIManager::Item AnatomyQuestionUIManager::CreateQuestionXmlButton(const CommonFile& file) {
    const auto fetch = [this, file] {
        // Only a question that is not on this device has to be loaded; for a local one the click
        // does nothing here.
        if (!file._AssetFile)
            Questions().DownLoadQuestion(file.Name(), [self = Handle(this), name = file.Name()] {
                if (self)
                    self->TakeSaved(name);
            });
    };
    const auto item = std::make_shared<ThumbnailGrid::Item>(
        file.Name(), fetch, [this, file](ItemButtonInfo& button) { FillItem(button, file); },
        [] { return Result<Picture>(Error("It hasn't come yet")); });
    // The weak pointer lets an item go that has been replaced while its data was sought; a strong
    // one would keep it alive and fill it for nothing.
    Questions().FindMetaData(file, [self = Handle(this), item = std::weak_ptr(item)](const auto& read) {
        const Item found = item.lock();
        if (!self || !found)
            return; // it has been changed meanwhile
        // The document is read only when the picture is asked for. The reader is set before the
        // list is shown again, so that the new one is used.
        found->readPicture = [read] { return PictureIn(read()); };
        found->Drop();
        self->ShowQuestions();
    });
    return item;
}

// Saving under the same name changes the content but not the name, so the item is made anew here.
// A question that is new or was only remote is left to `ListQuestions`.
void AnatomyQuestionUIManager::TakeSaved(const std::string& name) {
    for (Question& question : _questions) {
        if (question.file._AssetFile && question.file.Name() == name)
            question.item = CreateQuestionXmlButton(question.file);
    }
    ListQuestions();
}

void AnatomyQuestionUIManager::ShowQuestions() {
    ThumbnailGrid::Items items;
    for (const Question& question : _questions) {
        if (question.item) // else it is just being made
            items.push_back(question.item);
    }
    _anatomyScenesPanel->_QuestionAnatomyContent->Show(std::move(items));
}

void AnatomyQuestionUIManager::FillItem(ItemButtonInfo& item, const CommonFile& file) {
    // The actions below copy the name, since they run long after this call, when `file` may have
    // gone.
    const std::string& name = file.Name();
    const bool isLocal = file._AssetFile.has_value(), isRemote = file._FileData.has_value();
    // Remote work may end after the manager has been dropped, so it holds a handle.
    const auto update = [self = Handle(this)] {
        if (self)
            self->ListQuestions();
    };
    const auto add = [&](const char* icon, Action<> onClicked) {
        _anatomyScenesPanel->AddBadge(item, *item._ButtonsLayout, icon, std::move(onClicked));
    };
    // The badges depend on where the file lies. On the device only, with a cloud, it gets delete,
    // edit and upload; in both places delete, edit and remote delete; in the cloud only remote
    // delete and the download sign.
    item.FillWithPicture();
    if (isLocal) {
        add("I0116", [this, name] { AskToDelete(name); });
        add("edit", [this, name] { Modify(name); });
    }
    if (isRemote)
        add("I0132", [name, update] { Questions().DeleteRemoteFile(name, update); });
    else if (UserAssetsManager::Instance()->HasCloud())
        add("I0109", [name, update] { Questions().UploadAnatomyQuestion(name, update); });
    if (!isLocal)
        _anatomyScenesPanel->AddDownloadSign(item);
}

void AnatomyQuestionUIManager::AskToDelete(const std::string& name) {
    const auto remove = [this, name] {
        // If the file can't be deleted, the reason is shown and the list stays as it is.
        if (const Result<> deleted = Questions().DeleteLocalFile(name); !deleted)
            return DialogueUIManager::Instance()->OpenOkDialogue(deleted.Why());
        ListQuestions();
        ToastMessageUIManager::Instance()->ShowToastTranslatedMessage("QX0454", 1);
    };
    DialogueUIManager::Instance()->OpenYesNoDialogue("QX0372", remove, {}, {}, {}, "#name#", "#name#", name);
}
