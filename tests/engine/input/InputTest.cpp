/*
 * Feeds raw events to the engine's input and checks what becomes of them: actions from input.xml,
 * polled state and touches. The fixture listens to nine actions, which append their names to
 * heard. Play turns a script into events, with one frame for each character, and returns what was
 * heard. Tests that feed events by hand have to call Frame themselves before they look at the
 * results, and they begin with the empty heard of a new fixture.
 */
#include "engine/input/Input.h"
#include "engine/Screen.h"
#include "tests/SceneTest.h"

using namespace Engine;
using Kind = InputEvent::Kind;

namespace {

/// Listens to all mouse actions and notes their names; canceled ones with a "!".
class InputTest : public SceneTest {
protected:
    explicit InputTest(StartOptions options = {.drawing = false}) : SceneTest(std::move(options)) {
        const auto loaded = Input().LoadActions("input.xml");
        EXPECT_TRUE(loaded) << loaded.Why();
        actions = *loaded;
        map = actions->Find("MouseInput");
        map->Enable();
        for (const char* name :
             {"LeftMouseTap", "LeftDoubleTap", "LeftMouseDown", "LeftMouseUp", "LeftMouseHold",
              "CtrlLeftMousePressDown", "CtrlLeftMousePressUp", "CtrlHold", "DelDown"}) {
            const Handle<InputAction> action = map->Find(name);
            // The listener keeps a copy of the pointer, which stays valid after the loop because
            // it points to a string literal.
            action->OnPerformed.Add([this, name](const auto&) { heard += std::string(name) + " "; });
            if (std::string_view(name).ends_with("Hold"))
                action->OnCanceled.Add([this, name](const auto&) { heard += "!" + std::string(name) + " "; });
        }
    }

    // The type is written with its namespace because the function has the same name and would hide
    // it inside the class.
    Engine::Input& Input() { return runtime->Input(); }

    /// "D" and "U" press and release the left button, "c" and "C" the control key, "x" is Delete, "w" turns
    /// the wheel, "." lets a sixteenth of a second pass, ">" moves by 6 pixels; all others are frames of 1/64
    /// s.
    std::string Play(std::string_view script) {
        // Drops what was heard in or since an earlier script, so the result covers this one alone.
        // The pointer, however, stays where earlier scripts have moved it.
        heard.clear();
        for (const char c : script) {
            switch (c) {
            case 'D':
            case 'U':
                Input().Feed({.kind = c == 'D' ? Kind::ButtonDown : Kind::ButtonUp, .position = pointer});
                break;
            case 'c':
            case 'C':
                Input().Feed({.kind = c == 'c' ? Kind::KeyDown : Kind::KeyUp, .key = Key::Control});
                break;
            case 'x':
                Input().Feed({.kind = Kind::KeyDown, .key = Key::Delete});
                Input().Feed({.kind = Kind::KeyUp, .key = Key::Delete});
                break;
            case 'w':
                Input().Feed({.kind = Kind::Wheel, .position = {0, 1}});
                break;
            case '>':
                pointer.x += 6;
                Input().Feed({.kind = Kind::PointerMoved, .position = pointer});
                break;
            }
            // The frame follows the event, so the character's own time counts after it: in "D...U"
            // the release comes 1/64 + 3/16 = 13/64 s after the press, in "D....U" 17/64 s.
            Frame(c == '.' ? 1.0f / 16 : 1.0f / 64);
        }
        return heard;
    }

    Handle<InputActions> actions;
    Handle<InputMap> map;
    Vector2 pointer{100, 100};
    std::string heard;
};

} // namespace

TEST_F(InputTest, AButtonBecomesTapsHoldsAndDoubleTaps) {
    // Between release and next press "DU.DU" leaves 1/64 + 1/16 = 5/64 s, near enough for a double
    // tap, and "DU......DU" leaves 25/64 s, which is too long. CtrlHold is expected where Control
    // goes down and up with nothing in between; a click, Delete or the wheel in that time takes it
    // away, while a turn of the wheel before it doesn't matter.
    const struct {
        const char* what;
        const char* script;
        const char* heard;
    } cases[] = {
        {"tap", "DU", "LeftMouseDown LeftMouseTap LeftMouseUp "},
        {"hold", "D...U", "LeftMouseDown LeftMouseHold !LeftMouseHold LeftMouseUp "},
        {"a press too long for a tap", "D....U", "LeftMouseDown LeftMouseHold !LeftMouseHold LeftMouseUp "},
        {"a drag begins a hold at once", "D>U", "LeftMouseDown LeftMouseHold !LeftMouseHold LeftMouseUp "},
        {"two taps", "DU.DU",
         "LeftMouseDown LeftMouseTap LeftMouseUp LeftMouseDown LeftMouseTap LeftDoubleTap LeftMouseUp "},
        {"two taps too far apart", "DU......DU",
         "LeftMouseDown LeftMouseTap LeftMouseUp LeftMouseDown LeftMouseTap LeftMouseUp "},
        {"a third tap begins anew", "DUDUDU",
         "LeftMouseDown LeftMouseTap LeftMouseUp LeftMouseDown LeftMouseTap LeftDoubleTap LeftMouseUp "
         "LeftMouseDown LeftMouseTap LeftMouseUp "},
        {"the release belongs to the press with its modifier", "cDCU",
         "LeftMouseDown CtrlLeftMousePressDown LeftMouseTap LeftMouseUp CtrlLeftMousePressUp "},
        {"a modifier that comes later", "DcU", "LeftMouseDown LeftMouseTap LeftMouseUp "},
        {"a modifier alone", "cC", "CtrlHold "},
        {"a modifier for another key", "cxC", "DelDown "},
        {"a modifier for the wheel", "c.w.C", ""},
        {"a modifier behind the wheel", "wcC", "CtrlHold "},
    };
    for (const auto& [what, script, expected] : cases) {
        EXPECT_EQ(Play(script), expected) << what;
        // The C lifts Control, which "DcU" leaves pressed and which would otherwise change the
        // next case. The sixteen dots let a whole second pass.
        Play("C................"); // forgets the taps
    }
}

TEST_F(InputTest, AllOfASecondTapSaysThatItIsOne) {
    std::string seconds;
    // Each of the three actions adds a digit when it is performed: "DUDUDU" gives 11 for the first
    // tap, 222 for the second with its LeftDoubleTap, and 11 for the third.
    for (const char* name : {"LeftMouseDown", "LeftMouseTap", "LeftDoubleTap"})
        map->Find(name)->OnPerformed.Add(
            [&](const InputAction::Context& context) { seconds += context.isSecond ? '2' : '1'; });
    const std::pair<const char*, const char*> cases[] = {
        {"DUDUDU", "1122211"}, {"DU......DU", "1111"}, {"DU>>>>DU", "1111"}, {"D>UDU", "111"}};
    // "DU>>>>DU" leaves 5/64 s between its taps, as much as the double tap "DU.DU", so it is the
    // way of 24 pixels that parts them. In "D>UDU" the drag gives no tap, and what follows is a
    // first one.
    for (const auto& [script, expected] : cases) {
        Play(script);
        EXPECT_EQ(std::exchange(seconds, ""), expected) << script;
        Play("................");
    }
}

TEST_F(InputTest, SlowFramesMakeNoHoldOfATap) {
    Input().Feed({.kind = Kind::ButtonDown, .position = pointer});
    // This is longer than the 17/64 s that are too long for a tap in the table of cases, but it
    // passes as a single frame with the release right behind it.
    Frame(0.3f);
    Input().Feed({.kind = Kind::ButtonUp, .position = pointer});
    Frame(0.3f);
    EXPECT_NE(heard.find("LeftMouseTap"), heard.npos) << heard;
}

TEST_F(InputTest, PressAndReleaseWithinOneFrameAreATap) {
    Input().Feed({.kind = Kind::ButtonDown, .position = pointer});
    Input().Feed({.kind = Kind::ButtonUp, .position = pointer});
    Frame();
    EXPECT_EQ(heard, "LeftMouseDown LeftMouseTap LeftMouseUp ");
    EXPECT_TRUE(Input().IsDown(MouseButton::Left)); // whoever only looks once a frame sees it too
    Frame();
    EXPECT_FALSE(Input().IsDown(MouseButton::Left));
}

TEST_F(InputTest, KeysAreNoActionsWhileATextIsEntered) {
    runtime->Screen().BeginTextEntry({0, 0, 10, 10});
    EXPECT_EQ(Play("x"), "");
    runtime->Screen().EndTextEntry();
    EXPECT_EQ(Play("x"), "DelDown ");
}

TEST_F(InputTest, PolledStateBelongsToItsFrame) {
    const Handle<InputAction> movement = map->Find("MousePos"), wheel = map->Find("WheelAxis");
    float steps = 0;
    wheel->OnPerformed.Add([&](const InputAction::Context& context) { steps += context.vector.y; });
    Input().Feed({.kind = Kind::PointerMoved, .position = {10, 20}});
    Frame();
    // Moves within one frame add up: from {10, 20}, where the last frame left the pointer, by way
    // of {12, 20} to {13, 25} makes {3, 5}.
    Input().Feed({.kind = Kind::PointerMoved, .position = {12, 20}});
    Input().Feed({.kind = Kind::PointerMoved, .position = {13, 25}});
    Input().Feed({.kind = Kind::Wheel, .position = {0, 1}});
    Input().Feed({.kind = Kind::KeyDown, .key = Key::Escape});
    Frame();
    EXPECT_EQ(movement->Value(), Vector2(3, 5));
    EXPECT_EQ(steps, 1);
    // The same step of the wheel is 1 for the action and 0.1 when polled.
    EXPECT_FLOAT_EQ(Input().WheelAxis(), 0.1f);
    EXPECT_TRUE(Input().WasPressed(Key::Escape) && Input().IsDown(Key::Escape));
    Frame();
    EXPECT_EQ(movement->Value(), Vector2(0));
    EXPECT_EQ(Input().WheelAxis(), 0);
    EXPECT_FALSE(Input().WasPressed(Key::Escape));
    // No KeyUp was fed, so the key stays down while WasPressed has lasted for one frame.
    EXPECT_TRUE(Input().IsDown(Key::Escape));
}

TEST_F(InputTest, TheFirstFingerIsThePointerAndLandsWithoutMoving) {
    Input().Feed({.kind = Kind::TouchDown, .position = {50, 50}, .finger = 3});
    Frame();
    // The pointer has jumped to the finger, but the way from its old place doesn't count as
    // movement.
    EXPECT_EQ(Input().PointerDelta(), Vector2(0));
    Input().Feed({.kind = Kind::TouchDown, .position = {200, 50}, .finger = 1});
    Input().Feed({.kind = Kind::TouchMoved, .position = {60, 50}, .finger = 3});
    Frame();
    ASSERT_EQ(Input().Touches().size(), 2u);
    EXPECT_EQ(Input().PointerPosition(), Vector2(60, 50));
    // Touches are in the order in which they landed and not sorted by number, so finger 3 comes
    // before finger 1.
    EXPECT_EQ(Input().Touches()[0].delta, Vector2(10, 0));
    Input().Feed({.kind = Kind::TouchUp, .position = {60, 50}, .finger = 3});
    Input().Feed({.kind = Kind::TouchMoved, .position = {230, 50}, .finger = 1});
    Frame();
    EXPECT_EQ(Input().PointerPosition(), Vector2(60, 50)); // the second finger doesn't take over
    // Moving by 10 pixels turned the press into a hold, as the 6 pixels of "D>U" do. The second
    // finger has added no LeftMouseDown of its own.
    EXPECT_EQ(heard, "LeftMouseDown LeftMouseHold !LeftMouseHold LeftMouseUp ");
}

TEST_F(InputTest, WhereThereIsNoMouseItsButtonIsAFinger) {
    Input().ReplaceMouseByFinger();
    Play(">"); // a finger in the air
    EXPECT_TRUE(Input().Events().empty());
    Play("D>");
    ASSERT_EQ(Input().Touches().size(), 1u);
    EXPECT_EQ(Input().Touches()[0].position, pointer);
    Play("U");
    EXPECT_TRUE(Input().Touches().empty());
}
