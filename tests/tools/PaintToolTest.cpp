/*
 * Drives the paint tool through pointer drags and key presses in the opened body and checks the
 * lines it makes. GetLines gives the recorded lines, while LinesOnScreen counts the drawn ones
 * that are active, so a hidden line can be recorded without being seen. SetUp has to open the body
 * before it looks up the tools, and it opens the paint tool so that drags draw.
 */
#include "tools/PaintTool.h"
#include "anatomy/AnatomyModule.h"
#include "interaction/camera/ModelView.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools/GenericToolsManager.h"

using namespace Brantor::Tools;
using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::ToolsIds;

class PaintToolTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenBody();
        tools = GenericToolsManager::s_Instance();
        paint = tools->Find<PaintTool>();
        tools->OpenTool(ToolsIds::Paint);
    }
    int LinesOnScreen() const {
        int shown = 0;
        for (const Transform* line : paint->Transform().Find("Lines")->Children())
            shown += line->Object().IsActive();
        return shown;
    }

    Handle<GenericToolsManager> tools;
    Handle<PaintTool> paint;
};

TEST_F(PaintToolTest, ALineEndsWhereThePointerIsLetGoAndTheModelStandsStill) {
    const Quaternion stood = AnatomyModule::Instance()->_ModelHolder->Transform().Rotation();
    Drag({{600, 300}, {650, 330}, {1200, 400}}); // the last one lies over a window
    ASSERT_EQ(paint->GetLines().size(), 1u);
    // A window under the pointer does not cut a stroke short: the point at (1200, 400) is recorded
    // like the two before it. Only a stroke that begins over a window is ignored, as the second
    // drag shows.
    const std::size_t points = paint->GetLines()[0]._LinePoints.size();
    EXPECT_EQ(points, 3u); // none twice
    runtime->Input().Feed({.kind = InputEvent::Kind::PointerMoved, .position = {500, 300}});
    RunFor(0.5f);
    EXPECT_EQ(paint->GetLines()[0]._LinePoints.size(), points);
    Drag({{1200, 400}, {640, 300}}); // begins over a window
    EXPECT_EQ(paint->GetLines().size(), 1u);
    EXPECT_EQ(AnatomyModule::Instance()->_ModelHolder->Transform().Rotation(), stood);

    // With the tool closed, a drag turns the model again and adds no line, so the resting model
    // above was the tool's doing.
    tools->CloseTool(ToolsIds::Paint);
    Drag({{600, 300}, {700, 300}, {720, 300}});
    EXPECT_EQ(paint->GetLines().size(), 1u);
    EXPECT_NE(AnatomyModule::Instance()->_ModelHolder->Transform().Rotation(), stood);
}

TEST_F(PaintToolTest, AStrokeWithinOneFrameHasAllItsBends) {
    using Kind = InputEvent::Kind;
    const std::pair<Kind, Vector2> way[] = {
        {Kind::PointerMoved, {500, 200}}, {Kind::ButtonDown, {600, 300}}, {Kind::PointerMoved, {650, 330}},
        {Kind::PointerMoved, {700, 300}}, {Kind::ButtonUp, {700, 300}},   {Kind::PointerMoved, {800, 500}}};
    for (const auto& [kind, place] : way)
        runtime->Input().Feed({.kind = kind, .position = place});
    // The whole stroke waits in the input queue until this first frame. Only (600, 300), (650,
    // 330) and (700, 300) count: the moves before the press and after the release add nothing, nor
    // does the release at the last place.
    RunFor(0.1f);
    ASSERT_EQ(paint->GetLines().size(), 1u);
    EXPECT_EQ(paint->GetLines()[0]._LinePoints.size(), 3u);
}

TEST_F(PaintToolTest, TakesLinesBackUntilANewOneIsDrawn) {
    for (const float y : {200.0f, 300.0f, 400.0f})
        Drag({{600, y}, {700, y}});
    PressKeys({Key::Control, Key::Z});
    PressKeys({Key::Control, Key::Z});
    EXPECT_EQ(LinesOnScreen(), 1);
    PressKeys({Key::Control, Key::Y});
    EXPECT_EQ(LinesOnScreen(), 2);
    // Two of three lines were undone and one redone, which leaves two. The new line makes three
    // and drops the one still undone, so Ctrl+Y finds nothing and GetLines holds three, not four.
    Drag({{600, 500}, {700, 500}});
    PressKeys({Key::Control, Key::Y});
    EXPECT_EQ(LinesOnScreen(), 3);
    EXPECT_EQ(paint->GetLines().size(), 3u);
}

TEST_F(PaintToolTest, HiddenLinesComeBackWithANewOne) {
    Drag({{600, 300}, {700, 300}});
    tools->ShowTool(ToolsIds::Paint, false);
    EXPECT_EQ(LinesOnScreen(), 0);
    Drag({{600, 400}, {700, 400}});
    EXPECT_EQ(LinesOnScreen(), 2);
}

TEST_F(PaintToolTest, SavedLinesComeBackAsTheyWere) {
    std::vector<Vector2> way;
    for (int i = 0; i < 250; ++i) // several pieces
        way.push_back({500 + float(i), 300 + float(i % 7)});
    Drag(way);
    // A copy, because the reset empties the tool's own list.
    const std::vector<LineData> saved = paint->GetLines();
    AnatomyModule::Instance()->ResetAnatomy();
    RunFor(1);
    EXPECT_FALSE(paint->HasLines());
    EXPECT_FALSE(tools->AnyToolOpen());

    paint->CreateLinesFromScene(saved);
    ASSERT_EQ(paint->GetLines().size(), 1u);
    EXPECT_EQ(paint->GetLines()[0]._LinePoints, saved[0]._LinePoints);
    EXPECT_EQ(paint->GetLines()[0]._LineWidth, saved[0]._LineWidth);
}
