/*
 * Checks how the engine's pointing turns events of mouse, fingers, hands and keys into calls on
 * scene objects. The fixture builds a canvas, Box puts elements on it, and Feed sends one event
 * and runs a frame. Elements with a Listener append their name and what they heard to the shared
 * trace, which Take returns and empties. The order of words in an expected trace is therefore the
 * order of the calls, and a trace that isn't taken goes on growing.
 */
#include "engine/input/Pointing.h"

#include "engine/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Components.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/Slider.h"
#include "tests/SceneTest.h"

using namespace Engine;
using Kind = InputEvent::Kind;

namespace {

/// Writes down what reaches it.
struct Listener : Component, PointerEnterHandler, PointerExitHandler {
    // Box sets this right after adding the component. Note writes through it unchecked, so a
    // Listener added in another way needs it set before the first event.
    std::string* trace = nullptr;
    // Gives words such as "row+ " or "rowdown ", with a space behind them so that they can be
    // strung together.
    void Note(const char* what) { *trace += Object().Name() + what + " "; }
    void OnPointerEnter(const PointerEvent&) override { Note("+"); }
    void OnPointerExit(const PointerEvent&) override { Note("-"); }
};
struct Presses : Listener, PointerDownHandler, PointerUpHandler {
    void OnPointerDown(const PointerEvent&) override { Note("down"); }
    void OnPointerUp(const PointerEvent&) override { Note("up"); }
};
struct Clicks : Presses, ClickHandler {
    // A second click is written as "double" in place of "click", so the two can be told apart in
    // the trace.
    void OnClick(const PointerEvent& event) override { Note(event.clicks == 2 ? "double" : "click"); }
};
struct Drags : Listener, DragHandler {
    void OnDragBegin(const PointerEvent&) override { Note("begin"); }
    void OnDrag(const PointerEvent&) override { Note("drag"); }
    void OnDragEnd(const PointerEvent&) override { Note("end"); }
};

class PointingTest : public SceneTest {
protected:
    PointingTest() {
        canvas = Scene().CreateRect("Canvas");
        canvas->Add<Canvas>().SetScale(1);
        Frame();
    }

    /// A box that takes rays, with its lower left corner on that pixel.
    template <class T = Component>
    SceneObject& Box(std::string name, const Rect& area, Handle<SceneObject> parent = nullptr) {
        // Without a parent the box goes on the canvas. With one, its area counts from the lower
        // left corner of that parent, since anchors and pivot are both at {0, 0}.
        SceneObject& box = Scene().CreateRect(std::move(name), &(parent ? parent : canvas)->Transform());
        auto& rect = static_cast<AnchoredRect&>(box.Transform());
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetPivot({0, 0});
        rect.SetAnchoredPosition(area.Position());
        rect.SetSizeDelta(area.Size());
        box.Add<Image>();
        // Listeners are joined to the trace, other components such as Slider or Button are added
        // as they are, and the default, Component itself, means a plain box that does nothing but
        // take rays.
        if constexpr (std::is_base_of_v<Listener, T>)
            box.Add<T>().trace = &trace;
        else if constexpr (!std::is_same_v<T, Component>)
            box.Add<T>();
        return box;
    }

    void Feed(Kind kind, const Vector2& position, int finger = 0) {
        runtime->Input().Feed({.kind = kind, .position = position, .finger = finger});
        // With a frame for each event, the pointing deals with them one by one and the trace shows
        // what each has caused.
        Frame();
    }
    void ClickAt(const Vector2& position) {
        Feed(Kind::ButtonDown, position);
        Feed(Kind::ButtonUp, position);
    }
    void PressKey(Key key) {
        runtime->Input().Feed({.kind = Kind::KeyDown, .key = key});
        // Both events go into the same frame, so a key press has to work even when its release is
        // already there.
        runtime->Input().Feed({.kind = Kind::KeyUp, .key = key});
        Frame();
    }
    std::string Take() { return std::exchange(trace, {}); }
    std::string NamesAt(const Vector2& pixel) {
        std::string names;
        for (const auto& hit : runtime->Pointing().HitsAt(pixel))
            names += hit.object->Name() + " ";
        return names;
    }

    Handle<SceneObject> canvas;
    std::string trace;
};

} // namespace

TEST_F(PointingTest, HitsComeFrontToBackThroughMasksAndOpenGroups) {
    SceneObject& window = Box("window", {0, 0, 200, 200});
    SceneObject& masked = Box("masked", {0, 0, 50, 50}, window);
    masked.Add<RectMask>();
    Box("inside", {0, 0, 200, 200}, masked);
    SceneObject& toast = Box("toast", {0, 0, 200, 200}, window);
    // The toast covers the whole window and comes after masked, but lets rays through; that is why
    // it is in none of the lists below.
    toast.Add<GroupFade>().SetBlocksRays(false);
    SceneObject& front = Scene().CreateRect("Front");
    front.Add<Canvas>().SetOrder(5);
    Box("cover", {0, 0, 10, 10}, front);
    Frame();

    EXPECT_EQ(NamesAt({5, 5}), "cover inside masked window ");
    EXPECT_EQ(NamesAt({30, 30}), "inside masked window ");
    // The box "inside" reaches to 200 but is cut off at 50 by the mask of its parent, so only the
    // window is left here.
    EXPECT_EQ(NamesAt({100, 100}), "window ");
    EXPECT_EQ(NamesAt({300, 100}), "");
}

TEST_F(PointingTest, EnterAndExitReachAllAboveTheHitElement) {
    SceneObject& outer = Box<Listener>("outer", {0, 0, 100, 100});
    SceneObject& inner = Box<Listener>("inner", {0, 0, 50, 50}, outer);
    Feed(Kind::PointerMoved, {10, 10});
    EXPECT_EQ(Take(), "inner+ outer+ ");
    // The pointer is still within outer, so outer hears no exit and no second enter.
    Feed(Kind::PointerMoved, {80, 80});
    EXPECT_EQ(Take(), "inner- ");
    Feed(Kind::PointerMoved, {10, 10});
    Take();

    // Under a resting pointer the scene changes; what was switched off learns of the exit when it is back.
    inner.SetActive(false);
    Frame();
    Frame();
    EXPECT_EQ(Take(), "");
    Feed(Kind::PointerMoved, {80, 80});
    inner.SetActive(true);
    Frame();
    Frame();
    EXPECT_EQ(Take(), "inner- ");
    outer.Destroy();
    Frame();
    Frame();
    EXPECT_EQ(Take(), "");
    // Nothing lies under the pointer at {80, 80} now that outer is gone, and the hover must not
    // hold on to it.
    EXPECT_FALSE(runtime->Pointing().Hovered());
}

TEST_F(PointingTest, ADragTakesThePressAndTheClickAway) {
    // The list handles drags and the row clicks, so a press on the row can become either; how far
    // the pointer moves decides.
    SceneObject& list = Box<Drags>("list", {0, 0, 100, 100});
    Box<Clicks>("row", {0, 0, 100, 50}, list);
    Feed(Kind::PointerMoved, {10, 10});
    Take();
    Feed(Kind::ButtonDown, {10, 10});
    Feed(Kind::PointerMoved, {12, 10}); // a trembling hand
    Feed(Kind::ButtonUp, {12, 10});
    EXPECT_EQ(Take(), "rowdown rowup rowclick ");

    Feed(Kind::ButtonDown, {10, 10});
    // Twenty pixels are enough for a drag, where two were not: the row hears its release before
    // the list hears the beginning, and no click follows.
    Feed(Kind::PointerMoved, {30, 10});
    Feed(Kind::PointerMoved, {40, 10});
    Feed(Kind::ButtonUp, {40, 10});
    EXPECT_EQ(Take(), "rowdown rowup listbegin listdrag listdrag listend ");
}

TEST_F(PointingTest, AClickNeedsPressAndReleaseOnOneElement) {
    Box<Clicks>("a", {0, 0, 50, 50});
    Box<Clicks>("b", {50, 0, 50, 50});
    Feed(Kind::ButtonDown, {45, 10});
    Feed(Kind::ButtonUp, {55, 10});
    // The element that was pressed gets the release although the pointer is over b by then.
    // Neither gets a click, and b hears nothing but the enter.
    EXPECT_EQ(Take(), "a+ adown a- b+ aup ");
    ClickAt({55, 10});
    ClickAt({55, 10});
    EXPECT_EQ(Take(), "bdown bup bclick bdown bup bdouble ");
    // After a second the next click counts as a first one again.
    RunFor(1);
    ClickAt({55, 10});
    EXPECT_EQ(Take(), "bdown bup bclick ");

    runtime->Input().Feed({.kind = Kind::ButtonDown, .position = {55, 10}, .button = MouseButton::Right});
    Frame();
    // The right button reaches neither the press nor the click handlers.
    EXPECT_EQ(Take(), "");
}

TEST_F(PointingTest, HooksHearOfClicksAndKeepThemFromNobody) {
    SceneObject& row = Box<Clicks>("row", {0, 0, 100, 100});
    SceneObject& icon = Box<PointerHooks>("icon", {0, 0, 50, 50}, row);
    SceneObject& button = Box<Clicks>("button", {50, 0, 50, 50}, row);
    for (SceneObject* object : {&row, &icon, &button}) {
        // The icon has its hooks from Box already; row and button get theirs here.
        if (!object->Get<PointerHooks>())
            object->Add<PointerHooks>();
        object->Get<PointerHooks>()->OnClicked.Add(
            [this, object](const auto&) { trace += object->Name() + "! "; });
    }
    Feed(Kind::PointerMoved, {10, 10});
    Take();
    ClickAt({10, 10});
    // The icon has no click handler, so the click goes up to the row. On the way the hooks of both
    // are told, from the inside out and before the row's own OnClick.
    EXPECT_EQ(Take(), "rowdown rowup icon! row! rowclick ");
    Feed(Kind::PointerMoved, {60, 10});
    Take();
    ClickAt({60, 10});
    // The button handles the click itself, so it ends there and the hooks of the row above aren't
    // told.
    EXPECT_EQ(Take(), "buttondown buttonup button! buttonclick ");
}

TEST_F(PointingTest, AnElementMayVanishInAnyOfItsEvents) {
    struct Vanishes : Component, PointerDownHandler, PointerUpHandler, ClickHandler {
        void OnPointerDown(const PointerEvent&) override {}
        // The click would come right after this release, on an object that is already destroyed;
        // OnClick fails the test if it is called all the same.
        void OnPointerUp(const PointerEvent&) override { Object().Destroy(); }
        void OnClick(const PointerEvent&) override { ADD_FAILURE() << "It is gone"; }
    };
    Box<Vanishes>("box", {0, 0, 100, 100});
    ClickAt({10, 10});
    ClickAt({10, 10});
}

TEST_F(PointingTest, FingersArePointersThatLeaveWhenTheyGoUp) {
    Box<Clicks>("a", {0, 0, 50, 50});
    Box<Clicks>("b", {50, 0, 50, 50});
    Feed(Kind::TouchDown, {10, 10}, 0);
    Feed(Kind::TouchDown, {60, 10}, 1);
    Feed(Kind::TouchUp, {60, 10}, 1);
    Feed(Kind::TouchUp, {10, 10}, 0);
    // Each finger has its own hover and press: b is pressed, clicked and left while a is still
    // held. The exit comes after the click, when the finger has gone up.
    EXPECT_EQ(Take(), "a+ adown b+ bdown bup bclick b- aup aclick a- ");
    EXPECT_FALSE(runtime->Pointing().Hovered());
}

TEST_F(PointingTest, HandsWorkOnWhatStandsInTheWorld) {
    RegisterInterfaceComponents();
    const auto board = Template::Parse( // 40 by 20 cm, half a metre away and turned a little
        R"(<Object size="400 200" position="0 1.2 0.5" rotation="0 20 0" scale="0.001 0.001 0.001">
               <Canvas space="World"/>
           </Object>)",
        "the test");
    ASSERT_TRUE(board) << board.Why();
    SceneObject &near = board->Instantiate(Scene()), &far = board->Instantiate(Scene());
    far.Transform().SetPosition({0, 1.2f, 0.8f});
    // Three times the scale of the near board makes this one 1.2 by 0.6 m, so that it lies behind
    // the near one where the hand points.
    far.Transform().SetLocalScale(Vector3(0.003f));
    SceneObject& button = Box<Clicks>("button", {0, 0, 100, 50}, near);
    SceneObject& size = Box<Slider>("size", {0, 100, 400, 50}, near);
    Box<Clicks>("behind", {0, 0, 400, 200}, far);
    Frame();
    const auto hand = [&](Kind kind, const SceneObject& element, const Vector2& place, int which = 0) {
        // The wrists are 30 cm apart, and the ray goes from there through a place on the element,
        // given in the element's own units from its lower left corner. The direction is
        // normalized, so just where it points matters.
        const Vector3 wrist(0.3f * float(which), 1, 0),
            aim = element.Transform().PointToWorld({place, 0}) - wrist;
        runtime->Input().Feed({.kind = kind, .hand = HandSide(which), .ray = {wrist, glm::normalize(aim)}});
        Frame();
    };

    hand(Kind::HandMoved, button, {20, 20});
    EXPECT_EQ(Take(), "button+ ");
    hand(Kind::HandPressed, button, {20, 20});
    hand(Kind::HandMoved, button, {25, 20}); // it trembles
    hand(Kind::HandReleased, button, {25, 20});
    EXPECT_EQ(Take(), "buttondown buttonup buttonclick ");

    // The other one moves a slider meanwhile.
    hand(Kind::HandPressed, size, {100, 20}, 1);
    // The slider is 400 wide, so a press at 100 gives 100 / 400 = 0.25.
    EXPECT_NEAR(size.Get<Slider>()->Value(), 0.25f, 1e-3f);
    // At 90 the ray is above the slider, which is 50 high, but a held slider goes on following:
    // 300 / 400 = 0.75.
    hand(Kind::HandMoved, size, {300, 90}, 1);
    EXPECT_NEAR(size.Get<Slider>()->Value(), 0.75f, 1e-3f);
    // The first hand still points at the button, which hears nothing of what the second one does.
    EXPECT_EQ(Take(), "");

    // What it holds when it can't be followed any more is let go, and not clicked.
    hand(Kind::HandPressed, button, {20, 20});
    hand(Kind::HandLost, button, {20, 20});
    EXPECT_EQ(Take(), "buttondown buttonup button- ");

    near.SetActive(false);
    // The button is switched off, but its place still serves to aim; the ray now goes on to the
    // far board.
    hand(Kind::HandMoved, button, {20, 20});
    EXPECT_EQ(Take(), "behind+ ");
}

TEST_F(PointingTest, KeysMoveAVisibleFocusAndSubmit) {
    SceneObject& left = Box<Button>("left", {0, 0, 50, 50});
    SceneObject& right = Box<Button>("right", {100, 0, 50, 50});
    SceneObject& upper = Box<Button>("upper", {100, 100, 50, 50});
    // Stands between left and right, so moving to the right has to skip it.
    SceneObject& disabled = Box<Button>("disabled", {60, 0, 30, 50});
    disabled.Get<Button>()->SetInteractable(false);
    SceneObject& covered = Box<Button>("covered", {200, 0, 50, 50});
    // Made after "covered" and lying over all of it, so that no ray reaches that button.
    Box("cover", {190, 0, 100, 100});
    for (SceneObject* object : {&left, &right, &upper, &disabled, &covered})
        object->Get<Button>()->OnClicked.Add([this, object] { trace += object->Name() + " "; });
    // Keys that the focus doesn't use arrive here and are noted without a space behind them,
    // unlike the names of clicked buttons.
    runtime->Pointing().OnFreeKey.Add([this](const InputEvent& event) { trace += NameOf(event.key); });
    Frame();
    const auto focused = [&] {
        const Handle<SceneObject> object = runtime->Pointing().Focused();
        return object ? object->Name() : "nothing";
    };

    ClickAt({10, 10});
    EXPECT_EQ(left.Get<Button>()->CurrentState(), Selectable::State::Highlighted);
    PressKey(Key::Enter); // the focus of a click can't be seen, so Enter is still the window's
    EXPECT_EQ(Take(), "left Enter");
    PressKey(Key::Right);
    EXPECT_EQ(focused(), "right");
    EXPECT_EQ(right.Get<Button>()->CurrentState(), Selectable::State::Selected);
    // Once an arrow key has made the focus visible, Space and Enter click the focused button and
    // are no longer free keys.
    PressKey(Key::Space);
    PressKey(Key::Up);
    PressKey(Key::Enter);
    EXPECT_EQ(Take(), "right upper ");
    PressKey(Key::Tab);
    // Tab goes from upper to left and stops at neither the disabled nor the covered button.
    EXPECT_EQ(focused(), "left");
    PressKey(Key::Escape);
    EXPECT_EQ(Take(), "Escape");
    ClickAt({500, 500});
    EXPECT_EQ(focused(), "nothing");
}

TEST_F(PointingTest, TheSecondClickMeansNoRowThatHasMovedThere) {
    SceneObject& list = Box("list", {0, 0, 100, 400});
    for (int row = 0; row < 4; ++row)
        Box<Clicks>("row" + std::to_string(row), {0, 100.0f * float(row), 100, 100}, list);
    const auto count = [&](const char* what) {
        int found = 0;
        // Searching on from at + 1 finds every place. The trace isn't taken in this test, so the
        // counts include all clicks so far.
        for (std::size_t at = trace.find(what); at != trace.npos; at = trace.find(what, at + 1))
            ++found;
        return found;
    };
    const auto move = [&] {
        // The rows are 100 high, so each call brings the next one to where the last was, under the
        // clicks at {50, 50}.
        list.Transform().SetPosition(list.Transform().Position() + Vector3(0, -100, 0));
    };
    ClickAt({50, 50});
    move();
    ClickAt({50, 50});
    EXPECT_EQ(count("row0click"), 1);
    // If all mentions of row1 are enters, it got no press, release or click from the second click,
    // which was meant for row0.
    EXPECT_EQ(count("row1"), count("row1+")) << "only the pointer has come there";
    ClickAt({50, 50});
    EXPECT_EQ(count("row1click"), 1);
    move();
    // After this pause a click on a row that has moved there is meant for it.
    RunFor(1);
    ClickAt({50, 50});
    EXPECT_EQ(count("row2click"), 1);
}

TEST_F(PointingTest, TheSecondTapBesideAllMeansNoWindowThatHasComeSince) {
    // The first tap meets nothing, then a window appears there. A second tap within 0.5 s and 5
    // pixels is still dropped; after a second, or 40 pixels away, it counts. The 40 lead to {90,
    // 50}, which is inside the window too, so it isn't a miss that is tested.
    const struct {
        const char* what;
        float pause; // seconds
        float apart; // pixels
        const char* trace;
    } cases[] = {{"at once", 0.1f, 5, ""},
                 {"slowly", 0.5f, 5, ""},
                 {"later", 1, 0, "buttondown buttonup buttonclick "},
                 {"elsewhere", 0.1f, 40, "buttondown buttonup buttonclick "}};
    for (const bool isFinger : {false, true}) {
        const auto tap = [&](const Vector2& place) {
            Feed(isFinger ? Kind::TouchDown : Kind::ButtonDown, place);
            Feed(isFinger ? Kind::TouchUp : Kind::ButtonUp, place);
        };
        for (const auto& [what, pause, apart, expected] : cases) {
            // Keeps the first tap of this case from counting together with the last of the one
            // before.
            RunFor(1);
            tap({50, 50});
            SceneObject& window = Box<Clicks>("button", {0, 0, 100, 100});
            RunFor(pause);
            // Drops what the window may have heard when it came up under the pointer.
            Take();
            tap({50 + apart, 50});
            std::string trace = Take();
            // A finger comes and goes with each tap and a mouse pointer stays, so they differ in
            // enters and exits. Without these, one expected text serves for both.
            for (const std::string hover : {"button+ ", "button- "}) {
                for (std::size_t at = trace.find(hover); at != trace.npos; at = trace.find(hover))
                    trace.erase(at, hover.size());
            }
            EXPECT_EQ(trace, expected) << what << isFinger;
            tap({50, 50}); // a third one begins anew
            EXPECT_NE(Take().find("buttonup"), std::string::npos) << what << isFinger;
            // The next case needs an empty place again for its first tap.
            window.Destroy();
        }
    }
}
