#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy_ui/diagram/DiagramPanel.h"
#include "engine/files/Files.h"
#include "engine/files/RemoteAssets.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "scenes/BesideScene.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Diagram;
using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

/// The diagram of the sample body, opened from the menu.
class DiagramTest : public BodyInterfaceTest {
protected:
    explicit DiagramTest(StartOptions options = {.drawing = false}) : BodyInterfaceTest(std::move(options)) {}

    void OpenDiagram(AppOptions options = {.service = "none"}) {
        OpenBody(std::move(options));
        SwitchTo("Diagram");
    }
    static DiagramPanel& Window() {
        return *CanvasUIReferencesHolder::s_Instance()->_DiagramPanel->Object().Get<DiagramPanel>();
    }
    static TreeDiagram& Tree() { return *Window()._Tree; }
    /// The one that the user sees.
    static TreeDiagramItem& Item(const std::string& name) {
        for (const auto& item : Tree().layerContainer->Object().FindAllInChildren<TreeDiagramItem>()) {
            if (item->nameText->Text() == name)
                return *item;
        }
        throw std::runtime_error("No node " + name);
    }
    static Texts Names() {
        Texts names;
        for (const auto& item : Tree().layerContainer->Object().FindAllInChildren<TreeDiagramItem>())
            names.push_back(item->nameText->Text());
        return names;
    }
    void Open(const Texts& names) {
        for (const std::string& name : names) {
            Item(name).expend->Click();
            RunFor(0.5f);
        }
    }
    void Choose(const std::string& name) {
        Item(name).main->Click();
        RunFor(1);
    }
    static Texts SpawnedParts() {
        Texts ids;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts)
            ids.push_back(id);
        return ids;
    }
    static Vector3 OnScreen(const std::string& partId) {
        return CameraController::s_Instance()->_CameraRef->WorldToScreen(
            AnatomyDataManager::Instance()->SpawnedObject(partId)->Transform().Position());
    }

    static inline const Texts ToMandible{"Skeletal system", "Bones of the head", "Middle bones of the head"};
    static constexpr const char* Mandible = "N01130010";
};

class DiagramOnPhone : public DiagramTest {
protected:
    DiagramOnPhone() : DiagramTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {}
};

} // namespace

TEST_F(DiagramTest, APartThatIsChosenStandsAloneBesideTheTree) {
    OpenDiagram();
    EXPECT_TRUE(SpawnedParts().empty());
    EXPECT_FALSE(Window()._DescriptionPanel->IsActive());
    Open(ToMandible);
    EXPECT_FALSE(Item("Skeletal system").main->IsInteractable());
    Choose("Mandible");
    EXPECT_EQ(SpawnedParts(), Texts{Mandible});
    EXPECT_NEAR(OnScreen(Mandible).x, 1120, 1);
    EXPECT_NEAR(OnScreen(Mandible).y, 360, 1);
    EXPECT_TRUE(Item("Mandible")._Chosen->IsActive());
    EXPECT_FALSE(IsLoading());
    Texts texts;
    for (const Handle<Label>& label : Window()._DescriptionPanel->FindAllInChildren<Label>())
        texts.push_back(label->Text());
    ASSERT_GE(texts.size(), 3u);
    EXPECT_EQ(texts[0], "Mandible");
    EXPECT_EQ(texts[1], "Mandibula");
    EXPECT_TRUE(texts.back().starts_with("The bone of the lower jaw"));
}

TEST_F(DiagramTest, ADoubleClickDoesNotChooseWhatSlidesUnderThePointer) {
    OpenDiagram();
    Open({"Skeletal system", "Bones of the head"});
    const Vector2 place = MiddleOf(Item("Right bones of the head").Transform());
    Tap(place);
    RunFor(0.25f);
    ASSERT_TRUE(AreaOnScreen(Item("Right parietal bone").main->Object()).Contains(place));
    Tap(place);
    RunFor(1);
    EXPECT_EQ(SpawnedParts(), Texts());
    ClickAt(MiddleOf(Item("Right parietal bone").Transform()));
    EXPECT_EQ(SpawnedParts().size(), 1u);
}

TEST_F(DiagramTest, APartWhoseModelIsMissingLeavesNoLoadingScreen) {
    OpenDiagram();
    Open(ToMandible);
    AnatomyDataManager::Instance()->_partInfos.Find(Mandible)->_Address = "nowhere";
    Choose("Mandible");
    RunFor(2);
    EXPECT_TRUE(SpawnedParts().empty());
    EXPECT_FALSE(IsLoading());
    TakeErrors();
    Choose("Frontal bone");
    EXPECT_EQ(SpawnedParts().size(), 1u);
}

TEST_F(DiagramTest, WhatWasHiddenInTheBodyIsSeenHereAndHiddenThere) {
    OpenBody();
    const Texts skeleton = SpawnedParts();
    const Handle<PartState> mandible = AnatomyDataManager::Instance()->GetPartState(Mandible);
    mandible->HidePart();
    AnatomyDataManager::Instance()->SetSystemActive("S01", false);
    SwitchTo("Diagram");
    Open(ToMandible);
    Choose("Mandible");
    EXPECT_TRUE(mandible->_PartObject->IsActive());
    AnatomyDataManager::Instance()->SetSystemActive("S01", true);
    SwitchTo("Systems");
    EXPECT_EQ(SpawnedParts().size(), skeleton.size() - 1);
    const Vector3 place = AnatomyDataManager::Instance()->SpawnedObject("N01120010")->Transform().Position();
    EXPECT_LT(std::abs(place.x), 0.2f) << "the body stands where it stood";
}

TEST_F(DiagramTest, APartStandsThereAlsoAfterAMovement) {
    OpenBody({.service = "none"});
    SwitchTo("Actions");
    ActionsManager::Instance()->ActionsListener("A01Elbow");
    ASSERT_TRUE(WaitUntil([] { return ActionsManager::Instance()->IsPlaying(); }));
    RunFor(2);
    SwitchTo("Diagram");
    Open(ToMandible);
    Choose("Mandible");
    RunFor(1);
    EXPECT_NEAR(OnScreen(Mandible).x, 1120, 1);
}

TEST_F(DiagramTest, ThePartAndTheTreeAreBackWhenTheUserReturns) {
    OpenDiagram();
    Open(ToMandible);
    Choose("Mandible");
    SwitchTo("Systems");
    EXPECT_GT(SpawnedParts().size(), 100u);
    SwitchTo("Diagram");
    EXPECT_EQ(SpawnedParts(), Texts{Mandible});
    EXPECT_NEAR(OnScreen(Mandible).x, 1120, 1);
    EXPECT_TRUE(Item("Mandible")._Chosen->IsActive());
}

TEST_F(DiagramTest, ManyClicksLeaveNothingBehind) {
    OpenDiagram();
    Open(ToMandible);
    const auto count = [] { return Tree().layerContainer->Children().size(); };
    const std::size_t before = count();
    for (int i = 0; i < 250; ++i) {
        Item("Skeletal system").collapse->Click();
        Frame();
        Item("Skeletal system").expend->Click();
        Frame();
    }
    EXPECT_EQ(count(), before);
}

TEST_F(DiagramTest, TheWheelKeepsThePointUnderThePointer) {
    OpenDiagram();
    Open(ToMandible);
    const Transform& node = Item("Bones of the head").nameText->Transform();
    const auto turnWheel = [&](float steps) {
        const Vector2 pointer = MiddleOf(node);
        Feed({.kind = InputEvent::Kind::PointerMoved, .position = pointer});
        Feed({.kind = InputEvent::Kind::Wheel, .position = {0, steps}});
        EXPECT_LT(glm::distance(MiddleOf(node), pointer), 0.01f) << steps;
        return Tree().layerContainer->LocalScale().x;
    };
    Tree().Object().Get<Options>()->zoomRate = 0.3f;
    EXPECT_FLOAT_EQ(turnWheel(1), 1.03f);
    EXPECT_FLOAT_EQ(turnWheel(0), 1.03f);
    EXPECT_FLOAT_EQ(turnWheel(-100), 0.103f);
}

TEST_F(DiagramTest, NamesFollowTheLanguage) {
    OpenDiagram();
    Open(ToMandible);
    Choose("Mandible");
    const auto languages = Languages::LanguagesController::Instance();
    languages->SetPrimaryLanguage(languages->_SelectedSecondaryLanguage, true);
    RunFor(1);
    const Texts names = Names();
    EXPECT_NE(std::ranges::find(names, "Systema skeletale"), names.end());
    EXPECT_NE(std::ranges::find(names, "Mandibula"), names.end());
}

TEST_F(DiagramOnPhone, ALongNameLeavesTheSecondLanguageItsPlace) {
    OpenDiagram({.product = ProductType::android, .service = "none"});
    Open({"Arteries", "Arteries of the head", "Right arteries of the head"});
    Choose("Right posterior branch of the middle cerebral artery");
    const auto labels = Window()._DescriptionPanel->FindAllInChildren<Label>();
    ASSERT_GE(labels.size(), 2u);
    for (const Handle<Label>& name : {labels[0], labels[1]})
        EXPECT_LE(name->PreferredHeight(), name->Area().Height() + 0.1f) << name->Text();
    EXPECT_GE(AreaOnScreen(labels[0]->Object()).y, AreaOnScreen(labels[1]->Object()).Top());
}

TEST_F(DiagramTest, ARoomSharesWhatIsUnfoldedAndChosen) {
    OpenDiagram();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto sent = [&] {
        Texts actions;
        for (const auto& [key, values] : std::exchange(room.sent, {}))
            actions.push_back(std::to_string(key) + " " + *values.at("item").As<std::string>());
        return actions;
    };
    Open(ToMandible);
    EXPECT_EQ(sent(),
              (Texts{"5500 Skeletal system", "5500 Bones of the head", "5500 Middle bones of the head"}));
    Choose("Mandible");
    EXPECT_EQ(sent(), Texts{"5600 Mandible"});
    Item("Bones of the head").collapse->Click();
    EXPECT_EQ(sent(), Texts());

    room.OnReceived(5500, {{"item", "Bones of the head"}});
    room.OnReceived(5600, {{"item", "Frontal bone"}});
    room.OnReceived(5600, {{"item", "Nobody"}});
    room.OnReceived(5600, {{"item", "Mandible"}, {"id", "99999999"}});
    RunFor(1);
    EXPECT_EQ(SpawnedParts().size(), 1u);
    EXPECT_TRUE(Item("Frontal bone")._Chosen->IsActive());
    EXPECT_EQ(sent(), Texts());
    room.OnReceived(5600, {{"item", "Unterkiefer"}, {"id", "01130010"}});
    RunFor(1);
    EXPECT_TRUE(Item("Mandible")._Chosen->IsActive()) << "the host sees other names";
    SwitchTo("Systems");
    room.OnReceived(5600, {{"item", "Mandible"}});
    RunFor(1);
    EXPECT_GT(SpawnedParts().size(), 100u) << "the body isn't taken away";
}

TEST_F(DiagramTest, ItIsUnfoldedForAllWhileSomethingElseIsShown) {
    OpenBody();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    room.OnReceived(5500, {{"item", "Knochensystem"}, {"id", "01000000"}});
    room.OnReceived(5500, {{"item", "Unterkiefer"}, {"id", "01130000"}}); // below one that is closed here
    const StepsBeside told = ActionsBesideScene();
    EXPECT_EQ(std::ranges::count(told, 5500, &StepsBeside::value_type::first), 2);
    SwitchTo("Diagram");
    EXPECT_TRUE(Item("Bones of the head").expend->IsActive());
}

TEST_F(DiagramOnPhone, TheTreeCannotLeaveItsWindow) {
    OpenDiagram({.product = ProductType::android, .service = "none"});
    const Rect window = AreaOnScreen(Tree().Object());
    const Handle<ScrollView> view = Tree().Object().Get<ScrollView>();
    const auto area = [] { return AreaOnScreen(Tree().layerContainer->Object()); };
    const float left = area().x;
    view->MoveBy({900, 0});
    EXPECT_EQ(area().x, left) << "it fits";
    Open({"Skeletal system", "Bones of the head"});
    view->MoveBy({0, 9000});
    RunFor(0.1f);
    EXPECT_GE(AreaOnScreen(Item("Skin").main->Object()).x, window.x) << "beside it there is nothing";
    for (const Vector2& way : {Vector2(0, 440), Vector2(-200, 0), Vector2(-900, 0), Vector2(0, 9000),
                               Vector2(9000, 0), Vector2(0, -9000), Vector2(-9000, 9000)}) {
        view->MoveBy(way);
        RunFor(0.1f);
        float most = 0;
        for (const auto& item : Tree().layerContainer->Object().FindAllInChildren<TreeDiagramItem>()) {
            const Rect seen = AreaOnScreen(item->main->Object()).Intersection(window);
            most = std::max(most, std::min(seen.width, seen.height));
        }
        EXPECT_GT(most, 25) << way.x << " " << way.y;
        EXPECT_NEAR(glm::distance(area().Intersection(window).Size(), window.Size()), 0, 0.1f);
    }
    view->MoveBy({-9000, 9000});
    Tree().OnCollapseItem(*Tree().LayerList().front().itemList.front().data);
    RunFor(1);
    EXPECT_NEAR(area().x, left, 0.1f) << "it fits again";
}

TEST_F(DiagramOnPhone, APartHasTheScreenUntilTheUserGoesBack) {
    OpenDiagram({.product = ProductType::android, .service = "none"});
    Open({"Skeletal system", "Bones of the head", "Middle bones of the head"});
    Choose("Mandible");
    EXPECT_NEAR(OnScreen(Mandible).x, 195, 1);
    const PanelBase& menu = *CanvasUIReferencesHolder::s_Instance()->_MainMenuPanel;
    EXPECT_FALSE(Window()._DiagramPanelBackground->IsActive() || menu.IsPanelActive());
    Window()._BackToDiagramRect->Parent()->Object().FindAllInChildren<Button>().back()->Click();
    RunFor(1);
    EXPECT_TRUE(Window()._DiagramPanelBackground->IsActive() && menu.IsPanelActive());
    EXPECT_FALSE(Window()._DescriptionPanel->IsActive());
    Choose("Mandible");
    EXPECT_FALSE(Window()._DiagramPanelBackground->IsActive()) << "the same part again";
    SwitchTo("Systems"); // as the room's host may do
    EXPECT_TRUE(menu.IsPanelActive());
    SwitchTo("Diagram");
    EXPECT_TRUE(SpawnedParts().empty());
    EXPECT_TRUE(Window()._DiagramPanelBackground->IsActive());
}

TEST_F(DiagramTest, ANodeFindsWhatItStandsForAndMayLoseItsMark) {
    OpenDiagram();
    Open(ToMandible);
    Choose("Mandible");
    TreeDiagramItem& node = Item("Mandible");
    node.CheckObjectExists();
    EXPECT_EQ(TreeDiagramItem::FindToFocus, AnatomyDataManager::Instance()->SpawnedObject(Mandible));
    EXPECT_TRUE(node._Chosen->Object().IsActive());
    Tree().RefreshfromReset(1);
    Frame();
    EXPECT_FALSE(Item("Mandible")._Chosen->Object().IsActive());
    Tree().Refresh();
    Frame();
    EXPECT_TRUE(Item("Mandible")._Chosen->Object().IsActive());
}
