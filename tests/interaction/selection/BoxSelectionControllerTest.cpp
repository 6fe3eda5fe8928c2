/*
 * Drags rectangles over the body with the mouse and compares what is selected with the parts whose
 * positions on the screen lie within. The expected sets are computed once, from the pose the model
 * has at the start, so that pose has to be restored after a drag that turned it. The steps of the
 * test build on each other: the key, the selection and the lock that one step leaves are what the
 * next one starts with.
 */
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "engine/Screen.h"
#include "engine/input/Input.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/parts/PartToolsManager.h"
#include "tests/ApplicationTest.h"
#include "ui/lobby/LobbyManager.h"

#include <algorithm>
#include <set>

using namespace Engine;
using namespace Brantor::Anatomy;
using Ids = std::set<std::string>;

class BoxSelectionTest : public ApplicationTest {
protected:
    void OpenBody() {
        OpenLobby();
        LobbyManager::Instance()->OpenAnatomy();
        ASSERT_TRUE(WaitUntil([] { return !AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty(); }));
        RunFor(2);
    }
    // Time runs after the move, so the drag is handled before the next event. Release runs none,
    // and what follows it sees the state at once.
    void Move(const Vector2& pixel) {
        Feed({.kind = InputEvent::Kind::PointerMoved, .position = pixel});
        RunFor(0.1f);
    }
    void Press(const Vector2& pixel) {
        Move(pixel);
        Feed({.kind = InputEvent::Kind::ButtonDown, .position = pixel});
    }
    void Release(const Vector2& pixel) { Feed({.kind = InputEvent::Kind::ButtonUp, .position = pixel}); }

    static Vector2 PlaceOf(const PartState& part) {
        return Vector2(CameraController::s_Instance()->_CameraRef->WorldToScreen(
            part._PartObject->Transform().Position()));
    }
    static Ids PartsWithin(const Vector2& lower, const Vector2& upper) {
        Ids ids;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
            const Vector2 place = PlaceOf(*part);
            // A part counts by the position of its object, not by its outline, and one exactly on
            // the edge is left out.
            if (place.x > lower.x && place.y > lower.y && place.x < upper.x && place.y < upper.y)
                ids.insert(id);
        }
        return ids;
    }
    static Ids Selected() {
        const auto& ids = PartToolsManager::s_SelectionController()->_SelectedPartsIds();
        return {ids.begin(), ids.end()};
    }
};

TEST_F(BoxSelectionTest, ADragWithCtrlSelectsWhatItCovers) {
    OpenBody();
    // Heights grow upwards here. On a screen of 1000 x 1000 the corner is (400, 970) and the chest
    // (600, 600), so the rectangle reaches from (400, 600) to (600, 970); the one to the neck
    // starts at 800 instead.
    const Vector2 size = runtime->Screen().Size(), corner(size.x * 0.4f, size.y * 0.97f);
    const Vector2 chest(size.x * 0.6f, size.y * 0.6f), neck(size.x * 0.6f, size.y * 0.8f);
    const Ids upperBody = PartsWithin({corner.x, chest.y}, {chest.x, corner.y});
    const Ids head = PartsWithin({corner.x, neck.y}, {neck.x, corner.y});
    // The smaller rectangle must hold fewer parts, but some, or else it could not be seen that the
    // selection shrinks when the drag goes back.
    ASSERT_LT(head.size(), upperBody.size());
    ASSERT_FALSE(head.empty());
    Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const Vector3 position = model.Position();
    const Quaternion rotation = model.Rotation();

    Press(corner);
    Move(chest);
    Release(chest);
    EXPECT_TRUE(Selected().empty()) << "without Ctrl";
    EXPECT_NE(model.Rotation(), rotation);
    // The drag without Ctrl has turned the model, and upperBody and head hold only for the pose
    // from before.
    model.SetPosition(position);
    model.SetRotation(rotation);

    Feed({.kind = InputEvent::Kind::KeyDown, .key = Key::Control});
    Press(corner);
    Move(chest);
    EXPECT_EQ(Selected(), upperBody);
    Move(neck);
    EXPECT_EQ(Selected(), head);
    Feed({.kind = InputEvent::Kind::KeyUp, .key = Key::Control}); // the finger may leave it first
    Release(neck);
    // The button is up already, so this move must not stretch the rectangle again.
    Move(chest);
    EXPECT_EQ(Selected(), head);
    EXPECT_EQ(model.Rotation(), rotation);

    // A click is no rectangle: what is selected stays.
    Feed({.kind = InputEvent::Kind::KeyDown, .key = Key::Control});
    // Ctrl stays down from here to the end of the test, so the later drags draw rectangles too.
    Press(corner);
    Release(corner);
    EXPECT_EQ(Selected(), head);

    // Multi-selection ends in the middle of a drag: afterwards the model can be turned again.
    Press(corner);
    Move(chest);
    PartToolsManager::s_Instance()->ToggleMultiSelection(false);
    Release(chest);
    EXPECT_TRUE(Selected().empty());
    EXPECT_TRUE(ModelTransformInteractionControllerNonVrBase::Current()->_CanRotate());

    // So do his rights in a room: he goes on with what the others have selected, too.
    Press(corner);
    Move(chest);
    // The lock lives until the test ends. It comes when the rectangle covers the upper body, so
    // the move to the neck must no longer narrow the selection to the head.
    const ModelLock watching{ModelControl::Interact};
    Move(neck);
    Release(neck);
    EXPECT_EQ(Selected(), upperBody);
}
