/*
 * Holds the question that is being written, as a name and a list of part ids, and moves questions
 * between screen and storage. An engaged _fileName means that writing is going on; adding the
 * selection and saving do nothing without it. Saving drops answers that are no longer shown, takes
 * the scene and a picture, and ends the writing once the file is written. Loading reads in the
 * background, shows the scene, and then restores the answers if that question is the one being
 * written.
 */
#include "scenes/AnatomyQuestionManager.h"

#include "accounts/files/FileFolders.h"
#include "accounts/files/UserAssetsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/Consts.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/Files.h"
#include "engine/files/Xml.h"
#include "interaction/parts/PartToolsManager.h"
#include "scenes/AnatomyQuestionData.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "scenes/Workspace.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/NotSaved.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Anatomy;

namespace {

const std::string FileType(Consts::ANATOMY_QUESTION_FILE_TYPE);

std::vector<std::uint8_t> PictureOfView() {
    const std::optional<Picture> picture = Workspace::TakePicture();
    // Without a picture the bytes stay empty, and the question is saved all the same.
    const std::string png = picture ? ToPng(*picture) : "";
    return {png.begin(), png.end()};
}

} // namespace

bool AnatomyQuestionManager::IsOffered() {
    return Session::Current().QuestionAuthoringEnabled && !Platform::Current()._IsPhone();
}

FilesOfType AnatomyQuestionManager::Files() { return FilesOfType(FileType); }

void AnatomyQuestionManager::CreateQuestion(const std::string& name) {
    _fileName = name;
    _answers.clear();
}

void AnatomyQuestionManager::CancelAnatomyQuestion() {
    _fileName.reset();
    _answers.clear();
}

void AnatomyQuestionManager::AddPossibleAnswer() {
    if (!AnatomyQuestionIsActive())
        return;
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    if (!SelectionController::s_MultiSelectionEnabled())
        return AddId(selection->_SelectedPartId());
    // The loop runs over a vector of its own, so a handler of OnAnswerAdded may change the
    // selection meanwhile. Ids already in the list raise OnAnswerRepeated, one by one.
    for (const std::string& id : Names(selection->_SelectedPartsIds()))
        AddId(id);
}

void AnatomyQuestionManager::AddId(const std::string& id) {
    if (id.empty())
        return;
    if (std::ranges::find(_answers, id) != _answers.end())
        return OnAnswerRepeated();
    _answers.push_back(id);
    OnAnswerAdded(id);
}

void AnatomyQuestionManager::RemoveId(const std::string& id) { std::erase(_answers, id); }

void AnatomyQuestionManager::CheckIfPossibleAnswerExistsOnScene() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // An answer may be a piece of a part, so it is judged by the whole part that it belongs to.
    std::erase_if(_answers, [&](const std::string& id) { return !data->IsShown(data->WholePartOf(id)); });
}

void AnatomyQuestionManager::SaveOrModifyAnatomyQuestion() {
    if (!AnatomyQuestionIsActive())
        return;
    // Comes before the answers are copied into the question, so that none is stored whose part the
    // saved scene doesn't show.
    CheckIfPossibleAnswerExistsOnScene();
    const std::string name = *_fileName;
    // Shared, because the writer keeps it after this method has returned.
    const auto question = std::make_shared<const AnatomyQuestionData>(
        AnatomyQuestionData{_answers, WorkSpaceSceneManager::Instance()->SaveSceneData()});
    const AnatomyQuestionMetaData metaData{name, PictureOfView()};
    const auto onWritten = [self = Handle(this), name](const AssetFileTaskData& outcome) {
        // Switched off before the check of self, else the screen would stay on if the manager has
        // gone while the file was written.
        LoadingUIManager::Instance()->EnableLoadingScreen(false);
        if (!self)
            return;
        if (outcome._AssetFile) {
            self->CancelAnatomyQuestion();
            return self->OnQuestionSaved(name);
        }
        Log::Warning(outcome._Message);
        const bool isTaken = outcome._State == AssetFileTaskState::NameExistsError;
        self->OnSaveFailed(isTaken ? "QX0365" : NotSaved::Text(outcome._Message));
    };
    using Existing = UserAssetsManager::Existing;
    LoadingUIManager::Instance()->EnableLoadingScreen(true); // else a second click would save once more
    // A name that is already here means that the question is being modified, so its file is
    // replaced. For a new one Keep protects a file of that name, and NameExistsError gets its own
    // message.
    UserAssetsManager::Instance()->AddLocalAssetFile(
        name, FileType,
        {[question](const auto& take) { return take(ToXml(*question, AnatomyQuestionData::RecordName)); },
         ToXml(metaData, AnatomyQuestionMetaData::RecordName)},
        onWritten, IsLocal(name) ? Existing::Replace : Existing::Keep);
}

void AnatomyQuestionManager::ModifyOrLoadQuestion(const std::string& name,
                                                  Action<const Result<>&> onComplete) {
    if (!IsLocal(name))
        return onComplete(Error("There is no question " + name));
    // A new errand takes the place of the former one, so a load that is still running finds itself
    // unwanted and ends without calling its onComplete.
    _load = Errand(*this);
    Scheduling::Coroutines::CoroutineInvoker::Instance()->RunFeature(Load(this, name, std::move(onComplete)));
}

Routine AnatomyQuestionManager::Load(Handle<AnatomyQuestionManager> self, std::string name,
                                     Action<const Result<>&> onComplete) {
    // Taken before the first wait. The manager may be freed during the waits, so self isn't used
    // again until isWanted has been checked.
    const Errand::Watch isWanted = self->_load.Watched();
    // The task writes into this shared result; the error set in advance remains if it never gets
    // that far.
    const auto question = std::make_shared<Result<AnatomyQuestionData>>(Error("There is no memory for it"));
    co_await Runtime::Current().Tasks().Run([question, file = Files().Here(name)] {
        const Result<std::string> document = ReadFile(file._FilePath);
        *question = document ? ReadQuestion(*document) : Error(document.Why());
    });
    co_await NextFrame();
    co_await NextFrame(); // the body has come, if something else was shown
    if (!isWanted)
        co_return;
    if (!*question) {
        Log::Warning(name + " can't be read: " + question->Why());
        co_return onComplete(Error(question->Why()));
    }
    AnatomyDataManager::Instance()->DeleteAndClearCachedSpawnedParts();
    // This pointer leads to the scene inside the result but owns the whole result, so the scene
    // lives as long as it is needed, without a copy.
    const std::shared_ptr<const SceneXML> scene(question, &(*question)->_SceneXml);
    Workspace::KeepParts(*scene);
    Workspace::ShowParts(scene, self->_load, [self, question, name, onComplete] {
        // Answers return only if this question is being written, after CreateQuestion with the
        // same name; otherwise just its scene is shown. AddId raises OnAnswerAdded for each, as if
        // the author had chosen it.
        if (self->_fileName == name) {
            for (const std::string& id : (*question)->_PossibleAnswers)
                self->AddId(id);
        }
        onComplete({});
    });
}

bool AnatomyQuestionManager::QuestionFileExists(const std::string& name) const {
    // True means that the name can be used: an empty one, or a valid one that no local question
    // has. A question that is only in the cloud doesn't stand in the way.
    return name.empty() || (FileFolders::IsName(name) && !IsLocal(name)); // without one it gets one
}

void AnatomyQuestionManager::FindMetaData(const CommonFile& question, Action<const ReadMetaData&> onFound) {
    // The file is copied into the reader, which may run when the caller's question is gone.
    // Nothing is read here yet.
    if (question._AssetFile)
        return onFound([file = *question._AssetFile] { return file.GetMetaDataString(); });
    UserAssetsManager::Instance()->DownloadFileMetaData(
        *question._FileData, [name = question._FileData->name, onFound](const Result<std::string>& text) {
            if (text)
                onFound([text] { return text; });
            else
                Log::Warning("The picture of " + name + " can't be had: " + text.Why());
        });
}
