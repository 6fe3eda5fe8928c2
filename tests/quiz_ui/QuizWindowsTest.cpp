/*
 * Works the quiz's windows as a user does, on screens of several sizes, and checks what they show.
 * Press finds a point where an element can really be hit and taps there, so a covered button fails
 * the test. Parts of the body are mostly picked directly through Pick, while SeenShare measures
 * how much of them is visible. OpenWindows comes first, then ChooseSystem and StartExam, since
 * there is no Start button before a system is chosen. Tests that hold for all devices run for each
 * of them; the others bring their own device through their fixture.
 */
#include "core/util/HelperFunctions.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/Picking.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Sight.h"
#include "engine/ui/Slider.h"
#include "interaction/camera/CameraController.h"
#include "quiz_ui/QuizReferencies.h"
#include "tests/HitsAlong.h"
#include "tests/quiz/QuizTest.h"
#include "ui/languages/LanguagesController.h"
#include "ui/menu/MenuUIController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ToastMessageUIManager.h"

#include <set>

using namespace Engine;

namespace {

struct Device {
    // Also ends the names of the tests, so it must be letters, digits or underscores.
    const char* name;
    Brantor::ProductType product;
    Vector2 screen;
    float dotsPerInch;
};

/// The windows, worked with mouse or finger: an element that something else covers can't be clicked.
class QuizWindowsTest : public QuizTest, public testing::WithParamInterface<Device> {
protected:
    // The default is evaluated when no device is handed over, which is right for TEST_P alone.
    // Fixtures for TEST_F must pass a device, because they have no parameter to get.
    explicit QuizWindowsTest(const Device& device = GetParam())
        : QuizTest({.size = device.screen, .dotsPerInch = device.dotsPerInch, .drawing = false}),
          _product(device.product) {}

    void OpenWindows() { OpenQuiz({.product = _product, .service = "none"}); }

    static const QuizReferencies& Panels() {
        return *Runtime::Current().Scene().FindComponent<QuizReferencies>();
    }
    // Joins the names of all open panels. A comparison with one name thus also proves that none of
    // the others is open; with none open it is empty.
    static std::string OpenPanel() {
        const QuizReferencies& panels = Panels();
        std::string open;
        for (const Handle<PanelBase>& panel :
             std::initializer_list<Handle<PanelBase>>{panels._MainQuizPanel, panels._QuestionsPanel,
                                                      panels._QuizResultsPanel, panels._QuizAnalyticsPanel})
            open += panel->IsPanelActive() ? panel->Object().Name() : "";
        return open;
    }
    template <class T> static T& Find(const std::string& path) {
        return FindBelow<T>(Panels().Transform(), path);
    }
    static std::string Text(const std::string& path) { return Find<Label>(path).Text(); }

    // If no point of the element can be reached, nothing is tapped and the failure names what
    // covers it.
    void Press(const SceneObject& element) {
        const Reach reach = ReachOf(element);
        ASSERT_TRUE(reach.point) << element.Name() << " is behind "
                                 << (reach.cover ? reach.cover->Name() : "nothing");
        Tap(*reach.point);
        RunFor(0.3f); // windows fade
    }
    void Press(const std::string& path) { Press(Find<AnchoredRect>(path).Object()); }
    // The button's place depends on the layout, so the one in the header is looked for first.
    void PressExit() {
        const std::string inHeader = "Exam/Question/Header/Exit"; // on phones
        Press(Panels().Transform().Find(inHeader) ? inHeader : "Exam/Exit");
    }
    /// The one that shows this text.
    void PressText(const std::string& text) {
        const auto button = ButtonWith(text);
        ASSERT_TRUE(button) << text;
        Press(button->Object());
    }
    // The toggles are named after the system with an "I" in front: "S01" is found as "IS01".
    // Choosing is a press, so the toggle has to be in reach.
    void ChooseSystem(const std::string& id) {
        for (const auto& toggle : Panels()._MainQuizPanel->Object().FindAllInChildren<Toggle>()) {
            if (toggle->Object().Name() == "I" + id)
                return Press(toggle->Object());
        }
        FAIL() << id;
    }
    // Finds the slider by the name of its parent. It throws if there is none, since it must return
    // a reference and FAIL can't be used here; the test then fails with the name.
    static Slider& Amount(const std::string& name) {
        for (const auto& slider : Panels()._MainQuizPanel->Object().FindAllInChildren<Slider>()) {
            if (slider->Transform().Parent()->Object().Name() == name)
                return *slider;
        }
        throw std::runtime_error(name);
    }
    // The amounts are set on the sliders directly, but Start is really pressed. The systems must
    // be chosen before.
    void StartExam(float questions, float minutes) {
        Amount("Questions").SetValue(questions);
        Amount("Time").SetValue(minutes);
        PressText("Start");
        WaitForQuestion();
        RunFor(0.5f);
    }
    // The part is picked without a pointer, whereas the button has to be reachable on the screen.
    void Apply(const std::string& part) {
        Pick(part);
        RunFor(0.1f);
        Press("Exam/Question/Footer/Way/Apply");
    }
    // The text must match as a whole, and its label must be active and in sight. Dialogues and
    // toasts are windows of their own and have to be passed in.
    static bool Says(const std::string& text, const SceneObject& window = Panels().Object()) {
        return std::ranges::any_of(window.FindAllInChildren<Label>(), [&](const auto& label) {
            return label->Text() == text && label->IsActive() && SightOf(label->Object());
        });
    }
    // All five lines in one string, including labels that are switched off, so that two questions
    // can be compared at once.
    static std::string Answers() {
        std::string answers;
        for (const char* line : {"First", "Second", "Third", "Fourth", "Fifth"}) {
            const auto& answer =
                Find<AnchoredRect>(std::string("Exam/Question/Scroll/Content/Answers/") + line).Object();
            answers += answer.FindInChildren<Label>(Inactive::Include)->Text() + "|";
        }
        return answers;
    }
    /// The answers that are marked, and how.
    static std::string Marks() {
        std::string marks;
        for (const char* line : {"First", "Second", "Third", "Fourth", "Fifth"}) {
            const Image& mark =
                Find<Image>(std::string("Exam/Question/Scroll/Content/Answers/") + line + "/Mark");
            // No mark gives '-', a pure green one 'r' and any other colour 'w'. "rw---" is thus a
            // right first line, a wrong second one and three without a mark.
            marks += !mark.IsActive() ? '-' : mark.BaseColor() == Color{0, 1, 0, 1} ? 'r' : 'w';
        }
        return marks;
    }

private:
    Brantor::ProductType _product;
};

constexpr Device Desktop{"Desktop", Brantor::ProductType::windows, {1280, 720}, 96};
constexpr Device Phone{"Phone", Brantor::ProductType::android, {1080, 2340}, 420};

class QuizOnPhone : public QuizWindowsTest {
protected:
    QuizOnPhone() : QuizWindowsTest(Phone) {}

    // Escape stands for the phone's back button. The wait lets a window or dialogue come or go
    // before the next step.
    void GoBack() {
        Feed({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape});
        RunFor(0.5f);
    }
};

/// Where all devices do the same.
class QuizPanelsTest : public QuizWindowsTest {
protected:
    explicit QuizPanelsTest(const Device& device = Desktop) : QuizWindowsTest(device) {}

    /// What can be clicked of these parts, as a share of what they would show if they stood alone.
    static float SeenShare(const std::vector<std::string>& parts) {
        // One ray for each 4 by 4 pixels: an area of 200 by 100 takes 50 * 25 = 1250 rays.
        constexpr float Step = 4; // pixels
        const Camera& camera = *CameraController::s_Instance()->_CameraRef;
        const auto isOfThem = [&parts](const PickHit& hit) {
            return std::ranges::any_of(parts, [&hit](const std::string& id) {
                return hit.collider->Transform().IsWithin(Body().SpawnedObject(id)->Transform());
            });
        };
        // Encloses the corners of all the parts, so a pair is measured together, along with the
        // space between them.
        Box area; // on the screen
        for (const std::string& id : parts) {
            for (const Vector3& corner : BoundsOf(*Body().SpawnedObject(id)).Corners())
                area.Add(camera.WorldToScreen(corner));
        }
        // What lies outside the screen isn't counted. The upper depth is compared with itself and
        // so stays as it is.
        area.low = glm::max(area.low, Vector3(0));
        area.high = glm::min(area.high, Vector3(Runtime::Current().Screen().Size(), area.high.z));
        float whole = 0, seen = 0;
        for (float y = area.low.y; y < area.high.y; y += Step) {
            for (float x = area.low.x; x < area.high.x; x += Step) {
                const std::vector<PickHit> hits = HitsAlong(camera.ScreenToRay({x, y}));
                // A ray counts for the whole if it meets one of the parts at any depth, and as
                // seen if that part is hit first and no window lies above the pixel. With 200 rays
                // through the parts, 40 of them free, the share is 0.2.
                whole += float(std::ranges::any_of(hits, isOfThem));
                seen += float(!hits.empty() && isOfThem(hits[0]) &&
                              !HelperFunctions::IsPointerOverUIElement(
                                  Runtime::Current().Pointing().HitsAt(Vector2(x, y)), InterfaceLayer));
            }
        }
        // If no ray meets the parts, this gives 0 and not a division by zero.
        return seen / std::max(whole, 1.0f);
    }
    void ExpectAnswersInSight(float leastShare);
};

// Half the width of the desktop's screen at the same height, which leaves the model less room
// beside the windows.
class QuizInHalfScreen : public QuizPanelsTest {
protected:
    QuizInHalfScreen() : QuizPanelsTest({"HalfScreen", Brantor::ProductType::windows, {640, 720}, 96}) {}
};

} // namespace

// Five questions: the first, second and fourth end right, the third wrong and the fifth
// unanswered. That makes 3 right and 2 wrong, as an open question counts as wrong. After the
// restart the result must still be in the history.
TEST_P(QuizWindowsTest, AnExamIsTakenReviewedAndKept) {
    OpenWindows();
    EXPECT_EQ(OpenPanel(), "Setup");
    EXPECT_FALSE(ButtonWith("Start"));
    ChooseSystem("S01");
    ChooseSystem("S04");
    EXPECT_EQ(Amount("Time").Value(), 1);
    StartExam(5, 10);
    EXPECT_EQ(OpenPanel(), "Exam");
    const auto& exam = Quiz()._questions();
    for (std::size_t i = 0; i < 4; ++i) {
        const QuizXml::XmlQuestion& question = exam[i]._Question;
        EXPECT_EQ(Text("Exam/Question/Header/Count"), "Question " + std::to_string(i + 1) + "/5");
        // The first distractor is the right answer, so the second is a wrong one. It is applied
        // first, and then corrected except in the third question; the last answer applied is the
        // one that counts.
        Apply(question.Distractors[1]);
        if (i != 2)
            Apply(question.CorrectParts().front());
        const std::string answers = Answers();
        // Back must bring the same answers in the same order, while the neighbouring question
        // shows others. The last step leaves the loop at the next question.
        for (const char* way : {"Next", "Back", "Next"}) {
            Press(std::string("Exam/Question/Footer/Way/") + way);
            WaitForQuestion();
            EXPECT_EQ(Answers() == answers, way == std::string("Back"));
        }
    }
    // A part that is merely picked is no answer yet, hence the 1 in the dialogue.
    Pick(exam[4]._Question.CorrectParts().front()); // without applying it
    Press("Exam/Question/Footer/Settings/End/Submit");
    EXPECT_TRUE(Says("Submit your answers?\nNot answered: 1", DialogueUIManager::Instance()->Object()));
    PressText("Yes");
    EXPECT_EQ(OpenPanel(), "Results");
    EXPECT_EQ(Text("Results/Window/Header/Title"), "Results");
    EXPECT_EQ(Text("Results/Window/Tiles/Right/Number"), "3");
    EXPECT_EQ(Text("Results/Window/Tiles/Wrong/Number"), "2");
    const auto rows = Find<AnchoredRect>("Results/Window/Scroll/Rows").Children();
    ASSERT_EQ(rows.size(), 5u);

    Press(rows[2]->Object());
    WaitForQuestion();
    RunFor(0.5f);
    EXPECT_EQ(OpenPanel(), "Exam");
    // In the review the right answer comes first and the user's wrong one second. The question
    // before was corrected in time and so has a single mark.
    EXPECT_EQ(Marks(), "rw---");
    EXPECT_EQ(Text("Exam/Question/Scroll/Content/Rationale/Text"), exam[2]._Question.Rationale);
    EXPECT_FALSE(Find<Button>("Exam/Question/Footer/Settings/End/Submit").IsActive());
    Press("Exam/Question/Footer/Way/Back");
    WaitForQuestion();
    EXPECT_EQ(Marks(), "r----");

    PressExit();
    EXPECT_EQ(OpenPanel(), "Setup");
    // Leaving the review clears the chosen systems, so there is nothing to start.
    EXPECT_FALSE(ButtonWith("Start"));
    EXPECT_FALSE(Amount("Questions").IsUsable());

    Restart();
    OpenWindows();
    const std::vector<XmlHistoryResult> history = History();
    ASSERT_EQ(history.size(), 1u);
    EXPECT_EQ(history[0].ResultScore, "3 / 5");
}

// Follows the hints through an exam of two questions: first pick, then apply, then change if
// wanted. In the review the same places tell the result, and the time limit is gone.
TEST_P(QuizWindowsTest, ItSaysWhatToDoNextAndHowLongThereIs) {
    constexpr const char *ToPick = "Choose the part in the model", *ToApply = "Press Apply to answer",
                         *Saved = "Answer saved", *Answered = "Answered. Choose another part to change it";
    const std::string apply = "Exam/Question/Footer/Way/Apply", next = "Exam/Question/Footer/Way/Next",
                      answers = "Exam/Question/Scroll/Content/Answers";
    const auto progress = [] { return Text("Exam/Question/Footer/Message"); };
    OpenWindows();
    const SceneObject& toast = ToastMessageUIManager::Instance()->Object();
    EXPECT_TRUE(Says("Choose one or more systems"));
    ChooseSystem("S01");
    EXPECT_TRUE(Says("Choose the number of questions"));
    StartExam(2, 3);
    EXPECT_TRUE(Says("/ 3 min"));
    EXPECT_TRUE(Says(ToPick));
    Press(apply);
    EXPECT_EQ(progress(), ToPick) << "still";
    // Tapping the answers' text picks nothing; it brings the hint up as a toast.
    Press(answers);
    EXPECT_TRUE(Says(ToPick, toast)) << "the texts are no buttons";
    // Waits the toast out, so that the later checks don't meet it.
    RunFor(4); // it goes

    const std::string answer = Quiz()._questions()[0]._Question.CorrectParts().front();
    Pick(answer);
    EXPECT_EQ(progress(), ToApply);
    Press(apply);
    EXPECT_TRUE(Says(Saved));
    EXPECT_FALSE(Find<Button>(apply).IsUsable()) << "it is applied";
    RunFor(0.5f);
    EXPECT_TRUE(Says(Answered));
    Press(next);
    WaitForQuestion();
    EXPECT_EQ(progress(), ToPick);
    Pick(Quiz()._questions()[1]._Question.CorrectParts().front());
    // With two questions, Next leads from the second back to the first, which has its answer
    // applied. The second stays unanswered, as the review shows below.
    Press(next); // without applying it
    WaitForQuestion();
    EXPECT_EQ(progress(), Answered);

    // Ends the exam without the dialogue and opens the first question's review straight away.
    Quiz().EndExam();
    Quiz().ShowQuizResults(Quiz()._questions()[0]);
    WaitForQuestion();
    RunFor(0.3f);
    EXPECT_TRUE(Says("1 right of 2"));
    EXPECT_FALSE(Says("/ 3 min"));
    // The window shows the part's name in the user's language, so the ID is translated in the same
    // way.
    EXPECT_TRUE(Says("Your answer: " + Languages::Translated(answer)));
    Press(next);
    WaitForQuestion();
    EXPECT_TRUE(Says("Not answered"));
    Press(answers);
    EXPECT_FALSE(toast.IsActive()) << "there is nothing to pick any more";
}

// Someone who clicks through the questions shouldn't have to follow the button, although the
// window's height changes with the text. Checked once during the exam and once in the review.
TEST_P(QuizWindowsTest, NextStaysBelowThePointer) {
    OpenWindows();
    ChooseSystem("S01");
    StartExam(8, 3);
    const auto area = [](const char* part) { return AreaOnScreen(Find<AnchoredRect>(part).Object()); };
    for (const bool isReview : {false, true}) {
        if (isReview) {
            Quiz().EndExam();
            Quiz().ShowQuizResults(Quiz()._questions()[0]);
        }
        // Empty at the start of each round, so the first question is compared with itself. After
        // that, each one is compared with the one before it and may differ by less than a pixel.
        std::optional<Rect> next;
        std::set<int> heights;
        for (std::size_t i = 0; i < Quiz()._questions().size(); ++i) {
            WaitForQuestion();
            RunFor(0.5f);
            const Rect now = area("Exam/Question/Footer/Way/Next"), window = area("Exam/Question");
            EXPECT_LT(glm::distance(now.Position(), next.value_or(now).Position()), 1)
                << (isReview ? "answer " : "question ") << i;
            // The window may grow, but neither below the lower edge of the screen nor above the
            // upper one.
            EXPECT_GE(window.y, 0);
            EXPECT_LE(window.Top(), Runtime::Current().Screen().Size().y);
            next = now;
            heights.insert(int(window.height));
            Quiz().NextQuestion();
        }
        // At least two heights must occur, or else the button would keep its place merely because
        // the window never changes.
        EXPECT_GT(heights.size(), 1u) << "none has more room than it needs";
    }
}

// Takes an exam with as many questions as all 14 systems allow, and measures the right parts of
// each question as it opens. The IDs have two digits: 9 gives "S09" and 10 gives "S10".
void QuizPanelsTest::ExpectAnswersInSight(float leastShare) {
    OpenWindows();
    for (int system = 1; system <= 14; ++system)
        ChooseSystem((system < 10 ? "S0" : "S") + std::to_string(system));
    StartExam(Amount("Questions").Max(), 100);
    std::set<std::string> asked; // some come under several systems
    // Goes through a copy, since picking and moving on work on the quiz's own list.
    for (const CurrentAnswerInfo& entry : std::vector(Quiz()._questions())) {
        const QuizXml::XmlQuestion& question = entry._Question;
        Pick(question.Distractors[1]); // what hides it covers none of the answers
        RunFor(0.5f);
        // A question that comes again isn't measured twice, but Next is still called for it, so
        // the loop stays level with the exam.
        if (asked.insert(question.QuestionID).second)
            EXPECT_GT(SeenShare(question.CorrectParts()), leastShare)
                << question.QuestionID << ": " << question.TextDistractorCorrect();
        Next();
    }
}

// The least share is higher here than in half a screen, where 0.09 is enough.
TEST_F(QuizPanelsTest, EachAnswerIsSeenWhereItsQuestionOpens) { ExpectAnswersInSight(0.13f); }
TEST_F(QuizInHalfScreen, EachAnswerIsSeenAboveTheQuestion) { ExpectAnswersInSight(0.09f); }

// Each TEST_P of QuizWindowsTest runs on these three, the fixtures derived from it on the device
// they pass themselves.
INSTANTIATE_TEST_SUITE_P(Devices, QuizWindowsTest,
                         testing::Values(Desktop,
                                         Device{"Tablet", Brantor::ProductType::android, {1280, 800}, 160},
                                         Phone),
                         [](const auto& device) { return std::string(device.param.name); });

// The clock stands still while the dialogue asks. Of the one minute 30 seconds are used, the 40
// under the dialogue don't count, and 31 more make 61, so the time is up. The second half leaves
// an exam early, while a model may still be loading.
TEST_F(QuizPanelsTest, AnExamEndsWithItsTimeOrIsLeft) {
    OpenWindows();
    ChooseSystem("S01");
    StartExam(3, 1);
    RunFor(30);
    Press("Exam/Question/Footer/Settings/End/Submit");
    RunFor(40);
    PressText("No");
    EXPECT_EQ(OpenPanel(), "Exam");
    RunFor(31);
    EXPECT_EQ(OpenPanel(), "Results");
    EXPECT_EQ(Text("Results/Window/Tiles/Time/Number"), "01");
    EXPECT_EQ(Text("Results/Window/Header/Title"), "The time is up");
    Press("Results/Window/Back");
    EXPECT_EQ(OpenPanel(), "Setup");

    // The choice was cleared by the first exam and has to be made again.
    ChooseSystem("S01");
    Amount("Questions").SetValue(2);
    PressText("Start");
    Quiz().NextQuestion(); // while the first one's model may still be on its way
    WaitForQuestion();
    PressExit();
    // Time for a late model to arrive; it must not bring the exam back.
    RunFor(2);
    EXPECT_EQ(OpenPanel(), "Setup");
    EXPECT_EQ(Module().QuizModule, QuizModules::SelectQuiz);
    // Neither the exam whose time ran out without an answer nor the one left through Exit is kept.
    EXPECT_TRUE(History().empty());
}

// The first step back opens the dialogue and the second closes it as a "No", so the exam goes on.
// After "Yes" the exam is in the history as soon as the results show, and one more step back leads
// to the setup.
TEST_F(QuizOnPhone, GoingBackAsksBeforeAnExamEnds) {
    OpenWindows();
    ChooseSystem("S01");
    StartExam(2, 1);
    GoBack();
    GoBack(); // the question is answered with "No"
    EXPECT_EQ(OpenPanel(), "Exam");
    EXPECT_EQ(Module().QuizModule, QuizModules::Exam);
    GoBack();
    PressText("Yes");
    EXPECT_EQ(OpenPanel(), "Results");
    EXPECT_EQ(History().size(), 1u);
    GoBack();
    EXPECT_EQ(OpenPanel(), "Setup");
}

// The number of questions on offer depends on the systems and on the difficulty. The slider has to
// follow when a filter leaves fewer than were chosen.
TEST_F(QuizPanelsTest, TheChoiceFollowsTheQuestionsThereAre) {
    OpenWindows();
    Press("Setup/Window/Header/Functions/I0065");
    EXPECT_TRUE(MenuUIController::Instance()->IsPanelActive());
    MenuUIController::Instance()->OnCloseButtonClicked();
    EXPECT_FALSE(MenuUIController::Instance()->IsPanelActive());
    RunFor(0.3f);

    ChooseSystem("S01");
    // The most questions for this system before the difficulty narrows them down.
    const float all = Amount("Questions").Max();
    Amount("Questions").SetValue(all);
    EXPECT_TRUE(ButtonWith("Start"));
    EXPECT_FALSE(Find<Toggle>("Setup/Window/Header/Functions/I0065").IsUsable());
    Panels()._MainQuizPanel->Object().FindInChildren<Dropdown>()->SetValue(1);
    // The slider stood at its maximum, so it must come down with it and now show the new one.
    EXPECT_LT(Amount("Questions").Value(), all);
    EXPECT_EQ(Text("Setup/Window/Side/Scroll/Choices/Questions/Value"),
              std::to_string(int(Amount("Questions").Max())));

    // Switches the written answers off; the exam started next must not show them.
    Press("Setup/Window/Side/Scroll/Choices/ShowChoices/I0013");
    StartExam(1, 5);
    EXPECT_FALSE(Find<AnchoredRect>("Exam/Question/Scroll/Content/Answers").Object().IsActive());
    PressExit();
    // The menu's toggle is locked while systems are chosen and free again once leaving has cleared
    // them. The difficulty, in contrast, keeps its value.
    EXPECT_TRUE(Find<Toggle>("Setup/Window/Header/Functions/I0065").IsUsable());
    EXPECT_EQ(Panels()._MainQuizPanel->Object().FindInChildren<Dropdown>()->Value(), 1);
}

// The statistics are opened by calling the handler, and left by a real press. They must list one
// row for each system that the body knows.
TEST_F(QuizPanelsTest, TheStatisticsLeadBackToTheChoice) {
    OpenWindows();
    Panels()._MainQuizPanel->OnStatistics();
    RunFor(0.3f);
    EXPECT_EQ(OpenPanel(), "Statistics");
    EXPECT_EQ(Find<AnchoredRect>("Statistics/Window/Systems/Rows").Children().size(),
              Body()._systemInfos.Size());
    Press("Statistics/Window/Header/I0120");
    EXPECT_EQ(OpenPanel(), "Setup");
}
