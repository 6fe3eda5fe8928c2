/*
 * Drives the systems window as a user would: it opens a body, clicks icons by their paths in the
 * window, then asks managers, toggles and the screen what has changed. The cases cover sliding and
 * muscle levels, hiding under the lock, picking parts at the pixel that PartOnScreen reports, and
 * a system of which a group is left.
 */
#include "anatomy/AnatomyModule.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "engine/ui/Toggle.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/GroupSelection.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"

using namespace Engine;
using namespace Brantor::Anatomy;

class SystemsWindowTest : public BodyInterfaceTest {
protected:
    AnchoredRect& Window() {
        return *AsRect(&CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->Transform());
    }
    void ClickOn(const char* path) { BodyInterfaceTest::ClickOn(*Window().Find(path)); }
};

TEST_F(SystemsWindowTest, ItsIconsAnswerTheMouse) {
    OpenBody();
    EXPECT_EQ(Window().AnchoredPosition().x, 0);
    ClickOn("Arrow");
    EXPECT_EQ(Window().AnchoredPosition().x, Window().Width());
    ClickOn("Arrow");
    EXPECT_EQ(Window().AnchoredPosition().x, 0);
    ClickOn("Scroll/Content/Muscles/Levels/More");
    EXPECT_EQ(SystemsManager::Instance()->MuscleLevel(), 1);
    ClickOn("Scroll/Content/Muscles/Levels/Less");
    EXPECT_EQ(SystemsManager::Instance()->MuscleLevel(), 0);
}

TEST_F(SystemsWindowTest, WhatWasHiddenWhileLockedComesBackAtTheFirstClick) {
    OpenBody();
    const char *lock = "Scroll/Content/I0029", *bones = "Scroll/Content/IS01",
               *muscles = "Scroll/Content/Muscles/Holder/IS03";
    // The bones are clicked between two clicks on the lock, the muscles after its release. What
    // was hidden under the lock has to return at one click, not two.
    for (const char* row : {lock, bones, lock, muscles})
        ClickOn(row);
    EXPECT_FALSE(PartOnScreen("N01710190"));
    ClickOn(bones);
    EXPECT_TRUE(PartOnScreen("N01710190"));
}

TEST_F(SystemsWindowTest, PartsAreClickedWhereScriptsAreTold) {
    OpenBody();
    // The id with and without its leading N leads to the same part. The second round clicks a part
    // that is selected already and has to stay so.
    for (const char* id : {"01710190", "N01710190"}) {
        const std::optional<Vector2> place = PartOnScreen(id);
        ASSERT_TRUE(place) << id;
        ClickAt(*place);
        EXPECT_EQ(PartToolsManager::s_SelectionController()->_SelectedPartId(), "N01710190");
    }
    SystemsManager::Instance()->EnableSystem(false, "S01");
    EXPECT_FALSE(PartOnScreen("N01710190"));
    EXPECT_FALSE(PartOnScreen("nothing"));
}

TEST_F(SystemsWindowTest, ASystemOfWhichAGroupIsLeftIsOffAndAClickBringsTheRest) {
    OpenBody();
    const auto isOn = [&](const char* path) { return Window().Find(path)->Object().Get<Toggle>()->IsOn(); };
    const char *bones = "Scroll/Content/IS01", *lock = "Scroll/Content/I0029";
    // A reference, so its size follows what is spawned later, whereas the count below is a copy
    // taken from the full body.
    const auto& parts = AnatomyDataManager::Instance()->_SpawnedParts;
    const std::size_t all = parts.Size();
    EXPECT_TRUE(isOn(bones));
    const Handle<PartState> femur = AnatomyDataManager::Instance()->GetPartState("N01710190");
    // Hidden first, so that showing the group has to undo this as well as remove the other parts.
    femur->HidePart();

    std::vector<std::string> names, ids;
    GroupSelection::DisplaySelectedGroupNames("Bones of the lower limb", names, ids);
    RunFor(1);
    EXPECT_LT(parts.Size(), all);
    EXPECT_TRUE(femur->_PartObject->IsActive());
    EXPECT_FALSE(femur->_PartStateData()->_IsHidden);
    PartToolsManager::s_Instance()->SwitchMultiSelection(false); // as the window's button does
    EXPECT_FALSE(isOn(bones));
    ClickOn(lock);
    EXPECT_TRUE(isOn(bones)) << "there it only tells what can be hidden";
    ClickOn(lock);
    EXPECT_FALSE(isOn(bones));

    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    module->ChangeModelMode(ModelModes::Diagram);
    RunFor(1);
    module->ChangeModelMode(ModelModes::Model);
    // The state is kept across both modes, but its object can be null for a while, hence the check
    // before asking whether it is active.
    ASSERT_TRUE(WaitUntil([&] { return femur->_PartObject && femur->_PartObject->IsActive(); }));
    ClickOn(bones);
    ASSERT_TRUE(WaitUntil([&] { return isOn(bones); }));
    EXPECT_EQ(parts.Size(), all);
}
