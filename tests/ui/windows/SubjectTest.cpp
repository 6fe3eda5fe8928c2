/*
 * Checks where the camera's view comes to rest when windows cover part of the screen. Tests
 * describe what is to be seen through the fields of the current Subject, ViewBesideWindows names
 * the windows to keep clear of, and the result is read from the camera's Place. SeenAt lets time
 * pass until the view is at rest and turns an area of the subject into pixels, which ExpectFree
 * holds against the free right half. Later tests replace the fixture's canvas with windows of
 * their own.
 */
#include "ui/windows/Subject.h"

#include "core/Session.h"
#include "engine/Screen.h"
#include "engine/drawing/Camera.h"
#include "engine/ui/Sight.h"
#include "tests/ui/InterfaceTest.h"
#include "ui/windows/ViewBesideWindows.h"

using namespace Engine;

/// What the camera shows beside a window at the left, on a screen of 1280 x 720.
class SubjectTest : public InterfaceTest {
protected:
    // The column covers x from 0 to 640, the left half. The camera sits on an object made the
    // session's player controller.
    SubjectTest() {
        const auto windows = Template::Parse(R"(
            <Object name="Canvas" rect="true">
                <Canvas/>
                <ViewBesideWindows><_Windows value="Column"/></ViewBesideWindows>
                <Object name="Column" anchors="0 0 0.5 1" fill="0">
                    <Image/><WindowDragger/>
                </Object>
            </Object>)",
                                             "the test");
        EXPECT_TRUE(windows);
        column = windows->Instantiate(Scene()).Transform().Find("Column")->Object();
        SceneObject& player = Scene().Create("Player");
        camera = player.Add<Camera>();
        Brantor::Session::Current()._PlayerController = player;
    }
    // The session is not owned by the fixture, so this scene's player must not stay in it when the
    // scene goes.
    ~SubjectTest() override { Brantor::Session::Current()._PlayerController = nullptr; }

    /// On the screen, once all is at rest.
    Rect SeenAt(const Rect& area) {
        RunFor(2);
        const ViewPlace& place = camera->Place();
        // The axis runs from -1 to 1 across the screen, so 0.5 in x is pixel 960 of 1280. At size
        // 1 a unit is 360 pixels, half the screen's height.
        const Vector2 middle = (place.axis + 1.0f) / 2.0f * runtime->Screen().Size();
        const float scale = place.size * 360;
        return {middle.x + area.x * scale, middle.y + area.y * scale, area.width * scale,
                area.height * scale};
    }
    void ExpectFree(const Rect& seen, const char* what) {
        EXPECT_GE(seen.x, 640) << what;
        EXPECT_LE(seen.Right(), 1280) << what;
        EXPECT_GE(seen.y, -1) << what;
        EXPECT_LE(seen.Top(), 721) << what;
    }

    // Bound while members are initialised, so a current subject has to exist before the
    // constructor's body runs.
    Subject& subject = *Subject::Current();
    Handle<SceneObject> column;
    Handle<Camera> camera;
};

// The free half is 640 wide. The skull needs 1.4 * 360 = 504 and keeps its size, while the wide
// one needs 1080 and can have at most 640 / 1080 = 0.59. The leg is not centred on its origin, so
// the view has to go by its edges.
TEST_F(SubjectTest, AllOfItIsSeenBesideWindows) {
    const struct {
        const char* what;
        Rect area;
        float least, most; // sizes
    } cases[] = {
        {"a skull", {-0.7f, -0.9f, 1.4f, 1.8f}, 1, 1},
        {"a swinging leg", {-0.2f, -0.5f, 1.5f, 1}, 1, 1},
        {"a wide one", {-1.5f, -0.3f, 3, 0.6f}, 0.5f, 0.6f},
    };
    for (const auto& [what, area, least, most] : cases) {
        subject.area = area;
        ExpectFree(SeenAt(area), what);
        EXPECT_GE(camera->Place().size, least) << what;
        EXPECT_LE(camera->Place().size, most) << what;
    }
    // With no window left the view goes back to its default place.
    column->SetActive(false);
    subject.area = cases[0].area;
    SeenAt(*subject.area);
    EXPECT_EQ(camera->Place(), ViewPlace());
}

TEST_F(SubjectTest, WhatIsChosenBesideWindowsThatChooseTheirPlaceByItStandsBetweenAll) {
    const auto windows = Template::Parse(R"(
        <Object name="Canvas" rect="true">
            <Canvas/>
            <ViewBesideWindows><_Windows value="Menu"/><_Windows value="Colors"/><_BesideBody value="Chat"/></ViewBesideWindows>
            <Object name="Menu" anchors="0 0.2 0.11 0.8" fill="0"><Image/></Object>
            <Object name="Colors" anchors="0.71 0.2 1 0.8" fill="0"><Image/></Object>
            <Object name="Chat" anchors="0.14 0.46 0.345 0.83" fill="0"><Image/></Object>
        </Object>)",
                                         "the test");
    ASSERT_TRUE(windows);
    // The fixture's canvas has a column and a ViewBesideWindows of its own, which would take part
    // as well. The handle column must not be used after this.
    column->Transform().Parent()->Object().Destroy();
    windows->Instantiate(Scene());
    const Rect scan{-0.7f, -0.5f, 1.4f, 1};
    subject.area = scan;
    const Rect seen = SeenAt(scan);
    // Chat ends at 0.345 * 1280 = 441.6 and Colors begins at 908.8. The scan is 504 wide at size
    // 1, so it has to shrink to fit between them.
    EXPECT_GT(seen.x, 442);
    EXPECT_LT(seen.Right(), 909);
    EXPECT_NEAR(seen.Center().y, 360, 40);
}

TEST_F(SubjectTest, WhatTheUserHasTurnedAsideStaysWholeWhenWindowsOpen) {
    const auto windows = Template::Parse(R"(
        <Object name="Canvas" rect="true">
            <Canvas/>
            <ViewBesideWindows><_Windows value="Above"/><_Windows value="Below"/></ViewBesideWindows>
            <Object name="Above" active="false" anchors="0.5 0.56 1 1" fill="0"><Image/></Object>
            <Object name="Below" active="false" anchors="0.5 0 1 0.5" fill="0"><Image/></Object>
        </Object>)",
                                         "the test");
    ASSERT_TRUE(windows);
    column->Transform().Parent()->Object().Destroy();
    const Transform& canvas = windows->Instantiate(Scene()).Transform();
    const Rect brain{-0.6f, -0.45f, 1.2f, 0.9f}, turned{-0.6f, -0.8f, 1.2f, 0.9f};
    subject.area = brain;
    SeenAt(brain);
    const ViewPlace home = camera->Place();
    // The way is (0, -0.35), in the subject's units. It is set after home was taken, so the
    // comparison below also shows that turning aside does not move the view by itself.
    subject.wayAside = turned.Position() - brain.Position();
    for (const char* name : {"Above", "Below"}) {
        SceneObject& window = canvas.Find(name)->Object();
        window.SetActive(true);
        // SeenAt comes first because it lets time pass; the window's area is read once all is at
        // rest.
        const Rect seen = SeenAt(turned), within = seen.Intersection({0, 0, 1280, 720}),
                   covered = seen.Intersection(AreaOnScreen(window));
        EXPECT_NEAR(within.height, seen.height, 1) << name;
        EXPECT_NEAR(within.width, seen.width, 1) << name;
        EXPECT_LT(covered.width * covered.height, 0.02f * seen.width * seen.height) << name;
        window.SetActive(false);
        SeenAt(turned);
        EXPECT_EQ(camera->Place(), home) << name;
    }
}

TEST_F(SubjectTest, TheViewFollowsASelectedPartUntilTheUserMovesIt) {
    // The hand lies to the left of the body and the foot below it. At size 1, with the axis at 0
    // in y, the foot would begin at 360 - 432 = -72, below the screen.
    const Rect body{-0.4f, -0.9f, 0.8f, 1.8f}, hand{-1, -0.2f, 0.2f, 0.2f}, foot{0, -1.2f, 0.2f, 0.2f};
    subject.area = body;
    SeenAt(body);
    const ViewPlace home = camera->Place();
    subject.selected = {hand};
    ExpectFree(SeenAt(hand), "to the right");
    EXPECT_EQ(camera->Place().axis.y, home.axis.y) << "as little as needed";
    EXPECT_EQ(camera->Place().size, home.size);
    const ViewPlace moved = camera->Place();
    // While this is set, a new selection does not move the view. Once it is cleared, the view
    // follows the foot that is still selected.
    subject.isMovedByHand = true;
    subject.selected = {foot};
    SeenAt(foot);
    EXPECT_EQ(camera->Place(), moved);
    subject.isMovedByHand = false;
    ExpectFree(SeenAt(foot), "up");
    subject.selected.clear();
    SeenAt(body);
    EXPECT_EQ(camera->Place(), home);
}

// Body and drawing have to be free together. With the line they reach from -1.5 to 0.4, which is
// 684 pixels at size 1, more than the 640 beside the column, so the view has to become smaller.
TEST_F(SubjectTest, WhatOthersDrawIsSeenBesideAllWindows) {
    const Rect body{-0.4f, -0.9f, 0.8f, 1.8f};
    const struct {
        const char* what;
        Rect drawn;
        bool isDragged; // the window
    } cases[] = {{"a ring", {-0.8f, 0.2f, 0.2f, 0.2f}, false},
                 {"a line", {-1.5f, 0.5f, 0.9f, 0.01f}, false},
                 {"below a dragged window", {-0.8f, 0.2f, 0.2f, 0.2f}, true}};
    subject.area = body;
    for (const auto& [what, drawn, isDragged] : cases) {
        const Handle<ViewBesideWindows> view =
            column->Transform().Parent()->Object().Get<ViewBesideWindows>();
        view->LetCover(*AsRect(&column->Transform()), isDragged);
        SeenAt(body);
        // Taken anew in each case, because leave to cover the body can change where it rests.
        const ViewPlace home = camera->Place();
        subject.drawn = drawn;
        ExpectFree(SeenAt(drawn), what);
        ExpectFree(SeenAt(body), what);
        subject.drawn.reset();
        SeenAt(body);
        EXPECT_EQ(camera->Place(), home) << what;
    }
}

// Both rounds start with the column closed and without enlargement, then enlarge to 1.5 before the
// column opens. Only with a paused area does the view move the leg out from under it; otherwise
// the leg stays partly covered.
TEST_F(SubjectTest, APausedMovementSeenFromNearGoesAsideFromWindowsOverItsParts) {
    const Rect movement{-0.2f, -0.9f, 1.4f, 1.8f}, leg{-0.35f, -1.5f, 0.3f, 3};
    for (const std::optional<Rect>& paused : {std::optional<Rect>(), std::optional(leg)}) {
        column->SetActive(false);
        subject.enlarged = 1;
        subject.area = movement;
        subject.Choose();
        SeenAt(movement);
        Subject::Current()->paused = paused;
        subject.enlarged = 1.5f;
        SeenAt(movement);
        column->SetActive(true);
        EXPECT_EQ(SeenAt(leg).x >= 640, paused.has_value());
    }
}

TEST_F(SubjectTest, AWindowThatTheUserDragsMayCoverIt) {
    column->SetActive(false);
    // The empty area does not matter here: the call only lets the view come to rest.
    SeenAt({});
    column->SetActive(true);
    SeenAt({});
    EXPECT_GT(camera->Place().axis.x, 0.1f);
    using Kind = InputEvent::Kind;
    // The first 40 pixels with the button down start the drag, the next 300 carry the window
    // along.
    const std::pair<Kind, float> steps[] = {{Kind::PointerMoved, 300},
                                            {Kind::ButtonDown, 300},
                                            {Kind::PointerMoved, 340},
                                            {Kind::PointerMoved, 640},
                                            {Kind::ButtonUp, 640}};
    for (const auto& [kind, x] : steps)
        Feed({.kind = kind, .position = {x, 360}});
    EXPECT_GT(AreaOnScreen(*column).x, 100);
    SeenAt({});
    EXPECT_EQ(camera->Place(), ViewPlace());
    column->SetActive(false);
    // A frame has to pass while the window is closed, so that the closing is noticed and the leave
    // to cover ends with it.
    Frame();
    column->SetActive(true);
    SeenAt({});
    EXPECT_NE(camera->Place(), ViewPlace()) << "when it is opened again";
}

TEST_F(SubjectTest, ItComesOutFromBelowADraggedWindowWhenOthersGo) {
    const auto chat = Template::Parse(R"(
        <Object name="Canvas" rect="true">
            <Canvas/>
            <ViewBesideWindows><_Windows value="List"/><_Windows value="Chat"/></ViewBesideWindows>
            <Object name="List" anchors="0 0 0.5 1" fill="0"><Image/></Object>
            <Object name="Chat" anchors="0.7 0.2 0.95 0.8" fill="0"><Image/></Object>
        </Object>)",
                                      "the test");
    ASSERT_TRUE(chat);
    column->Transform().Parent()->Object().Destroy();
    SceneObject& canvas = chat->Instantiate(Scene());
    canvas.Get<ViewBesideWindows>()->LetCover(*AsRect(canvas.Transform().Find("Chat").Get()));
    const Rect leg{-0.2f, -0.5f, 0.4f, 1};
    subject.area = leg;
    // Chat covers x from 896 to 1216. The leg is 144 wide and would fit into the 256 pixels
    // between List and Chat, but since Chat may cover it, it rests partly below. Without List
    // there is room to the left, and it comes out.
    EXPECT_GT(SeenAt(leg).Right(), 896);
    canvas.Transform().Find("List")->Object().SetActive(false);
    EXPECT_LT(SeenAt(leg).Right(), 896);
}
