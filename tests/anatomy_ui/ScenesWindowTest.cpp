/*
 * Drives the window of saved scenes through its buttons and dialogues, and checks what comes back
 * when a scene is loaded. The first group of tests works with scenes kept on the device: it saves,
 * resets, loads, and compares the list, the stored documents and the state of windows and model.
 * The second group starts a service and signs users in, then shares, uploads and downloads scenes.
 * Much of the work runs over several frames, so the tests let time pass or wait for a condition
 * before they look.
 */
#include "accounts/files/cloud/CloudRequests.h"
#include "anatomy/ActionsManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "engine/Screen.h"
#include "engine/files/Files.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "interaction/camera/ViewportManager.h"
#include "interaction/parts/PartToolsManager.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools/ScreenNoteManager.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/services/DialogueUIManager.h"

using namespace Brantor::Anatomy;
using namespace Engine;

namespace {

class ScenesWindowTest : public BodyInterfaceTest {
protected:
    using Names = std::vector<std::string>;

    static WorkSpaceSceneManager& Scenes() { return *WorkSpaceSceneManager::Instance(); }
    /// With a reset between both.
    void SaveAndLoad(const std::string& name) {
        // The reset in between makes sure that what is seen afterwards comes from the scene and
        // not from what was still on screen. The waits let saving, resetting and loading finish in
        // turn. A failed ASSERT leaves just this helper; the test that called it goes on.
        Scenes().SaveAsScene(name, WorkSpaceSceneManager::SaveAs::New);
        RunFor(1);
        ClickReset();
        RunFor(2);
        ASSERT_TRUE(Scenes().LoadScene(name));
        RunFor(3);
    }
    void Enter(const std::string& text, const std::string& answer) {
        // Fills the first field found in the dialogue, so a dialogue with a field has to be open
        // already.
        DialogueUIManager::Instance()->Object().FindInChildren<InputField>()->SetText(text);
        Answer(answer);
    }
    void AddCategory(const std::string& name) {
        Press("Scenes/SceneList/I0002");
        Enter(name, "Yes");
    }
    void Choose(const std::string& category) {
        // Compares the labels beside the toggles and passes over the others. A category that isn't
        // offered changes nothing and reports no failure here.
        for (const Handle<Toggle>& toggle :
             DialogueUIManager::Instance()->Object().FindAllInChildren<Toggle>()) {
            if (toggle->Object().FindInChildren<Label>()->Text() == category)
                toggle->SetIsOn(true);
        }
    }
    static bool Says(const std::string& text) {
        return std::ranges::any_of(DialogueUIManager::Instance()->Object().FindAllInChildren<Label>(),
                                   [&](const Handle<Label>& label) { return label->Text() == text; });
    }
    static std::string SceneDocument(const std::string& name) {
        // The file has to exist, as its content is dereferenced without a fallback. Tests compare
        // these texts to see whether a scene was written again.
        return *ReadFile(UserAssetsManager::Instance()->GetLocalAssetFile(name, "anatomy_scene")._FilePath);
    }
    static Names Items() {
        // Keeps the order of the list, so comparing with Names checks the order as well as the
        // content.
        Names names;
        for (const Transform* item : Find<AnchoredRect>("Scenes/SceneList/Scroll/Items").Children())
            names.push_back(item->Object().Name());
        return names;
    }
    void Filter(int category, bool isOn) {
        // Chips are counted from 0 in the order in which the categories were added: after
        // "Lecture" and "Exam", 1 means "Exam".
        Find<AnchoredRect>("Scenes/SceneList/Categories/Chips")
            .Children()[std::size_t(category)]
            ->Object()
            .Get<Toggle>()
            ->SetIsOn(isOn);
        RunFor(0.2f);
    }
};

class SharedScenesTest : public ScenesWindowTest {
protected:
    void SetUp() override {
        OpenLobby(); // needs no service
        StartService();
        EnterAs("a@example.org");
    }
    void EnterAs(const std::string& user) {
        // A user can only be changed outside the module, so a second call goes back to the lobby
        // first. The first call of a test finds no module and skips this.
        if (AnatomyModule::Instance())
            ExitToLobby();
        ChangeUser(user);
        EnterBody();
        Switch("Scenes", true);
        RunFor(0.5f);
    }
};

} // namespace

TEST_F(ScenesWindowTest, ScenesAreSavedSortedAndRemoved) {
    OpenBody();
    Switch("Scenes", true);
    AddCategory("Lecture");
    AddCategory("Exam");
    Press("Scenes/SceneList/Save"); // asks for a name, as there is none yet
    Enter("Skull", "OK");
    // Categories exist by now, so a further dialogue offers them after the name. Skull goes into
    // Exam; Foot is submitted below without one.
    Choose("Exam");
    Answer("Submit");
    Press("Scenes/SceneList/SaveAs");
    // A name in use leads to a notice, and after its OK the name is asked for again, so the next
    // Enter still belongs to the same SaveAs.
    Enter("Skull", "OK"); // taken
    Answer("OK");
    std::string greek;
    // Each letter takes two bytes in UTF-8. A check that counted letters would see just 111 and
    // let the name pass.
    for (int letter = 0; letter < 111; ++letter)
        greek += "α"; // 222 bytes, more than a file's name can have
    Enter(greek, "OK");
    EXPECT_TRUE(Says("This can’t be a name. Choose another one."));
    Answer("OK");
    Enter("Foot", "OK");
    Answer("Submit");
    EXPECT_EQ(Items(), (Names{"Skull", "Foot"}));

    // Chip 0 is Lecture, which holds nothing, so the list is empty. With chip 1 added Skull
    // appears: several chips widen the choice, since a scene doesn't need to be in each of them.
    // With both off, Foot without a category is listed again.
    Filter(0, true);
    EXPECT_EQ(Items(), Names());
    Filter(1, true);
    EXPECT_EQ(Items(), Names{"Skull"});
    Filter(0, false);
    Filter(1, false);
    EXPECT_EQ(Items().size(), 2u);

    Press("Scenes/SceneList/Scroll/Items/Skull/Buttons/I0116");
    Answer("Yes");
    EXPECT_EQ(Items(), Names{"Foot"});
    // The list and the files have to agree, so that a removed scene doesn't just vanish from the
    // window.
    EXPECT_EQ(Scenes().GetSceneLocalFileNames(), Names{"Foot"});
}

TEST_F(ScenesWindowTest, AfterAResetSavingAsksForAName) {
    OpenBody();
    Switch("Scenes", true);
    Press("Scenes/SceneList/SaveAs");
    Enter("Skull", "OK");
    // There are no categories in this test, so the name is the last question and the file can be
    // read right after it.
    const std::string skull = SceneDocument("Skull");
    const Label& title = *Find<AnchoredRect>("Scenes/Header").Object().FindInChildren<Label>();
    EXPECT_EQ(title.Text(), "Skull");
    ClickReset();
    RunFor(2);
    EXPECT_EQ(title.Text(), "New Scene");
    // Changes the model, so that a save going to the old scene by mistake would alter its document
    // and be noticed below.
    SystemsManager::Instance()->EnableSystem(true, "S08");
    RunFor(2);
    Press("Scenes/SceneList/Save");
    Enter("Heart", "OK");
    EXPECT_EQ(Items(), (Names{"Skull", "Heart"}));
    EXPECT_EQ(SceneDocument("Skull"), skull);
}

TEST_F(ScenesWindowTest, SavingAsksBeforeItReplacesASceneOfSomethingElse) {
    constexpr const char* Mandible = "N01130010";
    OpenBody();
    const auto show = [](const char* region, bool isMerged = false) {
        RegionalManager::Instance()->RegionalsListener(region, isMerged);
    };
    // This isn't a mere question: it presses Save. Where nothing is asked the scene is written at
    // once, so the stored document may have changed after a call that returns false.
    const auto isAsked = [this] {
        Switch("Scenes", true);
        RunFor(1);
        Press("Scenes/SceneList/Save");
        RunFor(1);
        return Says("“Jaw” already exists. Replace it?");
    };
    show("01Jaw");
    RunFor(2);
    EXPECT_FALSE(isAsked()); // but for a name
    Enter("Jaw", "OK");
    std::string jaw = SceneDocument("Jaw");
    // Changes that still count as work on the same scene. Merging the neck adds to what is shown,
    // while the calls of show further down replace it.
    const std::pair<const char*, std::function<void()>> sameWork[] = {
        {"a note", [] { Brantor::Tools::ScreenNoteManager::Instance()->CreateNewNote(); }},
        {"a hidden part", [] { PartToolsManager::s_Instance()->HidePart(Mandible); }},
        {"another side", [] { ViewportManager::Instance()->ChangeObjectView(ViewObjectFace::Left); }},
        {"more parts", [&] { show("01Neck", true); }},
    };
    for (const auto& [what, change] : sameWork) {
        change();
        RunFor(2);
        EXPECT_FALSE(isAsked()) << what;
        // std::exchange hands out the old document and stores the new one in jaw. The right side
        // is taken by reference and read after that, so this compares old with new. It proves that
        // the save without a question really wrote the change.
        EXPECT_NE(std::exchange(jaw, SceneDocument("Jaw")), jaw) << what;
    }
    // Here something else has taken the scene's place. Sharing some parts with it isn't enough to
    // save without asking.
    const std::pair<const char*, std::function<void()>> others[] = {
        {"a view with the same parts", [&] { show("01SkullFront"); }},
        {"a view without them", [&] { show("01FootInside"); }},
        {"another model", [] { Switch("Microscopic", true); }},
    };
    for (const auto& [what, change] : others) {
        change();
        RunFor(2);
        EXPECT_TRUE(isAsked()) << what;
        // Declining has to leave the file as it was, byte for byte.
        Answer("No");
        EXPECT_EQ(SceneDocument("Jaw"), jaw) << what;
        // Loading makes the model belong to the scene again, so the next save doesn't ask.
        ASSERT_TRUE(Scenes().LoadScene("Jaw"));
        RunFor(3);
        EXPECT_FALSE(isAsked()) << what << " has gone again";
        // The check just before has saved once more, so the text to compare with in the next round
        // is read anew.
        jaw = SceneDocument("Jaw");
    }
    show("01SkullFront");
    RunFor(2);
    EXPECT_TRUE(isAsked());
    // After the replacement the new view is the scene's own content, and saving it again needs no
    // question.
    Answer("Yes");
    EXPECT_NE(SceneDocument("Jaw"), jaw);
    EXPECT_FALSE(isAsked());
}

TEST_F(ScenesWindowTest, OnlyWhatASceneKeepsIsSaved) {
    OpenBody();
    // Diagram comes first, so the second pass also shows that the buttons are enabled again on
    // return.
    for (const auto& [function, isKept] : {std::pair("Diagram", false), {"Systems", true}}) {
        SwitchTo(function);
        RunFor(1);
        for (const char* save : {"Save", "SaveAs"})
            EXPECT_EQ(Find<Button>(std::string("Scenes/SceneList/") + save).IsInteractable(), isKept);
    }
}

TEST_F(ScenesWindowTest, WindowsFollowAScene) {
    constexpr const char *Elbow = "A03Elbow", *Skeleton = "Systems/Scroll/Content/IS01";
    OpenBody();
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    const auto isOn = [](const char* toggle) { return Find<Toggle>(toggle).IsOn(); };
    const auto isOpen = [](const char* window) { return Find<PanelBase>(window).IsPanelActive(); };
    Switch("Tools", true);
    // The tool is switched on before saving. SaveAndLoad resets in between, so its window can only
    // be open afterwards if the scene brought it back.
    runtime->Single<Brantor::Tools::ToolsUIManager>()->GetUITool(ToolsIds::Explode)->ToggleTool(true);
    RunFor(2);
    SaveAndLoad("Spread");
    EXPECT_TRUE(isOpen("ToolWindows/Explode"));
    EXPECT_TRUE(isOn(Skeleton));

    ClickReset();
    RunFor(2);
    systems->EnableSystem(true, "S03");
    // Two steps up give level 2. It is raised once for both modes, so the second pass relies on
    // the first load having kept it.
    systems->AddMuscleLevel();
    systems->AddMuscleLevel();
    RunFor(2);
    for (const char* mode : {"Microscopic", "Actions"}) {
        SwitchTo(mode);
        // An action has to be chosen before there is something to save in that mode; the
        // microscopic mode needs no such step here.
        if (module->ModelMode() == ModelModes::Action)
            ActionsManager::Instance()->ActionsListener(Elbow);
        RunFor(2);
        SaveAndLoad(mode);
        EXPECT_EQ(systems->MuscleLevel(), 2) << mode;
    }
    // Holds because Actions is the last mode of the loop.
    EXPECT_TRUE(isOpen("ActionControls"));

    module->ResetAnatomy();
    RunFor(2);
    // Empties the body and puts two bones back. A system counts as on when it is shown as a whole,
    // so a few of its bones must not switch its toggle on, neither now nor after loading.
    AnatomyDataManager::Instance()->DespawnParts(AnatomyDataManager::Instance()->ShownParts(), true);
    RegionalManager::Instance()->SpawnRegional(RegionalManager::RegionalMode::MergeOnSystems,
                                               {"N01710190", "N01130010"});
    RunFor(2);
    EXPECT_FALSE(isOn(Skeleton));
    SaveAndLoad("Two bones");
    EXPECT_FALSE(isOn(Skeleton));
}

TEST_F(ScenesWindowTest, AModelInPlaceOfTheBodyComesWithoutTheListOfOthers) {
    for (const auto& options : {Brantor::AppOptions{.service = "none"},
                                {.product = Brantor::ProductType::android, .service = "none"}}) {
        // Each set of options needs a fresh program, as the product is given when the body is
        // opened.
        Restart();
        OpenBody(options);
        for (const char* mode : {"Microscopic", "Actions"}) {
            // The name is copied into a string, so that == compares letters and not addresses.
            // Each mode has its own collection of spawned parts, and the one belonging to the mode
            // has to be filled.
            const auto isShown = [mode = std::string(mode)] {
                return mode == "Actions"
                           ? !ActionsManager::Instance()->_SpawnedActionPartsObjects().IsEmpty()
                           : !MicroscopicManager::Instance()->_SpawnedMicroscopicPartsObjects.IsEmpty();
            };
            const Handle<AnatomyModule> module = AnatomyModule::Instance();
            const Toggle& toggle = **Menu()._LeftPanelToggles.Find(mode);
            SwitchTo(mode);
            // Both calls are made in either mode; isShown looks just at the model of the mode
            // under test.
            ActionsManager::Instance()->EnableAction("A03Elbow");
            MicroscopicManager::Instance()->EnableMicroscopic("MI07001000");
            RunFor(2);
            SaveAndLoad(mode);
            // The first pass checks the load that SaveAndLoad did after a reset, so it came from
            // the body. The pass ends by opening the mode's list and loading again, which the
            // second pass then checks.
            for (const char* from : {"the body", "its own list"}) {
                EXPECT_TRUE(isShown()) << mode << " from " << from;
                EXPECT_EQ(module->Function(), "") << mode << " from " << from;
                EXPECT_FALSE(toggle.IsOn()) << mode << " from " << from;
                SwitchTo(mode);
                // Opening the list must keep the model that the scene brought.
                EXPECT_TRUE(isShown()) << mode;
                ASSERT_TRUE(Scenes().LoadScene(mode));
                RunFor(3);
            }
            // The way back to the body has to work although the mode's toggle was off.
            SwitchTo("Systems");
            EXPECT_EQ(module->ModelMode(), ModelModes::Model) << mode;
        }
    }
}

TEST_F(ScenesWindowTest, WhereFingersWorkToolsStayAway) {
    OpenBody({.product = Brantor::ProductType::ios, .service = "none"});
    const auto tool = [this](ToolsIds id) {
        return runtime->Single<Brantor::Tools::ToolsUIManager>()->GetUITool(id);
    };
    // The first pass opens the tool for spreading without moving anything; the second really
    // spreads the parts. Only then does its window return with the scene on this product, where
    // windows take room from the fingers.
    for (const bool areSpread : {false, true}) {
        Switch("Tools", true);
        tool(ToolsIds::Explode)->ToggleTool(true);
        if (areSpread)
            Press("ToolWindows/Explode/Values/Value/Buttons/I0094");
        tool(ToolsIds::Growth)->ToggleTool(true);
        // Switched on but hidden. Neither state may come back with the scene.
        tool(ToolsIds::Growth)->ToggleVisibility(false);
        // Each pass needs a name of its own, as the scene of the first one is still there.
        SaveAndLoad(areSpread ? "Spread growths" : "Growths");
        EXPECT_FALSE(tool(ToolsIds::Growth)->_IsActive());
        EXPECT_FALSE(tool(ToolsIds::Growth)->_IsVisible());
        EXPECT_EQ(Find<PanelBase>("ToolWindows/Explode").IsPanelActive(), areSpread);
        EXPECT_FALSE((*Menu()._LeftPanelToggles.Find("Tools"))->IsOn());
    }
}

TEST_F(ScenesWindowTest, ASystemThatComesBackIsOnAndGoesAtOneClick) {
    OpenBody();
    // One reference is kept through changes of mode, a reset and a load, so the row has to be the
    // same object all the time.
    const AnchoredRect& row = Find<AnchoredRect>("Systems/Scroll/Content/Muscles/Holder/IS03");
    const auto areOn = [&row] { return row.Object().Get<Toggle>()->IsOn(); };
    ClickOn(row);
    ASSERT_TRUE(WaitUntil(areOn)); // without the upper layers
    SwitchTo("Diagram");
    SwitchTo("Systems");
    EXPECT_TRUE(areOn()) << "after another mode";

    Scenes().SaveAsScene("Muscles", WorkSpaceSceneManager::SaveAs::New);
    RunFor(1);
    ClickReset();
    RunFor(1);
    EXPECT_FALSE(areOn());
    Scenes().LoadScene("Muscles");
    RunFor(3);
    EXPECT_TRUE(areOn()) << "after a saved scene";
    // The load has to leave the toggle and the system in agreement. If the toggle were on by
    // itself, the first click would fail to take the muscles away.
    ClickOn(row);
    EXPECT_FALSE(areOn());
    EXPECT_FALSE(SystemsManager::Instance()->IsShown("S03"));
}

TEST_F(SharedScenesTest, WhoHasTheCodeSeesTheSame) {
    SystemsManager::Instance()->EnableSystem(true, "S08");
    RunFor(2);
    Scenes().SaveAsScene("Heart", WorkSpaceSceneManager::SaveAs::New);
    RunFor(1);
    // Taken from the model as it is now, not from the file, so that it can be compared with what
    // the second user sees at the end.
    const std::string heart = ToSceneDocument(Scenes().SaveSceneData());
    Press("Scenes/SceneList/Scroll/Items/Heart/Buttons/I0109");
    // The scene has reached the service once it is known in both places. Before that there is no
    // code to copy.
    ASSERT_TRUE(WaitUntil([] { return Scenes().IsBoth("Heart"); }));
    RunFor(1);
    Press("Scenes/SceneList/Scroll/Items/Heart/Badges/I0066");
    const std::string code = runtime->Screen().Clipboard();
    EXPECT_EQ(code, Scenes().GetShareHash("Heart"));

    EnterAs("b@example.org");
    // The second user starts without the scene, so it can't be found below by way of the first
    // user's files.
    EXPECT_EQ(Items(), Names());
    Switch("Tools", true);
    runtime->Single<Brantor::Tools::ToolsUIManager>()->GetUITool(ToolsIds::Share)->ToggleTool(true);
    RunFor(0.5f);
    Find<AnchoredRect>("Share").Object().FindInChildren<InputField>()->SetText(code);
    Press("Share/I0096");
    // Entering the code stores a copy on the device first. Opening it is a separate question,
    // answered below.
    ASSERT_TRUE(WaitUntil([] { return Scenes().IsLocal("Heart"); }));
    RunFor(1);
    EXPECT_EQ(Items(), Names{"Heart"});
    Answer("Yes"); // opens it
    RunFor(3);
    EXPECT_EQ(ToSceneDocument(Scenes().SaveSceneData()), heart);
}

TEST_F(SharedScenesTest, TwoDevicesKeepTheirScenesOfOneName) {
    Scenes().SaveAsScene("Knee", WorkSpaceSceneManager::SaveAs::New);
    RunFor(1);
    // Acts as the second device: it takes the same scene, changes it by a line break so that the
    // contents differ, and uploads it for the same user without going through the window.
    PostFileForm other =
        *PostFileForm::Of(UserAssetsManager::Instance()->GetLocalAssetFile("Knee", "anatomy_scene"));
    other.file += "\n";
    std::string hash;
    Scene().Routines().Start(CloudRequests::Upload(
        "a@example.org", other,
        [&](const Result<ResultPostFileData>& reply) { hash = reply ? reply->unique_hash : "refused"; }, {}));
    ASSERT_TRUE(WaitUntil([&] { return !hash.empty(); }));
    const std::string first = "Scenes/SceneList/Scroll/Items/Knee/Buttons/";
    Press(first + "I0109");
    // The service already has another scene of this name, so the window asks. "No" keeps both, and
    // the name is listed twice.
    ASSERT_TRUE(WaitUntil([this] { return bool(ButtonWith("No")); }));
    Answer("No");
    EXPECT_TRUE(WaitUntil([] { return Items() == Names{"Knee", "Knee"}; }));
    EXPECT_EQ(Scenes().GetShareHash("Knee"), hash);
    EXPECT_TRUE(Find<AnchoredRect>(first + "I0109").Object().IsActive()) << "its own one isn't there";

    bool isGone = false;
    // A failed deletion leaves isGone false, so the wait runs out and stops the test.
    Scene().Routines().Start(CloudRequests::Delete(hash, [&](const auto& reply) { isGone = bool(reply); }));
    ASSERT_TRUE(WaitUntil([&] { return isGone; }));
    // The window is closed and opened again, so that its list is made anew and drops the entry
    // that the service no longer has.
    Switch("Scenes", false);
    RunFor(0.5f);
    Switch("Scenes", true);
    EXPECT_TRUE(WaitUntil([] { return Items() == Names{"Knee"}; }));
}

TEST_F(SharedScenesTest, ADownloadThatFailsLeavesTheSceneHere) {
    Scenes().SaveAsScene("Mine", WorkSpaceSceneManager::SaveAs::New);
    RunFor(1);
    Press("Scenes/SceneList/Scroll/Items/Mine/Buttons/I0109");
    // The scene has to be on the service first, or there would be nothing to download.
    ASSERT_TRUE(WaitUntil([] { return Scenes().IsBoth("Mine"); }));
    RunFor(1);
    // From here on the service cuts off what it sends for files, so the download breaks off in the
    // middle.
    SetTrial(R"({"/files/": {"cut": 100}})");
    bool hasEnded = false;
    Scenes().DownLoadScene("Mine", [&] { hasEnded = true; });
    RunFor(0.5f);
    Answer("Yes"); // replaces it
    RunFor(3);
    // The callback stands for success alone; after a broken download it isn't called.
    EXPECT_FALSE(hasEnded);
    // Empty means that no answer has come yet, which differs from an answer of false. Loading the
    // scene to its end proves that the broken download hasn't replaced the good file.
    std::optional<bool> isSound;
    EXPECT_TRUE(Scenes().LoadScene("Mine", [&](const Result<>& result) { isSound = bool(result); }));
    ASSERT_TRUE(WaitUntil([&] { return isSound.has_value(); }));
    EXPECT_TRUE(*isSound);
}
