/*
 * Opens and closes windows, also in the middle of a fade, and checks that opacity, interactability
 * and the object's active state agree at the end. The fixture adds a CoroutineInvoker before any
 * window. Each window gets a GroupFade of its own, through which the tests see how far the fade
 * has come, and time passes only in RunFor.
 */
#include "ui/windows/InactivableGOPanel.h"

#include "core/scheduling/CoroutineInvoker.h"
#include "tests/SceneTest.h"

using namespace Engine;

namespace {

struct PanelTest : SceneTest {
    PanelTest() { Add<Brantor::Scheduling::Coroutines::CoroutineInvoker>("CoroutineInvoker"); }

    // The GroupFade is added before the panel, so that it is there when the panel comes. The
    // member group then belongs to the newest window only.
    template <class Panel> Handle<Panel> AddWindow() {
        SceneObject& object = Scene().Create("Window");
        group = object.Add<GroupFade>();
        return object.Add<Panel>();
    }

    Handle<GroupFade> group;
};

} // namespace

// A later call has to win over a fade still under way. Closing with true also switches the object
// off at the end, while ForceClosePanel(false) leaves it active at opacity 0.
TEST_F(PanelTest, TheLastWordCountsWhileAWindowFades) {
    using Step = void (*)(PanelBase&);
    const Step open = [](PanelBase& panel) { panel.OpenPanel(true); };
    const Step close = [](PanelBase& panel) { panel.ClosePanel(true); };
    const Step closeAtOnce = [](PanelBase& panel) { panel.ForceClosePanel(false); };
    const struct {
        std::vector<Step> steps; // 0.05 s from each to the next, half a fade
        float alpha;
        bool active;
    } cases[] = {
        {{open}, 1, true},
        {{open, close}, 0, false},
        {{open, close, open}, 1, true},
        {{open, closeAtOnce}, 0, true},
        {{open, closeAtOnce, open}, 1, true},
    };
    for (const auto& [steps, alpha, active] : cases) {
        const Handle<PanelBase> panel = AddWindow<PanelBase>();
        for (const Step& step : steps) {
            step(*panel);
            RunFor(0.05f);
        }
        RunFor(0.5f);
        EXPECT_EQ(group->Alpha(), alpha) << &steps - &cases[0].steps;
        EXPECT_EQ(panel->Object().IsActive(), active);
        EXPECT_EQ(group->IsInteractable(), alpha == 1);
        EXPECT_EQ(panel->IsPanelActive(), alpha == 1);
    }
}

TEST_F(PanelTest, AFadeThatIsTurnedAroundGoesOnFromWhereItIs) {
    const Handle<PanelBase> panel = AddWindow<PanelBase>();
    panel->OpenPanel(false);
    RunFor(0.05f);
    const float reached = group->Alpha();
    EXPECT_GT(reached, 0);
    EXPECT_LT(reached, 1);
    panel->ClosePanel(false);
    // No time has passed since the call, so a jump to 1 or 0 at the start of the new fade would
    // show here.
    EXPECT_EQ(group->Alpha(), reached);
}

TEST_F(PanelTest, AHostsLocksHold) {
    const Handle<PanelBase> panel = AddWindow<PanelBase>();
    // With neither flag set this does nothing. ActiveException then holds off OpenPanel. With both
    // set, ForceOpenPanel shows the window at once, without a frame in between, but leaves it
    // without input.
    panel->ForceOpenPanel(false); // only for locked windows
    EXPECT_FALSE(panel->IsPanelActive());
    panel->ActiveException = true;
    panel->OpenPanel(false);
    EXPECT_FALSE(panel->IsPanelActive());
    panel->BlockException = true;
    panel->ForceOpenPanel(false);
    EXPECT_TRUE(panel->IsPanelActive());
    EXPECT_EQ(group->Alpha(), 1);
    EXPECT_FALSE(group->IsInteractable());
    panel->ToggleLockBlocker();
    EXPECT_FALSE(group->IsInteractable());
}

TEST_F(PanelTest, AWindowThatIsSwitchedOffWhileClosedOpensWithItsObject) {
    const Handle<InactivableGOPanel> panel = AddWindow<InactivableGOPanel>();
    EXPECT_FALSE(panel->Object().IsActive());
    // The object is inactive from the start, so the panel has to switch it on before anything can
    // be seen to fade.
    panel->SetPanelActive(true, false);
    RunFor(0.5f);
    EXPECT_TRUE(panel->Object().IsActive());
    EXPECT_EQ(group->Alpha(), 1);
    panel->SetPanelActive(false, false);
    RunFor(0.5f);
    EXPECT_FALSE(panel->Object().IsActive());
}
