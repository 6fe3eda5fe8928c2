/*
 * Checks which window managers each build starts and in what order, that one failing manager does
 * not stop the module, and where the systems panel stands for somebody who joins a room. Opening
 * is split in two: BeginOpening returns once the canvas exists, so that a test can still change
 * it, and FinishOpening waits for the module and its parts. Both need the lobby to be open and
 * have to be called in this order.
 */
#include "anatomy_ui/shell/ModelUIManager.h"
#include "anatomy_ui/WindowManagers.h"
#include "core/Platform.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "engine/Screen.h"
#include "tests/ApplicationTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/lobby/LobbyManager.h"

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Engine;
using Texts = std::vector<std::string>;

class ModelUIManagerTest : public ApplicationTest {
protected:
    static ModelUIManager& Windows() { return *ModelUIManager::s_Instance(); }
    /// Until its canvas is there.
    void BeginOpening() {
        LobbyManager::Instance()->OpenAnatomy();
        // Asks for the instance first, because Windows() dereferences it and the wait begins
        // before it exists.
        ASSERT_TRUE(WaitUntil([] { return ModelUIManager::s_Instance() && Windows()._Canvas; }));
    }
    void FinishOpening() {
        ASSERT_TRUE(WaitUntil([] {
            return AnatomyModule::Instance()->_InitializationFinished &&
                   !AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty();
        }));
        RunFor(1);
    }
};

TEST_F(ModelUIManagerTest, EachBuildStartsItsOwnManagersInOrder) {
    const Texts menu{"MainMenuUIManager"};
    const Texts first{"AnatomyDataUIManager", "SystemsUIManager", "RegionalUIManager", "ActionsUIManager"};
    const Texts parts{"MicroscopicUIManager", "ToolsUIManager", "PartToolsUIManager",
                      "FeatureMappingUIManager"};
    const Texts scenes{"WorkSpaceSceneUIManager", "WorkSpaceSceneSequenceUIManager"};
    const Texts diagrams{"TopographicUIManager", "TreeDiagramUIManager"};
    const Texts view{"ViewportUIListeners"}, search{"SearchUIManager"}, headset{"LeftPanelVRUIManager"},
        rooms{"NetworkUIManager"}, last{"MenuUIController"};
    // Measured against the desktop, the phone lacks the search, the web build lacks the scenes and
    // rooms, and the headset trades the viewport listeners for a left panel of its own.
    const struct {
        const char* name;
        ProductType product;
        Vector2 screen;
        std::vector<Texts> order;
    } builds[] = {
        {"desktop",
         ProductType::windows,
         {1280, 720},
         {menu, view, first, search, parts, scenes, diagrams, rooms, last}},
        {"tablet",
         ProductType::ios,
         {1280, 720},
         {menu, view, first, search, parts, scenes, diagrams, rooms, last}},
        {"phone",
         ProductType::android,
         {300, 500},
         {menu, view, first, parts, scenes, diagrams, rooms, last}},
        {"web", ProductType::webgl, {1280, 720}, {menu, view, first, search, parts, diagrams, last}},
        {"headset",
         ProductType::vr_windows,
         {1280, 720},
         {menu, first, search, parts, scenes, diagrams, headset, rooms, last}},
    };
    for (const auto& [name, product, screen, order] : builds) {
        // Names() takes no arguments, so product and screen have to be in place before it is
        // asked.
        Platform::Current().product = product;
        runtime->Screen().SetResolution(screen, false);
        Texts expected;
        for (const Texts& managers : order)
            expected.insert(expected.end(), managers.begin(), managers.end());
        EXPECT_EQ(WindowManagers::Names(), expected) << name;
    }
}

TEST_F(ModelUIManagerTest, TheModuleOpensWithoutAWindowThatFails) {
    // Each object that is taken away is paired with the manager whose name the error has to
    // contain.
    const struct {
        const char *missing, *manager;
    } faults[] = {{"Systems/Row", "SystemsUIManager"}, {"SettingsWindow/Header/Close", "MenuUIController"}};
    OpenLobby();
    for (const auto& [missing, manager] : faults) {
        BeginOpening();
        // Has to happen between the two halves of the opening, while the canvas is there but the
        // module is not finished.
        Windows()._Canvas->Transform().Find(missing)->Object().Destroy();
        FinishOpening();
        const Texts errors = TakeErrors();
        // Exactly one error shows that the fault stayed with its manager and did not spread to
        // others.
        ASSERT_EQ(errors.size(), 1u) << testing::PrintToString(errors);
        EXPECT_NE(errors.front().find(manager), std::string::npos) << errors.front();
        // Back to the lobby, so that the next round opens the module anew and meets only its own
        // fault.
        app->Close(AppModule::Anatomy);
        RunFor(3);
        EXPECT_EQ(modules.back(), AppModule::Lobby);
    }
}

TEST_F(ModelUIManagerTest, WhoComesToJoinARoomLeavesTheSystemsToItsHost) {
    OpenLobby();
    // Set before the opening begins; a room without any details is enough.
    NetworkManager::State().JoinRoomFromLobby = RoomInfo{};
    BeginOpening();
    FinishOpening();
    const AnchoredRect& systems = *AsRect(&Windows()._CanvasUIReferencesHolder->_SystemsPanel->Transform());
    // The panel is shifted by exactly its own width: one that is 300 wide has to stand at 300.
    EXPECT_EQ(systems.AnchoredPosition().x, systems.Width());
}
