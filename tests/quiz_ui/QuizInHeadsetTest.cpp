/*
 * Takes a whole exam in the headset, from the lobby and back, with simulated head and hands. Do
 * runs one scripted step to its end, and Click and Drag build their steps on it. Between the steps
 * Look checks that what is shown can be read and reached from where the eyes are. The test runs
 * once for each way of holding the fingers.
 */
#include "engine/Scheduler.h"
#include "engine/Screen.h"
#include "engine/input/script/ScriptSteps.h"
#include "engine/ui/Scrollbar.h"
#include "engine/ui/Sight.h"
#include "engine/ui/Slider.h"
#include "engine/xr/Headset.h"
#include "quiz_ui/QuizReferencies.h"
#include "tests/quiz/QuizTest.h"

using namespace Engine;

namespace {

/// An exam with hands alone: whatever is clicked here, a ray points at it.
class QuizInHeadsetTest : public QuizTest, public testing::WithParamInterface<const char*> {
protected:
    QuizInHeadsetTest() : QuizTest({.size = {1800, 900}, .drawing = false}) {}
    ~QuizInHeadsetTest() override { Tracked::Dispose(steps); }

    // Starts the step on the test's own scheduler and moves it on by 1/64 second at each check of
    // the wait, so that it proceeds along with the application. Returns what the step yields, or
    // an empty string if it failed. The checks are EXPECTs because an ASSERT can't be used in a
    // function that returns a value.
    std::string Do(const std::string& step) {
        const Running running = routines.Start(steps->Do(step));
        EXPECT_TRUE(WaitUntil([&] {
            routines.BeginFrame(1.0 / 64);
            routines.Advance();
            return running.HasEnded();
        })) << step;
        EXPECT_TRUE(steps->Outcome()) << step << ": " << steps->Outcome().Why();
        return steps->Outcome() ? *steps->Outcome() : "";
    }
    void Click(const std::string& target) {
        Do("click " + target);
        RunFor(0.5f); // windows fade
    }
    // The point at this share of the element's width, halfway up. The y axis is turned over: on a
    // screen 900 high, an element at y 100 that is 50 high gives 900 - 100 - 25 = 775.
    static std::string PixelAt(const SceneObject& element, float share) {
        const Rect area = AreaOnScreen(element);
        const Vector2 screen = Runtime::Current().Screen().Size();
        return std::to_string(int(area.x + share * area.width)) + "," +
               std::to_string(int(screen.y - area.y - area.height / 2));
    }
    // Takes the knob at its middle and lets go at the given share of the slider's whole width.
    void Drag(const std::string& slider, float share) {
        const SceneObject& whole = FindBelow<AnchoredRect>(Canvas(), slider).Object();
        const SceneObject& knob = FindBelow<AnchoredRect>(whole.Transform(), "Track/Handle/Knob").Object();
        Do("drag " + PixelAt(knob, 0.5f) + " to " + PixelAt(whole, share));
    }
    static const Transform& Canvas() {
        return Runtime::Current().Scene().FindComponent<QuizReferencies>()->Transform();
    }
    static std::string Text(const std::string& path) { return FindBelow<Label>(Canvas(), path).Text(); }

    /// Whatever is seen of the windows now: near, large enough, and not behind anything.
    void Look(const std::string& where) {
        constexpr float Capitals = 0.727f; // of a font's size
        const Vector3 eyes = Brantor::Session::Current().PlayerCamera()->Transform().Position();
        const auto isShown = [](const SceneObject& element) {
            // Windows that are fading out, or not yet faded in, are left out by their opacity.
            const auto sight = SightOf(element);
            return sight && sight->opacity > 0.5f;
        };
        for (const auto& label : Canvas().Object().FindAllInChildren<Label>()) {
            if (label->Text().empty() || !isShown(label->Object()))
                continue;
            const float distance = glm::distance(label->Transform().Position(), eyes);
            // The length of the matrix's first column is the world size of one canvas unit, which
            // turns sizes on the canvas into sizes in the room.
            const float unit = glm::length(Vector3(label->Transform().WorldMatrix()[0]));
            // Height of the capitals over distance, about the angle they fill. With font size 20
            // and a unit of 0.001 they are 0.0145 high: enough at distance 1, but at 1.25 the
            // ratio is 0.0116 and fails.
            EXPECT_GE(label->FontSize() * unit * Capitals / distance, 0.012f)
                << where << ": " << label->Text();
            EXPECT_GT(distance, 0.6f) << where << ": " << label->Text();
            EXPECT_LT(distance, 1.25f) << where << ": " << label->Text();
        }
        for (const auto& control : Canvas().Object().FindAllInChildren<Selectable>()) {
            if (control->Object().Get<Scrollbar>() || !control->IsUsable() || !isShown(control->Object()))
                continue;
            const Rect area = AsRect(&control->Transform())->LocalRect();
            const float unit = glm::length(Vector3(control->Transform().WorldMatrix()[0]));
            // The shorter side counts, since a long but thin control is hard to hit too.
            EXPECT_GE(std::min(area.width, area.height) * unit, 0.025f)
                << where << ": " << control->Object().Name();
            // Fails when no point can be reached and something covers the control. An element with
            // neither passes, so the message, which is built on failure alone, has a cover to
            // name.
            const Reach reach = ReachOf(control->Object());
            EXPECT_TRUE(reach.point || !reach.cover)
                << where << ": " << control->Object().Name() << " is behind " << reach.cover->Name();
        }
    }

    Scheduler routines;
    // Owned by the test and given back in its destructor.
    ScriptSteps* steps = new ScriptSteps(*runtime);
};

} // namespace

// Ten questions are answered rightly, submitted and looked through again. The quiz is opened by a
// click and not by EnterQuiz, so that the way there is tested with the hands as well.
TEST_P(QuizInHeadsetTest, AnExamIsPassedWithTheHandsAlone) {
    OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
    Do("head 0,1.6,0");
    for (const char* side : {"left ", "right "})
        Do("fingers " + std::string(side) + GetParam());
    Do("hand right -0.032,1.6,0"); // what the eyes see, it points at
    Click("\"Quiz\"");
    // The earlier entries weren't cleared, so the last one is looked at.
    ASSERT_TRUE(WaitUntil([this] { return modules.back() == Brantor::AppModule::Quiz; }));
    RunFor(1);
    Click("\"Main Menu\"");
    Look("Settings");
    Click("SettingsWindow/Header/I0120");

    const std::string choices = "SetupPlace/Setup/Window/Side/Scroll/Choices/";
    for (const char* system : {"\"Skeletal\"", "\"Muscular\"", "\"Heart\""})
        Click(system);
    Drag(choices + "Time/Slider", 0.5f);
    Slider& questions = FindBelow<Slider>(Canvas(), choices + "Questions/Slider");
    // Aims slightly past the place of 10: with a maximum of 50 that is 10.2 / 50 = 0.204 of the
    // width.
    Drag(choices + "Questions/Slider", (10 + 0.2f) / questions.Max());
    questions.SetValue(10); // a pixel may be more than one
    Look("Setup");
    Click("\"Start\"");
    for (int i = 0; i < 10; ++i) {
        WaitForQuestion();
        RunFor(1.2f); // the region comes before the eyes
        // A copy from before the answer. Whether the answer was right is therefore read from the
        // list again below.
        const CurrentAnswerInfo question = Quiz()._questions()[std::size_t(i)];
        std::string pixel;
        // The step gives the place of a part on the screen, or "hidden". The last part that isn't
        // hidden is clicked; one of a pair is enough for a right answer.
        for (const std::string& right : question._Question.CorrectParts()) { // of a pair, one may be behind
            if (const std::string place = Do("part " + right); place != "hidden")
                pixel = place;
        }
        ASSERT_NE(pixel, "") << question._Question.QuestionID;
        Click(pixel);
        Click("\"Apply\"");
        EXPECT_TRUE(Quiz()._questions()[std::size_t(i)]._AnswerIsCorrect) << question._Question.QuestionID;
        Look("Question " + question._Question.QuestionID);
        const AnchoredRect& text = FindBelow<AnchoredRect>(Canvas(), "ExamPlace/Exam/Question");
        // The left end of the text as the camera sees it, x to the side and z ahead. The limit of
        // 0.9 is about 42 degrees to the left: at 1 ahead, 0.8 to the side passes and 0.95
        // doesn't.
        const Vector3 begin = Brantor::Session::Current().PlayerCamera()->Transform().PointToLocal(
            text.PointToWorld({text.LocalRect().x, text.LocalRect().Center().y, 0}));
        EXPECT_LT(-begin.x, 0.9f * begin.z) << "he reads it without turning his head";
        // The tenth question is the last, and the exam is submitted from there.
        if (i < 9)
            Click("\"Next\"");
    }
    Click("\"Submit\"");
    Click("\"Yes\"");
    Look("Results");
    EXPECT_EQ(Text("ResultsPlace/Results/Window/Tiles/Right/Number"), "10");
    Click("\"Question 3\"");
    WaitForQuestion();
    RunFor(1.2f);
    Look("Review");
    Click("\"Exit\"");
    Click("\"Lobby\"");
    WaitForLobby();
    EXPECT_EQ(History().size(), 1u);
}

// The value is both the finger pose in the script and the end of the test's name, so it may hold
// nothing but letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(Hands, QuizInHeadsetTest, testing::Values("controller", "open"),
                         [](const auto& hands) { return std::string(hands.param); });
