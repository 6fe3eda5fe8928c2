#include "engine/files/Xml.h"
#include "interaction/camera/PartOnScreen.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/DissolveController.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/Spawner.h"
#include "tools_ui/ToolsUIManager.h"

#include <algorithm>

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;
using Keys = std::vector<int>;

namespace {

/// What the tools have left on the model, but for what each device chooses at random.
struct Traces {
    std::vector<ToolArtifact> marks;
    std::vector<LineData> lines;
    DissolveSceneState cut;
    float spread = 0;
    RECORD(Traces, marks, lines, cut, spread)
};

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
        for (const auto& [key, values] : std::exchange(room->sent, {})) {
            all.emplace_back(key, values);
            if (key != RoomActions::ToolInHand.Key()) // which comes with each press and release
                keys.push_back(key);
        }
        keys.erase(std::unique(keys.begin(), keys.end()), keys.end());
        return keys;
    }
    static std::string Left() {
        Traces traces;
        for (const ToolArtifact& mark : Hub().Find<Spawner>()->GetToolArtifacts())
            traces.marks.push_back({._PoolType = mark._PoolType,
                                    ._PartId = mark._PartId,
                                    ._LocalPosition = Rounded(mark._LocalPosition),
                                    ._Color = mark._Color});
        traces.lines = Hub().Find<PaintTool>()->GetLines();
        traces.cut = Hub().Find<DissolveController>()->GetStateForScene();
        traces.cut._StartPos = Rounded(traces.cut._StartPos);
        traces.cut._EndPos = Rounded(traces.cut._EndPos);
        const Handle<Explode> explode = Hub().Find<Explode>();
        traces.spread = explode->ExplodeEnabled() ? explode->_currentExplodeValue() : 0;
        return ToXml(traces, "Traces");
    }

    const std::string femur = "N01710190", skull = "N01130020";
    FakeRoom* room = nullptr;
    std::vector<std::pair<int, NetValues>> all;
};

TEST_F(ToolsInRoomTest, EachUseIsSharedOnceAndDoesTheSameElsewhere) {
    const Handle<Explode> explode = Hub().Find<Explode>();
    const Vector2 onFemur = PartOnScreen(femur).value(), onSkull = PartOnScreen(skull).value();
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
    EXPECT_NE(Left(), here);
    room->sent.clear();
    for (const auto& [key, values] : all) {
        room->OnReceived(key, values);
        Frame();
    }
    RunFor(1);
    EXPECT_EQ(Left(), here);
    EXPECT_EQ(Sent(), Keys()) << "nothing is sent back";
}

TEST_F(ToolsInRoomTest, MarksLookAsTheirSenderHasSetThem) {
    const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    Tool(ToolsIds::Growth).ToggleTool(true);
    Hub().SetCurrentToolColor(red);
    Hub().CurrentToolObjectSize *= 1.5f;
    const float size = Hub().CurrentToolObjectSize;
    Tool(ToolsIds::Paint).ToggleTool(true);
    Sent();
    Tool(ToolsIds::Growth).ToggleTool(true);
    const std::vector<std::pair<int, NetValues>> again = std::exchange(room->sent, {});
    Hub().SetCurrentToolColor(blue); // as a member may have set his own
    Hub().CurrentToolObjectSize /= 1.5f;
    Tool(ToolsIds::Growth).ToggleTool(false);
    for (const auto& [key, values] : again)
        room->OnReceived(key, values);
    RunFor(0.2f);
    EXPECT_EQ(Hub().ToolColor(ToolsIds::Growth), red);
    EXPECT_FLOAT_EQ(Hub().CurrentToolObjectSize, size);
}
