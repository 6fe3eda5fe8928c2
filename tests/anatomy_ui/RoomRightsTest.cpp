/*
 * Checks what a member of a shared room may do in the anatomy module before, while and after
 * holding rights. Each test sets up a FakeRoom as the service, joins it, and then plays the other
 * side: it answers the request, gives or takes rights, sends modes or lets others come and go. The
 * menu, windows, selection and model locks are then compared with what the rights of that moment
 * allow. The order matters: the room has to be reached before it is joined, and joined before it
 * can answer.
 */
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/LabelPanel.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/ModelLock.h"
#include "multiuser/bus/RoomActions.h"
#include "multiuser/windows/NetworkPanel.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/lobby/LobbyCanvasRefereces.h"
#include "ui/lobby/LobbyUIManager.h"

using namespace Brantor;
using namespace Engine;

namespace {

class RoomRightsTest : public BodyInterfaceTest {
protected:
    /// The menu's functions that this user can use.
    static std::string Usable() {
        // The names are joined in the order of the loop, so a whole menu can be compared as one
        // string: a member without rights yields "Network Menu Exit".
        std::string usable;
        for (const char* name : {"Systems", "Network", "Tools", "Scenes", "Views", "Menu", "Reset", "Exit"}) {
            // Find yields null for a name that isn't a toggle. Such a name has to be among the
            // buttons, as that result is dereferenced at once.
            const auto* toggle = Menu()._LeftPanelToggles.Find(name);
            const Selectable& element =
                toggle ? static_cast<Selectable&>(**toggle) : **Menu()._LeftPanelButtons.Find(name);
            if (element.IsUsable())
                usable += std::string(usable.empty() ? "" : " ") + name;
        }
        return usable;
    }
    // Takes a pointer to member, so that the same check serves whichever window of the holder a
    // test names.
    static bool IsOpen(CanvasUIReferencesHolder::Panel CanvasUIReferencesHolder::* window) {
        return ((*CanvasUIReferencesHolder::s_Instance()).*window)->IsPanelActive();
    }
};

// WithRights lacks Scenes: even a member who may act on the model can't open scenes while in the
// room.
constexpr const char *All = "Systems Network Tools Scenes Views Menu Reset Exit",
                     *OfMembers = "Network Menu Exit",
                     *WithRights = "Systems Network Tools Views Menu Reset Exit";

} // namespace

TEST_F(RoomRightsTest, MembersWatchUntilTheHostGivesThemRights) {
    OpenBody();
    FakeRoom& service = FakeRoom::Reach({FakeRoom::Described("Hand")});
    // Rights have to show in four places at once: the menu, the window of systems, and the locks
    // on touching and on zooming. Checking them together catches a change that updates some and
    // forgets the others.
    const auto expect = [&](const char* usable, bool mayAct) {
        EXPECT_EQ(Usable(), usable);
        EXPECT_EQ(IsOpen(&CanvasUIReferencesHolder::_SystemsPanel), mayAct);
        EXPECT_EQ(ModelLock::IsLocked(ModelControl::Interact), !mayAct);
        EXPECT_EQ(ModelLock::IsLocked(ModelControl::Zoom), !mayAct);
    };
    expect(All, true);
    (*Menu()._LeftPanelButtons.Find("Reset"))->SetInteractable(false); // for another reason
    // Nothing has answered yet, but the limits already hold while the request is under way.
    NetworkManager::Instance()->JoinRoom(service.rooms.front(), "");
    expect(OfMembers, false);
    // A refusal gives back what joining took. Reset stays out of the list because it was disabled
    // before: ending the limits must not enable what something else has disabled.
    service.Answer(Wire::Refusal::Full);
    expect("Systems Network Tools Scenes Views Menu Exit", true);
    (*Menu()._LeftPanelButtons.Find("Reset"))->SetInteractable(true);

    NetworkManager::Instance()->JoinRoom(service.rooms.front(), "");
    service.Answer();
    expect(OfMembers, false);
    // Menu and the room's information share one place, so opening the first closes the second, and
    // closing it brings the second back.
    for (const bool areSettingsOpen : {true, false}) { // they need the place
        Switch("Menu", areSettingsOpen);
        EXPECT_EQ(IsOpen(&CanvasUIReferencesHolder::_NetworkInfoPanel), !areSettingsOpen);
    }
    // The second round shows that rights can be given again after they were taken. The round's
    // number serves as the newcomer's id, so "0" and "1" are different members.
    for (int times = 0; times < 2; ++times) {
        service.GiveRights(true);
        service.Come({std::to_string(times), "Tom"}); // which tells of the same rights again
        expect(WithRights, true);
        // Opened while it is allowed, so that taking the rights has a window to close.
        Switch("Tools", true);
        service.GiveRights(false);
        expect(OfMembers, false);
        EXPECT_FALSE(IsOpen(&CanvasUIReferencesHolder::_ToolsPanel));
    }
    service.GiveRights(true);
    Switch("Tools", true);
    // In the first pass the mode begins and the rights go; in the second the mode ends when they
    // are already gone. The tools have to stay closed both times.
    for (const bool isOn : {true, false}) { // the tools would come back with the body
        service.OnReceived(RoomActions::Mode.Key(), RoomActions::Mode.Named("Diagram", isOn));
        RunFor(1);
        service.GiveRights(false);
        EXPECT_FALSE(IsOpen(&CanvasUIReferencesHolder::_ToolsPanel));
    }
    // Once the room has ended its limits go too, so Scenes is usable again, which it wasn't even
    // with rights.
    service.End();
    expect(All, true);
}

TEST_F(RoomRightsTest, WhoGetsRightsOpensTheListOfTheHostHimself) {
    OpenBody();
    FakeRoom& service = FakeRoom::Reach({FakeRoom::Described("Hand")});
    NetworkManager::Instance()->JoinRoom(service.rooms.front(), "");
    service.Answer();
    // The mode is sent only after the workspace has arrived, so that the two don't overlap.
    ASSERT_TRUE(WaitUntil([] { return !NetworkManager::Instance()->IsAwaitingWorkspace(); }));
    service.OnReceived(RoomActions::Mode.Key(), RoomActions::Mode.Named("Regional", true));
    RunFor(1);
    const auto isSeen = [](const char* path) { return bool(SightOf(Find<AnchoredRect>(path).Object())); };
    service.GiveRights();
    // Looks after each of 60 frames instead of once at the end, so a window that flashes up for a
    // single frame fails the test too.
    for (int frame = 0; frame < 60; ++frame) {
        Frame();
        ASSERT_FALSE(isSeen("Regional/Window")) << frame;
    }
    EXPECT_TRUE(isSeen("Regional/Window/Arrow"));
    // Someone else coming or going makes the room tell of its members again. That must not close a
    // window which this user has opened himself.
    service.Come({"tom", "Tom"});
    ClickOn((*Menu()._LeftPanelToggles.Find("Regional"))->Transform());
    RunFor(1);
    EXPECT_TRUE(isSeen("Regional/Window"));
    service.Go("tom");
    RunFor(1);
    EXPECT_TRUE(isSeen("Regional/Window"));
}

TEST_F(RoomRightsTest, TheWindowForSpreadPartsComesBackWithTheRights) {
    OpenBody();
    FakeRoom& service = FakeRoom::Reach({FakeRoom::Described("Hand")});
    NetworkManager::Instance()->JoinRoom(service.rooms.front(), "");
    service.Answer();
    service.GiveRights(true);
    runtime->Single<Tools::ToolsUIManager>()->GetUITool(Anatomy::ToolsIds::Explode)->ToggleTool(true);
    // The tool stays switched on throughout. Without rights just its window goes, and with them it
    // returns without another toggle.
    for (const bool hasRights : {false, true}) {
        service.GiveRights(hasRights);
        EXPECT_EQ(Find<PanelBase>("ToolWindows/Explode").IsPanelActive(), hasRights);
    }
}

TEST_F(RoomRightsTest, WhoGetsRightsReadsTheNamesOfSeveralSelectedParts) {
    OpenBody();
    FakeRoom& service = FakeRoom::Reach({FakeRoom::Described("Hand")});
    NetworkManager::Instance()->JoinRoom(service.rooms.front(), "");
    service.Answer();
    // Multi-selection has to be on before the part is selected, since the test reads the list for
    // several parts.
    Anatomy::PartToolsManager::s_SelectionController()->ToggleMultiSelection(true); // as the room does
    Anatomy::SelectionController::Select("N01710190");
    const auto window = PanelOf<PartToolsPanel>(CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel);
    ASSERT_EQ(window->MultiselectContent->Children().size(), 1u);
    const SceneObject& name = window->MultiselectContent->Children().front()->Object();
    EXPECT_FALSE(name.IsActive());
    // The entry itself is there from the start; rights decide whether its name is active. The same
    // object is looked at each time, so it has to be switched and not rebuilt.
    for (const bool hasRights : {true, false}) {
        service.GiveRights(hasRights);
        EXPECT_EQ(name.IsActive(), hasRights);
    }
}

TEST_F(RoomRightsTest, WithoutRightsNeitherKeysNorPointerChangeWhatIsSelected) {
    constexpr const char *Femur = "N01710190", *Skull = "N01110130";
    OpenBody();
    FakeRoom& service = FakeRoom::Reach({FakeRoom::Described("Hand")});
    NetworkManager::Instance()->JoinRoom(service.rooms.front(), "");
    service.Answer();
    service.GiveRights();
    const Anatomy::SelectionController& selection = *Anatomy::PartToolsManager::s_SelectionController();
    // Worked out once and used for hovering and for both clicks, so the test relies on the view
    // not moving in between.
    const Vector2 femur = *PartOnScreen(Femur);
    const auto isNamed = [this] {
        const Handle<LabelPanel> name = Scene().FindComponent<LabelPanel>();
        return name && name->IsPanelActive();
    };
    // Control is held down during the whole drag and released after it, which is a different input
    // from pressing Control alone.
    const auto drawBox = [this] {
        Feed({.kind = InputEvent::Kind::KeyDown, .key = Key::Control});
        Drag({{560, 500}, {630, 150}, {560, 500}});
        Feed({.kind = InputEvent::Kind::KeyUp, .key = Key::Control});
    };
    // Pressing Control switches multi-selection on, so the second part joins the first instead of
    // replacing it.
    PressKeys({Key::Control});
    for (const char* part : {Femur, Skull})
        Anatomy::SelectionController::Select(part);
    Feed({.kind = InputEvent::Kind::PointerMoved, .position = femur});
    RunFor(0.2f);
    EXPECT_TRUE(isNamed());

    // The pointer hasn't moved since the name appeared, so the name has to go because of the
    // rights alone.
    service.GiveRights(false);
    RunFor(0.2f);
    EXPECT_FALSE(isNamed());
    // Tries the box, a click and Delete in a row. Both parts have to remain selected, in the same
    // order, and visible.
    drawBox();
    ClickAt(femur);
    PressKeys({Key::Delete});
    RunFor(0.2f);
    EXPECT_EQ(selection._SelectedPartsIds(), (std::vector<std::string>{Femur, Skull}));
    EXPECT_FALSE(Anatomy::PartToolsManager::s_Instance()->AreSelectedHidden());

    Anatomy::PartToolsManager::s_Instance()->ToggleMultiSelection(false); // the host does
    // Control would switch multi-selection on again if keys still worked without rights.
    PressKeys({Key::Control});
    drawBox();
    EXPECT_FALSE(Anatomy::SelectionController::s_MultiSelectionEnabled());

    // The same inputs have to work once the rights are back; otherwise the checks above would pass
    // even if the inputs did nothing at all.
    service.GiveRights();
    PressKeys({Key::Control});
    ClickAt(femur);
    PressKeys({Key::Delete});
    EXPECT_TRUE(Anatomy::PartToolsManager::s_Instance()->AreSelectedHidden()) << "as before";
}

TEST_F(RoomRightsTest, ARoomChosenInTheLobbyIsEnteredInItsModuleAndLeftWithIt) {
    OpenLobby();
    FakeRoom& service = FakeRoom::Reach({FakeRoom::Described("Hand", "secret")});
    const auto list =
        PanelOf<NetworkPanel>(LobbyUIManager::Instance()->_lobbyCanvasRefereces->_networkUIPanel);
    Answer("Rooms");
    ASSERT_TRUE(list->IsPanelActive());
    FindBelow<InputField>(list->ActiveRooms()[0]->Transform(), "Password").SetText("secret");
    Answer("Join");
    EXPECT_FALSE(service.asked) << "its module has to open first";
    // The password typed in the lobby has to outlast the change to the module, as the request is
    // sent only there.
    ASSERT_TRUE(WaitUntil([&] { return bool(service.asked); }));
    EXPECT_EQ(service.asked->password, "secret");
    EXPECT_TRUE(ButtonWith("Leave room"));
    service.Answer();
    RunFor(1);
    EXPECT_EQ(Usable(), OfMembers);

    ModuleSwitch::Current().LogoutFromModule();
    // Checked without running a frame, so the room has to be left within the call itself.
    EXPECT_FALSE(service.inRoom) << "before the module is cleared away";
    ASSERT_TRUE(WaitUntil([&] { return modules.back() == AppModule::Login; }));
    // A member who only watched has sent the room nothing, not even while the module closed.
    EXPECT_TRUE(service.sent.empty());
}
