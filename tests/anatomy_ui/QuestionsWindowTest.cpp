/*
 * Follows one question from its creation through upload, download and deletion, using the buttons
 * of the scenes window. The fixture starts a service and signs a user in before it enters the
 * body, then opens the question list. The buttons that a question offers are read as the sign of
 * where its copies are.
 */
#include "anatomy_ui/scenes/AnatomyQuestionUIManager.h"

#include "anatomy_ui/shell/ModelUIManager.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "interaction/parts/PartToolsManager.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "ui/services/DialogueUIManager.h"

using namespace Brantor::Anatomy;
using namespace Engine;
using Names = std::vector<std::string>;

namespace {

class QuestionsWindowTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenLobby({.service = "none", .writesQuestions = true});
        StartService();
        ChangeUser("a@example.org");
        EnterBody();
        Switch("Scenes", true);
        Find<AnchoredRect>("Scenes/QuestionList").Object().SetActive(true);
        RunFor(0.5f);
    }
    static AnatomyQuestionManager& Questions() {
        return *WorkSpaceSceneManager::Instance()->_AnatomyQuestionManager;
    }
    // Keeps the order of the children, so comparing with a list of names checks the order too.
    static Names NamesBelow(const std::string& path) {
        Names names;
        for (const Transform* child : Find<AnchoredRect>(path).Children())
            names.push_back(child->Object().Name());
        return names;
    }
    static bool IsUsable(const char* function) {
        return (*ModelUIManager::s_Instance()->_LeftPanelToggles.Find(function))->IsInteractable();
    }
};

constexpr const char *List = "Scenes/QuestionList/Scroll/Items", *Buttons = "/Femur/Buttons";

} // namespace

TEST_F(QuestionsWindowTest, AQuestionOffersWhatFitsItsCopies) {
    Press("Scenes/QuestionList/Create");
    DialogueUIManager::Instance()->Object().FindInChildren<InputField>()->SetText("Femur");
    Answer("OK");
    EXPECT_FALSE(IsUsable("Scenes"));
    EXPECT_FALSE(IsUsable("Actions"));
    EXPECT_TRUE(IsUsable("Systems"));
    EXPECT_FALSE(Find<Button>("Question/Add").IsInteractable()) << "nothing is selected";
    SelectionController::Select("N01710190");
    RunFor(0.2f);
    Press("Question/Add");
    // The second press adds the same part again and must not lead to a second entry.
    Press("Question/Add");
    EXPECT_EQ(NamesBelow("Question/Scroll/Items"), Names{"N01710190"});
    Press("Question/Submit");
    EXPECT_TRUE(IsUsable("Scenes"));
    EXPECT_EQ(NamesBelow("Question/Scroll/Items"), Names());

    Switch("Scenes", true);
    RunFor(0.5f);
    const std::string buttons = std::string(List) + Buttons;
    // I0109 is offered while the copy here is the only one, I0132 as soon as there is one at the
    // service. Without a copy here, I0132 is all that remains.
    const Names here{"I0116", "edit", "I0109"}, both{"I0116", "edit", "I0132"}, there{"I0132"};
    // Each row starts from what the row before has left: here, both, there, both, here, gone. The
    // rows therefore can't be reordered. Without a button the question itself is pressed, and
    // without an answer no dialogue is expected.
    const struct {
        const char *button, *answer; // to what is asked then
        Names left;
    } steps[] = {
        {"I0109", nullptr, both}, // upload
        {"I0116", "Yes", there},  // delete here
        {nullptr, nullptr, both}, // download
        {"I0132", "Yes", here},   // delete there
        {"I0116", "Yes", {}},
    };
    EXPECT_EQ(NamesBelow(buttons), here);
    for (const auto& [button, answer, left] : steps) {
        Press(button ? buttons + "/" + button : std::string(List) + "/Femur");
        if (answer)
            Answer(answer);
        // Once the last copy is deleted the row of the question is gone, so an empty expectation
        // looks at the list instead. The check of the size comes first, so that the buttons are
        // looked up only while there is a row to hold them.
        const auto isSo = [&] {
            const Names questions = NamesBelow(List);
            return left.empty() ? questions.empty() : questions.size() == 1 && NamesBelow(buttons) == left;
        };
        EXPECT_TRUE(WaitUntil(isSo)) << (button ? button : "download");
        RunFor(0.5f);
    }
}
