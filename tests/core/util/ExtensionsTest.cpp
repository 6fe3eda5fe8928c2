/*
 * Tests small helpers for rectangles, file names, object trees and user input in scenes made for
 * them. The plain functions are compared at once, while the components that follow, turn or drag
 * need frames or pointer events before their transforms are read.
 */
#include "core/util/Extensions.h"
#include "core/Session.h"
#include "core/util/FaceTarget.h"
#include "core/util/FollowTransformPosition.h"
#include "core/util/HelperFunctions.h"
#include "core/util/UserInputCorrection.h"
#include "core/util/ViewDrag.h"
#include "engine/Screen.h"
#include "engine/drawing/Camera.h"
#include "engine/ui/InputField.h"
#include "tests/SceneTest.h"

using namespace Engine;

TEST_F(SceneTest, AnotherPivotLeavesTheRectangleWhereItIs) {
    AnchoredRect& parent = static_cast<AnchoredRect&>(Scene().CreateRect("Parent").Transform());
    AnchoredRect& rect = static_cast<AnchoredRect&>(Scene().CreateRect("Rect", &parent).Transform());
    rect.SetPivot({0, 0});
    rect.SetSizeDelta({100, 50});
    const Vector3 before = rect.LocalPosition();
    // The new pivot lies half the size further in, 0.5 * 100 and 0.5 * 50, so the position has to
    // move by (50, 25) for the rectangle to stay.
    RectTransformExtensions::SetPivot(rect, {0.5f, 0.5f});
    EXPECT_EQ(rect.LocalPosition() - before, Vector3(50, 25, 0));

    // With turns, a scale and stretched anchors the shift is no longer a plain product, so a
    // corner is compared in the world. LocalRect is measured from the pivot and changes with it;
    // the corner must not.
    parent.SetLocalEuler({0, 90, 0});
    rect.SetLocalEuler({0, 0, 30});
    rect.SetLocalScale({2, 1, 1});
    rect.SetAnchors({0, 0}, {1, 1});
    const auto corner = [&] {
        const Rect area = rect.LocalRect();
        return rect.PointToWorld({area.x, area.y, 0});
    };
    const Vector3 cornerBefore = corner();
    RectTransformExtensions::SetPivot(rect, {1, 0.25f});
    EXPECT_LT(glm::distance(corner(), cornerBefore), 1e-3f);
}

// "." and ".." are replaced whole because they stand for folders. In other names dots are ordinary
// and stay, and just the slash or zero byte becomes "_".
TEST(HelperFunctions, NoNameLeadsToAnotherFolder) {
    const struct {
        std::string name, safe;
    } cases[] = {
        {"user@example.org", "user@example.org"},
        {"a//b", "a__b"},
        {std::string("a\0b", 3), "a_b"},
        {".", "_"},
        {"..", "__"},
        {"../x", ".._x"},
        {"...", "..."},
        {"", ""},
    };
    for (const auto& [name, safe] : cases)
        EXPECT_EQ(HelperFunctions::ReplaceInvalidChars(name), safe) << name;
}

TEST_F(SceneTest, OnlyChildrenThatAreSwitchedOnCount) {
    SceneObject& parent = Scene().Create("Parent");
    for (const bool isOn : {true, false, true})
        Scene().Create("Child", &parent.Transform()).SetActive(isOn);
    parent.SetActive(false);
    // Counts by the children's own switches, which the parent's doesn't change. GetActive takes
    // the parent into account, so the first child is off.
    EXPECT_EQ(TransformExtensions::ChildCountActive(parent.Transform()), 2);
    EXPECT_FALSE(ObjectExtensions::GetActive(parent.Transform().Children()[0]->Object()));
}

TEST_F(SceneTest, AFieldForFilesNamesDropsWhatTheyCantEndWith) {
    SceneObject& object = Scene().CreateRect("Name");
    InputField& field = object.Add<InputField>();
    object.Add<UserInputCorrection>();
    // The correction acts within SetText, without a frame. Dots go at the end but not inside, and
    // dropping characters barred from file names can leave nothing.
    for (const auto& [typed, kept] : {std::pair("a..", "a"), {"a.b", "a.b"}, {"?*", ""}, {"a/\\", "a"}}) {
        field.SetText(typed);
        EXPECT_EQ(field.Text(), kept);
    }
}

TEST_F(SceneTest, AFollowerCatchesUpFromFarAndLeavesSmallDistances) {
    Transform& target = Scene().Create("Target").Transform();
    target.SetPosition({4, 0, 0});
    target.SetRotation(FromEuler({0, 90, 0}));
    const auto follower = Add<FollowTransformPosition>("Follower");
    follower->_targetTransformToMatchPosition = follower->_targetTransformToMatchRotation = target;
    follower->_matchWorldPosition = follower->_matchWorldRotation = true;
    RunFor(0.1f);
    EXPECT_GT(follower->Transform().Position().x, 1);
    EXPECT_LT(follower->Transform().Position().x, 3.5f);
    RunFor(2);
    const Vector3 place = follower->Transform().Position();
    EXPECT_NEAR(place.x, 3.6f, 0.12f) << "within half a metre";
    EXPECT_NEAR(follower->Transform().LocalEuler().y, 90, 0.2f);
    // 0.4 is less than the half metre at which it begins to follow, so its place must stay exactly
    // equal.
    target.SetPosition(place + Vector3(0, 0.4f, 0));
    RunFor(1);
    EXPECT_EQ(follower->Transform().Position(), place);

    follower->_matchWorldPosition = false;
    follower->_applyLocalPositionOffset = true;
    follower->_localPositionOffset = {0, 0, 1};
    // Four frames of a 64th of a second: the offset is added in each, so 1 per frame makes 4.
    RunFor(4 / 64.0f);
    EXPECT_FLOAT_EQ(follower->Transform().Position().z, place.z + 4);
}

TEST_F(SceneTest, ThingsTurnToTheUserAndFollowHisMouse) {
    SceneObject& eyes = Scene().Create("Eyes");
    eyes.Add<Camera>();
    eyes.Transform().SetPosition({0, 1, -3}); // looks along z
    Brantor::Session::Current()._PlayerController = eyes;
    const auto turned = Add<FaceTarget>("Turned");
    const auto dragged = Add<ViewDrag>("Dragged");
    dragged->Transform().SetPosition({0, 2, 0});
    turned->Transform().SetPosition({0, 1, 0});
    Frame();
    const auto ahead = [&] { return turned->Transform().Rotation() * Vector3(0, 0, 1); };
    EXPECT_TRUE(AlmostEqual(ahead(), {0, 0, -1}));
    turned->IsOnHand = true;
    Frame();
    EXPECT_TRUE(AlmostEqual(ahead(), {0, 0, 1}));

    const Vector2 middle = runtime->Screen().Size() / 2.0f;
    Feed({.kind = InputEvent::Kind::PointerMoved, .position = middle});
    Feed({.kind = InputEvent::Kind::ButtonDown, .position = middle});
    // Half as far up as to the right. The drag keeps its height, so upward movement turns into
    // depth and z is half of x.
    Feed({.kind = InputEvent::Kind::PointerMoved, .position = middle + Vector2(100, 50)});
    const Vector3 place = dragged->Transform().Position();
    EXPECT_GT(place.x, 0.1f);
    EXPECT_EQ(place.y, 2);
    EXPECT_NEAR(place.z, place.x / 2, 1e-4f) << "up on the screen is away from the user";
}
