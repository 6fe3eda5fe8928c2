/*
 * Checks how tables of questions become files that ask about the parts of a body. The fixture
 * writes a small body to disk, reads it back and sets up one view of it; Make then passes one
 * question with the given answers through MakeQuestionFiles. The result holds a document for each
 * language and the reasons why questions were left out. The last test reads the real tables and
 * compares them with the files of the build.
 */
#include "authoring/body/QuestionFiles.h"

#include "engine/files/Embedded.h"
#include "tests/Paths.h"
#include "tests/content/BlockBody.h"

using namespace Content;
using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

/// Its items by name, all of them shown by the view "03Arm" but for one behind glass and one beside its
/// picture.
class QuestionFilesTest : public testing::Test {
protected:
    QuestionFilesTest() {
        EXPECT_TRUE(WriteFile(_folder / "meshes/any.glb", "-"));
        // The first row has no mesh and is the system's heading, not a part. Only the brachialis
        // has both sides.
        EXPECT_TRUE(WriteFile(_folder / "items.tsv", "id\tname\tsex\tmesh\n"
                                                     "03000000\tMuscles\tBoth\n"
                                                     "03610010\tRight brachialis\tBoth\tany.glb\n"
                                                     "03620010\tLeft brachialis\tBoth\tany.glb\n"
                                                     "03620020\tLong head of left biceps\tBoth\tany.glb\n"
                                                     "03620030\tShort head of left biceps\tBoth\tany.glb\n"
                                                     "03620040\tLeft anconeus muscle\tBoth\tany.glb\n"
                                                     "03620050\tLeft deltoid (1)\tBoth\tany.glb\n"
                                                     "03620060\tLeft triceps\tBoth\tany.glb\n"
                                                     "03620070\tLeft subclavius\tBoth\tany.glb\n"));
        Result<BodySource> read = BodySource::Read(_folder.Path());
        EXPECT_TRUE(read) << read.Why();
        _source = std::move(*read);
        _view.id = "03Arm";
        // Cancels the offset that is added to the body in a view, so that blocks stand before the
        // camera where their coordinates say.
        _view.content.ModelPosition.y = -BodyOffset;
        _view.content.CameraPosition.z = 1;
        for (const SourceItem& item : _source.Items()) {
            if (!item.IsPart())
                continue;
            // Far to the side, so the subclavius is in the view's list but outside its picture.
            const Vector3 place(item.id == "03620070" ? 30 : 0, 0, 0);
            _shapes[item.id] = Block(place - 1.0f, place + 1.0f);
            // The triceps follows after the loop, as glass.
            if (item.id != "03620060")
                _view.content.Parts.push_back("N" + item.id + ",False");
        }
        _view.content.Parts.push_back("N03620060,True");
    }

    /// A question with these answers.
    QuestionFiles Make(const std::string& right, const std::string& wrong) {
        QuestionTables tables;
        // In order: id, difficulty, view, systems, right answer, wrong answers, text, question and
        // explanation.
        tables.languages["English"] = {
            {"7", "2", "03Arm", "03 15", right, wrong, "A fall < 2 m.", "Which muscle?", "This one."}};
        // Holds only what is translated; the difficulty and the answers come from the English row
        // with the same id.
        tables.languages["German"] = {{.id = "7", .text = "Ein Sturz.", .explanation = "Dieser."}};
        // The star stands for the start of a name, so both heads of the biceps answer to it.
        tables.otherNames["Biceps muscle"] = {"* head of biceps"};
        const Names german = {{"Left brachialis muscle", "Linker Armbeuger"},
                              {"Right brachialis muscle", "Rechter Armbeuger"}};
        Result<QuestionFiles> files =
            MakeQuestionFiles(tables, _source, _shapes, {_view}, {{"German", german}});
        EXPECT_TRUE(files) << files.Why();
        return *files;
    }

private:
    TemporaryFolder _folder;
    BodySource _source;
    BodyShapes _shapes;
    RegionalView _view;
};

} // namespace

TEST_F(QuestionFilesTest, AskForThePartsOfTheBody) {
    const QuestionFiles files = Make("Brachialis muscle", "Biceps muscle; Anconeus muscle; Deltoid muscle");
    EXPECT_EQ(files.lacking, Texts());
    const std::string& english = files.documents.at("English");
    // The right answer lists both sides, while a wrong one gets a single part, though two heads
    // fit the biceps.
    for (const char* element :
         {"<QuestionID>7</QuestionID>", "<RegionalID>03Arm</RegionalID>",
          "<BodySystemID>N03000000,N15000000</BodySystemID>", "<QuestionStem>A fall &lt; 2 m.</QuestionStem>",
          "<DistractorCorrect>N03610010,N03620010</DistractorCorrect>",
          "<Distractor1>N03620020</Distractor1>", "<TextDistractor1>Biceps muscle</TextDistractor1>",
          "<Distractor3>N03620050</Distractor3>"})
        EXPECT_NE(english.find(element), std::string::npos) << element << "\n" << english;
    // The name has lost its side, as the answer means both.
    const std::string& german = files.documents.at("German");
    for (const char* element : {"<QuestionStem>Ein Sturz.</QuestionStem>", "<Difficulty>2</Difficulty>",
                                "<TextDistractorCorrect>Armbeuger</TextDistractorCorrect>"})
        EXPECT_NE(german.find(element), std::string::npos) << element << "\n" << german;
}

TEST_F(QuestionFilesTest, LeaveOutWhatTheBodyCantAnswer) {
    // The triceps is glass, no item is called supinator, and the subclavius lies outside the
    // picture. In the last case the long head belongs to the biceps, so a wrong answer would be
    // right as well.
    const struct {
        const char *right, *wrong, *why;
    } cases[] = {
        {"Triceps muscle", "Biceps muscle; Anconeus muscle; Deltoid muscle", "show \"Triceps muscle\""},
        {"Deltoid muscle", "Biceps muscle; Anconeus muscle; Supinator muscle", "show \"Supinator muscle\""},
        {"Deltoid muscle", "Biceps muscle; Anconeus muscle; Subclavius muscle",
         "\"Subclavius muscle\" beside"},
        {"Biceps muscle", "Deltoid muscle; Long head of biceps; Anconeus muscle", "also another answer"},
    };
    for (const auto& [right, wrong, why] : cases) {
        const QuestionFiles files = Make(right, wrong);
        ASSERT_EQ(files.lacking.size(), 1u) << right;
        EXPECT_NE(files.lacking[0].find(why), std::string::npos) << files.lacking[0];
    }
}

TEST(QuestionFiles, CallAPairWithoutItsSides) {
    // The side can stand first, last, after a comma or in the middle. What remains begins with a
    // capital again, as in the fifth case, and a name that is nothing but its side stays as it is.
    const struct {
        const char *left, *right, *both;
    } cases[] = {
        {"Linker Oberschenkelknochen", "Rechter Oberschenkelknochen", "Oberschenkelknochen"},
        {"Os lunatum sinistrum", "Os lunatum dextrum", "Os lunatum"},
        {"Kahnbein der Hand, links", "Kahnbein der Hand, rechts", "Kahnbein der Hand"},
        {"Muscle droit fémoral, côté gauche", "Muscle droit fémoral, côté droit", "Muscle droit fémoral"},
        {"Левая лучевая кость", "Правая лучевая кость", "Лучевая кость"},
        {"Мышца, приводящая палец левой кисти", "Мышца, приводящая палец правой кисти",
         "Мышца, приводящая палец кисти"},
        {"Links", "Rechts", "Links"}};
    for (const auto& [left, right, both] : cases)
        EXPECT_EQ(NameOfBoth(left, right), both);
}

TEST(QuestionTables, AreWholeAndTheSampleBodyAnswersThemAll) {
    const Result<QuestionTables> tables = QuestionTables::Read();
    ASSERT_TRUE(tables) << tables.Why();
    // English sets the number; a file with fewer lacks a question.
    const std::size_t count = tables->languages.at("English").size();
    for (const auto& [language, questions] : tables->languages) {
        const Result<std::string> file = ReadFile(ProgramFolder() / "content/quiz" / (language + ".xml"));
        ASSERT_TRUE(file) << file.Why();
        std::size_t asked = 0;
        // The search text ends with its bracket, so elements such as QuestionID don't count.
        for (std::size_t at = 0; (at = file->find("<Question>", at)) != std::string::npos; ++at)
            ++asked;
        EXPECT_EQ(asked, count) << language;
        if (language == "English") // programs have this one built in, for when there is no other
            EXPECT_EQ(ReadEmbedded("content/quiz/English.xml").value_or(""), *file)
                << "Copy content/quiz/English.xml from the build folder into the sources";
    }
}
