/*
 * Keeps the window of scenes in step with the files here and in the cloud. ListScenes compares
 * what the scene manager knows with _scenes; for new entries it requests the metadata, which
 * TakeMetadata receives later, turns into an item and shows if the filter admits it. A click on an
 * item ends in Load, which opens a scene that is here and downloads one that isn't. Events of
 * saving and of the cloud, bound in Begin, lead back to ListScenes. Until the window is first
 * opened they list nothing, since that opening lists everything anyway.
 */
#include "anatomy_ui/scenes/WorkSpaceSceneUIManager.h"

#include "accounts/files/CloudTransfers.h"
#include "accounts/files/FileFolders.h"
#include "accounts/files/UserAssetsManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy_ui/scenes/SceneOpener.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "core/Platform.h"
#include "core/util/AnalyticsManager.h"
#include "engine/Runtime.h"
#include "engine/files/Cipher.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowHeader.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Anatomy;

namespace {

constexpr const char* Title = "QX0270";

WorkSpaceSceneManager& Scenes() { return *WorkSpaceSceneManager::Instance(); }

/// On the window itself, not in a list.
void StandAlone(ItemToggleInfo& toggle) {
    // The right side is built before the assignment, so paintRest is the earlier painter and not
    // this one. It runs first, because it could otherwise paint over the colours set here.
    toggle._OnChangeTheme = [&toggle, paintRest = toggle._OnChangeTheme] {
        paintRest();
        toggle._Toggle->SetColors(ThemeManager::Instance()->_CurrentTheme._ButtonColors);
    };
    // Painted at once; otherwise the toggle would keep its former colours until the next change of
    // theme.
    toggle._OnChangeTheme();
    KeepPainted(toggle);
}

void Tell(const std::string& textId) {
    ToastMessageUIManager::Instance()->ShowToastTranslatedMessage(textId, 1);
}

const char* IconOf(ModelModes mode) {
    return mode == ModelModes::Micro ? "I0041" : mode == ModelModes::Action ? "I0001" : "I0074";
}

// Text that can't be decoded gives an error with the reason instead of a picture.
Result<Picture> ThumbnailOf(const SceneMetadataXML& metadata) {
    const Result<std::string> bytes = FromBase64(metadata._Thumbnail);
    return bytes ? ReadPicture(*bytes) : Error(bytes.Why());
}

} // namespace

Handle<WorkSpaceSceneUIManager> WorkSpaceSceneUIManager::Instance() {
    return Runtime::Current().Single<WorkSpaceSceneUIManager>();
}

Routine WorkSpaceSceneUIManager::Begin() {
    _scenePanel = PanelOf<AnatomyScenesPanel>(CanvasUIReferencesHolder::s_Instance()->_ScenesPanel);
    // Where there is no such window, nothing below is bound and no scene gets listed.
    if (!_scenePanel)
        co_return;
    _title = SetUpHeader(
        *_scenePanel, {_scenePanel->_ScenesPanelHeader, _scenePanel->_SceneExitButtonRect}, Title,
        [] { ModelUIManager::s_Instance()->Switch("Scenes", false); },
        Platform::Current()._IsVR() ? "I0005" : "I0120");
    // Comes after the header, since the toggles write the name of their section into _title.
    CreateSections();
    // Both grids take their cells from the same place, so thumbnails of scenes and questions are
    // equally large.
    for (const auto& grid : {_scenePanel->_ScenesButtonHolder, _scenePanel->_QuestionAnatomyContent})
        grid->Object().Get<GridLayout>()->SetCell(_scenePanel->_sceneButtonSize->Size());
    AppUIManager::Instance()->CreateMenuButton(
        _scenePanel->_BadgeTemplate, *_scenePanel->_NewCategoryButton->Parent(), "I0002", "",
        ItemStatus::Active, [this] { CreateCategoryDialog(); }, _scenePanel->_NewCategoryButton, KeepPainted,
        {}, 3);
    for (const std::string& category : Scenes()._Categories())
        CreateCategoryToggle(category);

    const auto translate = [](const Handle<Button>& button, const char* textId) {
        Languages::LanguagesController::Instance()->Translate(*button->Object().FindInChildren<Label>(),
                                                              textId);
    };
    translate(_scenePanel->_SaveButtonRect, "QX234");
    translate(_scenePanel->_SaveAsButtonRect, "QX0486");
    _scenePanel->_SaveButtonRect->OnClicked.Add(*this, [] { Scenes().SaveCurrentScene(); });
    _scenePanel->_SaveAsButtonRect->OnClicked.Add(*this, [this] { SaveNewScene(); });
    AnatomyModule::Instance()->_OnModeChange.Add(*this, [this](ModelModes mode) {
        for (const Handle<Button>& save : {_scenePanel->_SaveButtonRect, _scenePanel->_SaveAsButtonRect})
            save->SetInteractable(mode != ModelModes::Diagram); // of which a scene keeps nothing
    });

    _scenePanel->OnOpened.Add(*this, [this] {
        // The exchange gives the old value: false at the first opening, which lists the scenes at
        // once from what is known. Later openings only refresh the cloud and leave the listing to
        // OnStorageUpdated.
        if (!std::exchange(_isListed, true))
            ListScenes();
        UserAssetsManager::Instance()->RefreshCloud();
    });
    UserAssetsManager::Instance()->OnStorageUpdated.Add(*this, [this](std::int64_t) {
        if (_isListed)
            ListScenes(); // the cloud may have others by now
    });
    WorkSpaceSceneManager& scenes = Scenes();
    // A plain callback, not tied to this object as the events with Add are, so it has to check by
    // itself whether the object still exists.
    scenes.SaveNewSceneAction = [self = Handle(this)] {
        if (self)
            self->SaveNewScene();
    };
    scenes.onNewFileCreated.Add(*this, [this](const std::string& name) {
        SetTitle(name);
        TakeSaved(name);
    });
    scenes.onFileLoaded.Add(*this, [this](const std::string& name) {
        // NEW_SCENE is the id of a text and not a name that somebody has typed, so it is
        // translated first.
        SetTitle(name == WorkSpaceSceneManager::NEW_SCENE ? Languages::Translated(name) : name);
    });
    // SceneOpener announces imported scenes through this event too, so they take the same way into
    // the list.
    scenes.onFileSaved.Add(*this, [this](const std::string& name) { TakeSaved(name); });
    scenes.OnSaveFailed.Add(
        *this, [](const std::string& why) { DialogueUIManager::Instance()->OpenOkDialogue(why); });
    co_await NextFrame();
    _scenePanel->ForceClosePanel(false);
}

Routine WorkSpaceSceneUIManager::End() {
    Runtime::Current().Drop<WorkSpaceSceneUIManager>(); // with what it has bound
    co_await NextFrame();
}

/// Only authors have questions.
void WorkSpaceSceneUIManager::CreateSections() {
    const Handle<ToggleGroup> group = _scenePanel->_Sections;
    const auto create = [&](const char* label, const AnatomyScenesPanel::Rect& place,
                            const Handle<SceneObject>& section, bool isUsable) {
        // Each toggle switches just its own section, and only the one that goes on writes the
        // title. So it doesn't matter which of the two hears of a change first.
        const auto show = [this, label, section](bool isOn) {
            section->SetActive(isOn);
            if (isOn)
                Languages::LanguagesController::Instance()->Translate(*_title->_LabelText, label);
        };
        AppUIManager::Instance()->CreateLabelToggle(UIData()._ItemToggleTemplate, group->Transform(), label,
                                                    show, place->Height(), place,
                                                    [&](ItemToggleInfo& toggle) {
                                                        // Without notifying, as otherwise building the
                                                        // toggles would already run show and replace the
                                                        // title.
                                                        toggle.SetIsOnWithoutNotify(section->IsSwitchedOn());
                                                        toggle._Toggle->SetGroup(group);
                                                        // Where there is no manager of questions, their
                                                        // toggle is there but can't be chosen.
                                                        toggle._Toggle->SetInteractable(isUsable);
                                                        StandAlone(toggle);
                                                    });
    };
    create(Title, _scenePanel->_SceneToggleRect, _scenePanel->_ScenePanel, true);
    create("QX0445", _scenePanel->_QuestionsToggleRect, _scenePanel->_QuestionAnatomyPanel,
           Scenes()._AnatomyQuestionManager != nullptr);
}

void WorkSpaceSceneUIManager::SetTitle(const std::string& text) { _title->_LabelText->SetText(text); }

void WorkSpaceSceneUIManager::CreateCategoryToggle(const std::string& category) {
    constexpr float Margins = 28;
    // The set mirrors the toggles that are on. The filter works on metadata that are already
    // loaded, so a click needs no new listing.
    const auto filter = [this, category](bool isOn) {
        if (isOn)
            _selectedCategories.insert(category);
        else
            _selectedCategories.erase(category);
        ShowScenes();
    };
    AppUIManager::Instance()->CreateLabelToggle(
        UIData()._ItemToggleTemplate, *_scenePanel->_CategoryButtonHolder, category, filter,
        _scenePanel->_CategoryButtonRect->Height(), _scenePanel->_CategoryButtonRect,
        [&](ItemToggleInfo& toggle) {
            toggle._LabelText->SetText(category); // not one of the program's own
            // The width is known only once the label has its text, so it is set in this callback.
            // The place is shared by all categories and gets a new width for each: a text 80 wide
            // makes it 108.
            _scenePanel->_CategoryButtonRect->SetWidth(toggle._LabelText->PreferredWidth() + Margins);
            StandAlone(toggle);
        });
}

void WorkSpaceSceneUIManager::CreateCategoryDialog() {
    const auto create = [this](const std::string& category) {
        const auto& known = Scenes()._Categories();
        // Empty names, the default category and names already known are dropped without a message;
        // a known one would get a second toggle for the same filter.
        if (category.empty() || category == WorkSpaceSceneManager::DEFAULT_CATEGORY ||
            std::ranges::find(known, category) != known.end())
            return;
        Scenes().AddCategory(category);
        CreateCategoryToggle(category);
    };
    DialogueUIManager::Instance()->OpenUserInputDialogue("QX0394", create, {}, {}, {}, {}, {}, {}, "QX0394");
}

// Runs in steps, each started by the callback of the one before: the name, then the categories,
// then saving. Nothing is stored until the last, so leaving the first dialogue has no effect.
void WorkSpaceSceneUIManager::SaveNewScene() {
    const auto save = [](const std::string& name) {
        const auto saveIn = [name](const std::vector<std::string>& categories) {
            AnalyticsManager::RegisterEntry("Anatomy/Scenes/NewScene");
            Scenes().SaveAsScene(name, WorkSpaceSceneManager::SaveAs::New, categories);
        };
        if (Scenes()._Categories().empty()) // nothing to choose from
            return saveIn({});
        // Both callbacks save, the second without categories, so the name already given isn't
        // lost.
        DialogueUIManager::Instance()->OpenMultiselectionList(
            Scenes()._Categories(), {}, saveIn, [saveIn] { saveIn({}); }, {}, "QX0173", "QX0301");
    };
    DialogueUIManager::Instance()->AskForName("QX0331", save, [](const std::string& name) {
        // The answer is the reason against a name, or null if there is none. The name of an
        // existing scene is let through without asking WhyNot.
        return Scenes().SceneExists(name) ? nullptr : FileFolders::WhyNot(name);
    });
}

void WorkSpaceSceneUIManager::ListScenes() {
    // The callback gets the entries that are new or have changed. If a scene is here and its
    // metadata are known, only its place in the cloud can matter, say after an upload, and a new
    // item with the right buttons is enough. One that is only in the cloud is read again, as its
    // content may be another.
    BringUpToDate(_scenes, Scenes().AllScenes(), [this](Scene& scene) {
        if (scene.metadata && scene.file._AssetFile)
            MakeItem(scene); // with other buttons
        else
            LoadMetadata(scene.file);
    });
    // Needed even if no entry is new, so that scenes that have gone leave the grid too.
    ShowScenes();
}

void WorkSpaceSceneUIManager::TakeSaved(const std::string& sceneName) {
    if (!_isListed)
        return;
    // ListScenes would keep the metadata of a scene that it knows already, so after saving over
    // one they are requested here. A scene not yet in the list gets them through ListScenes below.
    if (const Scene* scene = FindHere(sceneName))
        LoadMetadata(scene->file);
    ListScenes();
}

// The pointer leads into the vector and holds only until the list changes, so callbacks keep a
// CommonFile and search again.
WorkSpaceSceneUIManager::Scene* WorkSpaceSceneUIManager::Find(const CommonFile& file) {
    const auto found =
        std::ranges::find_if(_scenes, [&](const Scene& scene) { return file.IsStill(scene.file); });
    return found == _scenes.end() ? nullptr : &*found;
}

WorkSpaceSceneUIManager::Scene* WorkSpaceSceneUIManager::FindHere(const std::string& sceneName) {
    // A file with a name but no part in the cloud stands for the scene stored here under that
    // name.
    return Find({._AssetFile = AssetFile{._Name = sceneName}});
}

void WorkSpaceSceneUIManager::LoadMetadata(const CommonFile& file) {
    // The file is copied, because its entry may have moved or gone by the time the answer comes.
    Scenes().LoadSceneMetadata(file, [self = Handle(this), file](const Metadata& metadata) {
        if (self)
            self->TakeMetadata(file, metadata);
    });
}

void WorkSpaceSceneUIManager::TakeMetadata(const CommonFile& file, const Metadata& metadata) {
    Scene* scene = Find(file);
    // Metadata of the other kind are dropped, so the entry stays in _scenes without any and
    // ShowScenes passes over it.
    if (!scene || metadata._IsVR != Platform::Current()._IsVR()) // all kinds lie in one folder
        return;
    // For a scene that is only in the cloud, the share code tells whether it is still the same
    // file. If it has been replaced during loading, the answer belongs to the older one and is
    // ignored.
    if (!file._AssetFile && scene->file.ShareCode() != file.ShareCode())
        return;
    scene->metadata = std::make_shared<const Metadata>(metadata);
    MakeItem(*scene);
    ShowScenes();
}

// Needs the metadata, which both callers make sure of. The callbacks keep copies of file and
// metadata, since the grid shares the item and may hold it longer than the entry stays in place. A
// change of the file therefore calls for a new item.
void WorkSpaceSceneUIManager::MakeItem(Scene& scene) {
    scene.item = std::make_shared<ThumbnailGrid::Item>(
        scene.file.Name(), [this, file = scene.file] { Load(file); },
        [this, file = scene.file, mode = scene.metadata->_ModelMode](ItemButtonInfo& item) {
            FillItem(item, file, mode);
        },
        [metadata = scene.metadata] { return ThumbnailOf(*metadata); });
}

// One common category is enough: with "A" and "B" selected, a scene in "B" and "C" passes. With
// nothing selected all pass; otherwise a scene without categories never does.
bool WorkSpaceSceneUIManager::PassesFilter(const Metadata& metadata) const {
    return _selectedCategories.empty() ||
           std::ranges::any_of(metadata._Categories, [this](const std::string& category) {
               return _selectedCategories.contains(category);
           });
}

void WorkSpaceSceneUIManager::ShowScenes() {
    ThumbnailGrid::Items items;
    for (const Scene& scene : _scenes) {
        // TakeMetadata sets metadata and item together, so the item needs no test of its own.
        if (scene.metadata && PassesFilter(*scene.metadata))
            items.push_back(scene.item);
    }
    _scenePanel->_ScenesButtonHolder->Show(std::move(items));
}

void WorkSpaceSceneUIManager::FillItem(ItemButtonInfo& item, const CommonFile& file, ModelModes mode) {
    const std::string& sceneName = file.Name();
    // A scene in both places gets its share code, both ways to delete and the categories, but no
    // upload. One that is only here gets deletion, categories and, if there is a cloud, the
    // upload; one that is only there gets code, deletion and the download sign.
    const bool isLocal = file._AssetFile.has_value(), isRemote = file._FileData.has_value();
    // Work in the cloud ends later, when this manager may have gone.
    const auto refresh = [self = Handle(this)] {
        if (self)
            self->ListScenes();
    };
    item.FillWithPicture();
    const auto show = [](ItemImageInfo& badge) {
        const auto paint = [&badge] {
            badge._ItemImage->SetColor(ThemeManager::Instance()->_CurrentTheme._SelectionColor);
        };
        paint();
        badge._OnChangeTheme = paint;
        KeepPainted(badge);
    };
    AppUIManager::Instance()->CreateImageItem(UIData()._ItemImageTemplate, *item._BadgesLayout, IconOf(mode),
                                              item._BadgePosition, show);
    if (isRemote)
        _scenePanel->AddBadge(item, *item._BadgesLayout, "I0066",
                              [code = file.ShareCode()] { CloudTransfers::CopyShareCode(code); });
    if (isLocal) {
        _scenePanel->AddBadge(item, *item._ButtonsLayout, "I0116",
                              [this, sceneName] { AskToDelete(sceneName); });
        _scenePanel->AddBadge(item, *item._ButtonsLayout, "I0097",
                              [this, sceneName] { ChooseCategories(sceneName); });
    }
    if (isRemote)
        _scenePanel->AddBadge(item, *item._ButtonsLayout, "I0132",
                              [sceneName, refresh] { Scenes().DeleteRemoteFile(sceneName, refresh); });
    else if (UserAssetsManager::Instance()->HasCloud())
        _scenePanel->AddBadge(item, *item._ButtonsLayout, "I0109",
                              [sceneName, refresh] { Scenes().UploadScene(sceneName, refresh); });
    if (!isLocal)
        _scenePanel->AddDownloadSign(item);
}

// The file must have at least one of its two parts. The copy here comes first, even if there is
// one in the cloud as well.
void WorkSpaceSceneUIManager::Load(const CommonFile& file) {
    if (file._AssetFile)
        return SceneOpener::Open(file._AssetFile->_Name);
    // Downloading doesn't open the scene: it only joins those that are here, and the next click
    // opens it.
    Scenes().DownLoadScene(file._FileData->name, [self = Handle(this), name = file._FileData->name] {
        if (self)
            self->TakeSaved(name);
    });
}

void WorkSpaceSceneUIManager::AskToDelete(const std::string& sceneName) {
    const auto remove = [this, sceneName] {
        // Only the copy here is deleted, so a scene that is also in the cloud comes back from
        // ListScenes as one that is only there. On failure the list stays as it is.
        if (const Result<> deleted = Scenes().DeleteLocalFile(sceneName); !deleted)
            return DialogueUIManager::Instance()->OpenOkDialogue(deleted.Why());
        ListScenes();
        Tell("QX0458");
    };
    DialogueUIManager::Instance()->OpenYesNoDialogue("QX0372", remove, {}, {}, {}, "#name#", "#name#",
                                                     sceneName);
}

void WorkSpaceSceneUIManager::ChooseCategories(const std::string& sceneName) {
    const Scene* scene = FindHere(sceneName);
    // With nothing to choose from, the user is led to creating a category instead.
    if (!scene || Scenes()._Categories().empty())
        return CreateCategoryDialog();
    // Keeps the name and not the pointer, since the list may change while the dialogue is open.
    const auto set = [sceneName](const std::vector<std::string>& categories) {
        Scenes().RefreshCategoriesOfScene(sceneName, categories);
    };
    DialogueUIManager::Instance()->OpenMultiselectionList(
        Scenes()._Categories(), scene->metadata->_Categories, set, [set] { set({}); }, {}, "QX0173",
        "QX0301");
}
