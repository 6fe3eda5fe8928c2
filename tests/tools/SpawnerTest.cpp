/*
 * These tests work the marking tools by clicks and drags on a screen and compare two records of
 * the result: what the Spawner has saved and what hangs on the parts in the scene. The fixture
 * opens the body and keeps the tools manager and its Spawner. A test opens a tool, marks a part,
 * and then disturbs the marks by undo, reset, despawning, hiding, a room's messages or a map.
 * Single marks and strokes are saved in separate lists, which the counts here add up.
 */
#include "tools/Spawner.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/RegionalManager.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/PartToolsManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/GenericToolsManager.h"

#include <set>

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;

class SpawnerTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenBody();
        tools = GenericToolsManager::s_Instance();
        spawner = tools->Find<Spawner>();
    }
    // The current tool is closed first, so a second call changes tools.
    void Use(ToolsIds tool) {
        tools->CloseTool(tools->CurrentTool);
        tools->OpenTool(tool);
    }
    void MarkPart(const std::string& id) { ClickAt(PartOnScreen(id).value()); }
    // Every direct child counts as a mark, so the expected numbers hold only while a part has no
    // other children. A part that isn't spawned gives 0.
    int MarksIn(const std::string& partId) {
        const Handle<PartState>* part = AnatomyDataManager::Instance()->_SpawnedParts.Find(partId);
        return part ? int((*part)->_PartObject->Transform().Children().size()) : 0;
    }
    // Two single marks and one stroke of three give 5.
    std::size_t SavedMarks() const {
        std::size_t marks = spawner->GetToolArtifacts().size();
        for (const ToolArtifactGroup& group : spawner->GetToolArtifactsGroups())
            marks += group.Group.size();
        return marks;
    }

    const std::string femur = "N01710190", skull = "N01130020";
    Handle<GenericToolsManager> tools;
    Handle<Spawner> spawner;
};

TEST_F(SpawnerTest, MarksAreSavedUnderNamesOfTheirOwn) {
    Use(ToolsIds::Growth);
    // Six marks, three undone and three more leave six, whose names must all differ whatever
    // numbers the undone ones had.
    for (int i = 0; i < 6; ++i)
        MarkPart(femur);
    for (int i = 0; i < 3; ++i)
        spawner->Undo(ToolsIds::Growth, TraceNames::IsOwn);
    EXPECT_EQ(SavedMarks(), 3u);
    for (int i = 0; i < 3; ++i)
        MarkPart(femur);
    const std::vector<ToolArtifact> saved = spawner->GetToolArtifacts();
    ASSERT_EQ(saved.size(), 6u);
    std::set<std::string> names;
    for (const ToolArtifact& mark : saved)
        names.insert(mark._ArtId);
    EXPECT_EQ(names.size(), 6u);
    // Undo has left the oldest mark alone.
    EXPECT_EQ(saved.front()._ArtId, "Growth1");

    tools->ResetTools();
    EXPECT_FALSE(tools->AnyToolOpen());
    EXPECT_EQ(MarksIn(femur), 0);
    // The list was copied before the reset, so it can be loaded into the emptied scene.
    spawner->LoadArtifactsFromScene(saved, {});
    EXPECT_EQ(MarksIn(femur), 6);
    MarkPart(femur);
    // A counter that started again after the reset could give a name which a loaded mark already
    // has.
    EXPECT_FALSE(names.contains(spawner->GetToolArtifacts().back()._ArtId));
}

TEST_F(SpawnerTest, AStrokeComesBackWithItsParts) {
    Use(ToolsIds::Spur);
    tools->CurrentToolBrushSize = 0;
    tools->CurrentToolObjectDensity = 0.0001f; // none twice at the same place
    Drag({PartOnScreen(femur).value(), PartOnScreen(skull).value()}, 1);
    ASSERT_EQ(spawner->GetToolArtifactsGroups().size(), 1u);
    // How many marks a drag leaves isn't fixed, so the counts are noted here and compared later.
    const int onFemur = MarksIn(femur), onSkull = MarksIn(skull);
    ASSERT_GT(onFemur, 0);
    ASSERT_GT(onSkull, 0);
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->DespawnParts({femur, skull}, false);
    RunFor(0.5f);
    // The parts come back one at a time, so the stroke has to be restored in pieces: its skull
    // marks must wait until that part is there.
    for (const std::string& part : {femur, skull}) {
        RegionalManager::Instance()->SpawnRegional(RegionalManager::RegionalMode::MergeOnSystems, {part});
        RunFor(2);
    }
    EXPECT_EQ(MarksIn(femur), onFemur);
    EXPECT_EQ(MarksIn(skull), onSkull);
    // One undo takes the whole stroke, on both parts.
    spawner->Undo(ToolsIds::Spur, TraceNames::IsOwn);
    EXPECT_EQ(SavedMarks(), 0u);
}

TEST_F(SpawnerTest, HiddenMarksGetNoCompany) {
    Use(ToolsIds::Pain);
    MarkPart(femur);
    tools->ShowTool(ToolsIds::Pain, false);
    // The tool is still open, but while its marks are hidden a click adds none.
    MarkPart(skull);
    EXPECT_EQ(SavedMarks(), 1u);
    tools->ShowTool(ToolsIds::Pain, true);
    MarkPart(skull);
    EXPECT_EQ(SavedMarks(), 2u);
}

TEST_F(SpawnerTest, OthersInTheRoomGetTheSameMarksAndKeepTheirPointer) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Use(ToolsIds::Growth);
    MarkPart(femur);
    // The second mark is undone, so the messages hold an undo as well and replaying them must end
    // with one mark.
    MarkPart(femur);
    PressKeys({Key::Control, Key::Z});
    tools->CloseTool(ToolsIds::Growth);
    // Taking the messages out now keeps those of the reset below from being replayed.
    const auto sent = std::exchange(room.sent, {});
    const ToolArtifact mark = spawner->GetToolArtifacts().at(0);

    tools->ResetTools();
    room.BecomeMember();
    NetworkManager::State().ClientWithPrivileges = true;
    for (const auto& [key, values] : sent)
        room.OnReceived(key, values);
    RunFor(0.5f);
    ASSERT_EQ(SavedMarks(), 1u);
    // Compared without tolerance: the messages must carry these values unchanged.
    EXPECT_EQ(spawner->GetToolArtifacts()[0]._LocalRotation, mark._LocalRotation);
    EXPECT_EQ(spawner->GetToolArtifacts()[0]._LocalScale, mark._LocalScale);

    MarkPart(skull);
    EXPECT_EQ(SavedMarks(), 1u) << "the tool isn't this user's";
    EXPECT_EQ(PartToolsManager::s_SelectionController()->_SelectedPartId(), skull);
}

TEST_F(SpawnerTest, MarksLieOnAMapOfTheirPartToo) {
    const Handle<FeatureMappingManager> maps = FeatureMappingManager::Instance();
    // Counts on the object shown for the part, which may be its map, and only active children with
    // the tag.
    const auto marksInSight = [this] {
        int marks = 0;
        for (const Engine::Transform* child :
             AnatomyDataManager::Instance()->ShownObject(femur)->Transform().Children())
            marks += child->Object().Tag() == "Poolable" && child->Object().IsActive();
        return marks;
    };
    Use(ToolsIds::Spur);
    tools->CurrentToolBrushSize = 0;
    const Vector2 place = PartOnScreen(femur).value();
    ClickAt(place);
    const Vector3 first = spawner->GetToolArtifactsGroups().at(0).Group.at(0)._LocalPosition;

    maps->SpawnFeatureMapsFromScene({{femur, "", FeatureMapModes::Landmarks}});
    RunFor(2);
    ASSERT_TRUE(maps->featureMapObjects().contains(femur));
    EXPECT_EQ(marksInSight(), 1);
    // The same point on the screen now meets the map, yet the mark must be saved under the part
    // and at nearly the same local place.
    ClickAt(place);
    ASSERT_EQ(SavedMarks(), 2u);
    EXPECT_EQ(marksInSight(), 2);
    const ToolArtifact second = spawner->GetToolArtifactsGroups().at(1).Group.at(0);
    EXPECT_EQ(second._PartId, femur);
    EXPECT_LT(glm::distance(second._LocalPosition, first), 0.002f);

    maps->DeleteFeatureMap(femur);
    RunFor(0.5f);
    // The mark made on the map must pass to the part when the map goes.
    EXPECT_EQ(marksInSight(), 2);
}
