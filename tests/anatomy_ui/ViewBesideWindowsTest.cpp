/*
 * Checks that the body stays visible and usable beside the windows that open over the view, on a
 * desktop, tablets and phones. The tests open windows or select parts, let the slides and the
 * camera come to rest, then project points of the body to pixels and compare them with the
 * rectangles of the windows. Some also compare the place of the camera before and after, to show
 * that it holds still, comes back or takes no detour. In these pixels y grows upwards, so the top
 * of a window has a larger y than its bottom.
 */
#include "ui/windows/ViewBesideWindows.h"

#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/parts/PartToolsUIManager.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "core/AppModule.h"
#include "core/Session.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Sight.h"
#include "engine/ui/Toggle.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/FoundParts.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/menu/MenuUIController.h"
#include "ui/widgets/SlidingArrow.h"

#include <cmath>

using namespace Engine;
using Brantor::Anatomy::ModelUIManager;

/// Which makes the window of a part higher.
static void ShowClinical(const PanelBase& window) {
    // Searches by the text of the label, and passes over toggles that have none. If no label
    // matches, nothing is changed.
    for (const Handle<Toggle>& toggle : window.Object().FindAllInChildren<Toggle>()) {
        const Handle<Label> label = toggle->Object().FindInChildren<Label>();
        if (label && label->Text() == "Clinical")
            toggle->SetIsOn(true);
    }
}

TEST_F(BodyInterfaceTest, TheWindowOfAPartGrowsOverTheRestingPointer) {
    const Vector2 pointer(300, 370);
    OpenBody();
    // The pointer is put down before the window opens and does not move again, so the window has
    // to come to it.
    Feed({.kind = InputEvent::Kind::PointerMoved, .position = pointer});
    const PanelBase& window = *CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel;
    Brantor::Anatomy::SelectionController::Select("N01710190");
    RunFor(2);
    const Rect opened = AreaOnScreen(window.Object());
    // The window begins above the pointer. Without this the later check for the pointer inside
    // would prove no growth.
    ASSERT_GT(opened.y, pointer.y);
    ShowClinical(window);
    RunFor(2);
    EXPECT_TRUE(AreaOnScreen(window.Object()).Contains(pointer));
    // The upper edge stays within a pixel, so all growth goes downwards.
    EXPECT_NEAR(AreaOnScreen(window.Object()).Top(), opened.Top(), 1);
}

TEST_F(BodyInterfaceTest, TheBodyStandsBesideTheSettings) {
    OpenBody();
    const Handle<Camera> camera = Brantor::Session::Current()._PlayerController->FindInChildren<Camera>();
    // The origin lies in the middle of the body, so its pixel tells where the body stands.
    const auto place = [&] { return camera->WorldToScreen(Vector3(0)); };
    const Vector3 before = place();
    const Handle<Toggle> settings = *ModelUIManager::s_Instance()->_LeftPanelToggles.Find("Menu");
    settings->SetIsOn(true);
    RunFor(2);
    const float edge = AreaOnScreen(MenuUIController::Instance()->Object()).x;
    // 140 pixels to each side leave room for the body with its arms: it has to end before the
    // settings begin and start after the left edge of the screen.
    EXPECT_LT(place().x + 140, edge);
    EXPECT_GT(place().x - 140, 0);
    // Goes back from the pixel to the world. For a direction of length one, the cross product has
    // the length of the distance between the ray and the origin, so the ray has to pass within a
    // thousandth of a unit. A picture shifted without its rays would fail here.
    const Ray ray = camera->ScreenToRay(Vector2(place()));
    EXPECT_LT(glm::length(glm::cross(ray.direction, -ray.origin)), 0.001f) << "what is seen can be clicked";

    settings->SetIsOn(false);
    RunFor(2);
    // Compared exactly: closing the settings must leave no small remainder in the view.
    EXPECT_EQ(place(), before);
}

TEST_F(BodyInterfaceTest, TheBodyStandsBetweenSavedScenesAndTheWindowOfAPart) {
    OpenBody();
    const Handle<Camera> camera = Brantor::Session::Current()._PlayerController->FindInChildren<Camera>();
    Switch("Scenes", true);
    Brantor::Anatomy::SelectionController::Select("N01710190");
    RunFor(2);
    const CanvasUIReferencesHolder& windows = *CanvasUIReferencesHolder::s_Instance();
    const Rect scenes = AreaOnScreen(windows._ScenesPanel->Object()),
               part = AreaOnScreen(windows._PartToolsPanel->Object()),
               systems = AreaOnScreen(windows._SystemsPanel->Object());
    // Half the width of the trunk in pixels, so with the middle at 500 the space from 440 to 560
    // has to be free.
    const float body = camera->WorldToScreen(Vector3(0)).x, trunk = 60;
    EXPECT_GT(body - trunk, scenes.Right());
    EXPECT_LT(body + trunk, part.x);
    EXPECT_LE(part.Right(), systems.x);
}

TEST_F(BodyInterfaceTest, TheBodyStandsBesideTheWindowOfAPartThatToolsPushAside) {
    OpenBody();
    const Handle<Camera> camera = Brantor::Session::Current()._PlayerController->FindInChildren<Camera>();
    Brantor::Anatomy::SelectionController::Select("N01710190");
    RunFor(2);
    Switch("Tools", true);
    // Long enough for the tools to begin sliding but not to arrive, so the click falls into the
    // movement and must not stop the body from reaching its place.
    RunFor(0.1f);
    ClickOn(Find<AnchoredRect>("MainMenu/Menu/Items/I0023")); // something else, while they slide in
    RunFor(2);
    const Rect part = AreaOnScreen(CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel->Object());
    // The distance is taken without its sign, as the body may stand on either side of the window.
    // Beyond half the window 80 pixels have to remain, enough for the trunk.
    EXPECT_GT(std::abs(part.Center().x - camera->WorldToScreen(Vector3(0)).x), part.width / 2 + 80)
        << "its hands hang below that";
}

TEST_F(BodyInterfaceTest, WithTheToolsOpenTheBodyStaysStillWhileOnePicksSeveralParts) {
    using namespace Brantor::Anatomy;
    const std::vector<std::string> parts{"N01710190", "N01720190", "N01610030"};
    // A part that is not on the screen makes value() throw, which fails the test at once instead
    // of giving a wrong pixel.
    const auto places = [&parts] {
        std::vector<Vector2> pixels;
        for (const std::string& id : parts)
            pixels.push_back(PartOnScreen(id).value());
        return pixels;
    };
    OpenBody();
    Switch("Tools", true);
    RunFor(2);
    // All places are taken before the first click. If the body moved after one of them, the next
    // click would miss its part.
    const std::vector<Vector2> before = places();
    // Control stays down through the three clicks, so each adds to the selection. The ids are then
    // expected in the order of the clicks.
    PressKeys({Key::Control});
    for (const Vector2& place : before)
        ClickAt(place);
    EXPECT_EQ(PartToolsManager::s_SelectionController()->_SelectedPartsIds(), parts);
    EXPECT_EQ(places(), before);
}

namespace {

// The size of the screen is the parameter. GoogleTest sets it before it constructs the fixture, so
// the constructor can already read it.
class SmallScreenSelectionTest : public BodyInterfaceTest, public testing::WithParamInterface<Vector2> {
protected:
    SmallScreenSelectionTest()
        : BodyInterfaceTest({.size = GetParam(), .dotsPerInch = 160, .drawing = false}) {}
};

INSTANTIATE_TEST_SUITE_P(TabletAndPhone, SmallScreenSelectionTest,
                         testing::Values(Vector2(820, 1180), Vector2(390, 844), Vector2(844, 390)));

} // namespace

TEST_P(SmallScreenSelectionTest, NothingMovesWhileOnePicksSeveralPartsAndAllIsOnTheScreen) {
    using namespace Brantor::Anatomy;
    OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    const Handle<Camera> camera = Brantor::Session::Current().PlayerCamera();
    const PartToolsPanel& panel = *PartToolsUIManager::s_Instance()->PartToolsPanel();
    const SceneObject& window = panel.Transform().Object();
    Switch("Tools", true);
    // Switched on before anything is measured, so the view and the window already have the form
    // that they must keep while parts are added.
    PartToolsManager::s_Instance()->SwitchMultiSelection(true);
    RunFor(2);
    const ViewPlace view = camera->Place();
    const Rect area = AreaOnScreen(window);
    // A rectangle that equals its intersection with the screen lies wholly on it.
    EXPECT_EQ(area.Intersection({0, 0, GetParam().x, GetParam().y}), area);
    for (const char* part : {"N01710190", "N01720190", "N01610030", "N01710290"}) {
        SelectionController::Select(part);
        RunFor(1);
        EXPECT_EQ(camera->Place(), view);
        EXPECT_NEAR(AreaOnScreen(window).height, area.height, 0.01f);
        // The list either stands at position 0, where its last entry is seen, or is short enough
        // not to scroll at all.
        const ScrollView& list = *panel.MultiselectScrollView->Get<ScrollView>();
        EXPECT_TRUE(list.Position().y < 0.01f || !list.Scrolls(1)) << "the last one is seen";
    }
}

TEST_F(BodyInterfaceTest, TheSystemsMakeRoomForTheWindowOfAPartBetweenToolsAndScenes) {
    OpenBody();
    const Handle<Camera> camera = Brantor::Session::Current()._PlayerController->FindInChildren<Camera>();
    const CanvasUIReferencesHolder& windows = *CanvasUIReferencesHolder::s_Instance();
    // Functions instead of fixed rectangles, since both windows move as others open.
    const auto part = [&] { return AreaOnScreen(windows._PartToolsPanel->Object()); };
    const auto systems = [&] { return AreaOnScreen(windows._SystemsPanel->Object()); };
    Switch("Tools", true);
    Switch("Scenes", true);
    Brantor::Anatomy::SelectionController::Select("N01710190");
    RunFor(3);
    const float body = camera->WorldToScreen(Vector3(0)).x, trunk = 60;
    EXPECT_GT(body - trunk, AreaOnScreen(windows._ScenesPanel->Object()).Right());
    EXPECT_LT(body + trunk, part().x);
    // This would hold also for systems pushed beyond the edge of the screen, so it does not say
    // whether they can be seen. The check after deselecting does.
    EXPECT_LE(part().Right(), systems().x);

    Brantor::Anatomy::PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    RunFor(1);
    EXPECT_TRUE(SightOf(windows._SystemsPanel->Object())) << "they are back";
}

namespace {

/// Of what is seen beside the windows, in halves of the screen.
struct Way {
    float length = 0, distance = 0; // there, and from its beginning to its end
    bool hasRested = false;
};

} // namespace

TEST_F(BodyInterfaceTest, TheBodyGoesStraightToItsPlaceAndRests) {
    OpenBody();
    const Handle<Camera> camera = Brantor::Session::Current().PlayerCamera();
    // Does the act, then follows the camera for 192 frames and adds up each step of its axis. The
    // distance is measured afterwards from the first place to the last one.
    const auto follow = [&](const auto& act) {
        const ViewPlace before = camera->Place();
        act();
        Way way;
        ViewPlace last = before;
        for (int frame = 0; frame < 3 * 64; ++frame) {
            Frame();
            way.length += glm::distance(last.axis, camera->Place().axis);
            // Overwritten in each frame, so what remains tells whether the last frame moved
            // nothing. It has to stand before last is updated, or it would compare the place with
            // itself.
            way.hasRested = last == camera->Place();
            last = camera->Place();
        }
        way.distance = glm::distance(last.axis, before.axis);
        return way;
    };
    const auto expectStraight = [&](const std::string& what, const auto& act) {
        const Way way = follow(act);
        EXPECT_TRUE(way.hasRested) << what;
        // Allows a tenth more than the straight way, and 0.1 on top for small moves. A distance of
        // 0.5 permits a way of 0.65; an act that ends where it began permits less than 0.1.
        EXPECT_LT(way.length, 1.1f * way.distance + 0.1f) << what;
    };
    // Ends with the systems, so the functions below are opened from the usual view.
    for (const char* mode : {"Regional", "Topographic", "Microscopic", "Actions", "Systems"})
        expectStraight(mode, [&] { Switch(mode, true); });
    for (const char* function : {"Scenes", "Tools", "Views", "Menu"}) {
        for (const bool isOn : {true, false})
            expectStraight(function, [&] { Switch(function, isOn); });
    }
    expectStraight("a part", [] { Brantor::Anatomy::SelectionController::Select("N01710190"); });
    // The part selected before is still open, so the body now has to find its place between two
    // windows.
    expectStraight("scenes", [&] { Switch("Scenes", true); });
    expectStraight("no scenes", [&] { Switch("Scenes", false); });
}

class TabletViewTest : public BodyInterfaceTest {
protected:
    TabletViewTest() : BodyInterfaceTest({.size = {1024, 768}, .dotsPerInch = 132, .drawing = false}) {}
};

TEST_F(TabletViewTest, ToolsAndScenesTakeTurns) {
    OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    const Handle<Camera> camera = Brantor::Session::Current()._PlayerController->FindInChildren<Camera>();
    const CanvasUIReferencesHolder& windows = *CanvasUIReferencesHolder::s_Instance();
    Switch("Tools", true);
    // There is no room for both on this screen, so opening the scenes has to close the tools. The
    // end of the test checks the opposite order.
    Switch("Scenes", true);
    Brantor::Anatomy::SelectionController::Select("N01710190");
    RunFor(3);
    EXPECT_FALSE(windows._ToolsPanel->IsPanelActive());
    const float body = camera->WorldToScreen(Vector3(0)).x, trunk = 55;
    EXPECT_GT(body - trunk, AreaOnScreen(windows._ScenesPanel->Object()).Right());
    EXPECT_LT(body + trunk, AreaOnScreen(windows._PartToolsPanel->Object()).x);

    Switch("Tools", true);
    EXPECT_FALSE(windows._ScenesPanel->IsPanelActive());
}

TEST_F(TabletViewTest, TheSystemsGiveTheirPlaceToTheWindowOfAPartBesideTheTools) {
    OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    // Asks whether anything of the panel can be seen, not whether it is active, since it may give
    // way by sliding off.
    const auto areSystemsSeen = [] {
        return SightOf(CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->Object()).has_value();
    };
    SwitchTo("Tools");
    EXPECT_TRUE(areSystemsSeen());
    Brantor::Anatomy::SelectionController::Select("N01710190");
    RunFor(2);
    EXPECT_FALSE(areSystemsSeen());
    Brantor::Anatomy::PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    RunFor(2);
    EXPECT_TRUE(areSystemsSeen());
}

class UprightTabletViewTest : public BodyInterfaceTest {
protected:
    UprightTabletViewTest()
        : BodyInterfaceTest({.size = {820, 1180}, .dotsPerInch = 160, .drawing = false}) {}
};

// Once a part has been searched for and focused, the systems stay away even after it is
// deselected. Bringing them back is the user's choice and has to last, although the camera is
// still near.
TEST_F(UprightTabletViewTest, TheSystemsStayBesideWhatIsSeenFromNearOnceTheUserHasBroughtThemBack) {
    using namespace Brantor::Anatomy;
    OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    const Handle<SlidingArrow> systems =
        CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->Object().FindInChildren<SlidingArrow>();
    // Set before the search, so that the search already finds it.
    FoundParts::Instance()->_focusCamera = true;
    FoundParts::Instance()->SearchListener("01710290", true); // a patella
    RunFor(3);
    PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    RunFor(3);
    EXPECT_FALSE(systems->IsWindowShown());
    // Stands for the user pulling the window back in.
    systems->BringBack();
    RunFor(3);
    EXPECT_TRUE(systems->IsWindowShown());
}

TEST_F(UprightTabletViewTest, WhoWorksWithTheSystemsKeepsThemWhenSomebodyElseSelectsAPart) {
    using namespace Brantor::Anatomy;
    OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const Handle<SlidingArrow> systems =
        CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->Object().FindInChildren<SlidingArrow>();
    // Marks the systems as in use before the message of the other user arrives.
    systems->BringBack();
    RunFor(2);
    // Fed in as if another member of the room had selected the part. Its window opens, but must
    // not push the systems away.
    room.OnReceived(RoomActions::Select.Key(), RoomActions::Select.Named("N01710190", {}));
    RunFor(2);
    EXPECT_TRUE(CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel->IsPanelActive());
    EXPECT_TRUE(systems->IsWindowShown());
    // The same part is selected again below, so it has to be let go first for the second selection
    // to be a new one.
    PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    RunFor(2);
    SelectionController::Select("N01710190");
    RunFor(2);
    EXPECT_FALSE(systems->IsWindowShown()) << "his own part needs the place";
}

class PhoneViewTest : public BodyInterfaceTest {
protected:
    PhoneViewTest() : BodyInterfaceTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {}
};

TEST_F(PhoneViewTest, TheBodyStandsAboveTheWindowOfAPart) {
    OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    const Handle<Camera> camera = Brantor::Session::Current()._PlayerController->FindInChildren<Camera>();
    const PanelBase& window = *CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel;
    // A point 0.85 below the middle of the body, asked for anew each time because the camera moves
    // when the window grows.
    const auto feet = [&] { return camera->WorldToScreen(Vector3(0, -0.85f, 0)).y; };
    Brantor::Anatomy::SelectionController::Select("N01710190");
    RunFor(2);
    const float before = AreaOnScreen(window.Object()).Top();
    EXPECT_GT(feet(), before);
    ShowClinical(window);
    RunFor(2);
    const float top = AreaOnScreen(window.Object()).Top();
    // Makes sure that the window has really grown, by more than 100 pixels; otherwise the last
    // check would repeat the first.
    EXPECT_GT(top, before + 100);
    EXPECT_GT(feet(), top);
}

TEST_F(PhoneViewTest, TheToolsForSeveralPartsBeginWithTheFirstOne) {
    using namespace Brantor::Anatomy;
    OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    SelectionController::Select("N01710190");
    RunFor(1);
    ScrollView& tools =
        *PartToolsUIManager::s_Instance()->PartToolsPanel()->PartTogglesHolder->Get<ScrollView>();
    // Scrolled to the far end, so that the position 0 expected later can come from the change to
    // several parts alone.
    tools.SetPosition({1, 1});
    PartToolsManager::s_Instance()->SwitchMultiSelection(true);
    RunFor(1);
    EXPECT_EQ(tools.Position().x, 0);
}

TEST_F(PhoneViewTest, TheBodyStandsBelowTheViews) {
    OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    const Handle<Camera> camera = Brantor::Session::Current()._PlayerController->FindInChildren<Camera>();
    Switch("Views", true);
    RunFor(2);
    // The highest point of the body has to stay under the lower edge of the views.
    const float head = camera->WorldToScreen(Vector3(0, 0.85f, 0)).y;
    EXPECT_LT(head, AreaOnScreen(CanvasUIReferencesHolder::s_Instance()->_ViewportPanel->Object()).y);
}

namespace {

// One case: a name for the test, the screen, the function to open and the paths of the windows
// that must not cover the body. The menu is listed with each, as it takes room of its own.
struct Opened {
    const char* name;
    Vector2 screen;
    float dotsPerInch;
    const char* function;
    std::vector<const char*> windows;
    float lowest = -0.05f; // of the body, what has to be free: its hips, in metres from its middle
};

/// On screens where the body has no room beside a window as large as it is.
class SmallScreenViewTest : public BodyInterfaceTest, public testing::WithParamInterface<Opened> {
protected:
    SmallScreenViewTest()
        : BodyInterfaceTest(
              {.size = GetParam().screen, .dotsPerInch = GetParam().dotsPerInch, .drawing = false}) {}

    /// From its crown down.
    static Rect Trunk() {
        constexpr float HalfWidth = 0.14f, Crown = 0.84f; // metres
        const Handle<Camera> camera = Brantor::Session::Current().PlayerCamera();
        // Projects two opposite corners. Depending on the side from which the camera looks, either
        // may come out on the left, so the smaller x and the absolute width are used; the heights
        // need no such care, as the first corner is the lower one.
        const Vector3 one = camera->WorldToScreen({HalfWidth, GetParam().lowest, 0}),
                      other = camera->WorldToScreen({-HalfWidth, Crown, 0});
        return {std::min(one.x, other.x), one.y, std::abs(one.x - other.x), other.y - one.y};
    }
};

// The name of each case becomes part of the name of its test, so it has to be unique and without
// spaces or signs. Regions on a sideways phone reach down to -0.8 instead of the default, which
// makes the rectangle much taller.
INSTANTIATE_TEST_SUITE_P(
    Windows, SmallScreenViewTest,
    testing::Values(Opened{"ScenesOnAPhone", {390, 844}, 160, "Scenes", {"Scenes", "MainMenu/Menu"}},
                    Opened{"ScenesSideways", {844, 390}, 160, "Scenes", {"Scenes", "MainMenu/Menu"}},
                    Opened{"RegionsSideways",
                           {844, 390},
                           160,
                           "Topographic",
                           {"Topographic/Room/Card", "MainMenu/Menu"},
                           -0.8f}, // the feet: muscles of the legs are among the regions
                    Opened{"RegionsUpright",
                           {768, 1024},
                           132,
                           "Topographic",
                           {"Topographic/Left/Regions", "Topographic/Right/Regions", "MainMenu/Menu"}},
                    Opened{"ScenesUpright", {768, 1024}, 132, "Scenes", {"Scenes", "MainMenu/Menu"}},
                    Opened{
                        "ListUpright", {768, 1024}, 132, "Regional", {"Regional/Window", "MainMenu/Menu"}}),
    [](const auto& opened) { return opened.param.name; });

} // namespace

TEST_P(SmallScreenViewTest, TheTrunkIsFree) {
    OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    Switch(GetParam().function, true);
    RunFor(3);
    const Rect trunk = Trunk();
    const Vector2 screen = GetParam().screen;
    // Keeps the body from being shrunk until it fits anywhere: on a screen 844 pixels high, more
    // than 126 have to remain for the trunk.
    EXPECT_GT(trunk.height, 0.15f * screen.y);
    EXPECT_EQ(trunk.Intersection({0, 0, screen.x, screen.y}), trunk);
    for (const char* window : GetParam().windows) {
        // An overlap counts if it is more than a pixel in both directions. A strip of 200 by 0.5
        // along a shared edge passes, a corner of 20 by 20 does not.
        const Rect common = trunk.Intersection(AreaOnScreen(Find<AnchoredRect>(window).Object()));
        EXPECT_LE(std::min(common.width, common.height), 1) << window;
    }
}
