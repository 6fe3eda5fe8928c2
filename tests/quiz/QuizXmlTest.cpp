/*
 * Checks how the quiz reads its questions from XML text and turns a difficulty's text into a
 * level. The tests share one complete question, and broken inputs are made from it by replacing a
 * piece. They work on strings alone and need no running application.
 */
#include "quiz/QuizXml.h"

#include "engine/Log.h"
#include "engine/Text.h"
#include "quiz/QuizController.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

// A complete question with the cases that matter: two right parts, an escaped sign and bold tags
// in the stem, an empty third distractor, and no lead at all. The reader must take the missing
// lead as empty, while a missing rationale makes the question incomplete.
const std::string Whole = "<Question><QuestionID>7</QuestionID><RegionalID>03Arm</RegionalID>"
                          "<BodySystemID>N01000000, N04000000</BodySystemID><QuestionStem>A &lt; "
                          "<b>B</b>.</QuestionStem><DistractorCorrect>N1, N2</DistractorCorrect>"
                          "<Distractor1>N3</Distractor1><Distractor2>N4</Distractor2><Distractor3/>"
                          "<TextDistractorCorrect>Both</TextDistractorCorrect><TextDistractor1>Three"
                          "</TextDistractor1><Difficulty>2</Difficulty><Rationale>So.</Rationale></Question>";

} // namespace

// Reading stops at the first broken question and keeps those before it, with one complaint. In the
// fourth case the second of three questions lacks its rationale, so 1 is kept although the third
// is complete. Unknown elements between questions are passed over, and a root without questions is
// no error, but an empty text is.
TEST(QuizXml, ReadsQuestionsUpToTheFirstThatIsntWhole) {
    const struct {
        std::string text;
        std::size_t questions;
        int complaints;
    } cases[] = {
        {"<Questions>" + Whole + "<Note>?</Note>" + Whole + "</Questions>", 2, 0},
        {"<Any/>", 0, 0},
        {"", 0, 1},
        {"<Q>" + Whole + Replaced(Whole, "<Rationale>So.</Rationale>", "") + Whole + "</Q>", 1, 1},
        {"<Q>" + Whole + Whole + "<Question><QuestionID>9</QuestionID><Ration", 2, 1},
        {"<Q>" + Whole + Whole + Replaced(Whole, "</Rationale>", "</Reason>") + Whole + "</Q>", 2, 1},
    };
    for (const auto& [text, questions, complaints] : cases) {
        int errors = 0;
        // Counts messages of all levels. The sink refers to the local counter, so it is taken away
        // again before the counter goes out of scope.
        Log::SetSink([&](Log::Level, const std::string&) { ++errors; });
        QuizXml quiz;
        quiz.LoadQuestionsXml(text);
        Log::SetSink({});
        EXPECT_EQ(quiz.Questions.size(), questions) << text;
        EXPECT_EQ(errors, complaints) << text;
    }
}

TEST(QuizXml, KeepsTextsAsTheyAre) {
    QuizXml quiz;
    quiz.LoadQuestionsXml("<Questions>" + Whole + "</Questions>");
    ASSERT_EQ(quiz.Questions.size(), 1u);
    const QuizXml::XmlQuestion& question = quiz.Questions[0];
    // The list is split at the comma alone, so the second ID keeps its leading space. CorrectParts
    // below gives its parts without it.
    EXPECT_EQ(question.BodySystemIDs, (std::vector<std::string>{"N01000000", " N04000000"}));
    EXPECT_EQ(question.SelectedCategory(), "N01000000");
    EXPECT_EQ(question.QuestionStem, "A < B.");
    EXPECT_EQ(question.QuestionLead, "");
    // The places that aren't named here are empty strings, so this also checks that absent and
    // empty distractors read as empty.
    EXPECT_EQ(question.Distractors, (std::array<std::string, 5>{"N1, N2", "N3", "N4"}));
    EXPECT_EQ(question.TextDistractors, (std::array<std::string, 5>{"Both", "Three"}));
    EXPECT_EQ(question.CorrectParts(), (std::vector<std::string>{"N1", "N2"}));
}

TEST(QuizXml, DifficultiesAreNumbers) {
    using enum QUIZDIFFICULTY;
    // Spaces and a plus sign are accepted. 3, 4 and 5 are all HARD; numbers outside 1 to 5, words
    // and an empty text become RANDOM.
    const std::pair<const char*, QUIZDIFFICULTY> cases[] = {
        {"1", EASY},   {" 2 ", MODERATE}, {"+3", HARD},     {"4", HARD},  {"5", HARD},
        {"0", RANDOM}, {"6", RANDOM},     {"hard", RANDOM}, {"", RANDOM}, {"-1", RANDOM}};
    for (const auto& [text, difficulty] : cases)
        EXPECT_EQ(QuizController::GetQuestionDifficulty(text), difficulty) << text;
}
