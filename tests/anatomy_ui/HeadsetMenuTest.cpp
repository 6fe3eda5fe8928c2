/*
 * Puts a scripted headset on a user in the anatomy module and checks how menu, windows,
 * surroundings and part tools stand around him and answer to him. Tests switch functions and press
 * buttons of the menu, move head and hand through the headset's report, or use a plain scene
 * object as the hand that grabs. Those about rooms play the other side with a fake room, feeding
 * it messages and reading what was sent. Loading and movement take time, so frames are run before
 * a place or a state is measured.
 */
#include "accounts/settings/PlayerRegistry.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/parts/CadaverViewers.h"
#include "anatomy_ui/parts/PartToolsUIManager.h"
#include "engine/ui/Canvas.h"
#include "engine/xr/Headset.h"
#include "engine/xr/ScriptedHeadset.h"
#include "interaction/panels/LeftPanelVRUIManager.h"
#include "interaction/panels/VrOnHandUiPanelsController.h"
#include "interaction/parts/LabelPanel.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/BonePartDemo.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/WearHeadset.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/headset/Bearing.h"
#include "ui/headset/EnvironmentManager.h"
#include "ui/headset/OpensInSight.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/themes/ThemeManager.h"

#include <algorithm>
#include <optional>
#include <set>
#include <stdexcept>
#include <utility>

using namespace Brantor::Anatomy;
using namespace Engine;

namespace {

/// The anatomy module's menu before a user with a headset.
class HeadsetMenuTest : public BodyInterfaceTest {
protected:
    // The product is chosen with the lobby, and the headset is worn before the module is entered,
    // so the menu opens for somebody who already has one on. The panel is looked for last, since
    // it comes with the module.
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        headset = WearHeadset(*runtime);
        EnterAnatomy();
        RunFor(2);
        panel = Menu()._Canvas->FindInChildren<LeftPanelVRUIManager>();
        ASSERT_TRUE(panel);
    }
    static Handle<Camera> Eyes() { return Brantor::Session::Current().PlayerCamera(); }
    // Counts the surroundings that stand in the scene by the names of their root objects. More
    // than one would mean that an earlier choice was left behind.
    int Places() {
        int places = 0;
        for (const Engine::Transform* root : Scene().Roots()) {
            const std::string& name = root->Object().Name();
            places += name == "Stars" || name == "BlueRoom" || name == "Hall";
        }
        return places;
    }

    ScriptedHeadset* headset = nullptr;
    Handle<LeftPanelVRUIManager> panel;
};

} // namespace

TEST_F(HeadsetMenuTest, IsPinnedToTheHandAndGoesBackToWhereItStood) {
    // The whole matrix is kept, so position, turn and size must all be restored exactly when the
    // pin is released.
    const Matrix4 before = panel->Transform().WorldMatrix();
    const Handle<VrUiDrag> header = panel->Object().FindInChildren<VrUiDrag>();
    // The toggle is searched for from the parent of the pin, because it need not lie at the pin
    // itself or below it.
    const Handle<Toggle> pin =
        panel->Transform().Find("Header/Pin")->Parent()->Object().FindInChildren<Toggle>();
    pin->SetIsOn(true);
    Frame();
    const Vector3 inHand = panel->Transform().Position();
    headset->report.HandAt(HandSide::Left).aim.position += Vector3(0, 0.25f, 0);
    Frame();
    Frame();
    EXPECT_LT(glm::distance(panel->Transform().Position(), inHand + Vector3(0, 0.25f, 0)), 1e-3f);
    const Vector3 toEyes = Eyes()->Transform().Position() - panel->Transform().Position();
    // The panel is read from the side its z axis points away from, so this axis and the way to the
    // eyes must point in opposite directions.
    EXPECT_LT(glm::dot(panel->Transform().Rotation() * Vector3(0, 0, 1), toEyes), 0) << "seen from behind";
    // While the panel sits on the hand there is no header by which it could be dragged off.
    EXPECT_FALSE(header->IsActive());

    pin->SetIsOn(false);
    Frame();
    EXPECT_EQ(panel->Transform().WorldMatrix(), before);
    EXPECT_TRUE(header->IsActive());
}

TEST_F(HeadsetMenuTest, IsCarriedByItsHeader) {
    const Handle<VrUiDrag> header = panel->Object().FindInChildren<VrUiDrag>();
    SceneObject& hand = Scene().Create("Hand");
    hand.Transform().SetPosition({0.2f, 1, 2});
    // The place as seen from the hand. A panel that is carried rigidly keeps it, however the hand
    // moves or turns.
    const Vector3 offset = hand.Transform().PointToLocal(panel->Transform().Position());
    const Quaternion turn = panel->Transform().Rotation();
    header->OnGrab(hand.Transform());
    hand.Transform().SetRotation(FromEuler({0, 90, 0}));
    Frame();
    EXPECT_LT(glm::distance(hand.Transform().PointToLocal(panel->Transform().Position()), offset), 1e-4f);
    // The hand had no turn before, so its 90 degrees are simply put in front of the panel's old
    // turn. The absolute value is needed because a quaternion and its negative mean the same.
    EXPECT_GT(std::abs(glm::dot(panel->Transform().Rotation(), FromEuler({0, 90, 0}) * turn)), 0.9999f);

    // Switching the header off in the middle of a grab must end the grab and leave nothing hanging
    // on the hand.
    header->Object().SetActive(false);
    EXPECT_FALSE(header->_IsGrabed());
    EXPECT_TRUE(hand.Transform().Children().empty());
}

TEST_F(HeadsetMenuTest, WhateverTakesItsPlaceIsCarriedByItsHeader) {
    const CanvasUIReferencesHolder& panels = *Menu()._CanvasUIReferencesHolder;
    const std::pair<const char*, Handle<PanelBase>> windows[] = {{"Systems", panels._SystemsPanel},
                                                                 {"Regional", panels._RegionalPanel},
                                                                 {"Topographic", panels._TopographicPanel},
                                                                 {"Microscopic", panels._MicroPanel},
                                                                 {"Actions", panels._ActionsPanel},
                                                                 {"Diagram", panels._DiagramPanel},
                                                                 {"Scenes", panels._ScenesPanel}};
    // One hand serves all windows and moves on by the same way each time. This adds up without
    // harm, as the place of each header is read just before its grab.
    SceneObject& hand = Scene().Create("Hand");
    for (const auto& [function, window] : windows) {
        Switch(function, true);
        RunFor(1);
        const Handle<VrUiDrag> header = window->Object().FindInChildren<VrUiDrag>();
        ASSERT_TRUE(header) << function;
        const Vector3 place = header->Transform().Position(), way(0.3f, 0.1f, 0);
        header->OnGrab(hand.Transform());
        hand.Transform().SetPosition(hand.Transform().Position() + way);
        Frame();
        // The distance is measured after the release, so it also shows that the window stays where
        // it was let go.
        header->OnGrabRelease();
        EXPECT_LT(glm::distance(header->Transform().Position(), place + way), 1e-3f) << function;
        Switch(function, false);
    }
}

TEST_F(HeadsetMenuTest, TheSurroundingsThatWereChosenLastStay) {
    const Color plain = Eyes()->Background();
    EXPECT_EQ(plain, ThemeManager::Instance()->_CurrentTheme._CameraBackground);
    // Index 0 stands for the plain background of the theme.
    EXPECT_EQ(PlayerRegistry::GetEnvironmentIndex(), 0);

    // The presses follow each other faster than surroundings may load. Five choices go round, so
    // seven presses from 0 end at 2.
    for (int press = 0; press < 7; ++press) {
        EnvironmentManager::Instance()->CycleEnvironmets();
        RunFor(0.1f);
    }
    RunFor(3);
    EXPECT_EQ(PlayerRegistry::GetEnvironmentIndex(), 2);
    // Surroundings that were asked for and then passed over must not appear beside the last ones.
    EXPECT_EQ(Places(), 1);
    EXPECT_FALSE(LoadingUIManager::IsShown());
    EXPECT_EQ(Eyes()->Background(), Color(0, 0, 0, 1));

    // Four more presses lead from 2 round to 1, where the headset shows the real room.
    for (int press = 0; press < 4; ++press)
        EnvironmentManager::Instance()->CycleEnvironmets();
    RunFor(2);
    EXPECT_EQ(Places(), 0);
    EXPECT_TRUE(runtime->Headset().AreSurroundingsShown());
    // A background without opacity lets the real room through. Applying the theme again below must
    // not paint its own colour over it.
    EXPECT_EQ(Eyes()->Background().a, 0);
    ThemeManager::Instance()->ApplyTheme();
    EXPECT_EQ(Eyes()->Background().a, 0);

    EnvironmentManager::Instance()->CycleEnvironmets(); // one that comes when the module has gone
    // Closes the module right after the request. Whatever finishes loading later must not end up
    // in the lobby, and the real room is no longer shown there.
    Brantor::ModuleSwitch::Current().Close(Brantor::AppModule::Anatomy);
    WaitForLobby();
    EXPECT_EQ(Places(), 0);
    EXPECT_FALSE(runtime->Headset().AreSurroundingsShown());
}

// The window of a function replaces the main menu and gives the place back when it closes. The
// model mode follows: Model while the systems are open, None afterwards.
TEST_F(HeadsetMenuTest, OneWindowAtATimeTakesItsPlace) {
    const auto isSeen = [](const Handle<PanelBase>& window) { return window->IsPanelActive(); };
    const Handle<PanelBase> menu = Menu()._CanvasUIReferencesHolder->_MainMenuPanel,
                            systems = Menu()._CanvasUIReferencesHolder->_SystemsPanel;
    EXPECT_TRUE(isSeen(menu));
    EXPECT_FALSE(isSeen(systems));
    Switch("Systems", true);
    RunFor(1);
    EXPECT_FALSE(isSeen(menu));
    EXPECT_TRUE(isSeen(systems));
    EXPECT_EQ(AnatomyModule::Instance()->ModelMode(), ModelModes::Model);
    Switch("Systems", false);
    RunFor(1);
    EXPECT_TRUE(isSeen(menu));
    EXPECT_EQ(AnatomyModule::Instance()->ModelMode(), ModelModes::None);
}

TEST_F(HeadsetMenuTest, InARoomAViewDoesNotComeRoundThoseWhoHaveWalkedUpToTheBody) {
    FakeRoom::EnterAsMaster();
    Switch("Systems", true);
    RunFor(1);
    // The user walks by moving his head in the report, not by moving the camera.
    headset->report.head.position.z += 2;
    RunFor(1);
    RegionalManager::Instance()->RegionalsListener("01SkullFront", false);
    RunFor(2);
    const Box jaw = BoundsOf(*AnatomyDataManager::Instance()->SpawnedObject("N01130010"));
    // The view of the skull may arrange the body, but must not bring the jaw up to the face of
    // somebody standing there.
    EXPECT_GT(glm::distance(jaw.Center(), Eyes()->Transform().Position()), 2);
}

// The host's windows arrive as functions that are switched on and off. A member who has the rooms
// open keeps them, and one who has the menu open keeps the menu.
TEST_F(HeadsetMenuTest, AMemberKeepsWhatStandsBeforeHimWhateverTheHostShows) {
    const CanvasUIReferencesHolder& panels = *Menu()._CanvasUIReferencesHolder;
    FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Hand")});
    // Joining the room instead of creating it makes the user a member and not the host.
    NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
    room.Answer();
    for (const bool areRoomsOpen : {false, true}) {
        Switch("Network", areRoomsOpen);
        for (const bool isShown : {true, false}) {
            AnatomyModule::Instance()->FunctionsListener("Systems", isShown); // as the room does
            RunFor(0.5f);
            EXPECT_EQ(panels._NetworkPanel->IsPanelActive(), areRoomsOpen) << isShown;
            EXPECT_EQ(panels._MainMenuPanel->IsPanelActive(), !areRoomsOpen) << isShown;
        }
    }
    Switch("Network", false);
    EXPECT_TRUE(panels._MainMenuPanel->IsPanelActive());
}

TEST_F(HeadsetMenuTest, InARoomAllSeeTheSameBodyWhoeverClosesHisWindow) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    NetworkManager::Instance()->CreateRoom({}, "");
    room.Answer();
    // Packs the values under the names of the action and delivers them as if another member had
    // sent them.
    const auto hear = [&](const auto& action, const auto&... values) {
        room.OnReceived(action.Key(), action.Named(values...), "maria");
    };
    // The systems that really stand in the scene, gathered from the spawned parts. Being a set, it
    // names each system once, however many parts it has.
    const auto shown = [] {
        std::set<std::string> systems;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts)
            systems.insert(AnatomyDataManager::Instance()->_partInfos.Find(id)->_SystemId);
        return systems;
    };
    // The steps build on each other, and the last field holds the systems that must be seen after
    // each. Closing a window leaves them as they are; they change when a system itself is
    // switched.
    const struct {
        const char* what;
        bool isOwn, isOn;
        const char* window; // or a system
        std::set<std::string> seen;
    } steps[] = {
        {"somebody else opens his window", false, true, "Systems", {}},
        {"he shows the heart", false, true, "S08", {"S08"}},
        {"the user closes his own", true, false, "Systems", {"S08"}},
        {"the other one shows more", false, true, "S13", {"S08", "S13"}},
        {"and closes his own", false, false, "Systems", {"S08", "S13"}},
        {"the user chooses regions", true, true, "Regional", {"S08", "S13"}},
        {"the other one has his systems again", false, true, "Systems", {"S08", "S13"}},
        {"which go", false, false, "S08", {"S13"}},
        {"the user closes the regions", true, false, "Regional", {"S13"}},
        {"and has his systems again", true, true, "Systems", {"S13"}},
    };
    // In the second round the user has no rights and his own steps are left out. The expected
    // systems stay the same, which shows that his windows have no influence on the body.
    for (const bool hasRights : {true, false}) {
        NetworkManager::State().isTrueMaster = hasRights;
        for (const auto& [what, isOwn, isOn, window, seen] : steps) {
            const std::string id = window;
            if (isOwn && hasRights)
                Switch(id, isOn);
            else if (!isOwn)
                id[0] == 'S' && id.size() == 3 ? hear(RoomActions::System, id, isOn, std::optional<bool>())
                                               : hear(RoomActions::Mode, id, isOn);
            RunFor(2);
            EXPECT_EQ(shown(), seen) << what << (hasRights ? "" : ", without rights");
        }
        // The last step leaves S13 standing; it is removed so that the next round starts with an
        // empty scene, as the first step expects.
        hear(RoomActions::System, "S13", false, std::optional<bool>());
        RunFor(0.5f);
    }
}

TEST_F(HeadsetMenuTest, WhoComesLateSeesWhatOthersDoWithoutAWindow) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    NetworkManager::Instance()->CreateRoom({}, "");
    room.Answer();
    // Empties the list, lets somebody come and go, and hands over what was sent meanwhile. The
    // list is left empty for the next call.
    const auto told = [&] { // to somebody who comes
        room.sent.clear();
        room.Come({"late"});
        RunFor(1);
        room.Go("late");
        return std::exchange(room.sent, {});
    };
    const auto bones = [] { return AnatomyDataManager::Instance()->_SpawnedParts.Size(); };
    Switch("Systems", true);
    SystemsManager::Instance()->SystemsListener("S01", true);
    ASSERT_TRUE(WaitUntil([&] { return bones() > 0 && !IsLoading(); }));
    // The bones stay when the window closes, so the messages recorded next describe a body without
    // any open window.
    Switch("Systems", false);
    const auto body = told();
    const std::size_t all = bones();
    EXPECT_GT(all, 0u);
    // Opening and closing the microscopic models clears the body away, which gives the second
    // recording: an empty scene.
    for (const bool isOn : {true, false}) {
        Switch("Microscopic", isOn);
        RunFor(1);
    }
    const auto nothing = told();
    EXPECT_EQ(bones(), 0u);

    // Now the user changes sides: he joins as a member and receives what he himself sent as the
    // host.
    NetworkManager::Instance()->LeaveRoom();
    NetworkManager::Instance()->JoinRoom(FakeRoom::Described("Hand"), "");
    room.Answer();
    // The recording of the empty scene comes before and after the body, so it must do no harm to
    // an empty scene and also clear a full one.
    for (const bool isShown : {false, true, false}) {
        for (const auto& [key, values] : isShown ? body : nothing)
            room.OnReceived(key, values, "maria");
        RunFor(2);
        EXPECT_EQ(bones(), isShown ? all : 0);
        // The body comes and goes without opening a window over the member's menu.
        EXPECT_TRUE(Menu()._CanvasUIReferencesHolder->_MainMenuPanel->IsPanelActive());
    }
}

TEST_F(HeadsetMenuTest, StaysOnTheHandBesideAWindow) {
    const Handle<PanelBase> menu = Menu()._CanvasUIReferencesHolder->_MainMenuPanel;
    // On the hand the menu does not share the place of the windows, so it can stay open beside
    // them.
    panel->SendToPin();
    Switch("Scenes", true);
    EXPECT_TRUE(menu->IsPanelActive());
    Switch("Scenes", false);
    Switch("Systems", true);
    RunFor(1);
    EXPECT_TRUE(menu->IsPanelActive()) << "the way to surroundings, settings and lobby";
    panel->SendToUnpin(); // where the window stands
    // Back at its old place the menu would stand where the systems are, so it gives way until they
    // are closed.
    EXPECT_FALSE(menu->IsPanelActive());
    Press("SystemsPlace/Systems/Header/CloseSystems");
    EXPECT_TRUE(menu->IsPanelActive());
    EXPECT_EQ(AnatomyModule::Instance()->Function(), "");
}

// Opening the tools must not push the regions aside. The position is compared exactly, both with
// the tools open and after they have closed.
TEST_F(HeadsetMenuTest, ToolsOnTheHandLeaveTheRegionsWhereTheyAre) {
    Switch("Topographic", true);
    RunFor(1);
    const AnchoredRect& regions = Find<AnchoredRect>("TopographicPlace/Topographic/Left");
    const Vector2 place = regions.AnchoredPosition();
    for (const bool areOpen : {true, false}) {
        Switch("Tools", areOpen);
        RunFor(1);
        EXPECT_EQ(regions.AnchoredPosition(), place);
    }
}

TEST_F(HeadsetMenuTest, EachWindowIsClosedByItsOwnButton) {
    const struct {
        const char *function, *close;
        ModelModes mode;
    } windows[] = {{"Regional", "RegionalPlace/Regional/Window/Header/I0005", ModelModes::Model},
                   {"Topographic", "TopographicPlace/Topographic/Header/I0005", ModelModes::Model},
                   {"Microscopic", "MicroscopicPlace/Microscopic/Window/Header/I0005", ModelModes::Micro}};
    const CanvasUIReferencesHolder& panels = *Menu()._CanvasUIReferencesHolder;
    for (const auto& [function, close, mode] : windows) {
        // As the room brings it, too.
        AnatomyModule::Instance()->FunctionsListener(function, true);
        RunFor(1);
        EXPECT_TRUE((*Menu()._LeftPanelToggles.Find(function))->IsOn()) << function;
        EXPECT_EQ(AnatomyModule::Instance()->ModelMode(), mode) << function;
        EXPECT_FALSE(panels._MainMenuPanel->IsPanelActive()) << function;
        Press(close);
        // The window's own button must undo everything that opening did: toggle, model mode and
        // the hidden menu.
        EXPECT_FALSE((*Menu()._LeftPanelToggles.Find(function))->IsOn()) << function;
        EXPECT_EQ(AnatomyModule::Instance()->ModelMode(), ModelModes::None) << function;
        EXPECT_TRUE(panels._MainMenuPanel->IsPanelActive()) << function;
    }
}

TEST_F(HeadsetMenuTest, TheWindowOfAPartShowsNamesAndPutsPartsBack) {
    constexpr const char *Femur = "N01710190", *Mandible = "N01130010";
    Switch("Systems", true);
    SystemsManager::Instance()->SystemsListener("S01", true);
    const auto femur = [] { return AnatomyDataManager::Instance()->SpawnedObject(Femur); };
    ASSERT_TRUE(WaitUntil([&] { return bool(femur()); }));
    RunFor(2);
    // Kept relative to the parent, so that a movement of the whole body does not count as a
    // displaced bone.
    const Vector3 home = femur()->Transform().LocalPosition();
    const Handle<BonePartDemo> part = femur()->Get<BonePartDemo>();
    part->OnSelect();
    RunFor(1);

    // Counts the roots that show a name. The search gives one panel for each root, so a second one
    // below the same root would not be counted.
    const auto labels = [this] {
        int shown = 0;
        for (const Engine::Transform* root : Scene().Roots()) {
            if (const Handle<LabelPanel> label = root->Object().FindInChildren<LabelPanel>())
                shown += label->IsPanelActive();
        }
        return shown;
    };
    const std::string tools = "PartPlace/PartTools/Tools/";
    // Finds the label with this text and climbs to the control around it. The result is a
    // reference and cannot be empty, so a missing text throws.
    const auto elementWith = [&](const std::string& text) -> SceneObject& {
        for (const Handle<Label>& label : PartToolsUIManager::s_Instance()
                                              ->PartToolsPanel()
                                              ->PartTogglesHolder->FindAllInChildren<Label>()) {
            if (label->Text() == text)
                return label->Object().FindInParents<Selectable>()->Object();
        }
        throw std::runtime_error("no " + text);
    };
    // The exception serves as the proof that this tool is not offered here.
    EXPECT_THROW(elementWith("Isolate"), std::runtime_error);
    EXPECT_EQ(labels(), 1);
    const auto orderOf = [](const SceneObject& element) { return Canvas::Of(element.Transform())->Order(); };
    // A canvas with a higher order is drawn over one with a lower order, so the names must have
    // the smaller number.
    EXPECT_LT(orderOf(femur()->FindInChildren<LabelPanel>()->Object()), orderOf(elementWith("Reset")))
        << "windows lie over names";
    elementWith("Flags").Get<Toggle>()->SetIsOn(false);
    RunFor(0.5f);
    EXPECT_EQ(labels(), 0);

    SceneObject& hand = Scene().Create("Hand");
    // Pulls the bone out of its place with a hand that moves by half a unit. Letting go must leave
    // it there, so that the reset has something to do.
    part->OnGrab(hand.Transform());
    hand.Transform().SetPosition({0.5f, 0, 0});
    Frame();
    part->OnGrabRelease();
    RunFor(1);
    EXPECT_GT(glm::distance(femur()->Transform().LocalPosition(), home), 0.3f);
    // A hidden part is the second thing that the reset has to undo.
    PartToolsManager::s_Instance()->HidePart(Mandible);
    EXPECT_FALSE(AnatomyDataManager::Instance()->SpawnedObject(Mandible)->IsActive());
    elementWith("Reset").Get<Button>()->Click();
    RunFor(2);
    EXPECT_TRUE(AnatomyDataManager::Instance()->SpawnedObject(Mandible)->IsActive());
    EXPECT_LT(glm::distance(femur()->Transform().LocalPosition(), home), 1e-3f);
    // The reset also gives up the selection.
    EXPECT_EQ(PartToolsManager::s_SelectionController()->_SelectedPartId(), "");
}

TEST_F(HeadsetMenuTest, SeveralPhotographsStandAroundTheUser) {
    Switch("Systems", true);
    SystemsManager::Instance()->SystemsListener("S01", true);
    const auto skull = [] { return AnatomyDataManager::Instance()->SpawnedObject("N01130020"); };
    ASSERT_TRUE(WaitUntil([&] { return bool(skull()); }));
    skull()->Get<BonePartDemo>()->OnSelect();
    RunFor(1);
    CadaverImages& images = PartToolsManager::s_Reading()->cadaverImages;
    ASSERT_GE(images.Images().size(), 2u);
    const std::string first = images.Images()[0].CadaverImageId, second = images.Images()[1].CadaverImageId;
    // Read anew for each check, because windows open and close in between.
    const auto windows = [] {
        return Menu()
            ._Canvas->FindInChildren<CadaverViewers>()
            ->Object()
            .FindAllInChildren<CadaverFullScreenPanel>();
    };
    // The first photograph is asked for twice and gets two windows, so the same image may stand
    // there more than once.
    for (const std::string& id : {first, second, first})
        images.CadaverListener(id);
    RunFor(1);
    const auto shown = windows();
    ASSERT_EQ(shown.size(), 3u);
    // The window that stands lowest turns out to be that of the second photograph: once it is
    // closed, the first one remains twice.
    const auto lowest = std::ranges::min_element(
        shown, {}, [](const auto& window) { return window->Transform().Position().y; }); // below the first
    FindBelow<Button>((*lowest)->Transform(), "I0120").Click();
    RunFor(0.5f);
    EXPECT_EQ(images.ShownIds(), (std::vector<std::string>{first, first}));
    EXPECT_EQ(windows().size(), 2u);

    // They outlive the selection, and there is room for so many.
    for (int i = 0; i < 20; ++i)
        images.CadaverListener(second);
    // There is no window with this index, so the call must change nothing.
    images.Close(99);
    PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    RunFor(1);
    EXPECT_EQ(windows().size(), 10u);
    // Without an index it closes all of them, and a frame later they are gone from the scene.
    images.Close();
    Frame();
    EXPECT_TRUE(windows().empty());
}

TEST_F(HeadsetMenuTest, PagesOfTheWebStandWhereHeLooksAndBesidePhotographs) {
    const Engine::Transform& canvas = Menu()._Canvas->Transform();
    const Handle<OpensInSight> place = canvas.Find("WebPlace")->Object().Get<OpensInSight>();
    SceneObject& photographs = canvas.Find("Photographs")->Object();
    // Turns the head to the side, lets the place of the page come, and returns how many degrees it
    // lies to the left or right of the gaze. On the way it checks that the page covers no
    // photograph.
    const auto look = [&](float yaw) {
        headset->report.head.rotation = FromEuler({20, yaw, 0});
        Frame();
        place->Come();
        const Vector3 eyes = Eyes()->Transform().Position();
        const Bearing page = Bearing::Of(*AsRect(&place->Transform()), eyes);
        EXPECT_FALSE(page.MeetsAny(Bearing::OfAllIn(photographs, eyes))) << yaw;
        const Vector3 way = Eyes()->Transform().PointToLocal(place->Transform().Position());
        // Seen from the eyes, x is sideways and z is ahead: a page with x as large as z lies at 45
        // degrees, and one straight ahead at 0.
        return std::abs(glm::degrees(std::atan2(way.x, way.z)));
    };
    // In this direction the page has to move well aside, while the two other directions are free
    // and it stands straight ahead.
    EXPECT_GT(look(-30), 25) << "it would cover the menu";
    EXPECT_LT(look(0), 1);
    EXPECT_LT(look(63), 1);

    // A photograph finds another place than the page, and the next page another one than the photograph.
    SceneObject& page = Scene().CreateRect("Page", &place->Transform());
    AsRect(&page.Transform())->SetSize({900, 630});
    page.Add<GroupFade>();
    page.Add<PanelBase>().OpenPanel(true);
    const auto showPhotograph = [&] {
        CadaverInfo photograph;
        PartToolsManager::s_Reading()->cadaverImages.OnShown(&photograph);
        photographs.FindAllInChildren<CadaverFullScreenPanel>().back()->Show({}, ""); // as it has arrived
        Frame();
    };
    showPhotograph();
    // The page still comes straight before the eyes, so the photograph has gone elsewhere.
    EXPECT_LT(look(63), 1);
    page.Destroy();
    Frame();
    // With the page destroyed, the second photograph takes the free place in the direction of the
    // gaze. The next page then has to stand more than 30 degrees aside.
    showPhotograph();
    EXPECT_GT(look(63), 30);
    EXPECT_LT(look(0), 1);
}

// Goes through the menu and its windows, one after the other, and measures text, controls and
// their direction as seen from the eyes.
TEST_F(HeadsetMenuTest, ItsWindowsCanBeReadAndHit) {
    constexpr float CapHeight = 0.7f; // of a text's size
    const Bearing model{180, 17};     // before somebody who looks along -z
    // Complaints are gathered instead of failing at once, so one run names everything that is
    // wrong; equal ones fall together.
    std::set<std::string> complaints;
    const auto look = [&](const std::string& where) {
        const Vector3 eyes = Eyes()->Transform().Position();
        for (const Handle<Canvas>& canvas : Menu()._Canvas->FindAllInChildren<Canvas>()) {
            if (canvas->Object().FindInParents<VrOnHandUiPanelsController>())
                continue; // comes nearer with the hand
            // The scale of the canvas divided by its distance. With a scale of 0.001 at 2 m it is
            // 0.0005: text of size 32 has capitals of 0.0112 and is too small, while size 36
            // reaches 0.0126.
            const float unit =
                glm::length(Vector3(canvas->Transform().WorldMatrix()[0])) /
                glm::distance(canvas->Transform().Position(), eyes); // in metres, as seen at 1 m
            for (const Handle<Label>& text : canvas->Object().FindAllInChildren<Label>()) {
                if (!text->Text().empty() && text->FontSize() * CapHeight * unit < 0.012f)
                    complaints.insert(where + ": " + text->Text() + " has " +
                                      std::to_string(text->FontSize()));
            }
            for (const Handle<Selectable>& control : canvas->Object().FindAllInChildren<Selectable>()) {
                const Vector2 size = AsRect(&control->Transform())->Size() * unit;
                // The shorter side decides, as a long but thin control is hard to hit. At a unit
                // of 0.0005 a side of 48 gives 0.024 and is complained about.
                if (std::min(size.x, size.y) < 0.025f && control->Object().Name() != "Bar")
                    complaints.insert(where + ": " + control->Object().Name() + " is too small");
            }
            // Only controls are kept away from the model here; texts are not asked about.
            if (model.MeetsAny(Bearing::OfControlsIn(canvas->Object(), eyes)))
                complaints.insert(where + ": a control stands before the model");
        }
    };
    look("Main menu");
    // The systems come last because the bones loaded below belong to this window, and a part has
    // to be selected for its own window to open.
    for (const char* function : {"Regional", "Topographic", "Microscopic", "Systems"}) {
        Switch(function, true);
        RunFor(1);
        look(function);
    }
    SystemsManager::Instance()->SystemsListener("S01", true);
    const auto femur = [] { return AnatomyDataManager::Instance()->SpawnedObject("N01710190"); };
    ASSERT_TRUE(WaitUntil([&] { return bool(femur()); }));
    femur()->Get<BonePartDemo>()->OnSelect();
    RunFor(1);
    look("Part");
    // Compared with an empty set, so that a failure prints the complaints themselves.
    EXPECT_EQ(complaints, std::set<std::string>());
}

TEST_F(HeadsetMenuTest, AMicroscopicModelComesBackWhereItWasWithItsPiecesPutBack) {
    constexpr const char* Brainstem = "MI07001000";
    Switch("Microscopic", true);
    const Handle<MicroscopicManager> models = MicroscopicManager::Instance();
    models->MicroListener(Brainstem);
    // A reference to the manager's own collection, so the same name shows the pieces that are
    // loaded when the model is opened again.
    const auto& pieces = models->_SpawnedMicroscopicPartsObjects;
    ASSERT_TRUE(WaitUntil([&] { return !pieces.IsEmpty(); }));
    RunFor(1);
    const Handle<SceneObject> piece = pieces.begin()->second;
    const Vector3 home = piece->Transform().LocalPosition();
    const Handle<BonePartDemo> part = piece->Get<BonePartDemo>();
    part->OnSelect();
    SceneObject& hand = Scene().Create("Hand");
    // The piece is pulled away by a hand and let go, and must then stay away from its home until
    // it is put back by the button.
    part->OnGrab(hand.Transform());
    hand.Transform().SetPosition({0.5f, 0, 0});
    Frame();
    part->OnGrabRelease();
    RunFor(1);
    EXPECT_GT(glm::distance(piece->Transform().LocalPosition(), home), 0.3f);
    Press("PartPlace/PartTools/Names/Buttons/ResetPieces");
    RunFor(1);
    EXPECT_LT(glm::distance(piece->Transform().LocalPosition(), home), 1e-3f);

    Engine::Transform& holder = AnatomyModule::Instance()->_ModelHolder->Transform();
    const Vector3 place(0.2f, 1.1f, 0.3f);
    // Moves the model to a place of the user's own choice. It has to be remembered when the
    // microscopic models are closed.
    holder.SetPosition(place);
    Switch("Microscopic", false);
    // Puts the holder somewhere else in the meantime; if it stayed put, the check at the end would
    // succeed without anything being restored.
    holder.SetPosition({0, 0.9f, 0});
    Switch("Microscopic", true);
    ASSERT_TRUE(WaitUntil([&] { return !pieces.IsEmpty(); }));
    EXPECT_LT(glm::distance(holder.Position(), place), 1e-4f);
}
