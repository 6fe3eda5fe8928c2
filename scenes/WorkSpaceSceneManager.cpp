/*
 * Keeps track of which scene is open, and carries scenes between the workspace and their files.
 * Saving captures the workspace at once and leaves the writing to a task. Loading reads the file
 * in a task; a routine then resets the workspace, switches the mode, and brings in the parts or
 * the model before the tools. One restore runs at a time: its answers go through `_restore`, and
 * `Finish` ends it, takes the loading screen away and tells the one who asked.
 */
#include "scenes/WorkSpaceSceneManager.h"

#include "accounts/files/FileFolders.h"
#include "anatomy/ActionsManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/Consts.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/Tasks.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelView.h"
#include "multiuser/bus/Arriving.h"
#include "multiuser/bus/NetworkManager.h"
#include "scenes/Workspace.h"
#include "tools/DissolveController.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/ScreenNoteManager.h"
#include "tools/Spawner.h"
#include "tools/groups/SystemIndependentMovementManager.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/NotSaved.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <utility>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;
using Brantor::Tools::GenericToolsManager;

namespace Brantor::Anatomy {

namespace {

// Every list that is kept as the current one or written to a file passes through here, so none of
// them is empty.
WorkSpaceSceneManager::Categories OrDefault(WorkSpaceSceneManager::Categories categories) {
    if (categories.empty())
        categories.emplace_back(WorkSpaceSceneManager::DEFAULT_CATEGORY);
    return categories;
}

Result<SceneMetadataXML> MetadataOf(const AssetFile& file) {
    const Result<std::string> text = file.GetMetaDataString();
    return text ? ReadSceneMetadata(*text) : Error(text.Why());
}

std::filesystem::path ScenesFolder() {
    return FileFolders::GetFileTypeDirectory(Session::Current()._UserPath,
                                             WorkSpaceSceneManager::_currentFileType());
}

/// The action or microscopic model that it shows in place of the body.
std::string ModelIn(const SceneXML& scene) {
    return scene._ModelMode == ModelModes::Action  ? scene._ActionId
           : scene._ModelMode == ModelModes::Micro ? scene._MicroId
                                                   : "";
}

/// Such a model, or parts of the body.
std::set<std::string> SeenIn(const SceneXML& scene) {
    // Here the set holds a single id, even an empty one when the scene names no model.
    if (scene._ModelMode != ModelModes::Model)
        return {ModelIn(scene)};
    std::set<std::string> parts;
    for (const PartStateData& part : scene._PartStateData) {
        if (!part._IsHidden)
            parts.insert(part._Id);
    }
    return parts;
}

/// What is written as one scene.
struct Saving {
    // Captured once and then shared unchanged by the task that writes it and the answer that
    // follows, so both speak of the same state.
    SceneXML scene;
    SceneMetadataXML metadata;
    SceneImageData images;
    std::optional<Picture> picture;
};

/// What the picture shows of the parts that stand out, or else of a thing that doesn't run on far beyond the
/// frame of regions: as that came before the camera.
std::optional<SeenArea> SeenNow(const Camera& camera, const std::vector<std::string>& standingOut) {
    constexpr float Far = 1.5f; // times the subject's breadth
    const Subject& subject = *Subject::Current();
    const std::optional<Rect> area =
        (standingOut.empty() ? Outlines::OfSolidParts() : Outlines::Of(standingOut)).AreaFor(camera);
    // Nothing is recorded where the numbers would mislead. With nothing standing out, a subject
    // 0.4 broad that is enlarged 2 times allows a breadth of 1.5 * 2 * 0.4 = 1.2; a broader thing
    // gives none.
    if (!area || !subject.area || camera.Widened() != 1 ||
        (standingOut.empty() && area->width > Far * subject.enlarged * subject.area->width))
        return std::nullopt;
    // In halves of the screen's height: 1920 by 1080 gives a `half` of about 1.78 by 1.
    const Vector2 screen = Runtime::Current().Screen().Size(), half = screen / screen.y;
    const ViewPlace& place = camera.Place();
    // Cuts the area to the screen's edges, as seen from the picture's middle. With an axis of 0.5
    // across and a size of 1, they lie at -1.78 * 1.5 = -2.67 and 1.78 * 0.5 = 0.89.
    const Vector2 low = glm::max(area->Position(), -half * (1.0f + place.axis) / place.size),
                  high =
                      glm::min(Vector2(area->Right(), area->Top()), half * (1.0f - place.axis) / place.size);
    // The area lies wholly beyond an edge, so the cut has left nothing of it.
    if (low.x >= high.x || low.y >= high.y)
        return std::nullopt;
    // Takes the user's shift and enlargement out again: an edge at 0.5, with a shift of 0.1 and an
    // enlargement of 2, is stored as 0.2.
    return SeenArea{(low - subject.wayByHand) / subject.enlarged,
                    (high - subject.wayByHand) / subject.enlarged};
}

/// Takes a while.
AssetFileContent ContentOf(const std::shared_ptr<const Saving>& saving) {
    // A copy, because the thumbnail is added to it while the shared saving stays constant.
    // Encoding the picture is left to this point so that `SaveAsScene` needn't wait for it.
    SceneMetadataXML metadata = saving->metadata;
    if (saving->picture)
        metadata._Thumbnail = ToBase64(ToPng(*saving->picture));
    // The scene becomes text only when the writer asks for it, and the function holds the saving
    // until then; the two smaller documents are made right away.
    return {[saving](const auto& take) { return take(ToSceneDocument(saving->scene)); },
            ToSceneDocument(metadata), ToSceneDocument(saving->images)};
}

} // namespace

Handle<WorkSpaceSceneManager> WorkSpaceSceneManager::Instance() {
    return Runtime::Current().Single<WorkSpaceSceneManager>();
}

std::string WorkSpaceSceneManager::_currentFileType() {
    return std::string(
        Platform::Current().FormOf(Consts::ANATOMY_SCENE_FILE_TYPE, Consts::ANATOMY_VR_SCENE_FILE_TYPE));
}

Routine WorkSpaceSceneManager::Begin() {
    _currentCategories = OrDefault({});
    _categories.emplace("Categories");
    if (AnatomyQuestionManager::IsOffered())
        _AnatomyQuestionManager = std::make_unique<AnatomyQuestionManager>();
    _sync.emplace();
    AnatomyModule::Instance()->OnModelReset.Add(*this, [this] { NewScene(); });
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    // Such a view puts other parts in place of the scene's, unless it merges with them. The flag
    // is only added to here, so a later merging view doesn't clear it; a finished save or restore
    // does.
    regional->OnViewOpens.Add(*this,
                              [this, regional](Gender) { _hasViewReplacedIt |= !regional->IsMergeOn(); });
    // Asked through a function, so that the answer is the state at that moment and not the one at
    // the beginning.
    NetworkManager::Instance()->WatchLoading(*this, [this] { return _isLoading(); });
    co_await NextFrame();
}

Routine WorkSpaceSceneManager::End() {
    Runtime::Current().Drop<WorkSpaceSceneManager>(); // a restore ends with it
    co_await NextFrame();
}

SceneXML WorkSpaceSceneManager::SaveSceneData() const {
    SceneXML scene = Workspace::Capture();
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        const Vector2 screen = Runtime::Current().Screen().Size();
        const ViewPlace& place = camera->_CameraRef->Place();
        scene._ViewSize = place.size;
        // Left unset while the user has neither moved the model nor come near. Otherwise the axis
        // is brought to halves of the height: 0.5 across on 1920 by 1080 becomes 0.89.
        if (const Subject& subject = *Subject::Current();
            subject.wayByHand != Vector2(0) || Subject::IsNear(subject.enlarged))
            scene._ViewPlace = place.axis * screen / screen.y;
        scene._ScreenWidth = screen.x / screen.y;
        scene._SeenArea = SeenNow(*camera->_CameraRef, scene._StandingOut);
    }
    if (GetToolsForScene)
        scene._ToolsUISceneElements = GetToolsForScene();
    return scene;
}

SceneImageData WorkSpaceSceneManager::SaveImageData(const std::string& sceneName) const {
    const Handle<Tools::ScreenNoteManager> notes = Tools::ScreenNoteManager::Instance();
    return {sceneName, notes ? notes->_ImageNoteData() : std::vector<Tools::ImageNoteData>()};
}

void WorkSpaceSceneManager::SaveCurrentScene() {
    // There is no file yet to write over, so whoever listens to this action has to see to a name.
    if (_isCurrentSceneNew())
        return SaveNewSceneAction();
    // The answer to the question may come after the module has been left, hence the check. Name
    // and categories are those from when it was asked; the workspace is captured when the save
    // runs.
    const auto save = [self = Handle(this), name = _currentLoadedScene, categories = _currentCategories] {
        if (self)
            self->SaveAsScene(name, SaveAs::Over, categories);
    };
    const std::set<std::string> seen = SeenIn(Workspace::CaptureShown());
    const auto isStillSeen = [&seen](const std::string& id) { return seen.contains(id); };
    // Saves without asking as long as one of the things last loaded or saved is still shown. A
    // scene of heart and lungs that now shows the lungs is saved at once; one that now shows only
    // the skull might be meant as another scene, so the user is asked.
    if (!_hasViewReplacedIt && (_currentlySeen.empty() || std::ranges::any_of(_currentlySeen, isStillSeen)))
        return save();
    DialogueUIManager::Instance()->OpenYesNoDialogue("QX0433", save, {}, {}, {}, "#sceneName#", "#sceneName#",
                                                     _currentLoadedScene);
}

void WorkSpaceSceneManager::SaveAsScene(std::string name, SaveAs how, Categories categories) {
    // Without a name of its own the scene gets one made from the time, and then counts as new even
    // if the caller wanted to write over one.
    if (name.empty() || name == NEW_SCENE) {
        name = Workspace::NameByTime(NEW_SCENE);
        how = SaveAs::New;
    }
    // Everything is taken now, on the spot, so what the user does during the writing doesn't get
    // into the file.
    const auto saving = std::make_shared<const Saving>(
        Saving{.scene = SaveSceneData(),
               .metadata = {._SceneName = name,
                            ._ModelMode = AnatomyModule::Instance()->ModelMode(),
                            ._Categories = OrDefault(std::move(categories)),
                            ._IsVR = Platform::Current()._IsVR()},
               .images = SaveImageData(name),
               .picture = Workspace::TakePicture()});
    const auto onWritten = [self = Handle(this), saving, how](const AssetFileTaskData& outcome) {
        // Comes before the check of `self`, since the loading screen has to go even when the
        // manager has.
        LoadingUIManager::Instance()->EnableLoadingScreen(false);
        if (!self) // the module has been left meanwhile
            return;
        // After a failure the open scene stays what it was, with its old name, categories and seen
        // things, so a further attempt starts from the same state.
        if (!outcome._AssetFile) {
            Log::Warning(outcome._Message);
            const bool isTaken = outcome._State == AssetFileTaskState::NameExistsError;
            return self->OnSaveFailed(isTaken ? "QX0365" : NotSaved::Text(outcome._Message));
        }
        self->_currentLoadedScene = saving->metadata._SceneName;
        self->_currentCategories = saving->metadata._Categories;
        // From what was written and not from the workspace, which may have changed since.
        self->_currentlySeen = SeenIn(saving->scene);
        self->_hasViewReplacedIt = false;
        (how == SaveAs::New ? self->onNewFileCreated : self->onFileSaved)(self->_currentLoadedScene);
    };
    using Existing = UserAssetsManager::Existing;
    LoadingUIManager::Instance()->EnableLoadingScreen(true); // else a second click would save once more
    // Only a save over a scene may replace a file of that name; a new one leaves it alone.
    UserAssetsManager::Instance()->AddLocalAssetFile(
        name, _currentFileType(), [saving] { return ContentOf(saving); }, onWritten,
        how == SaveAs::New ? Existing::Keep : Existing::Replace);
}

void WorkSpaceSceneManager::RefreshCategoriesOfScene(const std::string& sceneName, Categories categories) {
    if (!IsLocal(sceneName))
        return;
    const AssetFile file = Files().Here(sceneName);
    // Reads what is there and changes the categories alone, so that the thumbnail, mode and name
    // are written back as they were.
    Result<SceneMetadataXML> metadata = MetadataOf(file);
    if (metadata) {
        metadata->_Categories = OrDefault(std::move(categories));
        // A failed write is turned into the same kind of error as a failed read, so the block
        // below reports both.
        if (const Result<> written = WriteFile(file._MetaDataPath, ToSceneDocument(*metadata)); !written)
            metadata = Error(written.Why());
    }
    if (!metadata) {
        Log::Warning(metadata.Why());
        return OnSaveFailed(NotSaved::Text(metadata.Why()));
    }
    // Else the next save of the open scene would bring its old categories back.
    if (sceneName == _currentLoadedScene)
        _currentCategories = metadata->_Categories;
    onFileSaved(sceneName);
}

// True when a save under this name can go ahead: it is empty, the default one, or a valid name
// with nothing in the scenes folder yet. False for one that is taken or can't be a name.
bool WorkSpaceSceneManager::SceneExists(const std::string& name) const {
    if (name.empty() || name == NEW_SCENE)
        return true;         // it gets one of its own
    std::error_code unknown; // saving tells what is wrong
    return FileFolders::IsName(name) && !std::filesystem::exists(ScenesFolder() / name, unknown);
}

void WorkSpaceSceneManager::AddCategory(const std::string& category) {
    if (const Result<> saved = _categories->AddElement(category); !saved)
        NotSaved::Tell(saved.Why());
}

std::string WorkSpaceSceneManager::GetShareHash(const std::string& sceneName) const {
    const std::optional<FileData> file = Files().InCloud(sceneName);
    return file ? file->unique_hash : "";
}

// The listener hears of success alone; a failure is only logged, and no call follows. Either way
// the answer comes through a callback, from a local task or from a download.
void WorkSpaceSceneManager::LoadSceneMetadata(const CommonFile& scene,
                                              Action<const SceneMetadataXML&> onLoaded) {
    if (scene._AssetFile) {
        // Shared by the task, which fills it, and the answer, which reads it. If the task throws,
        // this first error is what remains to be logged.
        const auto metadata = std::make_shared<Result<SceneMetadataXML>>(Error("It isn't there"));
        return Runtime::Current().Tasks().Run([=, file = *scene._AssetFile] { *metadata = MetadataOf(file); },
                                              [=, name = scene._AssetFile->_Name](std::exception_ptr) {
                                                  if (*metadata)
                                                      onLoaded(**metadata);
                                                  else
                                                      Log::Warning(name + ": " + metadata->Why());
                                              });
    }
    UserAssetsManager::Instance()->DownloadFileMetaData(
        *scene._FileData, [=, name = scene._FileData->name](const Result<std::string>& text) {
            const Result<SceneMetadataXML> metadata = text ? ReadSceneMetadata(*text) : Error(text.Why());
            if (metadata)
                onLoaded(*metadata);
            else
                Log::Warning(name + "   FAILED TO LOAD REMOTE CONTENT");
        });
}

void WorkSpaceSceneManager::NewScene() { SetCurrent(NEW_SCENE, {}); }

void WorkSpaceSceneManager::SetCurrent(const std::string& name, Categories categories) {
    // Both fields are set before the listeners are told, so that they find the new scene when they
    // ask for it.
    _currentLoadedScene = name;
    _currentCategories = OrDefault(std::move(categories));
    onFileLoaded(name);
}

// Works on files alone and touches nothing of the manager, since it runs inside a task. The scene
// and its pictures have to be readable.
Result<WorkSpaceSceneManager::Stored> WorkSpaceSceneManager::Read(const AssetFile& file) {
    const Result<std::string> document = ReadFile(file._FilePath);
    if (!document)
        return Error(document.Why());
    Result<SceneXML> scene = ReadScene(*document);
    if (!scene)
        return Error(scene.Why());
    // A scene without a resources file simply has no pictures, which is no error.
    Result<SceneImageData> images = SceneImageData();
    if (file._ResoursesPath) {
        const Result<std::string> resources = ReadFile(*file._ResoursesPath);
        images = resources ? ReadSceneImages(*resources) : Error(resources.Why());
        if (!images)
            return Error(images.Why()); // the next save would lose them
    }
    // Unlike the scene and the pictures, unreadable metadata costs only the categories, which fall
    // back to the default one.
    const Result<SceneMetadataXML> metadata = MetadataOf(file);
    return Stored{std::move(*scene), std::move(*images),
                  OrDefault(metadata ? Categories(metadata->_Categories) : Categories())};
}

// Either restores a local scene by its name or, with an empty name, the one that is passed in.
// False means that nothing has begun and `onComplete` won't be called; after true, the outcome
// reaches it through `Finish`.
bool WorkSpaceSceneManager::LoadScene(const std::string& sceneName, OnRestored onComplete,
                                      std::optional<SceneXML> scene) {
    if (_isLoading() || (sceneName.empty() ? !scene : !IsLocal(sceneName)))
        return false;
    // The callback also owns the `Arriving`, which thus lasts until `Finish` has taken the
    // callback out and run it.
    _onRestored = [onComplete = std::move(onComplete), scene = Arriving()](const Result<>& result) {
        onComplete(result);
    };
    _restore = Errand(*this);
    Cover();
    const Handle<CoroutineInvoker> routines = CoroutineInvoker::Instance();
    if (sceneName.empty()) {
        // Without a name, it ends as a new scene with the default category.
        routines->RunFeature(Restore({}, {std::move(*scene), {}, OrDefault({})}));
        return true;
    }
    // This error stands if the reading throws before it has a result, for instance when memory
    // runs out.
    const auto stored = std::make_shared<Result<Stored>>(Error("There is no memory for it"));
    Runtime::Current().Tasks().Run([=, file = Files().Here(sceneName)] { *stored = Read(file); },
                                   _restore.Answer([=, this](std::exception_ptr) {
                                       if (*stored)
                                           routines->RunFeature(Restore(sceneName, std::move(**stored)));
                                       else
                                           Finish(Error(stored->Why()));
                                   }));
    return true;
}

/// However long its parts take. The workspace is neither the old scene nor this one until they are there.
Routine WorkSpaceSceneManager::Restore(std::string name, Stored stored) {
    // Taken before the first wait, to tell afterwards whether this restore is still the one that
    // is wanted.
    const Errand::Watch isWanted = _restore.Watched();
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    // From here on no stored scene counts as open, so a half-restored workspace isn't taken for
    // the old one.
    _currentLoadedScene = NEW_SCENE;
    Workspace::Reset();
    RegionalManager::Instance()->ResetRegional();
    const ModelModes mode = stored.scene._ModelMode;
    // These two modes aren't restored: the module stays in the mode that it has, and `shown` below
    // goes by that.
    const bool canSwitch = mode != ModelModes::Diagram && mode != ModelModes::None;
    const bool isAnother = canSwitch && mode != module->ModelMode();
    if (isAnother)
        module->SetModelModeAndNotifyUI(mode);
    // Its list would offer something else. In headsets, of which others in a room may have some, the model
    // goes with that.
    const bool isListNeeded = Platform::Current()._IsVR() || NetworkManager::Instance()->CheckIfRoom();
    if (!isListNeeded && (!ModelIn(stored.scene).empty() || module->Function() == "Regional"))
        module->FunctionsListener(std::string(module->Function()), false);
    if (isAnother) {
        co_await NextFrame();
        co_await NextFrame(); // the new mode has come, and taken the loading screen away
        // The user may have called it off during those two frames; going on would fill a workspace
        // that has been reset.
        if (!isWanted)
            co_return;
        Cover();
    }
    Workspace::KeepParts(stored.scene);
    Workspace::PlaceModel(stored.scene);
    // Moved only after the last use of `stored`. The parts or the model may come long after this
    // routine has ended, so `finish` needs a share of its own; `action` and `micro` refer into it.
    const auto shared = std::make_shared<const Stored>(std::move(stored));
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    const Handle<MicroscopicManager> microscopic = MicroscopicManager::Instance();
    const std::string &action = shared->scene._ActionId, &micro = shared->scene._MicroId;
    const ModelModes shown = module->ModelMode();
    // The tools come after the parts or the model, and the room is told after the tools, so that
    // it gets the whole scene. `Finish` is last, so whoever asked finds the name and categories in
    // place.
    const auto finish = _restore.Answer([=, this] {
        RestoreTools(shared->scene, shared->images);
        if (NetworkManager::Instance()->CheckIfRoom())
            _sync->ShareWithAll();
        // A model that couldn't be had shows by its id: if the scene names one action and another
        // is cached by now, it hasn't come.
        const bool lacksModel =
            (shown == ModelModes::Action && actions->_CachedActionId() != shared->scene._ActionId) ||
            (shown == ModelModes::Micro && microscopic->CachedMicroscopicId() != shared->scene._MicroId);
        if (lacksModel)
            module->SetModelModeAndNotifyUI(shown); // offers others
        // What stands there without its model isn't the stored scene. As a new one, it can't be
        // saved over the file by a plain save.
        if (lacksModel || name.empty())
            NewScene();
        else
            SetCurrent(name, shared->categories);
        _currentlySeen = SeenIn(shared->scene);
        _hasViewReplacedIt = false;
        Finish(lacksModel ? Error("Its model can't be had") : Result<>());
    });
    // The models of modes that aren't shown are only noted for later. The shown one is spawned
    // below, with `finish` as its answer.
    if (shown != ModelModes::Action)
        actions->CacheActionFromScene(action, shared->scene._ActionPausedAt);
    if (shown != ModelModes::Micro)
        microscopic->CacheMicroFromScene(micro, shared->scene._IsMicroDissected);
    // Every branch leads to `finish`, by itself or through what it starts. An action or
    // microscopic mode without an id has nothing to wait for and finishes at once; else the
    // loading screen would stay.
    if (shown == ModelModes::Model)
        Workspace::ShowParts({shared, &shared->scene}, _restore, finish);
    else if (shown == ModelModes::Action && !action.empty())
        actions->SpawnActionFromScene(action, shared->scene._ActionPausedAt, finish);
    else if (shown == ModelModes::Micro && !micro.empty())
        microscopic->SpawnMicroFronScene(micro, shared->scene._IsMicroDissected, finish);
    else
        finish();
}

void WorkSpaceSceneManager::RestoreTools(const SceneXML& scene, const SceneImageData& images) {
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    if (const auto groups = SystemIndependentMovementManager::s_Instance()) {
        std::vector<GroupInfo> all = groups->GetCachedGroupInfos();
        // Only the first entry is kept and the scene's follow it, so groups of the old workspace
        // don't linger: body, A and B with a scene of C become body and C.
        all.resize(1); // the body, which stands where the scene has it
        std::ranges::copy(scene._SystemGroups, std::back_inserter(all));
        groups->SetCachedGroupInfos(all);
    }
    if (const auto marks = tools->Find<Tools::Spawner>())
        marks->LoadArtifactsFromScene(scene._ToolArtifacts, scene._ToolArtifactGroups);
    if (const auto paint = tools->Find<Tools::PaintTool>())
        paint->CreateLinesFromScene(scene._LineData, scene._LineViews);
    if (const auto notes = Tools::ScreenNoteManager::Instance())
        notes->CreateNotesFromScene(scene._ScreenNoteData, images._SceneImageByteArray);
    // Only the body is exploded; in another mode the stored level is passed over.
    if (const auto explode = tools->Find<Tools::Explode>();
        explode && AnatomyModule::Instance()->ModelMode() == ModelModes::Model)
        explode->UpdateExplosionFromSave(scene._ExplosionLevel);
    // A scene holds a cut for each kind of platform, and the one for this platform is loaded. The
    // pulled parts follow it, as they are what that cut has left.
    if (const auto cut = tools->Find<DissolveController>()) {
        if (Platform::Current()._IsVR())
            cut->LoadDissolveFromSave(scene._DissolveVR);
        else
            cut->LoadDissolveFromSave(scene._Dissolve);
        cut->KeepPulled(scene._PulledParts);
    }
    // Told last, when the tools already have the state that their controls are to show.
    OnSceneLoadedNotifyUI(scene._ToolsUISceneElements);
}

void WorkSpaceSceneManager::Cover() {
    // The offer may be taken up late, when the manager is gone or the restore is over; then it
    // does nothing.
    const auto callOff = [self = Handle(this)] {
        if (self && self->_isLoading())
            self->CallOff();
    };
    LoadingUIManager::TryRunInstanceMethod([&](LoadingUIManager& screen) {
        screen.EnableLoadingScreen(true);
        screen.OfferWayOut(callOff);
    });
}

// Ends the restore but leaves the workspace as it stands, unlike `CallOff`. The empty error tells
// the caller of the failure while `Finish` logs nothing.
void WorkSpaceSceneManager::StopLoading() {
    if (_isLoading())
        Finish(Error(""));
}

/// Half of it would be of no use.
void WorkSpaceSceneManager::CallOff() {
    // Ended before the reset, so that answers still on their way can't put parts into the body
    // that has been reset.
    Finish(Error(""));
    AnatomyModule::Instance()->ResetForAll();
}

/// What is still on its way for it changes nothing any more.
void WorkSpaceSceneManager::Finish(const Result<>& result) {
    _restore.End();
    LoadingUIManager::TryRunInstanceMethod(
        [](LoadingUIManager& screen) { screen.EnableLoadingScreen(false); });
    // Taken out before it is called, since it may start another load, whose own callback must not
    // be lost. The restore has been ended above for the same reason.
    const OnRestored onComplete = std::exchange(_onRestored, {});
    if (!result && !result.Why().empty())
        Log::Warning("The scene can't be restored: " + result.Why());
    onComplete(result);
}

} // namespace Brantor::Anatomy
