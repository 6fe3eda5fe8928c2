/*
 * Plays single script steps against small scenes and compares their answers as text. The fixture
 * places objects in script coordinates, and Do runs one step as a routine, turning frames and the
 * scheduler until it has ended. What the step did is then read from the clicked string, from
 * components that take notes, or from the runtime's input. Pointer places come out with y counted
 * from below, so a script's y appears as 719 - y in a window 720 high.
 */
#include "engine/input/script/ScriptSteps.h"

#include "engine/AnchoredRect.h"
#include "engine/Scheduler.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/input/ScriptPlayer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "tests/SceneTest.h"

using namespace Engine;
using Kind = InputEvent::Kind;

namespace {

/// A window of 1280 x 720 pixels; places are written as in scripts, from the upper left corner.
class ScriptStepsTest : public SceneTest {
protected:
    ScriptStepsTest() : steps(new ScriptSteps(*runtime)) { canvas = AddCanvas("Canvas", 0); }
    // The steps are given up through Tracked::Dispose and not by delete, which is why the member
    // is a plain pointer.
    ~ScriptStepsTest() override { Tracked::Dispose(steps); }

    // A canvas with a higher order lies in front: "Front" with 5 covers the fixture's canvas with
    // 0. The scale of 1 makes a unit of the interface a pixel, so that rectangles here and places
    // in scripts agree.
    Handle<SceneObject> AddCanvas(const char* name, int order) {
        SceneObject& object = Scene().CreateRect(name);
        object.Add<Canvas>().SetScale(1);
        object.Get<Canvas>()->SetOrder(order);
        return object;
    }

    // Anchors and pivot are both the upper left corner, and y is negated because the interface's y
    // grows upwards: an area at 10,100 gets the anchored position (10, -100). The place is
    // relative to the parent, or to the fixture's canvas if none is given.
    SceneObject& Place(std::string name, const Rect& area, Handle<SceneObject> parent = nullptr) {
        SceneObject& object = Scene().CreateRect(std::move(name), &(parent ? parent : canvas)->Transform());
        auto& rect = static_cast<AnchoredRect&>(object.Transform());
        rect.SetAnchors({0, 1}, {0, 1});
        rect.SetPivot({0, 1});
        rect.SetAnchoredPosition({area.x, -area.y});
        rect.SetSizeDelta(area.Size());
        return object;
    }

    Handle<Button> AddButton(std::string name, const std::string& text, const Rect& area,
                             Handle<SceneObject> parent = nullptr) {
        SceneObject& object = Place(name, area, parent);
        object.Add<Image>();
        Button& button = object.Add<Button>();
        // The label fills the button but takes no rays, so a pointer over the text meets the image
        // of the button and not the label.
        Label& label = Place("Label", {0, 0, area.width, area.height}, object).Add<Label>();
        label.SetText(text);
        label.SetTakesRays(false);
        button.OnClicked.Add([this, name] { clicked += name + " "; });
        return button;
    }

    // Gives the step's answer, which is empty for a step that has nothing to tell, or "failed: "
    // and the reason. Each turn is a frame followed by 1/64 of a second for the routines, so
    // "within 0.5" lasts about 32 turns. After 64 * 60 turns, a minute of script time, it stops
    // waiting, so that a step that hangs can't hang the test.
    std::string Do(const std::string& line) {
        const Running running = routines.Start(steps->Do(line));
        for (int frame = 0; frame < 64 * 60 && !running.HasEnded(); ++frame) {
            Frame();
            routines.BeginFrame(1.0 / 64);
            routines.Advance();
        }
        const Result<std::string>& outcome = steps->Outcome();
        return outcome ? *outcome : "failed: " + outcome.Why();
    }

    Scheduler routines;
    ScriptSteps* steps;
    Handle<SceneObject> canvas;
    std::string clicked;
};

} // namespace

TEST_F(ScriptStepsTest, TargetsAreNamesPathsTextsAndPixels) {
    SceneObject& first = Place("First", {0, 0, 300, 100});
    SceneObject& second = Place("Second", {0, 100, 300, 100});
    // Two buttons share the name "Ok", and a "Body" lies between "First" and its button. So
    // "First/Ok" checks that a path may leave out levels, and the line break in the text has to
    // match the space in "Yes, please".
    AddButton("Ok", "Yes,\nplease", {10, 10, 80, 30}, Place("Body", {0, 0, 300, 100}, first));
    Handle<Button> other = AddButton("Ok", "No", {10, 10, 80, 30}, second);
    // Both buttons would write "Ok " otherwise, and the cases couldn't tell which of them was hit.
    other->OnClicked.Clear();
    other->OnClicked.Add([this] { clicked += "other "; });
    // "Second" begins at y 100 and its button 10 further in, so the button spans 10 to 90 across
    // and 110 to 140 down, and 15,115 lies on it. A right click there succeeds without a click for
    // the button. "Yes" alone finds nothing, because a text has to match as a whole.
    const struct {
        const char* line;
        const char* clicked;
    } cases[] = {
        {"click Ok", "Ok "},
        {"click First/Ok", "Ok "},
        {"click Second/Ok", "other "},
        {"click \"Yes, please\"", "Ok "},
        {"click \"No\"", "other "},
        {"click 15,115", "other "},
        {"click 15,115 right", ""},
        {"double Second/Ok", "other other "},
        {"click Second/First/Ok within 0", "failed: Second/First/Ok isn't there"},
        {"click \"Yes\" within 0.1", "failed: \"Yes\" isn't there"},
        {"click", "failed: it needs a target"},
        {"click Ok within soon", "failed: \"within\" needs a number of seconds"},
        {"poke Ok", "failed: there is no step \"poke\""},
    };
    for (const auto& [line, expected] : cases) {
        const std::string answer = Do(line);
        // The exchange empties the record for the next case. Clicks and answer are compared as one
        // text, so a failed step that clicked all the same would show.
        EXPECT_EQ(std::exchange(clicked, {}) + answer, expected) << line;
    }
}

TEST_F(ScriptStepsTest, AStepWaitsUntilItsTargetIsUncoveredAndStandsStill) {
    // Moves 10 units per update up to x 500, so from 0 the button is on its way for 50 frames.
    struct Slides : Component {
        void OnUpdate(float) override {
            auto& rect = static_cast<AnchoredRect&>(Transform());
            rect.SetAnchoredPosition({std::min(rect.AnchoredPosition().x + 10, 500.0f), -100});
        }
    };
    const Handle<Button> button = AddButton("Go", "Go", {0, 100, 60, 30});
    button->Object().Add<Slides>();
    SceneObject& cover = Place("Cover", {0, 0, 1280, 720}, AddCanvas("Front", 5));
    cover.Add<Image>();
    EXPECT_EQ(Do("click Go within 0.5"), "failed: Go is covered by Front/Cover");
    EXPECT_EQ(Do("gone Cover within 0.5"), "failed: Cover is still there");
    // The two steps above took about 32 frames each, so the button has arrived by now. It is sent
    // back to the left edge so that the last click has to wait for it to stand still.
    static_cast<AnchoredRect&>(button->Transform()).SetAnchoredPosition({0, -100});
    cover.Get<Image>()->SetColor(Color::Clear()); // clear, but still in the way
    // "gone" asks whether something can be seen, while "wait" and "click" ask whether something is
    // in the way. A clear image is gone for the first and still covers for the others.
    EXPECT_EQ(Do("gone Cover"), "");
    EXPECT_EQ(Do("wait Go within 0"), "failed: Go is covered by Front/Cover");
    cover.SetActive(false);
    // Without the cover the button can be reached, but it still slides, so the click has to come
    // after its last move to be counted.
    EXPECT_EQ(Do("click Go"), "");
    EXPECT_EQ(clicked, "Go ");
}

TEST_F(ScriptStepsTest, ListShowsTheInterfaceFrontToBackAsAUserSeesIt) {
    SceneObject& window = Place("Window", {100, 50, 400, 300});
    window.Add<Image>();
    Place("Title", {10, 10, 200, 20}, window).Add<Label>().SetText("A \"title\"");
    const Handle<Button> button = AddButton("Ok", "Fine", {10, 100, 80, 30}, window);
    button->SetInteractable(false);
    button->Target()->SetColor(Color::Clear()); // its text is there all the same
    Toggle& toggle = Place("Switch", {10, 140, 80, 30}, window).Add<Toggle>();
    toggle.Object().Add<Image>();
    toggle.SetIsOn(true);
    // The slider is the last visible child added to the window, so it is drawn foremost and comes
    // first in the list. Its place is told in pixels of the window: 100 + 10 across and 50 + 180
    // down give 110,230.
    Slider& slider = Place("Size", {10, 180, 80, 30}, window).Add<Slider>();
    slider.Object().Add<Image>();
    slider.SetValue(0.25f);
    SceneObject& hidden = Place("Hidden", {0, 0, 50, 50}, window);
    hidden.Add<Image>();
    // An alpha of 0 on the group hides the image on the same object, so "Hidden" must be missing
    // from the list although it is active.
    hidden.Add<GroupFade>().SetAlpha(0);
    Frame();
    EXPECT_EQ(
        Do("list"),
        R"([{"path":"Canvas/Window/Size","kind":"slider","text":"","rect":[110,230,80,30],"on":false,"enabled":true,"value":0.25},)"
        R"({"path":"Canvas/Window/Switch","kind":"toggle","text":"","rect":[110,190,80,30],"on":true,"enabled":true},)"
        R"({"path":"Canvas/Window/Ok","kind":"button","text":"Fine","rect":[110,150,80,30],"on":false,"enabled":false},)"
        R"({"path":"Canvas/Window/Title","kind":"text","text":"A \"title\"","rect":[110,60,200,20],"on":false,"enabled":true},)"
        R"({"path":"Canvas/Window","kind":"image","text":"","rect":[100,50,400,300],"on":false,"enabled":true}])");

    // An image over the whole window in a canvas further in front leaves nothing behind it to be
    // seen, so the list shrinks to this one entry.
    Place("Loading", {0, 0, 1280, 720}, AddCanvas("Front", 9)).Add<Image>();
    Frame();
    EXPECT_EQ(
        Do("list"),
        R"([{"path":"Front/Loading","kind":"image","text":"","rect":[0,0,1280,720],"on":false,"enabled":true}])");
}

TEST_F(ScriptStepsTest, MeshesAreToldAsTheyStandInTheWorld) {
    SceneObject& bone = Scene().Create("Bone");
    bone.Transform().SetPosition({1, 0, 0});
    MeshRenderer& renderer = bone.Add<MeshRenderer>();
    EXPECT_EQ(Do("meshes"), "[]");
    // The corners span (0, 0, 0) to (0, 2, 0.5), and the bone stands at x 1, so the box in the
    // world goes from 1,0,0 to 1,2,0.5. Before it has a mesh, the renderer isn't listed.
    renderer.SetMesh(std::make_shared<const Mesh>(
        std::vector<MeshVertex>{{.position = {0, 0, 0}}, {.position = {0, 2, 0}}, {.position = {0, 0, 0.5f}}},
        std::vector<std::uint32_t>{0, 1, 2}));
    renderer.SetFloat("_EnableHighlight", 1);
    // Set just like the highlight, but the answer below leaves it out: not every value of a
    // renderer is told.
    renderer.SetFloat("_EnableHover", 1);
    EXPECT_EQ(Do("meshes"), R"([{"path":"Bone","from":[1,0,0],"to":[1,2,0.5],"_EnableHighlight":1}])");
    bone.SetActive(false);
    EXPECT_EQ(Do("meshes"), "[]");
}

TEST_F(ScriptStepsTest, HandsDragTurnTouchAndPinch) {
    // Keeps where a drag began, where it was last and how far the wheel turned. std::get throws if
    // the aim holds something other than a Vector2, so these handlers suit the flat interface
    // alone.
    struct Notes : Component, DragHandler, WheelHandler {
        Vector2 from{0}, to{0};
        float steps = 0;
        void OnDragBegin(const PointerEvent& event) override { from = std::get<Vector2>(event.pressAim); }
        void OnDrag(const PointerEvent& event) override { to = std::get<Vector2>(event.aim); }
        void OnWheel(const PointerEvent& event) override { steps += event.wheel.y; }
    };
    SceneObject& area = Place("Area", {0, 0, 1280, 720});
    area.Add<Image>();
    const Handle<Notes> notes = area.Add<Notes>();
    EXPECT_EQ(Do("drag 100,100 to 300,200"), "");
    // The script's 100,100 counts from the top: 720 - 1 - 100 = 619 from below. In the same way
    // 200 becomes 519.
    EXPECT_EQ(notes->from, Vector2(100, 619));
    EXPECT_EQ(notes->to, Vector2(300, 519));
    EXPECT_EQ(Do("wheel -2.5"), "");
    EXPECT_EQ(notes->steps, -2.5f);
    EXPECT_EQ(Do("press 10,10"), "");
    EXPECT_TRUE(runtime->Input().IsDown(MouseButton::Left));
    EXPECT_EQ(Do("release"), "");
    EXPECT_FALSE(runtime->Input().IsDown(MouseButton::Left));
    // The release before has let go of the button, so there is nothing left for this one, and the
    // step says so instead of passing quietly.
    EXPECT_EQ(Do("release"), "failed: nothing is pressed");

    struct Fingers : Component {
        float first = 0, last = 0;
        void OnUpdate(float) override {
            const std::vector<Touch>& touches = Runtime::Current().Input().Touches();
            if (touches.size() != 2)
                return;
            // The first distance between two touches is kept and the last one overwritten in every
            // frame, so their quotient is the factor of the pinch. Frames with another number of
            // touches are passed over.
            last = glm::distance(touches[0].position, touches[1].position);
            first = first > 0 ? first : last;
        }
    };
    // Each factor gets a new component, since "first" has to start from 0 again; 2 moves the
    // fingers apart and 0.5 together.
    for (const float factor : {2.0f, 0.5f}) {
        const Handle<Fingers> fingers = area.Add<Fingers>();
        EXPECT_EQ(Do("pinch 600,300 by " + std::to_string(factor)), "");
        EXPECT_FLOAT_EQ(fingers->last / fingers->first, factor);
        fingers->Destroy();
    }
    EXPECT_TRUE(runtime->Input().Touches().empty());
}

TEST_F(ScriptStepsTest, TypingReachesTheFocusedField) {
    SceneObject& field = Place("Field", {10, 10, 300, 40});
    field.Add<Image>();
    const Handle<InputField> input = field.Add<InputField>();
    Frame();
    // The click gives the field the focus, without which the typed text would have nowhere to go.
    EXPECT_EQ(Do("click Field"), "");
    // All that follows "type " is the text, with its spaces, its comma and a letter outside ASCII.
    EXPECT_EQ(Do("type Ärzte 2, b"), "");
    EXPECT_EQ(Do("key x"), "");
    EXPECT_EQ(input->Text(), "Ärzte 2, bx");
    // Selects the whole text, so that a single backspace empties the field.
    EXPECT_EQ(Do("key ctrl+a"), "");
    EXPECT_EQ(Do("key backspace"), "");
    EXPECT_EQ(input->Text(), "");
    EXPECT_EQ(Do("key ctrl+nothing"), "failed: there is no key \"nothing\"");
}

TEST_F(ScriptStepsTest, PartsAreFoundByTheApplication) {
    EXPECT_EQ(Do("part N1"), "hidden");
    runtime->Single<ScriptAnswers>()->partOnScreen = [](const std::string& id) {
        // The application answers with y from below: 720 - 1 - 19 = 700 is what the step tells. An
        // empty optional becomes "hidden", as does having no function set, which the first step
        // checks.
        return id == "N1" ? std::optional(Vector2(100, 19)) : std::nullopt;
    };
    EXPECT_EQ(Do("part N1"), "100,700");
    EXPECT_EQ(Do("part N2"), "hidden");

    EXPECT_EQ(Do("free"), "null");
    runtime->Single<ScriptAnswers>()->modelInSight = [](const std::vector<std::string>& names) {
        // Two spaces between the names and one behind them must still give exactly two names,
        // without empty ones.
        return names == std::vector<std::string>{"N1", "N2"} ? "{\"free\":1}" : "null";
    };
    EXPECT_EQ(Do("free N1  N2 "), "{\"free\":1}");
}
