/*
 * Exercises the window that describes the selected parts: clinical notes, names in two languages,
 * photographs, the list of several parts, and the tools that hide and fade. SetUp waits for the
 * bones, adds the arteries and remembers one of them, so that tests can move between two systems
 * with different contents. Parts are selected through their ISelectable, without a click on the
 * model. Toggles are found by their visible text and looked up anew each time, because the
 * window's contents change with the selection.
 */
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/SearchManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/parts/CadaverFullScreenPanel.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/parts/PartToolsUIManager.h"
#include "anatomy_ui/parts/SetTargetOnMultiSelection.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "engine/files/Catalogue.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "engine/ui/Sight.h"
#include "engine/ui/Toggle.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/ISelectable.h"
#include "tests/ApplicationTest.h"
#include "ui/languages/LanguagesController.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Engine;
using Texts = std::vector<std::string>;

/// The anatomy module with the skeleton and the arteries.
class PartWindowTest : public ApplicationTest {
protected:
    void SetUp() override {
        OpenLobby();
        LobbyManager::Instance()->OpenAnatomy();
        // A bone can be there while the loading display still is, so both are awaited.
        ASSERT_TRUE(WaitUntil(
            [] { return !FirstOf("N01").empty() && !LoadingUIManager::Instance()->Object().IsActive(); }));
        bool isComplete = false;
        SystemsManager::Instance()->EnableSystem(true, "S04", [&] { isComplete = true; });
        ASSERT_TRUE(WaitUntil([&] { return isComplete; }));
        // Only possible after the callback has run, since FirstOf searches the parts that are
        // spawned.
        artery = FirstOf("N04");
    }
    /// Of a system's parts, once the module is open.
    static std::string FirstOf(const std::string& beginning) {
        // An empty answer instead of a failure lets WaitUntil call this from the moment the module
        // starts to open.
        if (!AnatomyModule::Instance() || !AnatomyModule::Instance()->_InitializationFinished)
            return "";
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
            if (id.starts_with(beginning))
                return id;
        }
        return "";
    }
    // The part has to be spawned, as its state is used unchecked. The frame afterwards gives the
    // window a chance to follow the selection.
    void Select(const std::string& id) {
        AnatomyDataManager::Instance()->GetPartState(id)->_PartObject->Get<ISelectable>()->OnSelect();
        Frame();
    }
    PartToolsPanel& Window() { return *PartToolsUIManager::s_Instance()->PartToolsPanel(); }
    /// The one with this text in the window.
    Toggle& ToggleWith(const std::string& text) {
        // Compares the whole text of the first label below each toggle. If none matches it throws,
        // which ends the test, because there is no toggle to return a reference to.
        for (const Handle<Toggle>& toggle : Window().Transform().Object().FindAllInChildren<Toggle>()) {
            const Handle<Label> label = toggle->Object().FindInChildren<Label>();
            if (label && label->Text() == text)
                return *toggle;
        }
        throw std::runtime_error("No toggle " + text);
    }
    Texts Read() {
        Texts texts;
        // Cuts each text to 16 bytes, so that long notes stay readable in a failure. "Bone
        // metastasis" has 15 and remains whole.
        for (const Handle<Label>& label : Window().PartScrollViewHolder->Object().FindAllInChildren<Label>())
            texts.push_back(label->Text().substr(0, 16));
        return texts;
    }

    // Searches the whole window for an exact text, while Read covers only the scrolling part and
    // shortens what it finds.
    bool Shows(const std::string& text) {
        return std::ranges::any_of(Window().Transform().Object().FindAllInChildren<Label>(),
                                   [&](const Handle<Label>& label) { return label->Text() == text; });
    }
    // Deletes the stored file but leaves its catalogue entry, so the asset is still known and
    // fails only when it is read. Files are named by the entry's hash and lie in "payloads" beside
    // the catalogue folder. If two catalogues list the same file, the second removal does nothing.
    void RemovePayload(const std::string& address) {
        const std::filesystem::path catalogues = runtime->RemoteAssets().CatalogueFolder();
        for (const auto& file : std::filesystem::directory_iterator(catalogues)) {
            const auto catalogue = FromJson<Catalogue>(*ReadFile(file.path()));
            for (const CatalogueEntry& entry : catalogue->entries) {
                if (entry.address == address)
                    std::filesystem::remove(catalogues.parent_path() / "payloads" / entry.hash);
            }
        }
    }

    // The left femur, N01720190, differs only in the fifth character, 2 in place of 1.
    static constexpr const char* Femur = "N01710190";
    std::string artery;
};

TEST_F(PartWindowTest, ClinicalNotesBelongToThePartsSystemAndUnfold) {
    Select(Femur);
    ToggleWith("Clinical").SetIsOn(true);
    const Texts names{"Bones", "Fracture", "Osteoporosis", "Osteomyelitis", "Bone metastasis"};
    EXPECT_EQ(Read(), names);
    const float height = Window().PartScrollViewHolder->Height();
    ToggleWith("Fracture").SetIsOn(true);
    // The unfolded note adds one label, from five to six, and makes the holder higher.
    EXPECT_EQ(Read().size(), names.size() + 1);
    EXPECT_GT(Window().PartScrollViewHolder->Height(), height);

    Select(artery);
    EXPECT_EQ(Read().front(), "Arteries");
    // The window stays on the clinical notes from part to part, but a note that was unfolded is
    // folded again.
    Select(Femur);
    EXPECT_EQ(Read(), names);
    ToggleWith("Clinical").SetIsOn(false);
    EXPECT_EQ(Read(), Texts());
}

TEST_F(PartWindowTest, NamesComeInTheLanguagesThatTheUserChooses) {
    // Positions in the list of languages, so they have to change along with its order.
    constexpr int English = 0, Latin = 1, German = 6, Greek = 14;
    const auto& languages = Languages::LanguagesController::Languages();
    const Handle<Languages::LanguagesController> chosen = Languages::LanguagesController::Instance();
    Select(Femur);
    ASSERT_TRUE(Shows("Right femur"));
    ASSERT_TRUE(Shows("Femur dextrum"));

    chosen->SetPrimaryLanguage(*languages[German], true);
    // The name appears only once the language's texts have arrived, hence the wait.
    EXPECT_TRUE(WaitUntil([&] { return Shows("Rechter Oberschenkelknochen"); }));
    chosen->SetSecondaryLanguage(*languages[Greek], true);
    EXPECT_TRUE(WaitUntil([&] { return Shows("Δεξιό μηριαίο οστό"); }));
    EXPECT_TRUE(Shows("Rechter Oberschenkelknochen"));

    // One that was never fetched, and there is no network.
    constexpr int Dutch = 15;
    // Has to come before the choice, so that the texts are missing when they are asked for. The
    // window then falls back to the English name and does not keep the German one.
    RemovePayload("Assets/Texts/Dutch.xml");
    chosen->SetPrimaryLanguage(*languages[Dutch], true);
    RunFor(3);
    EXPECT_TRUE(Shows("Right femur"));
    EXPECT_FALSE(TakeErrors().empty());
    chosen->SetPrimaryLanguage(*languages[English], true);
    chosen->SetSecondaryLanguage(*languages[Latin], true);
    EXPECT_TRUE(Shows("Femur dextrum"));
}

TEST_F(PartWindowTest, ItOpensBesideThePointer) {
    Select(Femur);
    RunFor(0.5f);
    const Rect usual = AreaOnScreen(Window().Transform().Object());
    Window().SetPanelActive(false, false);
    RunFor(0.5f);
    // Puts the pointer in the middle of the place where the window opened before, so the two would
    // meet unless the window moves aside.
    const Vector2 pointer = usual.Center();
    runtime->Input().Feed({.kind = InputEvent::Kind::PointerMoved, .position = pointer});
    Select(artery);
    RunFor(0.5f);
    const Rect area = AreaOnScreen(Window().Transform().Object());
    EXPECT_LT(area.Top(), pointer.y) << "it would take the second of two clicks";
    EXPECT_GE(area.y, 0);
}

TEST_F(PartWindowTest, AHiddenPartThatIsFoundIsNoLongerSaidToBeHidden) {
    Select(Femur);
    ToggleWith("Hide").SetIsOn(true);
    // The search shows the part again without using the window's toggle, which has to follow
    // nevertheless.
    SearchManager::Instance()->DisplayParts({Femur}, {}, {});
    EXPECT_TRUE(AnatomyDataManager::Instance()->ShownObject(Femur)->IsSwitchedOn());
    EXPECT_FALSE(ToggleWith("Hide").IsOn());
}

TEST_F(PartWindowTest, PhotographsCanBeSeenOnTheWholeScreen) {
    Select(artery);
    // The artery has no photographs, so the toggle can't be used for it.
    EXPECT_FALSE(ToggleWith("Cadaver").IsInteractable());
    Select(Femur);
    ToggleWith("Clinical").SetIsOn(true);
    ToggleWith("Cadaver").SetIsOn(true);
    const auto images = [this] {
        // Includes inactive ones, so that images are counted whether or not they are displayed.
        return Window()._CadaverHolder->Object().FindAllInChildren<ItemButtonInfo>(Inactive::Include);
    };
    ASSERT_FALSE(images().empty());
    const std::size_t count = images().size();
    // One label for each image and no more: the photographs replace the clinical notes that were
    // switched on just before.
    EXPECT_EQ(Read().size(), count) << "without the clinical notes";

    images().front()->_Button->Click();
    const Handle<PanelBase> screen = CanvasUIReferencesHolder::s_Instance()->_CadaverFullScreenPanel;
    ASSERT_TRUE(WaitUntil([&] { return screen->IsPanelActive(); })) << "once it is loaded";
    EXPECT_EQ(screen->Object().Get<CadaverFullScreenPanel>()->CadaverFullScreenImage->Sprite(),
              images().front()->_Foreground->Sprite());
    screen->Object().FindInChildren<Button>()->Click();
    EXPECT_FALSE(screen->IsPanelActive());
    // Closing the full screen also switches the photographs off. That is why they are switched on
    // again before the way out by Escape is tried, and once more after it.
    EXPECT_FALSE(ToggleWith("Cadaver").IsOn());

    ToggleWith("Cadaver").SetIsOn(true);
    images().front()->_Button->Click();
    ASSERT_TRUE(WaitUntil([&] { return screen->IsPanelActive(); }));
    runtime->Input().Feed({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape});
    Frame();
    EXPECT_FALSE(screen->IsPanelActive());

    ToggleWith("Cadaver").SetIsOn(true);
    // Opening them repeatedly must use the existing images again and not add a second set.
    EXPECT_EQ(images().size(), count) << "they are there already";
    Select(artery);
    EXPECT_TRUE(images().empty());
    EXPECT_EQ(Read(), Texts());
}

TEST_F(PartWindowTest, SeveralPartsAreListedWithLinesToTheModel) {
    const auto lines = [] {
        return CanvasUIReferencesHolder::s_Instance()
            ->Object()
            .FindAllInChildren<SetTargetOnMultiSelection>();
    };
    Select(Femur);
    ToggleWith("Definition").SetIsOn(true);
    PartToolsManager::s_Instance()->ToggleMultiSelection(true);
    Select("N01720190");
    // Selecting a part a second time neither lists it twice nor drops it from the list.
    Select("N01720190");
    EXPECT_EQ(Read(), (Texts{"Right femur", "Left femur"}));
    EXPECT_TRUE(lines().empty());

    // A line is drawn only for a name that is unfolded; until then the list has none.
    ToggleWith("Left femur").SetIsOn(true);
    Frame();
    ASSERT_EQ(lines().size(), 1u);
    const Vector3 before = lines().front()->_TargetRect->LocalPosition();
    AnatomyModule::Instance()->_ModelHolder->Transform().SetLocalEuler({0, 90, 0});
    Frame();
    // Turning the holder by 90 degrees moves the part on the screen, and the line's end has to
    // move with it by more than 10.
    EXPECT_GT(glm::distance(lines().front()->_TargetRect->LocalPosition(), before), 10) << "follows the part";

    // A part that disappears from the model has to leave the selection as well, together with its
    // line.
    AnatomyDataManager::Instance()->DespawnPart("N01720190", true);
    Frame();
    EXPECT_EQ(Read(), Texts{"Right femur"});
    EXPECT_TRUE(lines().empty());
    PartToolsManager::s_Instance()->ToggleMultiSelection(false);
    EXPECT_EQ(Read(), Texts());
    Select(Femur);
    EXPECT_TRUE(Window().IsPanelActive());
}

TEST_F(PartWindowTest, AResetForgetsWhatFadingOthersWouldBringBack) {
    const char* leftFemur = "N01720190";
    const auto switchOn = [this](const std::string& id, const char* tool) {
        Select(id);
        ToggleWith(tool).SetIsOn(true);
    };
    // Makes the tool remember how the others looked, the left femur still solid. The reset has to
    // discard that memory.
    switchOn(Femur, "Fade others");
    AnatomyModule::Instance()->ResetAnatomy();
    RunFor(2);
    switchOn(leftFemur, "Fade");
    switchOn(Femur, "Fade others");
    // Switching off restores the others as they were when the tool was last switched on, and by
    // then the left femur was faded. A memory from before the reset would make it solid.
    ToggleWith("Fade others").SetIsOn(false);
    EXPECT_TRUE(AnatomyDataManager::Instance()->GetPartState(leftFemur)->_Fade());
}

TEST_F(PartWindowTest, SelectedPartsStayClearWhenTheirSelectionEnds) {
    const std::string femur = "N01710190", humerus = "N01610030";
    const auto tools = PartToolsManager::s_Instance();
    // Two ways for a selection to end: by its own tool, or by a change of mode that takes the
    // model away and brings it back.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"the tool is closed", [&] { tools->ToggleMultiSelection(false); }},
        {"another mode and back",
         [this] {
             for (const char* mode : {"Microscopic", "Systems"}) {
                 AnatomyModule::Instance()->FunctionsListener(mode, true);
                 RunFor(1);
             }
         }},
    };
    for (const auto& [what, end] : ends) {
        tools->ToggleMultiSelection(true);
        Select(humerus);
        Select(femur);
        // Fades everything but the two selected parts. When the selection ends they become
        // ordinary parts, yet they must not be faded in turn.
        tools->FadeOther(true);
        end();
        for (const std::string& part : {femur, humerus})
            EXPECT_FALSE(AnatomyDataManager::Instance()->GetPartState(part)->_Fade()) << what << ": " << part;
        // Undoes the fading, so that the second way starts from a solid model.
        tools->FadeOther(false);
    }
}

TEST_F(PartWindowTest, LongNamesStayBesideItsButtons) {
    for (const char* id : {"N04120060", Femur}) {
        Select(id);
        for (const Handle<Label>& name :
             Window()._PrimaryLanguagePositionRect->Parent()->Object().FindAllInChildren<Label>()) {
            const AnchoredRect& area = *AsRect(&name->Transform());
            // Compares the size of the laid-out text with the label's own area, in both
            // directions. The 0.1 absorbs rounding: an area 200 wide accepts a text of 200.1.
            EXPECT_LE(name->Layout().size.x, area.Width() + 0.1f) << name->Text();
            EXPECT_LE(name->Layout().size.y, area.Height() + 0.1f) << name->Text();
        }
    }
}

TEST_F(PartWindowTest, TheToolsTellAboutThoseThatAreSelected) {
    const auto several = [](bool isOn) { PartToolsManager::s_Instance()->ToggleMultiSelection(isOn); };
    several(true);
    Select(Femur);
    ToggleWith("Hide").SetIsOn(true);
    ToggleWith("Fade").SetIsOn(true);
    // Ends the selection and starts a new one, so the femur's hiding and fading must not show on
    // the toggles for the artery.
    several(false);
    several(true);
    Select(artery);
    EXPECT_FALSE(ToggleWith("Hide").IsOn());
    EXPECT_FALSE(ToggleWith("Fade").IsOn());
    several(false);

    Select(artery);
    ToggleWith("Fade others").SetIsOn(true);
    Select("N01720190");
    // Fading the others is not tied to one part and stays on when the selection moves to another.
    EXPECT_TRUE(ToggleWith("Fade others").IsOn());
    // Removing and restoring both systems spawns their parts anew and solid, so the toggle may no
    // longer claim that the others are faded.
    for (const char* system : {"S01", "S04"}) {
        SystemsManager::Instance()->EnableSystem(false, system);
        SystemsManager::Instance()->EnableSystem(true, system);
    }
    ASSERT_TRUE(WaitUntil([] { return !FirstOf("N01").empty() && !FirstOf("N04").empty(); }));
    Select(artery);
    EXPECT_FALSE(ToggleWith("Fade others").IsOn()) << "they came back solid";
}

TEST_F(PartWindowTest, ItTellsWhatWasDoneToTheSelectedParts) {
    const auto press = [&](Key key) {
        // A frame after each event lets the application see the key go down before it comes up
        // again.
        for (const InputEvent::Kind kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp}) {
            runtime->Input().Feed({.kind = kind, .key = key});
            Frame();
        }
    };
    Select(Femur);
    ToggleWith("Fade").SetIsOn(true);
    // The key hides the selected part without the toggle, which has to show it all the same.
    press(Key::Delete);
    EXPECT_TRUE(ToggleWith("Hide").IsOn());
    PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    press(Key::Control);
    press(Key::Delete);
    // With an empty selection the toggles must not keep what they showed for the femur.
    EXPECT_FALSE(ToggleWith("Hide").IsOn() || ToggleWith("Fade").IsOn()) << "nothing is selected";
    Select(artery);
    EXPECT_FALSE(ToggleWith("Hide").IsOn() || ToggleWith("Fade").IsOn());
    // The same key works for the next part, whose toggles were both off until now.
    press(Key::Delete);
    EXPECT_TRUE(ToggleWith("Hide").IsOn());
}
