/*
 * Checks how toggles of one group put each other out, whether switched by a click, by code, by
 * joining or by a window that opens. The toggles write their events into one shared string, so the
 * order and the number of events are checked together. Trace() empties it, so a check covers what
 * happened since the last call. Until JoinAll() the toggles are independent.
 */
#include "engine/ui/Toggle.h"
#include "engine/Scene.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"

#include <gtest/gtest.h>

#include <string>

using namespace Engine;

namespace {

/// Three toggles that note each event: "a+" for on, "a-" for off.
class ToggleTest : public testing::Test {
protected:
    ToggleTest() : group(scene.CreateRect("Group").Add<ToggleGroup>()) {
        for (int i = 0; i < 3; ++i) {
            toggles[i] = scene.CreateRect(std::string(1, char('a' + i)), &group->Transform()).Add<Toggle>();
            toggles[i]->OnValueChanged.Add([this, i](bool on) { trace += {char('a' + i), on ? '+' : '-'}; });
        }
    }
    void JoinAll() {
        for (const Handle<Toggle>& toggle : toggles)
            toggle->SetGroup(group);
    }
    std::string Trace() { return std::exchange(trace, ""); }

    // Declared before group, whose initializer already creates an object in it.
    Scene scene;
    Handle<ToggleGroup> group;
    Handle<Toggle> toggles[3];
    std::string trace;
};

} // namespace

TEST_F(ToggleTest, TheOldOneGoesOffBeforeTheNewOnesEvent) {
    JoinAll();
    EXPECT_EQ(Trace(), ""); // joining is no change
    toggles[0]->SetIsOn(true);
    toggles[0]->SetIsOn(true);
    EXPECT_EQ(Trace(), "a+");
    toggles[1]->OnClick({});
    EXPECT_EQ(Trace(), "a-b+");
    EXPECT_EQ(group->Active(), toggles[1]);

    // A click can't switch off the one that is on until the group may be empty. SetAllOff() below
    // can, even when it may not.
    toggles[1]->OnClick({}); // one stays on
    EXPECT_EQ(Trace(), "");
    EXPECT_TRUE(toggles[1]->IsOn());
    group->SetMayBeEmpty(true);
    toggles[1]->OnClick({});
    EXPECT_EQ(Trace(), "b-");

    // The silent way excludes too: c goes off when a comes on, and neither is noted.
    toggles[2]->SetIsOnWithoutNotify(true);
    toggles[0]->SetIsOnWithoutNotify(true);
    EXPECT_EQ(Trace(), "");
    EXPECT_FALSE(toggles[2]->IsOn());
    group->SetMayBeEmpty(false);
    group->SetAllOff();
    EXPECT_EQ(Trace(), "a-");
}

TEST_F(ToggleTest, AStateFromElsewhereCanLeaveNoneOn) {
    JoinAll();
    toggles[0]->SetIsOn(true);
    // Unlike a click, this can leave none on, so the click that follows is a real change and gives
    // a second a+.
    toggles[0]->SetIsOnWithoutNotify(false);
    EXPECT_FALSE(group->Active());
    toggles[0]->OnClick({});
    EXPECT_EQ(Trace(), "a+a+");
}

TEST_F(ToggleTest, OfThoseSwitchedOnInAClosedWindowTheLastOneStays) {
    JoinAll();
    for (const int last : {2, 0, 1}) {
        group->Object().SetActive(false);
        // While the window is closed all three can be on at once. For last = 0 the order is 0, 1,
        // 2, 0; going off first makes each switch a real change, so the latest one decides and not
        // the place in the group.
        for (const int each : {0, 1, 2, last}) {
            toggles[each]->SetIsOnWithoutNotify(false);
            toggles[each]->SetIsOnWithoutNotify(true);
        }
        group->Object().SetActive(true);
        EXPECT_EQ(group->Active(), toggles[last]) << last;
        for (const Handle<Toggle>& toggle : toggles)
            EXPECT_EQ(toggle->IsOn(), toggle == toggles[last]);
    }
}

TEST_F(ToggleTest, ExclusionNeedsBothActive) {
    JoinAll();
    toggles[0]->SetIsOn(true);
    toggles[1]->Object().SetActive(false);
    toggles[1]->SetIsOn(true);
    EXPECT_EQ(Trace(), "a+b+");
    toggles[1]->Object().SetActive(true); // the newcomer holds
    EXPECT_EQ(Trace(), "a-");

    group->SetEnabled(false);
    toggles[2]->SetIsOn(true);
    EXPECT_EQ(Trace(), "c+");
    EXPECT_TRUE(toggles[1]->IsOn());
}

TEST_F(ToggleTest, JoiningWithAnotherOnSwitchesThatOff) {
    toggles[0]->SetIsOn(true);
    toggles[1]->SetIsOn(true);
    Trace();
    // Toggle 0 joins first; toggle 1 then joins while it is on and puts it out.
    JoinAll();
    EXPECT_EQ(Trace(), "a-");
}

TEST_F(ToggleTest, AHandlerMayDecideOtherwise) {
    JoinAll();
    toggles[0]->SetIsOn(true);
    toggles[0]->OnValueChanged.Add([this](bool on) {
        if (!on)
            toggles[0]->SetIsOn(true); // refuses to leave
    });
    Trace();
    // b is already on when a's event comes. The refusal switches a on again and thereby b off,
    // before b's own event: so b- and a+ follow a-, and there is no b+.
    toggles[1]->SetIsOn(true);
    EXPECT_TRUE(toggles[0]->IsOn());
    EXPECT_FALSE(toggles[1]->IsOn());
    EXPECT_EQ(Trace(), "a-b-a+");
}

TEST_F(ToggleTest, AClosedGroupAboveDisablesItAndShowsIt) {
    const Handle<Image> image = toggles[0]->Object().Add<Image>();
    toggles[0]->SetTarget(image);
    SceneObject& window = scene.CreateRect("Window");
    const Handle<GroupFade> fade = window.Add<GroupFade>();
    group->Transform().SetParent(&window.Transform());
    // Reaches the toggle from two levels above: window, group, toggle.
    fade->SetInteractable(false);
    toggles[0]->OnClick({});
    EXPECT_FALSE(toggles[0]->IsOn());
    EXPECT_EQ(toggles[0]->CurrentState(), Selectable::State::Disabled);
    scene.StartComponents();
    scene.Update(1);
    EXPECT_EQ(image->Tint(), toggles[0]->Colors().disabled);
    toggles[0]->SetIsOn(true); // code still may
    EXPECT_TRUE(toggles[0]->IsOn());
    fade->SetInteractable(true);
    EXPECT_TRUE(toggles[0]->IsUsable());
}
