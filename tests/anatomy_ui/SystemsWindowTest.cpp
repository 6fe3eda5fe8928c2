#include "anatomy/SystemsManager.h"
#include "interaction/PartOnScreen.h"
#include "interaction/PartToolsManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "ui/windows/CanvasUIReferencesHolder.h"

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
    for (const char* row : {lock, bones, lock, muscles})
        ClickOn(row);
    EXPECT_FALSE(PartOnScreen("N01710190"));
    ClickOn(bones);
    EXPECT_TRUE(PartOnScreen("N01710190"));
}

TEST_F(SystemsWindowTest, PartsAreClickedWhereScriptsAreTold) {
    OpenBody();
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
