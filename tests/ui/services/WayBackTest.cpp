/*
 * Checks where going back leads on an Android device, with the gesture played as a press of
 * Escape. One test closes panels until the question whether to leave appears; the other goes from
 * three modules back to the lobby, agreeing wherever it is asked.
 */
#include "core/ModuleSwitch.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "ui/menu/MenuUIController.h"
#include "ui/services/DialogueUIManager.h"

using namespace Engine;
using namespace Brantor;

class WayBackTest : public BodyInterfaceTest {
protected:
    WayBackTest() : BodyInterfaceTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {}

    void GoBack() {
        runtime->Input().Feed({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape});
        runtime->Input().Feed({.kind = InputEvent::Kind::KeyUp, .key = Key::Escape});
        RunFor(1);
    }
    // The function must be one of the left panel's toggles, since the result of Find is
    // dereferenced directly.
    static bool IsOn(const char* function) { return (*Menu()._LeftPanelToggles.Find(function))->IsOn(); }
};

TEST_F(WayBackTest, TheGestureClosesWhatWasOpenedLastAndThenAsksWhetherToLeave) {
    OpenBody({.product = ProductType::android, .service = "none"});
    const auto isAsking = [] { return DialogueUIManager::Instance()->IsPanelActive(); };
    Switch("Tools", true);
    RunFor(1);
    Switch("Menu", true);
    RunFor(1);

    GoBack();
    EXPECT_FALSE(IsOn("Menu"));
    EXPECT_TRUE(IsOn("Tools"));
    GoBack();
    EXPECT_FALSE(IsOn("Tools"));
    EXPECT_FALSE(isAsking());
    GoBack();
    EXPECT_TRUE(isAsking());
    // Going back while the question is open declines it, so the module stays Anatomy.
    GoBack();
    EXPECT_FALSE(isAsking());
    EXPECT_EQ(ModuleSwitch::Current()._AppModule, AppModule::Anatomy);
    EXPECT_TRUE(IsOn("Systems"));
}

TEST_F(WayBackTest, TheGestureLeadsOutOfEachModule) {
    const struct {
        AppModule module;
        void (LobbyManager::*open)();
    } all[] = {{AppModule::Dicom, &LobbyManager::OpenDICOM},
               {AppModule::Ultrasound, &LobbyManager::OpenUltrasound},
               {AppModule::Quiz, &LobbyManager::OpenQuiz}};
    OpenLobby({.product = ProductType::android, .service = "none"});
    for (const auto& [module, open] : all) {
        (*LobbyManager::Instance().*open)();
        ASSERT_TRUE(WaitUntil([&] { return modules.back() == module; }));
        RunFor(3);
        // A module may need more than one gesture, for instance to close something of its own
        // first. Three are the limit, so a module that can't be left doesn't hang the test.
        for (int i = 0; i < 3 && modules.back() == module; ++i) {
            GoBack();
            if (DialogueUIManager::Instance()->IsPanelActive())
                Answer("Yes");
        }
        WaitForLobby();
    }
}
