/*
 * Tests the body seen in the real room through a phone, with a scripted room in place of the
 * device's camera and its sense of space. Switching it on hides the model until a tap on the table
 * places it; switching it off has to give back the model's place, the usual camera, the panels and
 * the tools. The tests note the usual state first, switch through ArManager or the menu, let time
 * run and compare. The room may also end by itself, by leaving the module or by entering a shared
 * room.
 */
#include "anatomy/AnatomyModule.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "engine/AnchoredRect.h"
#include "engine/xr/ScriptedRoom.h"
#include "interaction/camera/ArManager.h"
#include "interaction/camera/CameraController.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/GenericToolsManager.h"
#include "tools_ui/ToolsUIManager.h"

using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::ToolsIds;

/// Holds a phone towards a table, a step away.
class ArTest : public BodyInterfaceTest {
protected:
    ArTest() : BodyInterfaceTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {
        auto device = std::make_unique<ScriptedRoom>();
        // Looks down by 23.4 degrees. From height 0 the middle of the screen then meets a table at
        // -0.65 at a distance of 0.65 / tan(23.4°) = 1.5, the z that the first test expects.
        device->device = {.rotation = FromEuler({23.4f, 0, 0})};
        // Taken before the move below, which leaves device empty. The view owns the room from then
        // on, and this pointer just watches it.
        room = device.get();
        runtime->Single<PresentRoomView>()->view = std::move(device);
        OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    }
    const Transform& Model() const { return AnatomyModule::Instance()->_ModelHolder->Transform(); }
    static void Switch(bool on) { ArManager::Current()->ToggleAR(on); }

    ScriptedRoom* room;
    // The first is the middle of the 390 x 844 screen; a tap on the second must place nothing.
    const Vector2 table{195, 422}, wall{195, 780};
};

TEST_F(ArTest, ATapPutsTheBodyOnTheTableFacingTheUser) {
    // Noted before the switch, to be compared once the room has been left.
    const Vector3 camera = CameraController::s_Instance()->Transform().Position(), model = Model().Position();
    Switch(true);
    RunFor(0.2f);
    EXPECT_FALSE(Model().Object().IsActive());
    ClickAt(wall);
    EXPECT_FALSE(Model().Object().IsActive());
    ClickAt(table);
    ASSERT_TRUE(Model().Object().IsActive());
    // The model's origin lies 0.9 above the table top at -0.65, which makes a height of 0.25.
    EXPECT_NEAR(Model().Position().y, -0.65f + 0.9f, 0.01f);
    EXPECT_NEAR(Model().Position().z, 1.5f, 0.05f);
    // The model's own z axis points back along -z, towards the phone, while its y axis stays
    // upright.
    EXPECT_LT((Model().Rotation() * Vector3(0, 0, 1)).z, -0.99f);
    EXPECT_GT((Model().Rotation() * Vector3(0, 1, 0)).y, 0.999f);

    const Vector3 placed = Model().Position();
    // Once the body is placed, neither another tap nor a reset may move it.
    ClickAt({100, 400});
    AnatomyModule::Instance()->ResetForAll();
    RunFor(2);
    EXPECT_TRUE(AlmostEqual(Model().Position(), placed)); // and not in the middle of the room

    Switch(false);
    RunFor(2);
    EXPECT_TRUE(AlmostEqual(Model().Position(), model));
    EXPECT_TRUE(AlmostEqual(CameraController::s_Instance()->_CameraRef->Transform().Position(), camera));
}

TEST_F(ArTest, TheWindowThatCoversTheRoomSlidesAwayMeanwhile) {
    const AnchoredRect& systems =
        *AsRect(&CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->Transform());
    // Starts with the room off, so the panel is known to be at 0 before it has to move by its full
    // width. The sign is dropped, as the side it leaves by doesn't matter.
    for (const bool isOn : {false, true, false}) {
        Menu().Switch("AR", isOn);
        RunFor(1);
        EXPECT_FLOAT_EQ(std::abs(systems.AnchoredPosition().x), isOn ? systems.Width() : 0);
    }
}

TEST_F(ArTest, SettingsOfAToolAndTheRoomKeepTheSystemsAwayInTurn) {
    const AnchoredRect& systems =
        *AsRect(&CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->Transform());
    const auto expectSystems = [&](bool areShown, const char* when) {
        RunFor(1);
        EXPECT_FLOAT_EQ(std::abs(systems.AnchoredPosition().x), areShown ? 0 : systems.Width()) << when;
    };
    const auto use = [this](ToolsIds tool, bool isOn) {
        runtime->Single<Brantor::Tools::ToolsUIManager>()->GetUITool(tool)->ToggleTool(isOn);
    };
    Menu().Switch("Tools", true);
    use(ToolsIds::Paint, true);
    expectSystems(false, "paint's settings are open");
    Menu().Switch("AR", true); // closes them
    expectSystems(false, "the room is seen");
    use(ToolsIds::Growth, true);
    RunFor(1);
    // Leaving the room takes away one of two reasons to hide the systems; the panel may not return
    // before the other is gone too.
    Menu().Switch("AR", false);
    expectSystems(false, "growth's settings are still open");
    use(ToolsIds::Growth, false);
    expectSystems(true, "nothing else is open");
}

TEST_F(ArTest, PaintIsHiddenAndLockedMeanwhileAndComesBackAsItWas) {
    Brantor::Tools::ToolsUIManager& tools = *runtime->Single<Brantor::Tools::ToolsUIManager>();
    const Brantor::Tools::UITool& paint = *tools.GetUITool(ToolsIds::Paint);
    Menu().Switch("Tools", true);
    // The round with paint hidden tells apart putting it back as it was and simply showing it.
    for (const bool wasShown : {true, false}) {
        // Needed in both rounds, since the room switches the tool off and leaves it off
        // afterwards.
        tools.GetUITool(ToolsIds::Paint)->ToggleTool(true);
        Brantor::Tools::GenericToolsManager::s_Instance()->ShowTool(ToolsIds::Paint, wasShown);
        Menu().Switch("AR", true);
        RunFor(0.5f);
        EXPECT_FALSE(paint._IsActive());
        EXPECT_FALSE(paint._IsVisible());
        EXPECT_FALSE(paint._mainToggle->_Toggle->IsUsable());
        Menu().Switch("AR", false);
        RunFor(0.5f);
        EXPECT_FALSE(paint._IsActive());
        EXPECT_EQ(paint._IsVisible(), wasShown);
        EXPECT_TRUE(paint._mainToggle->_Toggle->IsUsable());
    }
}

TEST_F(ArTest, ClosingTheCameraOrTheModuleBringsTheUsualViewBack) {
    const Handle<Camera> usual = CameraController::s_Instance()->_CameraRef;
    Switch(true);
    RunFor(0.2f);
    EXPECT_NE(CameraController::s_Instance()->_CameraRef, usual);
    EXPECT_FALSE(usual->IsEnabled());
    room->End(); // by the system's own button
    RunFor(0.2f);
    EXPECT_EQ(CameraController::s_Instance()->_CameraRef, usual);
    // The model was never placed and so was hidden; it has to be visible again nevertheless.
    EXPECT_TRUE(Model().Object().IsActive());

    // No time passes before the exit, so the module is left right after the room was asked for.
    Switch(true);
    ExitToLobby();
    EXPECT_TRUE(usual->IsEnabled());
    EXPECT_EQ(CameraController::s_Instance()->_CameraRef, usual);
    EXPECT_FALSE(room->IsWanted());
}

TEST_F(ArTest, ItEndsWhenTheUserEntersOrOpensARoom) {
    const Vector3 model = Model().Position();
    FakeRoom& service = FakeRoom::Reach({FakeRoom::Described("Hand")});
    const std::function<void()> ways[] = {
        [&] { NetworkManager::Instance()->JoinRoom(service.rooms.front(), ""); },
        [] { NetworkManager::Instance()->CreateRoom({.RoomHost = "Maria", .RoomMaxClients = "9"}, ""); }};
    for (const std::function<void()>& enter : ways) {
        Menu().Switch("AR", true);
        RunFor(0.2f);
        // Placing turns the body round to face the user, which gives the check of its rotation
        // below something to undo.
        ClickAt(table);
        ASSERT_TRUE(ArManager::s_IsArEnabled());
        enter();
        service.Answer();
        RunFor(2);
        EXPECT_FALSE(ArManager::s_IsArEnabled());
        EXPECT_FALSE((*Menu()._LeftPanelToggles.Find("AR"))->IsOn());
        EXPECT_TRUE(AlmostEqual(Model().Position(), model) && Model().Object().IsActive());
        EXPECT_EQ(Model().Rotation(), Quaternion(1, 0, 0, 0)) << "others don't see it from behind";
        // Leaves the shared room, so that the second way starts from outside as the first did.
        NetworkManager::Instance()->LeaveRoom();
    }
}
