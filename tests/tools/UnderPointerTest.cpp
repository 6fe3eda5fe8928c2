/*
 * Plays tool gestures on five screen shapes and checks that their traces lie within a few pixels
 * of where the pointer touched. The fixture opens the body for each device, Use feeds a whole
 * press or touch between opening and closing a tool, and the resulting line, mark or cut is
 * projected back through the camera. The first test repeats this beside one opened window after
 * another and looks again once each is closed. The other two concern gestures with two fingers, so
 * they return at once where the platform isn't mobile.
 */
#include "anatomy/RegionalManager.h"
#include "engine/Screen.h"
#include "engine/ui/Canvas.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/ModelPointer.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools/DissolveController.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/marks/PoolController.h"
#include "tools_ui/ToolsUIManager.h"

using namespace Brantor::Tools;
using namespace Engine;
using Brantor::ProductType;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::DissolveController;
using Brantor::Anatomy::PartToolsManager;
using Brantor::Anatomy::SelectionController;
using Brantor::Anatomy::ToolsIds;
using Devices::Device;

namespace {

// The size is width first, so three of the five are taller than wide. Size and dots per inch go to
// the base's constructor, the product to OpenBody.
constexpr Device Screens[] = {{"Desktop", ProductType::windows, {1280, 720}, 96},
                              {"HalfScreen", ProductType::windows, {960, 1040}, 96},
                              {"SmallHalfScreen", ProductType::windows, {640, 720}, 96},
                              {"Tablet", ProductType::android, {1180, 820}, 110},
                              {"Phone", ProductType::android, {390, 844}, 160}};

// The comparison is strict: 2.9 pixels off passes, 3 fails.
constexpr float Near = 3; // pixels

/// What a tool does lies under the pointer, whichever windows have moved the picture.
class UnderPointerTest : public BodyInterfaceTest, public testing::WithParamInterface<Device> {
protected:
    UnderPointerTest()
        : BodyInterfaceTest(
              {.size = GetParam().size, .dotsPerInch = GetParam().dotsPerInch, .drawing = false}) {}
    void SetUp() override { OpenBody({.product = GetParam().product, .service = "none"}); }

    static GenericToolsManager& Hub() { return *GenericToolsManager::s_Instance(); }
    static const Camera& View() { return *CameraController::s_Instance()->_CameraRef; }
    UITool& Tool(ToolsIds id) { return *runtime->Single<ToolsUIManager>()->GetUITool(id); }
    static Vector2 PixelOf(const Vector3& point) { return Vector2(View().WorldToScreen(point)); }
    /// Of some bones that aren't behind a window.
    static std::vector<Vector2> Places() {
        std::vector<Vector2> places;
        for (const char* part : {"N01130020", "N01710190", "N01720190", "N01720210"}) {
            // A bone without a place is left out, so the list can be shorter than four, but it
            // keeps the order of the names.
            if (const std::optional<Vector2> place = PartOnScreen(part))
                places.push_back(*place);
        }
        return places;
    }
    /// Where the first points of all lines are painted.
    std::vector<Vector2> DotsOnScreen() const {
        std::vector<Vector2> dots;
        // Each child of "Lines" is one line, and the canvas of its first child shows the piece
        // with its first point.
        for (const Transform* line : Hub().Find<PaintTool>()->Transform().Find("Lines")->Children()) {
            const Handle<Canvas> piece = line->Children()[0]->Object().Get<Canvas>();
            Vector3 middle(0);
            const std::vector<PaintVertex>& corners = piece->Painted().vertices;
            for (const PaintVertex& corner : corners)
                middle += corner.position / float(corners.size());
            // The corners are in the canvas's own space, so they go to the world before they can
            // become pixels.
            dots.push_back(PixelOf(piece->Transform().PointToWorld(middle)));
        }
        return dots;
    }
    /// Each of them goes along with the picture.
    void ExpectLinesInPlace(const std::string& when) const {
        const std::vector<LineData> lines = Hub().Find<PaintTool>()->GetLines();
        const std::vector<Vector2> dots = DotsOnScreen();
        // The loop indexes both lists with the same number, so it must not start if their sizes
        // differ.
        ASSERT_EQ(dots.size(), lines.size());
        // Both sides are projected with the present camera. The pixel that was once touched would
        // no longer do after a window has moved the picture.
        for (std::size_t i = 0; i < dots.size(); ++i)
            EXPECT_LT(glm::distance(dots[i], PixelOf(lines[i]._LinePoints[0])), Near)
                << "line " << i << ' ' << when;
    }
    void Use(ToolsIds tool, const Vector2& from, const Vector2& to) {
        Hub().OpenTool(tool);
        using Kind = InputEvent::Kind;
        const bool hasFingers = Brantor::Platform::Current()._IsMobile();
        // A mouse is brought to the start before its button goes down, while a finger first
        // appears with its touch.
        if (!hasFingers)
            Feed({.kind = Kind::PointerMoved, .position = from});
        Feed({.kind = hasFingers ? Kind::TouchDown : Kind::ButtonDown, .position = from});
        // With equal ends no move is fed, so the gesture is a mere tap, as for a dot or a mark.
        if (to != from)
            Feed({.kind = hasFingers ? Kind::TouchMoved : Kind::PointerMoved, .position = to});
        Feed({.kind = hasFingers ? Kind::TouchUp : Kind::ButtonUp, .position = to});
        Hub().CloseTool(tool);
    }
    void ExpectUnderPointer(const std::string& beside) {
        const std::vector<Vector2> places = Places();
        // The cut below runs from the first place to the second, so one visible bone isn't enough.
        ASSERT_GE(places.size(), 2u) << beside;
        for (const Vector2& place : places) {
            Use(ToolsIds::Paint, place, place);
            // Lines pile up from window to window, hence the last one is that of this tap.
            // ExpectLinesInPlace relies on the earlier ones being kept.
            EXPECT_LT(glm::distance(DotsOnScreen().back(), place), Near) << "a dot " << beside;
        }
        Use(ToolsIds::Pain, places[0], places[0]);
        // A lookup by type doesn't tell the pools apart, so this goes up to their parent and down
        // to the one named "Pain".
        const auto marks = Hub().Find<Poolables::PoolController>()->Transform().Parent()->Find("Pain");
        const std::vector<Poolables::SpawnGroup>& groups =
            marks->Object().Get<Poolables::PoolController>()->SpawnedGroups();
        ASSERT_FALSE(groups.empty()) << beside;
        // The newest group comes last, and its first object is the mark just set.
        EXPECT_LT(glm::distance(PixelOf(groups.back().Group[0].object->Transform().Position()), places[0]),
                  Near)
            << "a mark " << beside;
        ExpectCut(places[0], places[1], beside);
    }
    void ExpectCut(const Vector2& from, const Vector2& to, const std::string& beside) {
        Use(ToolsIds::Dissolve, from, to);
        const CutRef cut = Hub().Find<DissolveController>()->Present();
        ASSERT_TRUE(cut) << beside;
        // Both ends are checked, as a plane could pass through one of them and still be tilted
        // wrongly.
        for (const Vector2& place : {from, to}) {
            const Ray sight = View().ScreenToRay(place);
            const Vector3 point = sight.At(sight.origin.z);
            const Vector3 aside =
                point + Vector3(cut->InWorld()) * glm::dot(cut->InWorld(), Vector4(point, 1));
            EXPECT_LT(glm::distance(PixelOf(aside), place), Near) << "a cut " << beside;
        }
        // The next window begins with an uncut body again, whereas painted lines and marks stay.
        Hub().ClearTool(ToolsIds::Dissolve);
    }
};

// The device's name ends that of each test, as in "/Phone", so a failure tells its screen.
INSTANTIATE_TEST_SUITE_P(Screens, UnderPointerTest, testing::ValuesIn(Screens),
                         [](const auto& device) { return device.param.name; });

} // namespace

TEST_P(UnderPointerTest, LiesWhatOneDrawsMarksAndCutsBesideAllWindows) {
    const struct {
        const char* name;
        std::function<void(bool isOpen)> open;
    } windows[] = {
        {"no window", [](bool) {}},
        {"the tools", [](bool isOpen) { Switch("Tools", isOpen); }},
        {"a tool's settings",
         [this](bool isOpen) {
             // This comes first on closing too, so the tool's toggles are set while "Tools" is on,
             // and only the last line switches it off.
             Switch("Tools", true);
             Tool(ToolsIds::Growth).ToggleTool(isOpen);
             Tool(ToolsIds::Growth).ToggleSettings(isOpen);
             Switch("Tools", isOpen);
         }},
        {"parts that are spread",
         [this](bool isOpen) {
             Switch("Tools", isOpen);
             Tool(ToolsIds::Explode).ToggleTool(isOpen);
             // A level of 0 puts the parts together again for the next entry.
             Hub().Find<Explode>()->UpdateExplosionLevelFromUI(isOpen ? 0.5f : 0);
         }},
        {"a selected part",
         [](bool isOpen) {
             isOpen ? SelectionController::Select("N01610030")
                    : PartToolsManager::s_SelectionController()->DeselectSelectedPart();
         }},
        {"a list of views",
         [](bool isOpen) {
             AnatomyModule::Instance()->FunctionsListener("Regional", isOpen);
             // The region is chosen on opening only; closing just switches the list off.
             if (isOpen)
                 RegionalManager::Instance()->RegionalsListener("02Knee", false);
         }},
    };
    for (const auto& [name, open] : windows) {
        open(true);
        // Gives the window and the picture time to settle before any place is measured.
        RunFor(3);
        ExpectUnderPointer(std::string("beside ") + name);
        ExpectLinesInPlace(std::string("beside ") + name);
        open(false);
        RunFor(3);
        // Lines drawn beside the open window must have followed the picture back.
        ExpectLinesInPlace(std::string("after ") + name);
    }
    ExpectUnderPointer("after all of them");
}

TEST_P(UnderPointerTest, TwoFingersMoveTheModelAlsoWithATool) {
    if (!Brantor::Platform::Current()._IsMobile())
        return;
    const Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    // It is negated before each use, so the tools get (30, -20), (-30, 20) and (30, -20), and the
    // second move undoes the first.
    Vector2 way(-30, 20);
    for (const ToolsIds tool : {ToolsIds::Dissolve, ToolsIds::Paint, ToolsIds::Pain}) {
        Hub().OpenTool(tool);
        way = -way;
        const Vector2 from = Places().back();
        // Kept in the model's own space, the touched point can be found again wherever the model
        // goes.
        const Vector3 held = model.PointToLocal(ModelPointer(from).Hit()->point);
        const Quaternion turned = model.Rotation();
        MoveModel(from, from + way);
        EXPECT_LT(glm::distance(PixelOf(model.PointToWorld(held)), from + way), Near) << int(tool);
        // Compared exactly, since moving must not turn the model in the least.
        EXPECT_EQ(model.Rotation(), turned) << int(tool);
        EXPECT_FALSE(Hub().HasContent(tool)) << int(tool);
        Hub().CloseTool(tool);
    }
}

TEST_P(UnderPointerTest, WhoZoomsWithTwoFingersUsesNoTool) {
    using Kind = InputEvent::Kind;
    if (!Brantor::Platform::Current()._IsMobile())
        return;
    const Vector2 place = Places().front(), aside(0, 40);
    // A mark from before the pinches, which must still be there after them.
    Use(ToolsIds::Pain, place, place);
    // The first finger rests for the given seconds before the second lands 40 pixels away, which
    // then moves to 1.5 * 40 = 60 and 2 * 40 = 80 pixels.
    const auto pinch = [&](double before) {
        Feed({.kind = Kind::TouchDown, .position = place});
        RunFor(before);
        Feed({.kind = Kind::TouchDown, .position = place + aside, .finger = 1});
        for (const float way : {1.5f, 2.0f})
            Feed({.kind = Kind::TouchMoved, .position = place + way * aside, .finger = 1});
        Feed({.kind = Kind::TouchUp, .position = place});
        Feed({.kind = Kind::TouchUp, .position = place + 2.0f * aside, .finger = 1});
    };
    const auto isUsed = [](ToolsIds tool) {
        // Paint counts as used when it has lines; the other tools are asked through the hub.
        return tool == ToolsIds::Paint ? !Hub().Find<PaintTool>()->GetLines().empty()
                                       : Hub().HasContent(tool);
    };
    for (const ToolsIds tool : {ToolsIds::Paint, ToolsIds::Growth, ToolsIds::Dissolve}) {
        Hub().OpenTool(tool);
        // After a tenth of a second the first touch still counts as the start of the zoom, so it
        // must leave nothing behind.
        pinch(0.1);
        EXPECT_FALSE(isUsed(tool)) << int(tool);
        Hub().CloseTool(tool);
    }
    EXPECT_TRUE(isUsed(ToolsIds::Pain)) << "an earlier mark stays";
    Hub().OpenTool(ToolsIds::Paint);
    // After a whole second the second finger comes too late to take back what the first has drawn.
    pinch(1);
    EXPECT_TRUE(isUsed(ToolsIds::Paint)) << "what one has drawn for a while is meant";
}
