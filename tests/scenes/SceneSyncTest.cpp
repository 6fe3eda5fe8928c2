#include "scenes/WorkSpaceSceneManager.h"
#include "scenes/Workspace.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/ScreenNoteManager.h"

#include <algorithm>

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Engine;

class SceneSyncTest : public BodyInterfaceTest {
protected:
    static SceneXML Now() {
        SceneXML scene = WorkSpaceSceneManager::Instance()->SaveSceneData();
        std::ranges::sort(scene._PartStateData, {}, &PartStateData::_Id);
        return scene;
    }
};

TEST_F(SceneSyncTest, AMemberSeesWhatTheHostHasRestoredWithItsNotes) {
    OpenBody();
    SceneXML scene = Now();
    ASSERT_GT(scene._PartStateData.size(), 50u);
    scene._PartStateData[7]._IsHidden = scene._PartStateData[20]._IsFaded = true;
    PartStateData& moved = scene._PartStateData[30];
    moved._LocalPositon += Vector3(0.3f, 0.1f, 0.2f);
    moved._LocalRotation = {0, 0, 50};
    moved._isAtStartingPosition = false;
    scene._ToolArtifactGroups.push_back(
        {{{._PartId = "N01710190", ._LocalPosition = {0, 0, 0.03f}, ._LocalScale = Vector3(0.04f)}}});
    scene._LineData.push_back({Color{1, 0, 0, 1}, 0.01f, {{0, 0, 0}, {0.5f, 0.5f, 0}}});
    scene._ScreenNoteData.push_back({._LocalPosition = {60, 200},
                                     ._SizeDelta = {340, 120},
                                     ._Text = "Μηριαίο οστό: δύο όγκοι",
                                     ._ColorIndex = 3,
                                     ._PartId = "N01710190",
                                     ._Mode = ModelModes::Model});
    FakeRoom& room = FakeRoom::EnterAsMaster();
    ASSERT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene("", {}, scene));
    RunFor(5);
    const std::string byHost = ToSceneDocument(Now());
    const auto sent = std::exchange(room.sent, {});
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_EQ(sent[0].first, 5400);
    EXPECT_EQ(sent[1].first, 5300);

    Workspace::Reset();
    RunFor(1);
    room.master = NetworkManager::State().isTrueMaster = false;
    NetworkManager::State().ClientWithPrivileges = true; // who could send something back
    for (const auto& [key, values] : sent)
        room.OnReceived(key, values);
    RunFor(5);
    EXPECT_EQ(ToSceneDocument(Now()), byHost);
    EXPECT_EQ(Now()._ToolArtifactGroups.size() + Now()._LineData.size(), 2u);
    ASSERT_EQ(Now()._ScreenNoteData.size(), 1u);
    EXPECT_EQ(Now()._ScreenNoteData[0]._Text, "Μηριαίο οστό: δύο όγκοι");
    EXPECT_TRUE(room.sent.empty());

    NetValues damaged = sent[1].second;
    damaged.erase("LineData");
    room.OnReceived(5300, damaged);
    RunFor(1);
    EXPECT_EQ(ToSceneDocument(Now()), byHost);
}
