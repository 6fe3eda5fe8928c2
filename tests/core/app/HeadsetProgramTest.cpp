/*
 * Drives the application as a headset user would, with text steps for head, hands, sticks and
 * clicks, and checks what the scene, the settings and the current module become. The fixture
 * starts a step as a routine on its own scheduler and advances that scheduler while the
 * application runs, until the step has ended and its outcome can be read. Steps build on one
 * another: poses and held triggers stay as earlier steps left them, so their order matters.
 * Positions are read before and after a gesture, since the gesture's effect is judged by the
 * difference.
 */
#include "accounts/settings/PlayerRegistry.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "engine/Scheduler.h"
#include "engine/input/script/ScriptSteps.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/InputField.h"
#include "engine/xr/Headset.h"
#include "tests/ApplicationTest.h"
#include "ui/services/DialogueUIManager.h"

using namespace Brantor;

namespace {

class HeadsetProgramTest : public ApplicationTest {
protected:
    // The steps go in the destructor's body, while the scheduler and the runtime they were made
    // from still exist; members and base class are destroyed after it.
    ~HeadsetProgramTest() override { Engine::Tracked::Dispose(steps); }

    // Gives the step's own text when it succeeded and the reason when it failed, so comparing with
    // "" also puts the cause into the test's message. Some steps answer with text, as "part" does
    // below. The wait's condition is what moves the routine on: nothing else here advances this
    // scheduler, and 64 polls make one second for it.
    std::string Do(const std::string& step) {
        const Engine::Running running = routines.Start(steps->Do(step));
        EXPECT_TRUE(WaitUntil([&] {
            routines.BeginFrame(1.0 / 64);
            routines.Advance();
            return running.HasEnded();
        }));
        return steps->Outcome() ? *steps->Outcome() : steps->Outcome().Why();
    }

    // The assertion leaves this method at the first step that fails, so the later ones are not
    // played; the calling test itself goes on.
    void DoAll(const std::vector<std::string>& all) {
        for (const std::string& step : all)
            ASSERT_EQ(Do(step), "") << step;
    }

    Engine::Scheduler routines;
    Engine::ScriptSteps* steps = new Engine::ScriptSteps(*runtime);
};

} // namespace

TEST_F(HeadsetProgramTest, TheUserStandsInTheLobbyAndOpensAModuleByHand) {
    OpenLobby({.product = ProductType::vr_windows, .service = "none"});
    EXPECT_EQ(Do("head 0,1.6,0"), "");
    EXPECT_EQ(runtime->Headset().HandsKind(), Engine::HandKind::Controller);
    const Engine::Handle<Engine::Camera> eyes = Session::Current().PlayerCamera();
    EXPECT_EQ(eyes->Eyes().size(), 2u);
    // The head's pose is relative to where the user stands: 0,1.6,0 comes out at z 2.8 in the
    // lobby.
    EXPECT_LT(glm::distance(eyes->Transform().Position(), Engine::Vector3(0, 1.6f, 2.8f)), 1e-4f);
    EXPECT_EQ(Do("fingers right open"), "");
    EXPECT_EQ(Do("click \"Anatomy\""), "");
    EXPECT_TRUE(WaitUntil([this] { return modules.back() == AppModule::Anatomy; }));
}

TEST_F(HeadsetProgramTest, AStudentNeedsNeitherMouseNorKeys) {
    SetTrial("{}");
    OpenAndWait({.product = ProductType::vr_windows, .trial = TrialFile().string()});
    // CapsLock makes the s an S, and Shift turns the 1 into "!", which gives the password "S!".
    // Key_com types ".com" in one go.
    DoAll({"head 0,1.6,0", "hand right 0.2,1.25,0.3 0,30,0", "click EmailField", "click Key_m", "click Key_e",
           "click Key_@", "click Key_x", "click Key_com", "click Close", "click PasswordField",
           "click CapsLock", "click Key_s", "click Shift", "click Key_1", "click Close", "click \"Sign in\"",
           "click \"Ok\"", "click \"Sign in\"", "wait \"Anatomy\""});
    EXPECT_EQ(PlayerRegistry::GetEmail() + " " + PlayerRegistry::GetPassword(), "me@x.com S!");

    constexpr const char* Deltoid = "N03610010"; // in the uppermost of four layers
    DoAll({"click \"Anatomy\"", "click \"Systems\"", "click \"Muscular\"", "gone LoadingView"});
    for (int layer = 1; layer < 4; ++layer)
        DoAll({"click Levels/I0094", "sleep 0.3", "gone LoadingView"});
    const Engine::Handle<Engine::Transform> model = Anatomy::AnatomyDataManager::Instance()->_ModelHolder();
    // Looks the object up anew at each use, so no reference to it is held while steps run.
    const auto muscle = [&]() -> Engine::SceneObject& {
        return *Anatomy::AnatomyDataManager::Instance()->SpawnedObject(Deltoid);
    };
    const Engine::Vector3 home = muscle().Transform().Position();
    // The outcome of "part" becomes the target of "point". What "point" answers is a position, a
    // space and a rotation; the text from the space on is reused below, so the hand moves to
    // 0.5,1.3,0 without turning.
    const std::string place = Do("point right " + Do("part " + std::string(Deltoid)));
    // The trigger stays pressed while the hand moves and is let go by the 0, which is what carries
    // the muscle along.
    DoAll({"trigger right", "sleep 0.3", "hand right 0.5,1.3,0" + place.substr(place.find(' ')),
           "trigger right 0"});
    EXPECT_GT(glm::distance(muscle().Transform().Position(), home), 0.2f);
    DoAll({"wait \"Right deltoid muscle\"", "click HidePart"});
    EXPECT_FALSE(muscle().IsActive());

    const Engine::Quaternion before = model->Rotation();
    DoAll({"stick right 1,0", "sleep 0.5", "stick right 0,0"});
    // For unit quaternions the dot product is the cosine of half the angle between them, so less
    // than 0.99 means a turn of more than about 16 degrees. The absolute value is needed because q
    // and -q are the same rotation.
    EXPECT_LT(std::abs(glm::dot(before, model->Rotation())), 0.99f);

    DoAll({"click CloseSystems", "click Pin", "hand left -0.25,1.3,0.45 20,20,0", "click Environment",
           "click Environment", "gone LoadingView"});
    EXPECT_EQ(PlayerRegistry::GetEnvironmentIndex(), 2);
    DoAll({"click Exit", "click \"Yes\"", "wait \"Anatomy\""});
    EXPECT_EQ(modules.back(), AppModule::Lobby);
}

TEST_F(HeadsetProgramTest, ADialogueTakesWhatTheKeyboardInTheAirTypes) {
    OpenLobby({.product = ProductType::vr_windows, .service = "none"});
    // Names the canvases that take input at the moment. The list from before the dialogue must
    // come back unchanged, order included, once it is answered.
    const auto usable = [this] {
        std::vector<std::string> names;
        for (const Engine::Handle<Engine::Canvas>& canvas : Engine::Canvas::All(Scene())) {
            const auto group = canvas->Object().Get<Engine::GroupFade>();
            if (group && group->IsInteractable())
                names.push_back(canvas->Object().Name());
        }
        return names;
    };
    const std::vector<std::string> before = usable();
    std::string entered;
    DialogueUIManager::Instance()->OpenUserInputDialogue(
        "Name", [&](const std::string& text) { entered = text; }, "Ok", "Cancel");
    RunFor(1);
    const std::string field =
        DialogueUIManager::Instance()->Object().FindInChildren<Engine::InputField>()->Object().Name();
    // CapsLock on, a, CapsLock off, b, 1, then Shift with 1 makes "Ab1!".
    DoAll({"head 0,1.6,0", "hand right 0.2,1.25,0.3 0,30,0", "click " + field, "click CapsLock",
           "click Key_a", "click CapsLock", "click Key_b", "click Key_1", "click Shift", "click Key_1",
           "click Close"});
    Answer("Ok");
    EXPECT_EQ(entered, "Ab1!");
    EXPECT_EQ(usable(), before);
}
