/*
 * Checks the tools in a shared room: what each use sends, that it has the same effect elsewhere,
 * and that uses which overlap end alike for everybody. One program plays all the parts. The tests
 * act through the interface, take what FakeRoom has collected in its sent list, and later feed the
 * same actions back under the names of others. Where OnTaken stands among the received actions
 * tells whether own actions came before or after them. Left turns what is on the model into text,
 * so that two outcomes can be compared as strings.
 */
#include "engine/files/Xml.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/PartToolsManager.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/DissolveController.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/Spawner.h"
#include "tools/ToolWindows.h"
#include "tools_ui/ToolsUIManager.h"

#include <algorithm>

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;
using Keys = std::vector<int>;

namespace {

/// What the tools have left on the model, but for what each device chooses at random, and in whichever order.
struct Traces {
    std::vector<ToolArtifact> marks;
    std::vector<LineData> lines;
    DissolveSceneState cut;
    float spread = 0;
    RECORD(Traces, marks, lines, cut, spread)
};

// Rounds to hundredths, so that tiny differences in a position don't count. The zero that is added
// turns a negative zero into a plain one: -0.001 is rounded to -0, which would be written as
// another text than 0.
Vector3 Rounded(const Vector3& value) { return glm::round(value * 100.0f) / 100.0f + Vector3(0); }

} // namespace

/// The tools in the hands of a room's host.
class ToolsInRoomTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenBody();
        room = &FakeRoom::EnterAsMaster();
    }
    static GenericToolsManager& Hub() { return *GenericToolsManager::s_Instance(); }
    UITool& Tool(ToolsIds id) { return *runtime->Single<ToolsUIManager>()->GetUITool(id); }
    /// Which actions the others have got since the last time, each once in a row.
    Keys Sent() {
        Keys keys;
        // The exchange empties the list, so each call tells only what is new. With its values
        // every action also goes to the end of the member list, from which a test can replay the
        // whole course, including the key that is left out of the result.
        for (const auto& [key, values] : std::exchange(room->sent, {})) {
            all.emplace_back(key, values);
            if (key != RoomActions::ToolInHand.Key()) // which comes with each press and release
                keys.push_back(key);
        }
        // Merges only equal neighbors: 3600, 3700, 3700 becomes 3600, 3700, but 3700, 2100, 3700
        // stays as it is. A stroke is therefore expected as the same two keys however many points
        // it has.
        keys.erase(std::unique(keys.begin(), keys.end()), keys.end());
        return keys;
    }
    // Describes what is on the model as text. Marks are copied with a few chosen fields, so
    // others, such as their scale, don't take part in the comparison, and marks and lines are
    // sorted because devices may hold them in different orders.
    static std::string Left() {
        Traces traces;
        for (const ToolArtifact& mark : Hub().Find<Spawner>()->GetToolArtifacts())
            traces.marks.push_back({._PoolType = mark._PoolType,
                                    ._PartId = mark._PartId,
                                    ._LocalPosition = Rounded(mark._LocalPosition),
                                    ._Color = mark._Color});
        std::ranges::sort(traces.marks, {}, &ToolArtifact::_PartId);
        traces.lines = Hub().Find<PaintTool>()->GetLines();
        // Lines go by the x of their first point. One without points counts as 0, since there is
        // no first point to read.
        std::ranges::sort(traces.lines, {}, [](const LineData& line) {
            return line._LinePoints.empty() ? 0 : line._LinePoints[0].x;
        });
        traces.cut = Hub().Find<DissolveController>()->GetStateForScene();
        traces.cut._StartPos = Rounded(traces.cut._StartPos);
        traces.cut._EndPos = Rounded(traces.cut._EndPos);
        const Handle<Explode> explode = Hub().Find<Explode>();
        // The value counts only while the parts are spread. A level that is merely remembered
        // gives 0, like no spreading at all.
        traces.spread = explode->ExplodeEnabled() ? explode->_currentExplodeValue() : 0;
        return ToXml(traces, "Traces");
    }

    const std::string femur = "N01710190", skull = "N01130020";
    FakeRoom* room = nullptr;
    // Filled by Sent, in the order of sending. What is sent but cleared before a call of Sent
    // doesn't get here.
    std::vector<std::pair<int, NetValues>> all;
};

TEST_F(ToolsInRoomTest, EachUseIsSharedOnceAndDoesTheSameElsewhere) {
    const Handle<Explode> explode = Hub().Find<Explode>();
    const Vector2 onFemur = PartOnScreen(femur).value(), onSkull = PartOnScreen(skull).value();
    // Each step names the keys the others must get for it, in order. An empty list means that
    // nothing goes out except, perhaps, the tool in hand, which Sent leaves out. The steps build
    // on each other: "hidden" needs the mark made before it, and "taken back" the cut.
    const struct {
        const char* what;
        std::function<void()> act;
        Keys sent;
    } steps[] = {
        {"growth", [&] { Tool(ToolsIds::Growth).ToggleTool(true); }, {1800, 3000, 3100, 3200, 3300}},
        {"a mark", [&] { ClickAt(onFemur); }, {2500}},
        {"hidden", [&] { Tool(ToolsIds::Growth).ToggleVisibility(false); }, {2600}},
        {"shown", [&] { Tool(ToolsIds::Growth).ToggleVisibility(true); }, {2600}},
        {"pain", [&] { Tool(ToolsIds::Pain).ToggleTool(true); }, {1800, 3000, 3100, 3200, 3300}},
        {"another mark", [&] { ClickAt(onSkull); }, {2500}},
        {"removed", [&] { Hub().ClearTool(ToolsIds::Pain); }, {2800}},
        {"a third one", [&] { ClickAt(onFemur); }, {2500}},
        {"drawing", [&] { Tool(ToolsIds::Paint).ToggleTool(true); }, {}},
        {"a line", [&] { Drag({{600, 300}, {650, 330}, {700, 300}}); }, {3600, 3700}},
        {"lines hidden", [&] { Tool(ToolsIds::Paint).ToggleVisibility(false); }, {2100}},
        {"lines shown", [&] { Tool(ToolsIds::Paint).ToggleVisibility(true); }, {2100}},
        {"lines removed", [&] { Hub().ClearTool(ToolsIds::Paint); }, {6100}},
        {"a second line", [&] { Drag({{600, 200}, {650, 230}}); }, {3600, 3700}},
        {"dissolving", [&] { Tool(ToolsIds::Dissolve).ToggleTool(true); }, {}},
        {"a cut", [&] { Drag({{500, 400}, {780, 420}}, 0.1f); }, {3800, 4000, 3900}},
        {"a click, which cuts nothing", [&] { Drag({{500, 400}}, 0.1f); }, {3800, 4000, 5800}},
        {"a cut again", [&] { Drag({{500, 400}, {780, 420}}, 0.1f); }, {3800, 4000, 3900}},
        {"taken back", [&] { Hub().ClearTool(ToolsIds::Dissolve); }, {5800}},
        {"another cut", [&] { Drag({{500, 300}, {780, 320}}, 0.1f); }, {3800, 4000, 3900}},
        {"whole bones", [&] { Hub().Find<DissolveController>()->SetSystemSlicable("S01", false); }, {4100}},
        {"spreading", [&] { Tool(ToolsIds::Explode).ToggleTool(true); }, {2300}},
        {"further", [&] { explode->UpdateExplosionLevelFromUI(0.3f); }, {5700}},
    };
    for (const auto& [what, act, sent] : steps) {
        act();
        RunFor(0.2f);
        EXPECT_EQ(Sent(), sent) << what;
    }
    const std::string here = Left();

    ClickReset();
    RunFor(2);
    // The reset has to change something, or the comparison after the replay would prove nothing.
    EXPECT_NE(Left(), here);
    // Drops what the reset itself has sent. It must not be taken for an answer to the replay,
    // which is expected to send nothing.
    room->sent.clear();
    for (const auto& [key, values] : all) {
        room->OnReceived(key, values);
        Frame();
    }
    RunFor(1);
    EXPECT_EQ(Left(), here);
    EXPECT_EQ(Sent(), Keys()) << "nothing is sent back";
}

TEST_F(ToolsInRoomTest, EverybodyHasHisOwnToolInHand) {
    const Color red{1, 0, 0, 1};
    const auto hear = [this](const auto& action, const auto&... values) {
        // Delivers an action as if maria had done it.
        room->OnReceived(action.Key(), action.Named(values...), "maria");
    };
    Tool(ToolsIds::Growth).ToggleTool(true);
    Hub().SetCurrentToolColor(red);
    // The own size is noted before anything of hers arrives, to be compared afterwards. The
    // largest size of a spur serves as a value that she sets for herself.
    const float size = Hub().CurrentToolObjectSize, largest = Hub().Profile(ToolsIds::Spur).Size().MaxValue;
    hear(RoomActions::OpenTool, int(ToolsIds::Spur));
    hear(RoomActions::ToolObjectSize, largest);
    hear(RoomActions::ToolColor, Vector3(0, 0, 1));
    // Her tool, size and color must leave the own ones alone: Growth stays in hand, with its size
    // and in red.
    EXPECT_EQ(Hub().CurrentTool, ToolsIds::Growth);
    EXPECT_EQ(Hub().CurrentToolObjectSize, size);
    EXPECT_EQ(Hub().ToolColor(ToolsIds::Growth), red);

    // The mark brings its kind, size and color along, so it comes out as a large blue spur
    // although a red Growth is in hand here. It belongs to a group, and therefore is looked for
    // among the groups, while the list of single marks holds just the own one after the click.
    hear(RoomActions::SpawnMark, Vector3(0), femur, true, int(ToolsIds::Spur), "1.maria.a", 0, Vector3(0.01f),
         Vector3(0), largest, Vector3(0, 0, 1));
    ASSERT_EQ(Hub().Find<Spawner>()->GetToolArtifactsGroups().size(), 1u);
    const ToolArtifact spur = Hub().Find<Spawner>()->GetToolArtifactsGroups()[0].Group[0];
    EXPECT_EQ(spur._PoolType, int(ToolsIds::Spur));
    EXPECT_EQ(spur._Color, (Color{0, 0, 1, 1}));
    EXPECT_EQ(spur._LocalScale.x, largest);
    ClickAt(PartOnScreen(skull).value());
    ASSERT_EQ(Hub().Find<Spawner>()->GetToolArtifacts().size(), 1u);
    EXPECT_EQ(Hub().Find<Spawner>()->GetToolArtifacts()[0]._Color, red);

    // One text names several marks, divided by spaces. Here 1.maria.b was never made, which must
    // not keep 1.maria.a from being removed. The own mark is of another kind and isn't named, so
    // it stays.
    hear(RoomActions::ClearMarks, int(ToolsIds::Spur), "1.maria.b 1.maria.a");
    EXPECT_TRUE(Hub().Find<Spawner>()->GetToolArtifactsGroups().empty());
    EXPECT_EQ(Hub().Find<Spawner>()->GetToolArtifacts().size(), 1u);
}

TEST_F(ToolsInRoomTest, WhatOthersDrawHasItsEyeHereToo) {
    const auto hear = [this](const auto& action, const auto&... values) {
        room->OnReceived(action.Key(), action.Named(values...), "maria");
    };
    Switch("Tools", true);
    const UITool& paint = Tool(ToolsIds::Paint);
    // The eye is there only while there are lines to hide. It comes with her line and goes when
    // that line is removed, even though the message also names a line that was never drawn.
    EXPECT_FALSE(paint._hideToggle->Object().IsActive());
    hear(RoomActions::PaintLine, Vector3(1, 0, 0), 1.0f, "3.maria.a");
    EXPECT_TRUE(paint._hideToggle->Object().IsActive());
    hear(RoomActions::PaintShown, false);
    EXPECT_FALSE(paint._IsVisible());
    hear(RoomActions::PaintClear, "3.maria.b 3.maria.a");
    EXPECT_FALSE(paint._hideToggle->Object().IsActive());
}

TEST_F(ToolsInRoomTest, WhatOthersHaveSelectedStaysWhileOneTakesHisTools) {
    const auto hear = [this](const auto& action, const auto&... values) {
        // Own actions are reported as taken first, so that hers count as coming after them and not
        // as crossing them.
        room->OnTaken(room->actionsSent);
        room->OnReceived(action.Key(), action.Named(values...), "maria");
    };
    const auto areSeveral = [this] {
        return SelectionController::s_MultiSelectionEnabled() &&
               PartToolsManager::s_SelectionController()->IsSelected(femur);
    };
    // Several parts can be selected either through the own tool or through her action. The femur
    // is selected by her in both cases, so she has a share in the selection even when the own tool
    // has begun it.
    const auto begin = [&](bool isOwn) {
        isOwn ? Tool(ToolsIds::Multiselect).ToggleTool(true) : hear(RoomActions::MultiSelect, true);
        hear(RoomActions::Select, femur, true);
    };
    Switch("Tools", true);
    Tool(ToolsIds::Paint).ToggleTool(true);
    begin(false);
    // Her selecting several parts must not change the tool in hand here, nor make the own
    // Multiselect tool active.
    EXPECT_EQ(Hub().CurrentTool, ToolsIds::Paint);
    EXPECT_FALSE(Tool(ToolsIds::Multiselect)._IsActive());
    // Goes from tool to tool, also into the own Multiselect and out of it again. None of these
    // changes may end what she has begun; that takes her own message after the loop.
    for (const ToolsIds next : {ToolsIds::Pain, ToolsIds::Multiselect, ToolsIds::Paint}) {
        Tool(next).ToggleTool(true);
        EXPECT_TRUE(areSeveral()) << int(next);
    }
    hear(RoomActions::MultiSelect, false);
    EXPECT_FALSE(areSeveral());
    EXPECT_EQ(Hub().CurrentTool, ToolsIds::Paint);

    begin(true);
    Tool(ToolsIds::Paint).ToggleTool(true);
    EXPECT_TRUE(areSeveral()) << "it is hers, too";
    hear(RoomActions::MultiSelect, false);
    begin(true);
    // Here the tool itself is turned off, which ends the selection. Above, changing from it to
    // another tool left it as it was.
    Tool(ToolsIds::Multiselect).ToggleTool(false);
    EXPECT_FALSE(areSeveral());

    begin(false);
    Switch("Topographic", true); // where parts are only read about
    EXPECT_FALSE(areSeveral());
}

TEST_F(ToolsInRoomTest, TwoAtOnceLeaveTheSameOnAllScreens) {
    using namespace RoomActions;
    const Handle<Brantor::Tools::Explode> explode = Hub().Find<Brantor::Tools::Explode>();
    const Vector2 onFemur = PartOnScreen(femur).value();
    // The type_identity_t keeps the values out of the deduction, so the action alone fixes their
    // types. This is what lets the cases below write {} or a plain literal where the action takes
    // a certain type.
    const auto of = []<class... Values>(const RoomAction<Values...>& action,
                                        const std::type_identity_t<Values>&... values) {
        return std::pair(action.Key(), action.Named(values...));
    };
    // A mark by maria on the skull, while the own clicks go to the femur, so both can be told
    // apart by their part. Its name starts with the number of the tool, which keeps marks of
    // different kinds from sharing a name.
    const auto mark = [&](ToolsIds tool) {
        return of(SpawnMark, Vector3(0), skull, false, int(tool), std::to_string(int(tool)) + ".maria.a", 0,
                  Vector3(0.01f), Vector3(10), Hub().Profile(tool).Size().MinValue, Vector3(1, 0, 0));
    };
    const std::string line = "3.maria.b";
    // A line of two points, the second of which is sent twice under the same number. It must come
    // out the same on every screen.
    const std::vector<std::pair<int, NetValues>> drawing = {
        of(PaintLine, Vector3(0, 1, 0), 1.0f, line), of(PaintPoint, Vector3(0, 0, 900), line, 0),
        of(PaintPoint, Vector3(90, 0, 900), line, 1), of(PaintPoint, Vector3(90, 0, 900), line, 1)};
    const auto cut = of(DissolveCut, Vector3(0, 1, 0), Vector3(0), Vector3(0, 0.4f, 0), Vector3(180, 0, 0));
    const auto growth = [&] {
        Tool(ToolsIds::Growth).ToggleTool(true);
        ClickAt(onFemur);
    };
    const auto draw = [&] {
        Tool(ToolsIds::Paint).ToggleTool(true);
        Drag({{600, 300}, {650, 330}, {700, 300}});
    };
    const auto slice = [&] {
        Tool(ToolsIds::Dissolve).ToggleTool(true);
        Drag({{500, 400}, {780, 420}}, 0.1f);
    };
    const auto undo = [&] { PressKeys({Key::Control, Key::Z}); };
    // In each case act is what is done here, and heard is what maria does at the same time, before
    // she knows of it. Some cases let her take back or hide what she has just made, and some end
    // with an undo here.
    const struct {
        const char* what;
        std::function<void()> act;
        std::vector<std::pair<int, NetValues>> heard;
    } cases[] = {
        {"two marks", growth, {mark(ToolsIds::Growth)}},
        {"growth and spur", growth, {mark(ToolsIds::Spur)}},
        {"two lines", draw, drawing},
        {"a line and a mark", draw, {mark(ToolsIds::Pain)}},
        {"a step taken back", [&] { growth(), undo(); }, {mark(ToolsIds::Growth)}},
        {"a line taken back", [&] { draw(), draw(), undo(); }, drawing},
        {"one marks, one empties the bin",
         growth,
         {mark(ToolsIds::Growth), of(ClearMarks, int(ToolsIds::Growth), "0.maria.d 0.maria.a")}},
        {"one empties the bin, one marks",
         [&] { Hub().ClearTool(ToolsIds::Growth); },
         {mark(ToolsIds::Growth), mark(ToolsIds::Spur)}},
        {"one draws, one removes all lines", draw, {of(PaintClear, {})}},
        {"one draws, one removes what was there",
         draw,
         {drawing[0], drawing[1], drawing[2], of(PaintClear, "3.maria.c " + line)}},
        {"one removes all lines and thinks better of it",
         [&] { draw(), Hub().ClearTool(ToolsIds::Paint), undo(); }, drawing},
        {"one empties the bin and thinks better of it",
         [&] { growth(), Hub().ClearTool(ToolsIds::Growth), undo(); },
         {mark(ToolsIds::Growth), of(ClearMarks, int(ToolsIds::Growth), "0.maria.d 0.maria.a")}},
        {"one removes all lines, one draws", [&] { Hub().ClearTool(ToolsIds::Paint); }, drawing},
        {"one marks, one hides", growth, {of(ToolShown, false, int(ToolsIds::Growth))}},
        {"one hides marks, one makes more",
         [&] { Hub().ShowTool(ToolsIds::Growth, false); },
         {mark(ToolsIds::Growth)}},
        {"one hides lines, one draws", [&] { Hub().ShowTool(ToolsIds::Paint, false); }, drawing},
        {"one marks, one resets all", growth, {of(Reset, true)}},
        {"one draws, one resets all", draw, {of(Reset, true)}},
        {"one cuts, one resets all", slice, {of(Reset, true)}},
        {"one turns the model, one marks",
         [&] {
             const Quaternion turn = FromEuler({0, 90, 0});
             AnatomyModule::Instance()->_ModelHolder->Transform().SetRotation(turn);
             // The model is turned directly and not by a drag, so the action for the others is
             // shared by hand, with the same rotation.
             ShareAction(BodyRotation, turn, {});
         },
         {mark(ToolsIds::Growth), cut}},
        {"two cuts", slice, {cut}},
        {"one cuts, one makes it whole", slice, {of(DissolveReset)}},
        {"one cuts, one hides the cut", slice, {cut, of(ToolShown, false, int(ToolsIds::Dissolve))}},
        {"one spreads the parts, one sets how far",
         [&] { explode->UpdateExplosionStatus(true); },
         {of(ExplodeLevel, 0.5f)}},
        {"one sets how far, one gathers them",
         [&] { explode->UpdateExplosionLevelFromUI(0.3f); },
         {of(RoomActions::Explode, true, {}, {}, {}, {}), of(ExplodeLevel, 0.5f),
          of(RoomActions::Explode, false, {}, {}, {}, {})}},
    };
    // Every round must start from the same state: tools put away, nothing left on the model, no
    // turn. The long wait matters because maria uses the same names for her marks and lines in
    // each round, and one that is still remembered as removed could be refused. What all this
    // sends is dropped at the end.
    const auto begin = [&] {
        for (const ToolsIds tool : {ToolsIds::Growth, ToolsIds::Paint, ToolsIds::Dissolve})
            Tool(tool).ToggleTool(false);
        Hub().ResetTools();
        AnatomyModule::Instance()->_ModelHolder->Transform().SetRotation(FromEuler({0, 0, 0}));
        RunFor(20); // nobody remembers the last one
        room->sent.clear();
    };
    const auto hear = [&](const std::vector<std::pair<int, NetValues>>& actions, const char* sender) {
        for (const auto& [key, values] : actions)
            room->OnReceived(key, values, sender);
    };
    for (const auto& [what, act, heard] : cases) {
        // Each case is played in both orders in which a server might take the two sides. The
        // outcome may differ between the orders, but within one order everybody has to see the
        // same.
        for (const bool isOwnFirst : {true, false}) { // for the server
            begin();
            room->OnTaken(room->actionsSent);
            act();
            // Kept with its values, since the second half of the round sends the same actions
            // again under another name.
            const auto sent = std::exchange(room->sent, {});
            // With the own actions first, they are taken before hers arrive. Otherwise hers arrive
            // while the own ones are still on their way, and the OnTaken after them settles these
            // too.
            if (isOwnFirst)
                room->OnTaken(room->actionsSent);
            hear(heard, "maria");
            room->OnTaken(room->actionsSent);
            RunFor(4);
            const std::string here = Left();

            // The second half has no own part. Both sides arrive from outside, the former own
            // actions as peter's, in the order in which the server took them. The text must equal
            // that of the first half, where one side was done here and shown at once.
            begin(); // as somebody who watches both
            if (isOwnFirst)
                hear(sent, "peter");
            hear(heard, "maria");
            if (!isOwnFirst)
                hear(sent, "peter");
            RunFor(4);
            EXPECT_EQ(Left(), here) << what << (isOwnFirst ? "" : ", in the other order");
        }
    }
}

// Somebody draws a line, and in the middle of it another person does something that could break it
// off. The line must be finished with the same tool, and a third person who receives everything in
// order must end up with as many lines.
TEST_F(ToolsInRoomTest, WhatIsInHandStaysThere) {
    using Kind = InputEvent::Kind;
    using namespace RoomActions;
    const Handle<PaintTool> paint = Hub().Find<PaintTool>();
    const auto point = [&](float x) { Feed({.kind = Kind::PointerMoved, .position = {x, 300}}); };
    const std::string other = "3.maria.a";
    const struct {
        const char* what;
        std::vector<std::pair<int, NetValues>> heard;
    } cases[] = {
        {"draws, too",
         {{PaintLine.Key(), PaintLine.Named(Vector3(1), 1, other)},
          {PaintPoint.Key(), PaintPoint.Named(Vector3(0, 0, 900), other, 0)}}},
        {"removes all lines", {{PaintClear.Key(), {}}}},
        {"turns the model", {{BodyRotation.Key(), BodyRotation.Named(FromEuler({0, 30, 0}), {})}}},
        {"opens a view",
         {{Mode.Key(), Mode.Named("Regional", true)},
          {Regional.Key(), Regional.Named("01Elbow", "S01", false)}}},
        {"resets all", {{Reset.Key(), Reset.Named(true)}}},
    };
    for (const auto& [what, heard] : cases) {
        Switch("Tools", true);
        Tool(ToolsIds::Paint).ToggleTool(true);
        Hub().ClearTool(ToolsIds::Paint);
        room->Come({.userId = "maria", .name = "Maria", .mayAct = true});
        // Cleared after maria has come and the old lines are gone, so that the list holds nothing
        // but the stroke.
        room->sent.clear();
        point(640);
        Feed({.kind = Kind::ButtonDown, .position = {640, 300}});
        point(680);
        // The stroke is split in two: this is what went out before her action, and the rest is
        // taken after the release. The replay puts her action between the two, where it belongs.
        auto before = std::exchange(room->sent, {});
        room->OnTaken(room->actionsSent);
        for (const auto& [key, values] : heard)
            room->OnReceived(key, values, "maria");
        point(720);
        // She also leaves while the pen is still down, which must not harm the own line either.
        room->Go("maria");
        RunFor(4);
        point(760);
        Feed({.kind = Kind::ButtonUp, .position = {760, 300}});
        RunFor(0.1f);
        const auto behind = std::exchange(room->sent, {});
        EXPECT_EQ(Hub().CurrentTool, ToolsIds::Paint) << what;
        EXPECT_TRUE(ToolWindows::Instance()->_ToolsPanel->IsPanelActive()) << what;
        const std::vector<LineData> here = paint->GetLines();
        // The own line is known by its four points: the press at 640 and the moves to 680, 720 and
        // 760. The line she draws in the first case has a single point and so isn't counted.
        const auto own = [](const LineData& line) { return line._LinePoints.size() == 4; };
        EXPECT_EQ(std::ranges::count_if(here, own), 1) << "while another one " << what;

        Tool(ToolsIds::Paint).ToggleTool(false); // as somebody who watches both
        Hub().ResetTools();
        room->OnTaken(room->actionsSent);
        // The wait comes before the replay because the lines return under the names they had, and
        // these must no longer be remembered.
        RunFor(20);
        for (const auto& [key, values] : before)
            room->OnReceived(key, values, "peter");
        for (const auto& [key, values] : heard)
            room->OnReceived(key, values, "maria");
        RunFor(4);
        for (const auto& [key, values] : behind)
            room->OnReceived(key, values, "peter");
        RunFor(0.1f);
        // The count alone would not notice a line that was cut in two while another was lost, so
        // the line with all four points is looked for as well.
        EXPECT_EQ(paint->GetLines().size(), here.size()) << "while another one " << what;
        EXPECT_EQ(std::ranges::count_if(paint->GetLines(), own), 1) << "while another one " << what;
    }
}

// Somebody enters a room where work is half done: steps have been taken back, and maria has a line
// and a group of spurs open. The test first plays the host and notes the state at three moments,
// then becomes the newcomer, gets what the host sent, and must pass through the same states.
TEST_F(ToolsInRoomTest, WhoComesLateGoesOnWithAllOfThat) {
    using namespace RoomActions;
    using Actions = std::vector<std::pair<int, NetValues>>;
    const std::string line = "3.maria.a", spurs = "1.maria.b";
    const auto hear = [&](const Actions& actions, const std::string& sender) {
        for (const auto& [key, values] : actions)
            room->OnReceived(key, values, sender);
        RunFor(1);
    };
    const auto point = [&](int number) {
        return std::pair(PaintPoint.Key(), PaintPoint.Named(Vector3(number, 0, 900), line, number));
    };
    const auto spur = [&](int number) {
        return std::pair(SpawnMark.Key(),
                         SpawnMark.Named(Vector3(0), skull, number == 0, int(ToolsIds::Spur), spurs, number,
                                         Vector3(0.01f * float(number)), Vector3(0), 0.002f, Vector3(1)));
    };
    // Ends maria's acting through the manager itself, as when she goes in the middle of something.
    const auto leave = [] { NetworkManager::Instance()->OnActingEnded({.userId = "maria"}); };
    room->Come({.userId = "maria", .name = "Maria", .mayAct = true});
    hear({{PaintLine.Key(), PaintLine.Named(Vector3(1), 1, line)}, // her pen is down
          {ToolInHand.Key(), ToolInHand.Named("maria", int(ToolsIds::Paint), line)}},
         "maria");
    for (const ToolsIds tool : {ToolsIds::Growth, ToolsIds::Paint}) {
        Tool(tool).ToggleTool(true);
        // Two marks and two lines are made and the last of each is taken back, so that there is
        // still a step to repeat when the newcomer arrives.
        for (int i = 0; i < 2; ++i)
            tool == ToolsIds::Paint ? Drag({{600, 300}, {650, 330}, {700, 300}})
                                    : ClickAt(PartOnScreen(femur).value());
        PressKeys({Key::Control, Key::Z});
    }
    hear({spur(0), spur(1)}, "maria");
    // From here the list holds only what the arrival of the newcomer causes, which is the
    // workspace taken below.
    room->sent.clear();
    room->Come({.userId = "late"});
    RunFor(2);
    const Actions workspace = std::exchange(room->sent, {});
    const std::string before = Left();
    // Steps go forward and back with Paint in hand first and then with Growth. They take up what
    // was done before the newcomer came, so the workspace must bring along more than what is in
    // sight at that time.
    PressKeys({Key::Control, Key::Y});
    Tool(ToolsIds::Growth).ToggleTool(true);
    PressKeys({Key::Control, Key::Y});
    PressKeys({Key::Control, Key::Z});
    PressKeys({Key::Control, Key::Z});
    const Actions later = std::exchange(room->sent, {});
    // She goes on with what she had begun before: the open line, and the spurs, of which numbers 0
    // and 1 are there already.
    const Actions others = {
        point(2), spur(2), {ToolStep.Key(), ToolStep.Named(int(ToolsIds::Spur), true, spurs)}};
    hear(others, "maria");
    const std::string behind = Left();
    leave();
    const std::string atLast = Left();
    EXPECT_NE(atLast, behind) << "she hasn't finished her line";

    // Now the same program is the newcomer. It is no longer the host, and it waits until the names
    // used before are forgotten before it hears them again.
    room->BecomeMember();
    room->OnTaken(room->actionsSent);
    RunFor(20);
    hear(workspace, "host");
    RunFor(2);
    // The workspace by itself has to give the state at the time it was sent. The host's later
    // steps and hers come on top of it, and at last her leaving, each compared with what the host
    // had.
    EXPECT_EQ(Left(), before);
    hear(later, "host");
    hear(others, "maria");
    EXPECT_EQ(Left(), behind);
    leave();
    EXPECT_EQ(Left(), atLast);
}

// Everything is removed, somebody enters the empty room, and then the removal is undone. What
// comes back must appear to the newcomer too, who has never seen it.
TEST_F(ToolsInRoomTest, WhoHasEmptiedTheBinBringsAllBackForAll) {
    using Actions = std::vector<std::pair<int, NetValues>>;
    const auto hear = [&](const Actions& actions, const std::string& sender) {
        for (const auto& [key, values] : actions)
            room->OnReceived(key, values, sender);
        RunFor(2);
    };
    const Actions drawing = {
        {RoomActions::PaintLine.Key(), RoomActions::PaintLine.Named(Vector3(1), 1, "3.maria.a")},
        {RoomActions::PaintPoint.Key(), RoomActions::PaintPoint.Named(Vector3(0, 0, 900), "3.maria.a", 0)}};
    hear(drawing, "maria");
    Tool(ToolsIds::Growth).ToggleTool(true);
    for (const std::string& part : {femur, skull})
        ClickAt(PartOnScreen(part).value());
    Tool(ToolsIds::Paint).ToggleTool(true);
    Drag({{600, 300}, {650, 330}, {700, 300}});
    // This includes maria's line, so undoing the removal has to bring back what others have drawn,
    // not just the own marks and line.
    const std::string all = Left();
    for (const ToolsIds tool : {ToolsIds::Growth, ToolsIds::Paint})
        Hub().ClearTool(tool);
    const std::string nothing = Left();
    room->sent.clear();
    room->Come({.userId = "late"});
    RunFor(2);
    const Actions workspace = std::exchange(room->sent, {});
    // The first undo happens with Paint in hand, the second with Growth, so that both removals are
    // taken back.
    PressKeys({Key::Control, Key::Z});
    Tool(ToolsIds::Growth).ToggleTool(true);
    PressKeys({Key::Control, Key::Z});
    EXPECT_EQ(Left(), all);
    const Actions back = std::exchange(room->sent, {});

    room->BecomeMember();
    room->OnTaken(room->actionsSent);
    RunFor(20);
    hear(workspace, "host");
    // The newcomer starts with an empty model, like the host at that moment. The workspace and the
    // actions of the two undos must together be enough to show the marks and both lines again.
    EXPECT_EQ(Left(), nothing);
    hear(back, "host");
    EXPECT_EQ(Left(), all);
}
