/*
 * Checks that pointers made from a screen pixel and from a ray in space find the same parts and
 * lead the tools alike. Sight turns a pixel into the camera's ray, and HandAt uses it to build a
 * second ray that starts beside that line and ends at the same place of the model. One test feeds
 * mouse events through the input, the other hands such rays straight to Press, Move and Release of
 * the tools. Both need an opened body, since the pixels come from where the parts are on the
 * screen.
 */
#include "interaction/pointer/ModelPointer.h"

#include "interaction/camera/CameraController.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/PartToolsManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools/DissolveController.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/Spawner.h"

using namespace Engine;
using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using Kind = InputEvent::Kind;

class ModelPointerTest : public BodyInterfaceTest {
protected:
    static const std::string& Selected() {
        return PartToolsManager::s_SelectionController()->_SelectedPartId();
    }
    static Ray Sight(const Vector2& pixel) {
        return CameraController::s_Instance()->_CameraRef->ScreenToRay(pixel);
    }
    /// A hand, to the left of the camera and before it, that points at the same place of the model.
    static ModelPointer HandAt(const Vector2& pixel) {
        const Ray sight = Sight(pixel);
        const std::optional<PickHit> hit = ModelPointer(pixel).Hit();
        // Where the pixel misses the model, the place is where the line of sight crosses the plane
        // z = 0. From z = -4 with a direction of 0.8 in z the distance is 4 / 0.8 = 5, and -4 + 5
        // * 0.8 = 0.
        const Vector3 place = hit ? hit->point : sight.At(-sight.origin.z / sight.direction.z);
        const Vector3 wrist = sight.origin + Vector3(0.3f, -0.2f, -2);
        return ModelPointer(Ray{wrist, glm::normalize(place - wrist)});
    }

    const std::string rightFemur = "N01710190", leftFemur = "N01720190", skull = "N01130020";
};

TEST_F(ModelPointerTest, AClickMeansWhatItHitsWhereverThePointerIsInThatFrame) {
    OpenBody();
    const Vector2 right = PartOnScreen(rightFemur).value(), left = PartOnScreen(leftFemur).value();
    Feed({.kind = Kind::PointerMoved, .position = right});
    RunFor(0.5f);
    // No frame runs between these four events, and the last one puts the pointer back on the right
    // femur. The click can find the left one only by the position that came with the button, not
    // by where the pointer ends.
    for (const auto& [kind, place] : {std::pair(Kind::PointerMoved, left),
                                      {Kind::ButtonDown, left},
                                      {Kind::ButtonUp, left},
                                      {Kind::PointerMoved, right}})
        runtime->Input().Feed({.kind = kind, .position = place});
    RunFor(0.5f);
    EXPECT_EQ(Selected(), leftFemur);
}

TEST_F(ModelPointerTest, AHandLeadsTheToolsAsAMouseDoes) {
    OpenBody();
    GenericToolsManager& tools = *GenericToolsManager::s_Instance();
    const auto use = [&](ToolsIds tool) {
        tools.CloseTool(tools.CurrentTool);
        tools.OpenTool(tool);
    };
    const Vector2 femur = PartOnScreen(rightFemur).value(), head = PartOnScreen(skull).value();
    // Without the same collider under both rays, the results of the tools below would say nothing
    // about the hand.
    ASSERT_EQ(HandAt(femur).Hit()->collider, ModelPointer(femur).Hit()->collider);

    use(ToolsIds::Growth);
    tools.CurrentToolBrushSize = 0;
    tools.Press(HandAt(femur));
    tools.Release();
    const std::vector<ToolArtifact> marks = tools.Find<Spawner>()->GetToolArtifacts();
    ASSERT_EQ(marks.size(), 1u);
    EXPECT_EQ(marks[0]._PartId, rightFemur);

    use(ToolsIds::Paint);
    tools.Press(HandAt(head));
    tools.Move(HandAt(femur));
    tools.Release();
    // This move comes after the release and must add nothing: the line keeps its two points, one
    // from the press and one from the move.
    tools.Move(HandAt(head));
    const std::vector<LineData> lines = tools.Find<PaintTool>()->GetLines();
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0]._LinePoints.size(), 2u);

    use(ToolsIds::Dissolve);
    // The stroke runs level, halfway between skull and femur: with heights of 600 and 200 it lies
    // at 400. Afterwards a ray at the skull must pass through, while the femur is still hit.
    const float middle = (head.y + femur.y) / 2;
    tools.Press(HandAt({560, middle}));
    tools.Move(HandAt({720, middle}));
    tools.Release();
    EXPECT_FALSE(ModelPointer(head).Hit());
    EXPECT_TRUE(ModelPointer(femur).Hit());
}
