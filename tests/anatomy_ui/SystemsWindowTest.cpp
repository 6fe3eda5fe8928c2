#include "anatomy/AnatomyDataManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/Input.h"
#include "engine/ui/Canvas.h"
#include "interaction/PartOnScreen.h"
#include "interaction/PartToolsManager.h"
#include "tests/ApplicationTest.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/windows/CanvasUIReferencesHolder.h"

using namespace Engine;
using namespace Brantor::Anatomy;

class SystemsWindowTest : public ApplicationTest {
protected:
    void OpenBody() {
        OpenLobby();
        LobbyManager::Instance()->OpenAnatomy();
        ASSERT_TRUE(WaitUntil([] { return !AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty(); }));
        RunFor(3);
    }
    AnchoredRect& Window() {
        return *AsRect(&CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->Transform());
    }
    void ClickAt(const Vector2& pixel) {
        using Kind = InputEvent::Kind;
        for (const Kind kind : {Kind::PointerMoved, Kind::ButtonDown, Kind::ButtonUp}) {
            runtime->Input().Feed({.kind = kind, .position = pixel});
            Frame();
        }
        RunFor(1);
    }
    void ClickOn(const char* path) {
        const AnchoredRect& place = *AsRect(&*Window().Find(path));
        ClickAt(Vector2(place.PointToWorld(Vector3(place.LocalRect().Center(), 0))));
    }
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
