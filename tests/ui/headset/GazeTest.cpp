/*
 * Runs the lobby with a scripted headset that reports no hands, so that looking at an element has
 * to press it. Set-up opens the lobby, puts the headset on, takes the hands away and lets a second
 * pass before a test begins. From then on a test writes head rotations into the headset's report,
 * and a frame carries each of them into the scene. On this rest typing on the keyboard, answering
 * a dialogue, leaving a loading screen, and measuring how far a dialogue stands from the middle of
 * the view.
 */
#include "engine/ui/InputField.h"
#include "engine/xr/HeadsetRig.h"
#include "tests/ApplicationTest.h"
#include "tests/WearHeadset.h"
#include "ui/headset/KeyboardManager.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"

using namespace Engine;

namespace {

/// A user whose headset sees no hands, and who presses by looking.
class GazeTest : public ApplicationTest {
protected:
    GazeTest() : ApplicationTest({.size = {1800, 900}, .drawing = false}) {}

    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        headset = WearHeadset(*runtime);
        for (HandReport& hand : headset->report.hands)
            hand.kind = HandKind::None;
        RunFor(1);
    }
    static Vector3 MiddleOf(const Component& element) {
        const AnchoredRect& area = *element.Object().Get<AnchoredRect>();
        return area.PointToWorld(Vector3(area.LocalRect().Center(), 0));
    }
    static Transform& Eyes() { return Brantor::Session::Current().PlayerCamera()->Transform(); }
    void Turn(const Quaternion& inWorld) {
        // The report holds the head as the rig sees it, so a rotation given in the world goes
        // through the rig before it is written.
        headset->report.head.rotation = HeadsetRig::Current()->FromWorld({{}, inWorld}).rotation;
        Frame();
    }
    /// For as long as it takes to press it.
    void LookAt(const Component& element) {
        // The direction is taken from where the eyes are now, and only the head's rotation
        // changes.
        Turn(LookAlong(MiddleOf(element) - Eyes().Position()));
        RunFor(1.6f);
    }
    void Type(const std::string& text) {
        for (const char letter : text)
            LookAt(FindBelow<Button>(*KeyboardManager::instance()->keys, PathOf(letter)));
    }
    // Tries the rows in turn: for 'q' it asks for Row1/Key_q, then Row2/Key_q and so on, and
    // returns the first path that exists.
    static std::string PathOf(char letter) {
        for (const char* row : {"Row1", "Row2", "Row3", "Row4"}) {
            const std::string path = row + std::string("/Key_") + letter;
            if (KeyboardManager::instance()->keys->Find(path))
                return path;
        }
        return "";
    }
    /// In degrees, from where the user looks.
    static float Aside(const Component& element) {
        const Vector3 way = glm::normalize(MiddleOf(element) - Eyes().Position());
        // Rounding can lift the dot product of two unit vectors just above 1, where acos gives no
        // number; the minimum keeps it in range.
        return glm::degrees(std::acos(std::min(glm::dot(way, Eyes().Rotation() * Vector3(0, 0, 1)), 1.0f)));
    }

    ScriptedHeadset* headset = nullptr;
};

} // namespace

TEST_F(GazeTest, WritesAndAnswers) {
    std::string name;
    DialogueUIManager::Instance()->OpenUserInputDialogue("QX0058",
                                                         [&](const std::string& text) { name = text; });
    RunFor(0.5f);
    const Handle<InputField> field = DialogueUIManager::Instance()->Object().FindInChildren<InputField>();
    ASSERT_TRUE(field);
    // Dwelling on the field gives it the focus, which brings up the keyboard that the typing below
    // needs.
    LookAt(*field);
    ASSERT_TRUE(KeyboardManager::instance()->IsActive());
    Type("q0m"); // at its corners
    EXPECT_EQ(field->Text(), "q0m");
    // Yes both hands the field's text to the callback and closes the dialogue.
    LookAt(*ButtonWith("Yes"));
    EXPECT_EQ(name, "q0m");
    EXPECT_FALSE(DialogueUIManager::Instance()->_IsActive());
}

TEST_F(GazeTest, TakesTheWayOutOfALoadingScreen) {
    bool isOut = false;
    LoadingUIManager& screen = *LoadingUIManager::Instance();
    screen.Cover();
    screen.OfferWayOut([&] { isOut = true; }, "QX0301");
    RunFor(0.5f);
    LookAt(*ButtonWith("Cancel"));
    EXPECT_TRUE(isOut);
}

TEST_F(GazeTest, DialoguesComeAlongWhenTheUserTurnsAway) {
    DialogueUIManager::Instance()->OpenOkDialogue("QX0034");
    RunFor(0.5f);
    const DialogueUIManager& dialogue = *DialogueUIManager::Instance();
    const Quaternion ahead = Eyes().Rotation();
    // Up to 30 degrees the dialogue stays where it is, so its angle from the view equals the turn,
    // to within a degree.
    for (const float turned : {10.0f, 20.0f, 30.0f}) {
        Turn(ahead * FromEuler({0, turned, 0}));
        RunFor(0.2f);
        EXPECT_NEAR(Aside(dialogue), turned, 1);
    }
    // Turns on to 150 degrees in steps of two, a frame each, as a head would rather than in one
    // jump. By the end the dialogue is back in the middle.
    for (int turned = 30; turned <= 150; turned += 2)
        Turn(ahead * FromEuler({0, float(turned), 0}));
    RunFor(0.2f);
    EXPECT_LT(Aside(dialogue), 1);

    // Hands reach it anywhere, so it moves along with the head.
    headset->report.HandAt(HandSide::Right).kind = HandKind::Controller;
    Turn(ahead);
    RunFor(0.2f);
    // The same 20 degrees left the dialogue behind above; with a controller in hand it follows.
    Turn(ahead * FromEuler({0, 20, 0}));
    RunFor(0.2f);
    EXPECT_LT(Aside(dialogue), 1);
}
