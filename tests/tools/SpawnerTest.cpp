#include "tools/Spawner.h"
#include "anatomy/RegionalManager.h"
#include "interaction/camera/PartOnScreen.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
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
    void Use(ToolsIds tool) {
        tools->CloseTool(tools->CurrentTool);
        tools->OpenTool(tool);
    }
    void MarkPart(const std::string& id) { ClickAt(PartOnScreen(id).value()); }
    int MarksIn(const std::string& partId) {
        const Handle<PartState>* part = AnatomyDataManager::Instance()->_SpawnedParts.Find(partId);
        return part ? int((*part)->_PartObject->Transform().Children().size()) : 0;
    }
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
    for (int i = 0; i < 6; ++i)
        MarkPart(femur);
    for (int i = 0; i < 3; ++i)
        spawner->Undo(ToolsIds::Growth);
    EXPECT_EQ(SavedMarks(), 3u);
    for (int i = 0; i < 3; ++i)
        MarkPart(femur);
    const std::vector<ToolArtifact> saved = spawner->GetToolArtifacts();
    ASSERT_EQ(saved.size(), 6u);
    std::set<std::string> names;
    for (const ToolArtifact& mark : saved)
        names.insert(mark._ArtId);
    EXPECT_EQ(names.size(), 6u);
    EXPECT_EQ(saved.front()._ArtId, "Growth1");

    tools->ResetTools();
    EXPECT_FALSE(tools->AnyToolOpen());
    EXPECT_EQ(MarksIn(femur), 0);
    spawner->LoadArtifactsFromScene(saved, {});
    EXPECT_EQ(MarksIn(femur), 6);
    MarkPart(femur);
    EXPECT_FALSE(names.contains(spawner->GetToolArtifacts().back()._ArtId));
}

TEST_F(SpawnerTest, AStrokeComesBackWithItsParts) {
    Use(ToolsIds::Spur);
    tools->CurrentToolBrushSize = 0;
    tools->CurrentToolObjectDensity = 0.0001f; // none twice at the same place
    Drag({PartOnScreen(femur).value(), PartOnScreen(skull).value()}, 1);
    ASSERT_EQ(spawner->GetToolArtifactsGroups().size(), 1u);
    const int onFemur = MarksIn(femur), onSkull = MarksIn(skull);
    ASSERT_GT(onFemur, 0);
    ASSERT_GT(onSkull, 0);
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->DespawnParts({femur, skull}, false);
    RunFor(0.5f);
    for (const std::string& part : {femur, skull}) {
        RegionalManager::Instance()->SpawnRegional(RegionalManager::RegionalMode::MergeOnSystems, {part});
        RunFor(2);
    }
    EXPECT_EQ(MarksIn(femur), onFemur);
    EXPECT_EQ(MarksIn(skull), onSkull);
    spawner->Undo(ToolsIds::Spur);
    EXPECT_EQ(SavedMarks(), 0u);
}

TEST_F(SpawnerTest, HiddenMarksGetNoCompany) {
    Use(ToolsIds::Pain);
    MarkPart(femur);
    tools->ShowTool(ToolsIds::Pain, false);
    MarkPart(skull);
    EXPECT_EQ(SavedMarks(), 1u);
    tools->ShowTool(ToolsIds::Pain, true);
    MarkPart(skull);
    EXPECT_EQ(SavedMarks(), 2u);
}
