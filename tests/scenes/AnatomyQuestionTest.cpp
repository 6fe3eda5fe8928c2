/*
 * Puts questions together through the question manager, saves them and checks both the stored file
 * and what a load brings back. Saving and loading finish over later frames, so the tests let time
 * run or wait for a callback before they look. What is stored depends on the state of the body at
 * the moment of saving, which is why parts are shown, hidden or switched off before the save.
 */
#include "scenes/AnatomyQuestionData.h"

#include "engine/files/Files.h"
#include "engine/files/Xml.h"
#include "interaction/parts/PartToolsManager.h"
#include "tests/scenes/WorkspaceTest.h"

using namespace Brantor::Anatomy;
using namespace Engine;
using Ids = std::vector<std::string>;

namespace {

constexpr const char *Mandible = "N01130010", *Chin = "N01130011", *Femur = "N01710190", *Heart = "N08320020";

class AnatomyQuestionTest : public WorkspaceTest {
protected:
    void SetUp() override { OpenBody({.service = "none", .writesQuestions = true}); }
    static AnatomyQuestionManager& Questions() { return *Scenes()._AnatomyQuestionManager; }
    // Parses the file on disk, so that the assertions see what was written and not what the
    // manager still holds. The file has to exist, because both results are dereferenced at once.
    static AnatomyQuestionData Stored(const std::string& name) {
        const auto file = UserAssetsManager::Instance()->GetLocalAssetFile(name, "anatomy_question");
        return *ReadQuestion(*ReadFile(file._FilePath));
    }
};

} // namespace

TEST_F(AnatomyQuestionTest, KeepsTheAnswersThatAreStillThere) {
    ShowSystem("S08");
    Questions().CreateQuestion("Which bones?");
    // Five calls leave three answers: the second Mandible and the empty id are dropped, and the
    // order of the first additions stays.
    for (const char* id : {Mandible, Heart, Femur, Mandible, ""})
        Questions().AddId(id);
    EXPECT_EQ(Questions()._possibleAnswers(), (Ids{Mandible, Heart, Femur}));
    // Heart was shown with S08. Once that system is off, the save keeps only Mandible and Femur.
    SystemsManager::Instance()->EnableSystem(false, "S08");
    Questions().SaveOrModifyAnatomyQuestion();
    RunFor(0.5f);
    EXPECT_FALSE(Questions().AnatomyQuestionIsActive());
    EXPECT_EQ(Stored("Which bones?")._PossibleAnswers, (Ids{Mandible, Femur}));
    EXPECT_FALSE(Questions().QuestionFileExists("Which bones?"));

    Questions().CreateQuestion("a/b"); // what can't be saved isn't lost
    Questions().AddId(Femur);
    std::string why;
    Questions().OnSaveFailed.Add([&](const std::string& text) { why = text; });
    Questions().SaveOrModifyAnatomyQuestion();
    RunFor(0.5f);
    // A refused save reports a reason and leaves the question open with its answer.
    EXPECT_NE(why, "");
    EXPECT_TRUE(Questions().AnatomyQuestionIsActive());
    EXPECT_EQ(Questions()._possibleAnswers(), Ids{Femur});
}

TEST_F(AnatomyQuestionTest, ComesBackWithItsBodyAlone) {
    SystemsManager::Instance()->ChangeModelGender(Gender::FEMALE);
    ShowSystem("S13");
    AnatomyDataManager::Instance()->GetPartState(Femur)->HidePart();
    SelectionController::Select(Chin);
    Questions().CreateQuestion("Chin");
    Questions().AddPossibleAnswer();
    Questions().SaveOrModifyAnatomyQuestion();
    RunFor(0.5f);
    // Counted before the reset, so that the loaded body can be compared with the one that was
    // saved.
    const auto seen = Scenes().SaveSceneData()._PartStateData.size();
    Reset();
    // The body and the camera now differ from the saved ones. Loading has to bring the body back,
    // but the camera must stay at (0, 0, 2).
    SystemsManager::Instance()->ChangeModelGender(Gender::MALE);
    CameraController::s_Instance()->PlaceCamera({0, 0, 2});
    RunFor(1);

    // This new question has no answers yet, so Chin can only come from the stored one.
    Questions().CreateQuestion("Chin");
    std::optional<bool> isBack;
    Questions().ModifyOrLoadQuestion("Chin", [&](const Result<>& result) { isBack = bool(result); });
    ASSERT_TRUE(WaitUntil([&] { return isBack.has_value(); }));
    EXPECT_TRUE(*isBack);
    EXPECT_EQ(Questions()._possibleAnswers(), Ids{Chin});
    EXPECT_EQ(Scenes().SaveSceneData()._PartStateData.size(), seen);
    EXPECT_TRUE(AlmostEqual(CameraController::s_Instance()->GetCurrentCameraPosition(), Vector3(0, 0, 2)));
}
