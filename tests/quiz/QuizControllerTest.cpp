/*
 * Plays whole quizzes against the real controller, with bodies, parts and questions loaded through
 * QuizTest. A test opens the quiz, begins an exam from chosen systems, picks parts as a user
 * would, and then reads the controller, the highlighted parts and the history file. Questions
 * appear with a delay, so tests wait for them before they answer. Time passes only through
 * RunFor() and the waiting helpers, which makes the countdown predictable.
 */
#include "quiz/QuizController.h"

#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/CameraController.h"
#include "tests/quiz/QuizTest.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>
#include <stdexcept>

using namespace Engine;
using Brantor::Session;
using Languages::LanguagesController;

using Ids = std::vector<std::string>;

namespace {

class QuizControllerTest : public QuizTest {
protected:
    static std::filesystem::path HistoryFile() {
        return std::filesystem::path(Session::Current()._UserPath) / "QuizHistory";
    }
    // The part has to be spawned, as the object is used without a check.
    static bool IsLit(const std::string& id) {
        return Body().SpawnedObject(id)->Get<MeshRenderer>()->Float("_EnableHighlight") > 0;
    }
    /// An exam of all that is asked about a system.
    void BeginWhole(const std::string& system) {
        int available = 0;
        // The handler is added before the system, or it would miss the count. It refers to a local
        // variable and so has to go before this method returns; Clear() also removes handlers that
        // a test added to this event earlier.
        Quiz().OnSelectedSystemsUpdated.Add([&](int count) { available = count; });
        Quiz().AddSystem(system);
        Quiz().OnSelectedSystemsUpdated.Clear();
        Begin({}, available, 10);
    }
    /// The first one for which parts like these are right.
    template <class Condition> static const CurrentAnswerInfo& QuestionFor(Condition&& isMeant) {
        const auto& exam = Quiz()._questions();
        const auto found = std::ranges::find_if(exam, [&](const CurrentAnswerInfo& question) {
            return isMeant(question._Question.CorrectParts());
        });
        if (found == exam.end())
            throw std::runtime_error("There is no such question");
        // This refers to the entry in the exam itself, so a test sees _AnswerIsCorrect change
        // after answering. It is good for as long as the exam keeps its list of questions.
        return *found;
    }
};

} // namespace

TEST_F(QuizControllerTest, ASubmittedExamIsJudgedAndKept) {
    OpenQuiz();
    // An unfinished tag stands where the history belongs. It must not keep the new result from
    // being stored, so the file ends up under another name and the history begins with a single
    // entry.
    ASSERT_TRUE(WriteFile(HistoryFile(), "<DataListOfXml"));
    int ended = 0;
    std::vector<int> shown;
    Quiz().OnExamEnded.Add([&] { ++ended; });
    Quiz().OnQuestionSelected.Add(
        [&](const CurrentAnswerInfo& question) { shown.push_back(question._CurrentIndex); });
    Begin({"S01", "S04"}, 5, 10);
    // Each of the four questions first gets a wrong answer, and the first three then get a right
    // one that replaces it. The fourth stays wrong and the fifth has no answer, hence "3 / 5".
    for (int i = 0; i < 4; ++i) {
        const QuizXml::XmlQuestion& question = Quiz()._questions()[std::size_t(i)]._Question;
        AnswerWith(question.Distractors[1]);
        if (i < 3)
            AnswerWith(question.CorrectParts().back());
        RunFor(10);
        Next();
    }
    Quiz().ApplyAnswer(); // nothing is picked
    Next();               // round to the first
    EXPECT_EQ(shown, (std::vector<int>{1, 2, 3, 4, 5, 1}));
    // The runs come to 4 × 10 + 120 = 160 seconds, of which the history counts the full minutes:
    // 2.
    RunFor(120);

    EXPECT_TRUE(Quiz().Submit());
    EXPECT_TRUE(Quiz().Submit()); // a second click
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(Module().QuizModule, QuizModules::Result);
    EXPECT_EQ(Quiz().RightAnswers(), 3);
    const std::vector<XmlHistoryResult> history = History();
    ASSERT_EQ(history.size(), 1u);
    EXPECT_EQ(history[0].ResultScore, "3 / 5");
    EXPECT_EQ(history[0].ResultCompletionTime, "Finished in 02 min");
    ASSERT_EQ(history[0].ResultQuestions.size(), 5u);
    EXPECT_EQ(history[0].ResultQuestions[3].AnswerText, Quiz()._questions()[3]._Question.Distractors[1]);
    const std::string file = *ReadFile(HistoryFile());
    // Both searches end at the same place if the first such tag has no attributes, as a text that
    // is present should be written.
    EXPECT_EQ(file.find("<AnswerText"), file.find("<AnswerText>"));
    EXPECT_FALSE(history[0].ResultQuestions[4].AnswerText);
    EXPECT_FALSE(TakeErrors().empty()); // about the damaged file, which is kept
    EXPECT_TRUE(std::filesystem::exists(HistoryFile().string() + ".damaged"));

    Quiz().ReturnToMainPanel();
    // An exam submitted without an answer is kept too, next to the earlier one.
    Begin({"S01"}, 1, 10);
    EXPECT_TRUE(Quiz().Submit());
    EXPECT_EQ(History().size(), 2u);
}

TEST_F(QuizControllerTest, TheTimeRunsOutAndWaitsForQuestionsToTheUser) {
    OpenQuiz();
    int ended = 0;
    Quiz().OnExamEnded.Add([&] { ++ended; });
    Begin({"S01"}, 2, 1);
    // Beginning the exam has already used up some time; subtracting it puts the timer at 40 of its
    // 60 seconds.
    RunFor(40 - float(Quiz().timer));
    Module().QuizModule = QuizModules::Result; // "Submit?"
    // If the timer went on behind the "Submit?" panel, it would reach 70 and end the exam. As it
    // stands still, the next 19.5 seconds lead to 59.5, shown as 59, and one more passes the
    // minute.
    RunFor(30);
    Module().QuizModule = QuizModules::Exam;
    RunFor(19.5f);
    EXPECT_EQ(Quiz().timerinminutesandseconds, "00 : 59");
    EXPECT_EQ(ended, 0);
    RunFor(1);
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(Module().QuizModule, QuizModules::Result);
    EXPECT_EQ(Quiz().timerinminutestext, "01");
    EXPECT_FALSE(std::filesystem::exists(HistoryFile()));
    EXPECT_TRUE(Quiz().Submit());
    // An exam that ran out of time isn't kept, not even when Submit() is called afterwards.
    EXPECT_FALSE(std::filesystem::exists(HistoryFile()));
}

TEST_F(QuizControllerTest, WhatWasLeftDoesntComeBack) {
    OpenQuiz();
    int shown = 0;
    Quiz().OnQuestionSelected.Add([&](const CurrentAnswerInfo&) { ++shown; });
    Quiz().AddSystem("S01");
    Quiz()._SelectedTime = 1;
    Quiz().CreateQuiz(3);
    Quiz().StartQuiz();
    // The quiz is left right after the start, while its first question is still on the way. That
    // question must not appear later or bring the exam panel back.
    Quiz().ReturnToMainPanel();
    WaitForQuestion();
    RunFor(2);
    EXPECT_EQ(shown, 0);
    EXPECT_EQ(Module().QuizModule, QuizModules::SelectQuiz);

    Quiz().CreateQuiz(1); // nothing is chosen any more
    EXPECT_TRUE(Quiz()._questions().empty());
    // Starting an exam without questions leaves the panel as it is.
    Quiz().StartQuiz();
    RunFor(1);
    EXPECT_EQ(Module().QuizModule, QuizModules::SelectQuiz);
}

TEST_F(QuizControllerTest, TheChoiceDecidesWhatCanBeDrawn) {
    OpenQuiz();
    // Starts at -1 because 0 is a real result at the end of the test, so an event that never came
    // can't pass for it.
    int available = -1;
    Quiz().OnSelectedSystemsUpdated.Add([&](int count) { available = count; });
    const auto countOf = [](const char* system, const char* difficulty) {
        int count = 0;
        for (const QuizXml::XmlQuestion& question : Module()._quiz().Questions)
            count += question.Difficulty == difficulty &&
                     std::ranges::find(question.BodySystemIDs, system) != question.BodySystemIDs.end();
        return count;
    };
    // A question listed under both systems is counted twice in this sum, and the controller is
    // expected to count it the same way. The questions name a system N03000000 where AddSystem()
    // takes S03.
    const int both = countOf("N03000000", "2") + countOf("N15000000", "2"); // some are listed under both
    Quiz().AddSystem("S03");
    Quiz().AddSystem("S15");
    EXPECT_GT(available, both);
    Quiz().SetDifficultyLevel(2);
    EXPECT_EQ(available, both);
    Quiz().RemoveSystem("S15");
    EXPECT_EQ(available, countOf("N03000000", "2"));
    // Asking for one question too many gives an empty exam, not a smaller one.
    Quiz().CreateQuiz(available + 1);
    EXPECT_TRUE(Quiz()._questions().empty());
    Quiz().RemoveSystem("S03");
    EXPECT_EQ(available, 0);
}

TEST_F(QuizControllerTest, PartsArePickedHiddenAndShownAgain) {
    OpenQuiz();
    Begin({"S01"}, 2, 10);
    const auto& parts = Body()._SpawnedParts;
    const std::string first = parts.begin()->first, second = std::next(parts.begin())->first;
    const auto isSeen = [](const std::string& id) { return Body().SpawnedObject(id)->IsActive(); };
    int changes = 0;
    Quiz().OnSelectionChange.Add([&] { ++changes; });
    Pick(first);
    Quiz().Hide(true);
    Pick(second);
    // Picking the second part takes the light from the first, and IsSelectedPartHidden() now
    // speaks of the second, although the first is still hidden.
    EXPECT_FALSE(IsLit(first));
    EXPECT_TRUE(IsLit(second));
    EXPECT_FALSE(Quiz().IsSelectedPartHidden());
    Quiz().Hide(true);
    EXPECT_TRUE(Quiz().IsSelectedPartHidden());
    EXPECT_FALSE(isSeen(first) || isSeen(second));
    // The picks and hidings so far may have been reported as well, so the count starts anew for
    // the one step back.
    changes = 0;
    Quiz().Back();
    EXPECT_EQ(changes, 1);
    EXPECT_FALSE(Quiz().IsSelectedPartHidden());
    // One step takes back the latest hiding alone; the first part needs further steps.
    EXPECT_TRUE(isSeen(second) && !isSeen(first));
    Quiz().Back();
    Quiz().Back();
    EXPECT_TRUE(isSeen(first));
    Body().SpawnedObject(second)->Get<ISelectable>()->OnDeselect(false); // a second tap
    EXPECT_EQ(QuizSelectablePart::S_SelectedPart()->_Id(), second);

    // Submitting clears the selection, and from then on a pick has no effect.
    EXPECT_TRUE(Quiz().Submit());
    EXPECT_FALSE(QuizSelectablePart::S_SelectedPart());
    Pick(first);
    EXPECT_FALSE(QuizSelectablePart::S_SelectedPart());
}

TEST_F(QuizControllerTest, APieceOfTheRightPartIsRight) {
    OpenQuiz();
    BeginWhole("S01");
    const Ids mandible = {"N01130010"};
    // The whole list is compared, so a question for which the mandible is one of several right
    // parts doesn't match.
    const CurrentAnswerInfo& question = QuestionFor([&](const Ids& right) { return right == mandible; });
    // _CurrentIndex counts from 1, so the third question takes two steps and the first none.
    for (int i = 1; i < question._CurrentIndex; ++i)
        Quiz().NextQuestion(); // the last one counts
    WaitForQuestion();
    AnswerWith("N01130011");
    EXPECT_TRUE(question._AnswerIsCorrect);
}

TEST_F(QuizControllerTest, AnAnswerStaysLitWhileNothingElseIsPicked) {
    OpenQuiz();
    BeginWhole("S01");
    const std::string whole = "N01130010", piece = "N01130011"; // the mandible
    const CurrentAnswerInfo& question = QuestionFor([&](const Ids& right) { return right == Ids{whole}; });
    for (int i = 1; i < question._CurrentIndex; ++i)
        Quiz().NextQuestion();
    WaitForQuestion();
    AnswerWith(whole);
    Quiz().NextQuestion();
    WaitForQuestion();
    // The other question may show a model without this part, so it is asked whether the part is
    // there before its light is read.
    EXPECT_TRUE(!Body().SpawnedObject(whole) || !IsLit(whole)) << "it answers another question";
    Quiz().PreviousQuestion();
    WaitForQuestion();
    // Nothing is selected, so the light comes from the stored answer, and it covers the pieces of
    // the answered part too.
    EXPECT_FALSE(QuizSelectablePart::S_SelectedPart());
    EXPECT_TRUE(IsLit(whole) && IsLit(piece));

    Pick(piece);
    EXPECT_TRUE(!IsLit(whole) && IsLit(piece));
    EXPECT_FALSE(Quiz().CanApplyAnswer()) << "the question asks for the whole one";
    // Once the other pick is gone, the light returns to the stored answer.
    QuizSelectablePart::DeselectSelectedPart();
    EXPECT_TRUE(IsLit(whole) && IsLit(piece));
}

TEST_F(QuizControllerTest, AReviewLightsAllRightPartsAndFadesTheRest) {
    OpenQuiz();
    BeginWhole("S03");
    EXPECT_TRUE(Quiz().Submit());
    // Two right parts show that a review lights the whole list and not just the first of them.
    const CurrentAnswerInfo& pair = QuestionFor([](const Ids& right) { return right.size() == 2; });
    int reviewed = 0;
    Quiz().OnAnswerSelected.Add(
        [&](const CurrentAnswerInfo& question) { reviewed = question._CurrentIndex; });
    Quiz().ShowQuizResults(pair);
    WaitForQuestion();
    RunFor(3); // the camera glides
    EXPECT_EQ(reviewed, pair._CurrentIndex);
    const Camera& camera = *CameraController::s_Instance()->_CameraRef;
    const Ids right = pair._Question.CorrectParts();
    for (const auto& [id, part] : Body()._SpawnedParts) {
        const bool isRight = std::ranges::find(right, id) != right.end();
        EXPECT_EQ(IsLit(id), isRight) << id;
        EXPECT_EQ(part->_Fade(), !isRight) << id;
        const Vector3 place = camera.WorldToScreen(BoundsOf(*part->_PartObject).Center());
        // Parts that aren't right may lie outside the picture; the camera has to bring the centre
        // of each right one into it.
        EXPECT_TRUE(!isRight || Rect(0, 0, 1280, 720).Contains(Vector2(place))) << id;
    }
    Next();
    // After the last question comes the first: of 7 questions, number 7 gives 7 % 7 + 1 = 1 and
    // number 3 gives 4.
    EXPECT_EQ(reviewed, pair._CurrentIndex % int(Quiz()._questions().size()) + 1);
}

TEST_F(QuizControllerTest, HandsTakePartsOutOfTheModelAndPutThemBack) {
    OpenQuiz({.product = Brantor::ProductType::vr_windows, .service = "none"});
    Begin({"S01"}, 2, 10);
    // The place is recorded below and is what later distances are measured from, so the model has
    // to be at rest first.
    RunFor(2); // the model glides to its place
    const std::string id = Body()._SpawnedParts.begin()->first;
    const Handle<SceneObject> object = Body().SpawnedObject(id);
    const Vector3 place = object->Transform().LocalPosition();
    // Local distances are multiplied by the scale of the holder to compare them with the way the
    // hand went in the world.
    const float enlarged = Module()._ModelHolder->Transform().LocalScale().x;
    SceneObject& hand = Scene().Create("Hand");
    // Grabs the part with the hand at the origin, moves the hand and lets go; the last second
    // leaves time to glide back. The result is the distance from the original place, so a second
    // move is only comparable if the first ended there, as the short one does.
    const auto move = [&](const Vector3& way) {
        hand.Transform().SetPosition(Vector3(0));
        object->Get<IGrabbable>()->OnGrab(hand.Transform());
        hand.Transform().SetPosition(way);
        RunFor(0.2f);
        object->Get<IGrabbable>()->OnGrabRelease();
        RunFor(1);
        return enlarged * glm::distance(object->Transform().LocalPosition(), place);
    };
    EXPECT_LT(move({0.05f, 0, 0}), 1e-4f); // so near that it belongs there
    EXPECT_NEAR(move({0.5f, 0, 0}), 0.5f, 1e-3f);
    EXPECT_EQ(Body().GetPartState(id)->_PartStateData()->_LocalPositon, object->Transform().LocalPosition());
    // The next question comes while the part is still held. Either the part is gone with the old
    // model, which empties the handle, or it has to be back in its place.
    object->Get<IGrabbable>()->OnGrab(hand.Transform());
    Quiz().NextQuestion();
    RunFor(2);
    EXPECT_TRUE(!object || glm::distance(object->Transform().LocalPosition(), place) < 1e-4f);

    Module().QuizModule = QuizModules::Result;
    if (const Handle<SceneObject> other = Body()._SpawnedParts.begin()->second->_PartObject) {
        // Outside the exam panel a grab must not take hold.
        other->Get<IGrabbable>()->OnGrab(hand.Transform());
        EXPECT_FALSE(other->Get<IGrabbable>()->_IsGrabed());
    }
}

TEST_F(QuizControllerTest, QuestionsFollowTheLanguageWhileTheQuizIsOpen) {
    OpenQuiz();
    const std::size_t english = Module()._quiz().Questions.size();
    EXPECT_GT(english, 100u);
    const auto& languages = LanguagesController::Languages();
    const auto german =
        std::ranges::find(languages, "German", [](const auto& l) { return l->LanguageName(); });
    ASSERT_NE(german, languages.end());
    // There is no file with German questions yet, so the ones already loaded have to stay.
    LanguagesController::Instance()->SetPrimaryLanguage(**german, true);
    EXPECT_EQ(Module()._quiz().Questions.size(), english); // they haven't been fetched
    ASSERT_TRUE(WriteFile((*german)->QuizFile(), "<Questions/>"));
    // Choosing the same language again reads its file anew; the list in it is empty, which tells
    // it from the English one that was kept before.
    LanguagesController::Instance()->SetPrimaryLanguage(**german, true);
    EXPECT_TRUE(Module()._quiz().Questions.empty());

    LeaveQuiz();
    ASSERT_TRUE(WriteFile((*german)->QuizFile(), "damaged")); // reading it would be logged
    LanguagesController::Instance()->SetPrimaryLanguage(**german, true);
}
