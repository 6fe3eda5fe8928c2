/*
 * Checks the tools menu, multi-selection and the windows around them on a desktop, a tablet and a
 * phone sized screen, with drawing turned off. Elements are mostly found by the text they show and
 * clicked at their place, so layout and scrolling take part in the result. The fixture also
 * records the selection mode messages that the program sends, which lets a case tell a change by
 * the user from one that came from elsewhere. Waits follow most changes because menus and windows
 * need time to move before their place or visibility is read.
 */
#include "anatomy_ui/menu/MainMenuPanel.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/parts/PartToolsUIManager.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "core/AppModule.h"
#include "core/Platform.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/PartToolsManager.h"
#include "multiuser/bus/NetworkManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools_ui/ToolsUIManager.h"

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Engine;

namespace {

struct Device {
    ProductType product;
    Vector2 size;
    float dotsPerInch;
};

} // namespace

class ToolsWindowTest : public BodyInterfaceTest, public testing::WithParamInterface<Device> {
protected:
    // The test parameter is already set when the fixture is constructed, so the screen can take
    // its size and density from it.
    ToolsWindowTest()
        : BodyInterfaceTest(
              {.size = GetParam().size, .dotsPerInch = GetParam().dotsPerInch, .drawing = false}) {}
    void SetUp() override {
        OpenBody({.product = GetParam().product, .service = "none"});
        // Keeps messages with key 1400 and ignores the others, so a case can compare the whole
        // list, order and repetitions included.
        NetworkManager::OnModeAction() = [this](int key, const NetValues& values, const Player*) {
            if (key == 1400)
                shared.push_back(*values.at("Status").As<bool>() ? "several" : "one");
        };
    }
    // Hides the base method of the same name, which takes an area; callers that have an area must
    // name the base class. The text has to be present, as the result is not checked for null.
    void ClickOn(const std::string& text) { BodyInterfaceTest::ClickOn(ElementWith(text)->Area()); }
    void OpenTools() { // the menu may have to scroll there
        MenuEntry().SetIsOn(true);
        RunFor(1);
    }
    /// Null when none shows this text.
    Handle<Label> ElementWith(const std::string& text) {
        // The first match wins, so a text shown in several places leads to whichever label comes
        // first below the canvas.
        for (const Handle<Label>& label : ModelUIManager::s_Instance()->_Canvas->FindAllInChildren<Label>()) {
            if (label->Text() == text)
                return label;
        }
        return nullptr;
    }
    void SelectSomeParts(int count) {
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
            const std::optional<Vector2> place = PartOnScreen(id);
            // The count goes down just for parts that have a place on the screen. Asking for 3
            // clicks the first three such parts and passes over the rest; with fewer in sight,
            // fewer are clicked.
            if (place && count-- > 0)
                ClickAt(*place);
        }
    }
    // Looked up by its English label at each call, then upwards to the toggle that holds the
    // label.
    Toggle& Tool() { return *ElementWith("Multi-selection")->Object().FindInParents<Toggle>(); }
    Toggle& MenuEntry() { return **ModelUIManager::s_Instance()->_LeftPanelToggles.Find("Tools"); }
    PartToolsPanel& Window() { return *PartToolsUIManager::s_Instance()->PartToolsPanel(); }

    std::vector<std::string> shared; // with others in a room
};

INSTANTIATE_TEST_SUITE_P(Devices, ToolsWindowTest,
                         testing::Values(Device{ProductType::windows, {1280, 720}, 96},
                                         Device{ProductType::ios, {1024, 768}, 132},
                                         Device{ProductType::android, {390, 844}, 160}));

TEST_P(ToolsWindowTest, SeveralPartsAreSelectedAndLetGoByHand) {
    OpenTools();
    ClickOn("Multi-selection");
    SelectSomeParts(3);
    ASSERT_TRUE(ElementWith("Selected Parts : 3"));
    // A reference to the live list: it holds three rows here and two after a part is let go,
    // without being fetched again.
    const auto& rows = Window().MultiselectContent->Children();
    ASSERT_EQ(rows.size(), 3u);
    // Copied, because the click that follows takes this id out of the list it comes from.
    const std::string second = PartToolsManager::s_SelectionController()->_SelectedPartsIds()[1];
    ClickAt(*PartOnScreen(second));
    EXPECT_TRUE(ElementWith("Selected Parts : 2"));
    EXPECT_EQ(rows.size(), 2u);

    // The button in the window's header has to end the mode, not just hide the window. One message
    // for the beginning and one for the end show that neither was sent twice.
    BodyInterfaceTest::ClickOn(*Window().Transform().Find("Names/Buttons/I0120"));
    EXPECT_FALSE(Window().IsPanelActive());
    EXPECT_FALSE(Tool().IsOn());
    EXPECT_EQ(shared, (std::vector<std::string>{"several", "one"}));
    // With the mode off, clicks no longer collect parts in this list.
    SelectSomeParts(2);
    EXPECT_EQ(PartToolsManager::s_SelectionController()->_SelectedPartsIds().size(), 0u) << "one by one";
}

TEST_P(ToolsWindowTest, TheWayToOnePartGoesWhenSeveralMayFollow) {
    OpenTools();
    SelectSomeParts(1);
    EXPECT_EQ(bool(ElementWith("Skeletal system")),
              !Platform::Current()._IsPhone()); // where there is no room for it
    // The part chosen before the mode began is carried over, hence a count of 1 without another
    // click. The labels leading to that single part have to go.
    ClickOn("Multi-selection");
    EXPECT_TRUE(ElementWith("Selected Parts : 1"));
    EXPECT_FALSE(ElementWith("Skeletal system"));
}

TEST_P(ToolsWindowTest, TheToolFollowsWhatElseBeginsOrEndsIt) {
    // Begun without touching the row, before the menu is even open. The row must show it once
    // opened, and no message may go out for it.
    PartToolsManager::s_Instance()->ToggleMultiSelection(true); // as the Ctrl key and others in a room do
    OpenTools();
    EXPECT_TRUE(Tool().IsOn());
    EXPECT_TRUE(shared.empty());
    SelectSomeParts(1);
    ClickReset(); // phones scroll to it
    RunFor(1);
    EXPECT_FALSE(Tool().IsOn());
    EXPECT_FALSE(MenuEntry().IsOn());
    EXPECT_FALSE(SelectionController::s_MultiSelectionEnabled());
    EXPECT_FALSE(Window().IsPanelActive());

    PartToolsManager::s_Instance()->ToggleMultiSelection(true);
    // Making the tool unusable has to stop a selection in progress as well as switch off its row.
    runtime->Single<Brantor::Tools::ToolsUIManager>()->SetUsable(ToolsIds::Multiselect, false);
    EXPECT_FALSE(SelectionController::s_MultiSelectionEnabled());
    EXPECT_FALSE(Tool().IsOn());
}

TEST_P(ToolsWindowTest, TheWindowThatCameLastIsSeenAndCoversNoOther) {
    const CanvasUIReferencesHolder& windows = *CanvasUIReferencesHolder::s_Instance();
    const SceneObject& settings = windows._GenericToolsPanel->Object();
    // For Regional the inner window is tested and not the panel around it, whereas the Scenes
    // panel is itself the window.
    const std::pair<const char*, const SceneObject*> others[] = {
        {"Regional", &windows._RegionalPanel->Transform().Find("Window")->Object()},
        {"Scenes", &windows._ScenesPanel->Object()}};
    Brantor::Tools::UITool& growth =
        *runtime->Single<Brantor::Tools::ToolsUIManager>()->GetUITool(ToolsIds::Growth);
    OpenTools();
    for (const auto& [name, window] : others) {
        growth.ToggleTool(true);
        growth.ToggleSettings(true);
        RunFor(1);
        EXPECT_TRUE(SightOf(settings)) << name;
        Switch(name, true);
        RunFor(1);
        EXPECT_TRUE(SightOf(*window)) << name;
        EXPECT_FALSE(SightOf(settings)) << name;
        growth.ToggleTool(false);
        RunFor(1);
        // The settings were left open, so switching the tool on brings them back as the latest
        // window, now in front of the other one.
        growth.ToggleTool(true);
        RunFor(1);
        EXPECT_FALSE(SightOf(*window)) << name;
        EXPECT_TRUE(SightOf(settings)) << name;
        growth.ToggleTool(false);
        RunFor(1);
    }
    // Regional was opened in the first round and not switched off here, so it must reappear once
    // the settings are gone.
    EXPECT_TRUE(SightOf(*others[0].second)) << "it is back";
}

TEST_P(ToolsWindowTest, AToolEndsWithItsMenu) {
    Brantor::Tools::UITool& growth =
        *runtime->Single<Brantor::Tools::ToolsUIManager>()->GetUITool(ToolsIds::Growth);
    OpenTools();
    growth.ToggleTool(true);
    // Uses the menu entry itself; the tool gets no call of its own and must still end.
    MenuEntry().SetIsOn(false);
    RunFor(1);
    EXPECT_FALSE(growth._IsActive());
    EXPECT_FALSE(SightOf(CanvasUIReferencesHolder::s_Instance()->_GenericToolsPanel->Object()));
}

TEST_P(ToolsWindowTest, WhatIsBesideTheMenuMakesRoomAndComesBack) {
    const MainMenuPanel& menu =
        *CanvasUIReferencesHolder::s_Instance()->_MainMenuPanel->Object().Get<MainMenuPanel>();
    // Returns copies in a fixed order, the arrow first and then the neighbours, so that two
    // results can be compared index by index.
    const auto places = [&] {
        std::vector<Vector2> found = {menu._MenuPanelArrowRoot->AnchoredPosition()};
        for (const MainMenuPanel::Rect& neighbour : menu._Neighbours)
            found.push_back(neighbour->AnchoredPosition());
        return found;
    };
    const std::vector<Vector2> home = places();
    // Reverses the menu every 0.1, while things are still moving. A resting place noted in the
    // middle of a movement would show up below as a wrong way home.
    for (const bool isOpen : {true, false, true}) {
        MenuEntry().SetIsOn(isOpen);
        RunFor(0.1f);
    }
    RunFor(1);
    const std::vector<Vector2> aside = places();
    for (std::size_t i = 0; i < home.size(); ++i)
        EXPECT_GT(glm::distance(aside[i], home[i]), 90);
    MenuEntry().SetIsOn(false);
    RunFor(1);
    // Exact equality is wanted, since a small remainder would add up each time the menu is used.
    EXPECT_EQ(places(), home);

    AnchoredRect& window = *AsRect(&Window().Transform());
    // Far from its usual place, as if dragged there; opening the menu may not move it aside or put
    // it back.
    const Vector2 elsewhere = window.AnchoredPosition() + Vector2(500, 500);
    window.SetAnchoredPosition(elsewhere);
    OpenTools();
    EXPECT_EQ(window.AnchoredPosition(), elsewhere) << "the user has put it there";
}
