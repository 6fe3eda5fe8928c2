/*
 * Checks what becomes of a line, a cut or a turn that is still under way when rights are lost, its
 * maker leaves or somebody else acts. The fixture joins a fake room and cuts the head off, so a
 * ray through the head's pixel tells whether that first cut still holds. The user's own work is
 * fed as pointer and key events, while Peter's comes in through Hear as messages of the room. What
 * the user tells the others is read from the room's list of sent messages.
 */
#include "engine/picking/Picking.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/PartOnScreen.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/DissolveController.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools_ui/ToolsUIManager.h"

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;

/// A member of Maria's room, who sees the body without its head.
class UnfinishedWorkTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenBody();
        tools = GenericToolsManager::s_Instance();
        // Must be found before the cut below takes the head away; value() throws if it has no
        // place on the screen.
        head = PartOnScreen("N01130020").value();
        room = &FakeRoom::Reach({FakeRoom::Described("Anatomy")});
        NetworkManager::Instance()->JoinRoom(room->rooms.front(), "");
        room->Answer();
        RunFor(11); // no workspace comes
        // This finished cut is what must come back whenever an unfinished one is dropped.
        tools->Find<DissolveController>()->Cut({0, 0.3f, 0}, {0, -1, 0});
        // A fatal failure here keeps the test's body from running.
        ASSERT_TRUE(IsHeadCutOff());
    }
    // The ray goes through a remembered pixel, so the answer holds only while neither camera nor
    // model has moved the head from there.
    bool IsHeadCutOff() const {
        const Ray ray = CameraController::s_Instance()->_CameraRef->ScreenToRay(head);
        return !runtime->Single<Picking>()->Cast(ray);
    }
    std::size_t Lines() const { return tools->Find<PaintTool>()->GetLines().size(); }
    // The types are taken from the action alone, because type_identity_t keeps the arguments out
    // of deduction. That lets a literal or {} be passed and converted.
    template <class... Values>
    void Hear(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
        room->OnReceived(action.Key(), action.Named(values...), peter);
    }

    Handle<GenericToolsManager> tools;
    Vector2 head{0};
    FakeRoom* room = nullptr;
    const std::string peter = "peter";
};

TEST_F(UnfinishedWorkTest, EndsWithoutEffectWithTheUsersRights) {
    using Kind = InputEvent::Kind;
    for (const ToolsIds tool : {ToolsIds::Dissolve, ToolsIds::Paint}) {
        // The round before has ended with the rights taken away, so they are given anew.
        room->GiveRights();
        tools->OpenTool(tool);
        Feed({.kind = Kind::PointerMoved, .position = {500, 300}});
        Feed({.kind = Kind::ButtonDown, .position = {500, 300}});
        RunFor(0.5f);
        Feed({.kind = Kind::PointerMoved, .position = {700, 400}});
        // Of the two sides exactly one must be true: with Dissolve the new cut replaces the old
        // and the head shows again, with Paint it stays cut off.
        EXPECT_NE(IsHeadCutOff(), tool == ToolsIds::Dissolve);
        EXPECT_EQ(Lines(), tool == ToolsIds::Paint ? 1u : 0u);
        // The button is still down, and neither the move nor the release that follow may revive
        // the work.
        room->GiveRights(false);
        Feed({.kind = Kind::PointerMoved, .position = {710, 400}});
        Feed({.kind = Kind::ButtonUp, .position = {710, 400}});
        EXPECT_TRUE(IsHeadCutOff());
        EXPECT_EQ(Lines(), 0u);
        tools->CloseTool(tool);
    }
}

TEST_F(UnfinishedWorkTest, TheToolItselfEndsWithThemAndNoKeyTakesAnythingBack) {
    room->GiveRights();
    Switch("Tools", true);
    const UITool* paint = runtime->Single<ToolsUIManager>()->GetUITool(ToolsIds::Paint);
    paint->_mainToggle->_Toggle->SetIsOn(true);
    // This drag includes the release, so the line is finished and must outlast the loss of rights.
    Drag({{500, 300}, {700, 400}});
    EXPECT_EQ(Lines(), 1u);
    // From here on the list shows only what is sent without rights, which must be nothing.
    room->sent.clear();
    room->GiveRights(false);
    RunFor(1);
    PressKeys({Key::Control, Key::Z});
    EXPECT_EQ(Lines(), 1u);
    // Opens it past its button, and even then the keys must not take the line back.
    tools->OpenTool(ToolsIds::Paint); // whatever may have opened it
    PressKeys({Key::Control, Key::Z});
    EXPECT_EQ(Lines(), 1u);
    EXPECT_TRUE(room->sent.empty());
    tools->CloseTool(ToolsIds::Paint);
    room->GiveRights();
    // Getting the rights back doesn't put the tool into his hand again, so the next drag adds no
    // line.
    EXPECT_FALSE(paint->_IsActive());
    Drag({{500, 300}, {700, 400}});
    EXPECT_EQ(Lines(), 1u) << "his hand is free";
}

TEST_F(UnfinishedWorkTest, OfOthersEndsWithTheirRightsOrWhenTheyLeave) {
    using namespace RoomActions;
    // An empty name tells that no line is being drawn with the tool.
    const auto hold = [&](ToolsIds tool, const std::string& name = "") {
        Hear(ToolInHand, peter, int(tool), name);
    };
    // The line is begun, announced as being in Peter's hand and given a point, in this order.
    const auto draw = [&](const std::string& name) {
        Hear(PaintLine, Vector3(1), 1.0f, name);
        hold(ToolsIds::Paint, name);
        Hear(PaintPoint, Vector3(0, 0, -900), name, 0);
    };
    const auto loseRights = [&] {
        // Peter has come last, so he is the last of the players.
        room->players.back().mayAct = false;
        room->ShowPlayers();
    };
    const auto leave = [&](std::size_t lines) {
        // While the room names him as away, his unfinished work is kept. Only when the entry is
        // gone and the players are shown again is it dropped.
        room->room.properties[RoomProperties::Away] = peter;
        room->Go(peter);
        EXPECT_EQ(Lines(), lines) << "he may come back and go on";
        room->room.properties.erase(RoomProperties::Away);
        room->ShowPlayers();
    };
    for (const bool leaves : {false, true}) {
        for (const ToolsIds tool : {ToolsIds::Paint, ToolsIds::Dissolve}) {
            room->Come({.userId = peter, .name = "Peter", .mayAct = true});
            draw("3.peter.a");
            // With nothing in hand, line "a" is complete, so it is the one that remains at the end
            // of each round.
            hold(ToolsIds::none); // it is finished
            if (tool == ToolsIds::Paint) {
                draw("3.peter.b");
            } else {
                Hear(DissolveStart, Vector3(0));
                hold(tool);
                Hear(DissolveLine, Vector3(0.1f), 0.01f);
            }
            EXPECT_NE(IsHeadCutOff(), tool == ToolsIds::Dissolve);
            // Paint has the finished line and the begun one, Dissolve only the finished one.
            EXPECT_EQ(Lines(), tool == ToolsIds::Paint ? 2u : 1u);
            // The number of lines is read before he goes, so it still counts the unfinished one.
            leaves ? leave(Lines()) : loseRights();
            EXPECT_TRUE(IsHeadCutOff());
            EXPECT_EQ(Lines(), 1u);
            tools->Find<PaintTool>()->ClearPaint();
            // If he left, he is gone already; otherwise he must go before the next round lets him
            // come again.
            if (!leaves)
                room->Go(peter);
        }
    }
}

TEST_F(UnfinishedWorkTest, IsFinishedWhenItsMakerKnowsItWhateverOthersTellHim) {
    room->GiveRights();
    tools->OpenTool(ToolsIds::Paint);
    Drag({{500, 300}, {700, 400}});
    // Sent messages are pairs of key and values, and the search looks at the key.
    const auto begun =
        std::ranges::find(room->sent, RoomActions::ToolInHand.Key(), &std::pair<int, NetValues>::first);
    ASSERT_NE(begun, room->sent.end());
    // The user's own message returns under Peter's name and claims that the line is still being
    // drawn.
    room->OnReceived(begun->first, begun->second, peter); // who knows no more after a lost connection
    // Clearing must remove the line nevertheless, as its maker knows that it is finished.
    tools->ClearTool(ToolsIds::Paint);
    EXPECT_EQ(Lines(), 0u);
}

TEST_F(UnfinishedWorkTest, IsFinishedForAllAlsoWhenSomebodyElseActsMeanwhile) {
    using Kind = InputEvent::Kind;
    room->GiveRights();
    Switch("Tools", true);
    runtime->Single<ToolsUIManager>()->GetUITool(ToolsIds::Dissolve)->_mainToggle->_Toggle->SetIsOn(true);
    // The action that takes the tool comes last, because a round after it would have no tool to
    // cut with.
    const std::function<void()> cases[] = {
        [&] { Hear(RoomActions::BodyRotation, FromEuler({0, 30, 0}), {}); },
        [&] { Hear(RoomActions::Mode.WithSubKey(51), "Actions", true); }, // which takes the tool from him
    };
    for (const auto& act : cases) {
        room->sent.clear();
        Feed({.kind = Kind::PointerMoved, .position = {500, 300}});
        Feed({.kind = Kind::ButtonDown, .position = {500, 300}});
        Feed({.kind = Kind::PointerMoved, .position = {700, 400}});
        act();
        Feed({.kind = Kind::ButtonUp, .position = {700, 400}});
        // Exactly one: the cut must be told even if the tool is lost, and the release must not
        // tell it twice.
        EXPECT_EQ(
            std::ranges::count(room->sent, RoomActions::DissolveCut.Key(), &std::pair<int, NetValues>::first),
            1);
    }
}

TEST_F(UnfinishedWorkTest, OfTwoWhoTurnTheModelEndsAlikeForAll) {
    using Kind = InputEvent::Kind;
    room->GiveRights();
    Feed({.kind = Kind::PointerMoved, .position = {500, 300}});
    Feed({.kind = Kind::ButtonDown, .position = {500, 300}});
    RunFor(0.5f);
    Feed({.kind = Kind::PointerMoved, .position = {560, 300}});
    // Peter's turn arrives while the user still holds the model.
    Hear(RoomActions::BodyRotation, FromEuler({0, 30, 0}), {});
    // So short a wait lets the release fall in the midst of the movement.
    RunFor(0.1f); // it is on its way there
    Feed({.kind = Kind::ButtonUp, .position = {560, 300}});
    RunFor(1);
    // Searched from the back, since the last turn told is the one the others end with.
    const auto told = std::ranges::find(room->sent.rbegin(), room->sent.rend(),
                                        RoomActions::BodyRotation.Key(), &std::pair<int, NetValues>::first);
    ASSERT_NE(told, room->sent.rend());
    const auto* turn = AllStateactions::Find<Quaternion>(told->second, "Rotation");
    // A quaternion and its negative are the same turn, so the absolute dot product is 1 when both
    // agree.
    EXPECT_NEAR(std::abs(glm::dot(*turn, AnatomyModule::Instance()->_ModelHolder->Transform().Rotation())), 1,
                1e-5f);
}
