/*
 * Checks a passing message, the loading screen and a dark screen cover by letting time run and
 * reading opacity, texts and activity back from the scene. The fixture builds all three from their
 * templates; the tests reach the managers through Instance and the objects through their paths.
 */
#include "engine/files/Assets.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Components.h"
#include "tests/SceneTest.h"
#include "ui/services/LoadingAnimation.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"
#include "ui/services/ToastMessageUIManager.h"

using namespace Engine;

namespace {

class OverlaysTest : public SceneTest {
protected:
    OverlaysTest() {
        // Components are registered before the templates are instantiated, because the templates
        // refer to them by name.
        RegisterInterfaceComponents();
        RegisterComponents<LoadingAnimation, LoadingUIManager, ScreenTransitionUIManager,
                           ToastMessageUIManager>();
        Transform& canvas = Scene().CreateRect("Canvas").Transform();
        canvas.Object().Add<Canvas>();
        for (const char* name : {"ScreenCover", "Toast"})
            runtime->Assets().Template(name).Instantiate(Scene(), &canvas);
        runtime->Assets().Template("LoadingScreen").Instantiate(Scene());
    }

    float Alpha(const char* path) { return Scene().Find(path)->Get<GroupFade>()->Alpha(); }
    std::string Text(const char* path) { return Scene().Find(path)->Get<Label>()->Text(); }
};

} // namespace

TEST_F(OverlaysTest, AToastComesStaysAndGoesAndTakesALaterOneAlong) {
    const Handle<SceneObject> toast = Scene().Find("Canvas/Toast");
    EXPECT_FALSE(toast->IsActive());
    const Handle<ToastMessageUIManager> toasts = ToastMessageUIManager::Instance();
    toasts->ShowToastMessage("first", 3);
    // The message fades in at a steady rate over one second, so half a second gives an opacity of
    // 0.5.
    RunFor(0.5f);
    EXPECT_EQ(Alpha("Canvas/Toast"), 0.5f);
    RunFor(3);
    EXPECT_EQ(Alpha("Canvas/Toast"), 1);
    // A later message replaces the text but not the timetable. The first one takes 1 s to come, 3
    // s to stay and 1 s to go; 0.5 + 3 + 1.4 = 4.9 s is still within these 5 s, and 0.2 s more is
    // past them.
    toasts->ShowToastMessage("second", 3);
    EXPECT_EQ(Text("Canvas/Toast/Panel/Text"), "second");
    RunFor(1.4f);
    EXPECT_TRUE(toast->IsActive());
    RunFor(0.2f);
    EXPECT_FALSE(toast->IsActive());
    // A message that had been queued instead of taken along would show up again during this time.
    RunFor(5);
    EXPECT_FALSE(toast->IsActive());
}

TEST_F(OverlaysTest, TheLoadingScreenTellsOfEveryCallAndKeepsItsProgress) {
    const Handle<LoadingUIManager> loading = LoadingUIManager::Instance();
    std::string told;
    // Each sign records the event and whether the object was active when it came: "+" or "(" for a
    // start, ")" or "-" for an end.
    loading->_OnLoadingStarted.Add([&] { told += loading->Object().IsActive() ? "+" : "("; });
    loading->_OnLoadingFinished.Add([&] { told += loading->Object().IsActive() ? ")" : "-"; });
    // The progress is a fraction from 0 to 1. It is set before all the opening and closing, and
    // the last expectation finds it unchanged.
    loading->LoadingPercent(0.5f);
    loading->CloseLoadingScreen();
    loading->OpenLoadingScreen(true, "half", "Uploading Model...");
    loading->OpenLoadingScreen(false, "all", "");
    EXPECT_EQ(Text("LoadingScreen/LoadingView/Total"), "all");
    EXPECT_FALSE(Scene().Find("LoadingScreen/LoadingView/Splash")->IsActive());
    // This hides the screen and leaves its text alone, whereas CloseLoadingScreen also empties it.
    loading->EnableLoadingScreen(false);
    EXPECT_EQ(Text("LoadingScreen/LoadingView/Total"), "all");
    loading->CloseLoadingScreen();
    EXPECT_EQ(Text("LoadingScreen/LoadingView/Total"), "");
    // Events come before the object is switched: the first close finds it still active, and the
    // opening after it finds it still inactive. The second opening and the last close change no
    // activity but are told as well.
    EXPECT_EQ(told, ")(+)-");
    EXPECT_EQ(Scene().Find("LoadingScreen/LoadingView/Bar/Progress")->Get<Image>()->FillAmount(), 0.5f);
}

TEST_F(OverlaysTest, TheScreenBeginsDarkAndTheLatestFadeWins) {
    const Handle<GroupFade> cover = Scene().Find("Canvas/ScreenCover")->Get<GroupFade>();
    const Handle<ScreenTransitionUIManager> screen = ScreenTransitionUIManager::Instance();
    const auto state = [&] { return std::pair(cover->Alpha(), cover->BlocksRays()); };
    EXPECT_EQ(state(), std::pair(1.0f, true));
    screen->TurnScreenOn(0.5f);
    RunFor(0.5f);
    EXPECT_EQ(state(), std::pair(0.0f, false));

    screen->TurnScreenOff(0.5f);
    // The cover blocks input as soon as the fade begins, while it is still fully transparent.
    EXPECT_EQ(state(), std::pair(0.0f, true));
    RunFor(0.25f);
    // The fade to dark is broken off halfway. The new one starts from full darkness, not from the
    // opacity reached, and then takes its whole 0.5 s; a rest of the old fade would spoil the
    // values below.
    screen->TurnScreenOn(0.5f);
    EXPECT_EQ(state(), std::pair(1.0f, true));
    RunFor(0.25f);
    EXPECT_EQ(state(), std::pair(0.5f, true));
    RunFor(0.25f);
    EXPECT_EQ(state(), std::pair(0.0f, false));
}
