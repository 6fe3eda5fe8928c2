#include "anatomy/AnatomyDataManager.h"
#include "core/AppModule.h"

#include "engine/Scene.h"
#include "engine/Text.h"
#include "interaction/selection/GroupSelection.h"
#include "tests/ApplicationTest.h"
#include "tests/anatomy/BodyTest.h"
#include "ui/services/LoadingUIManager.h"

#include <limits>
#include <set>

using namespace Brantor::Anatomy;
using namespace Engine;

class AnatomyDataManagerTest : public BodyTest {};

TEST_F(AnatomyDataManagerTest, FaultyRecordsAreLeftOut) {
    AddBody();
    AddSystem("S01");
    AddSubSystem("S0101");
    AddSubSystem("S9901");
    AddPart("N99010010");
    structure._PartInfos.push_back(structure._PartInfos.front());
    structure._SubPartInfos.push_back({._Id = "N01130011", ._ParentPartId = "N01130010"});
    structure._SubPartInfos.push_back({._Id = "N99010011", ._ParentPartId = "N99010010"});
    Open();

    EXPECT_EQ(TakeErrors().size(), 7u);
    EXPECT_EQ(Data()._systemInfos.Size(), 2u);
    EXPECT_EQ(Data()._subSystemInfos.Size(), 4u);
    EXPECT_EQ(Data()._partInfos.Size(), 5u);
    EXPECT_EQ(Data()._subPartInfos.Size(), 1u);
    EXPECT_EQ(holder->Children().size(), 2u);
}

TEST_F(AnatomyDataManagerTest, ALongStructureIsTakenOverSeveralFrames) {
    for (int i = 10; i < 20; ++i)
        AddSystem("S" + std::to_string(i));
    for (int i = 100; i < 240; ++i)
        structure._SubSystemInfos.push_back({._Id = std::to_string(i), ._ParentSystemId = "S10"});
    std::vector<std::size_t> counts; // after each frame that brought more
    Scene().Routines().Start([](AnatomyDataManager& data, std::vector<std::size_t>& seen) -> Routine {
        for (;; co_await NextFrame()) {
            if (const std::size_t count = data._subSystemInfos.Size();
                count > (seen.empty() ? 0 : seen.back()))
                seen.push_back(count);
        }
    }(Data(), counts));
    Open();
    Frame();

    EXPECT_EQ(counts, (std::vector<std::size_t>{90, 140}));
}

TEST_F(AnatomyDataManagerTest, APartComesBackAsItWasLeft) {
    AddBody();
    Open();
    Ids faded, made;
    Data().FadeOutPartInScene.Add([&](const std::string& id) { faded.push_back(id); });
    Data().ActionOnNewPart = [&](SceneObject& object, const std::string& id, PartState&, bool isSubPart) {
        made.push_back(id + (isSubPart ? " below " + object.Transform().Parent()->Object().Name() : ""));
    };
    PartState& part = Part("N01130010");
    Show({"N01130010"});

    EXPECT_EQ(made, (Ids{"N01130011 below N01130010_Name", "N01130010"}));
    EXPECT_EQ(part._SubPartsObjects.size(), 1u) << "what has no record is no subpart";
    const Transform& place = part._PartObject->Transform();
    EXPECT_TRUE(AlmostEqual(place.Position(), Vector3(0, 0.6f, 0)));
    EXPECT_NEAR(place.LocalEuler().y, 90, 1e-3f);
    EXPECT_EQ(place.Parent()->Object().Name(), "S0101");

    part.HidePart();
    part.SetFade(true);
    part._PartStateData()->_LocalPositon = {1, 2, 3};
    Data().DespawnPart("N01130010", false);
    EXPECT_FALSE(part._PartObject);
    EXPECT_TRUE(part._SubPartsObjects.empty());
    Show({"N01130010"});
    EXPECT_FALSE(part._PartObject->IsActive());
    EXPECT_TRUE(AlmostEqual(part._PartObject->Transform().LocalPosition(), {1, 2, 3}));
    EXPECT_EQ(faded, Ids{"N01130010"});

    Data().DespawnPart("N01130010", true);
    Show({"N01130010"});
    EXPECT_TRUE(part._PartObject->IsActive());
    EXPECT_TRUE(AlmostEqual(part._PartObject->Transform().LocalPosition(), {0, 1.5f, 0}));
    EXPECT_EQ(faded.size(), 1u);
}

TEST_F(AnatomyDataManagerTest, KnowsWhichSystemsHaveParts) {
    AddBody();
    Open();
    Show({"N01130010", "N01130020", "N01210010", "N13530010"});
    const SystemState& bones = *Data()._systemStates.Find("S01");
    EXPECT_EQ(std::set(bones._PartIds.begin(), bones._PartIds.end()), // in whichever order their models come
              (std::set<std::string>{"N01130010", "N01130020", "N01210010"}));
    EXPECT_EQ(bones._SubSystemIds, (Ids{"S0101", "S0102"}));

    Data().DespawnParts({"N01210010", "N13530010", "N13530010"}, false);
    EXPECT_EQ(bones._SubSystemIds, Ids{"S0101"});
    EXPECT_FALSE(Data()._SpawnedSubSystems.contains("S0102"));
    EXPECT_FALSE(Data()._SpawnedSystems.contains("S13"));
    EXPECT_TRUE(Data()._SpawnedSystems.contains("S01"));
    EXPECT_TRUE(Data().GetParentTransformOfSpawnedPart("N01130010"));
    EXPECT_FALSE(Data().GetParentTransformOfSpawnedPart("N01210010"));
}

TEST_F(AnatomyDataManagerTest, TheFullModelComesBackWithoutWhatWasHidden) {
    AddBody();
    Open();
    Show({"N01130010", "N01130020"});
    Part("N01130020").HidePart();
    Regional().SpawnRegional(RegionalManager::RegionalMode::MergeOnSystems, {"N01210010"}); // on its way
    holder->SetPosition({1, 2, 3});
    Data().DeleteAndCacheSpawnedParts();
    holder->SetPosition({0, 0, 0});
    RunFor(0.5f);
    EXPECT_EQ(Spawned(), Ids());

    bool isBack = false;
    Data().SelectModelMode([&] { isBack = true; });
    EXPECT_EQ(holder->Position(), Vector3(1, 2, 3));
    RunFor(0.5f);
    EXPECT_TRUE(isBack);
    EXPECT_EQ(Spawned(), (Ids{"N01130010", "N01210010"}));
}

TEST_F(AnatomyDataManagerTest, ASceneTellsWhatTheModelShowsNext) {
    AddBody();
    Open();
    constexpr float Nowhere = std::numeric_limits<float>::quiet_NaN();
    const struct {
        float x;
        bool isAtStart;
        float expected;
    } cases[] = {{10000, true, 0}, {9999, true, 9999}, {2, false, 2}, {Nowhere, false, 0}};
    for (const auto& [x, isAtStart, expected] : cases) {
        std::vector<PartStateData> parts(2);
        parts[0]._Id = "N99999990";
        parts[1]._Id = "N01130010";
        parts[1]._LocalPositon.x = x;
        parts[1]._isAtStartingPosition = isAtStart;
        Data().CachePartsFromScene(parts);
        EXPECT_EQ(Data()._CachedParts, Ids{"N01130010"});
        EXPECT_EQ(Part("N01130010")._PartStateData()->_LocalPositon.x, expected) << x;
    }
    EXPECT_EQ(TakeErrors().size(), std::size(cases));
}

TEST_F(AnatomyDataManagerTest, NothingIsLeftWhenItStops) {
    AddBody();
    Open();
    const std::size_t objects = Scene().ObjectCount();
    Show({"N01130010"});
    Regional().SpawnRegional(RegionalManager::RegionalMode::MergeOnSystems, {"N01130020"});
    Run(Data().DestroyFeature());
    RunFor(0.5f);
    EXPECT_TRUE(holder->Children().empty());
    EXPECT_LT(Scene().ObjectCount(), objects);
    EXPECT_TRUE(Data()._partInfos.IsEmpty());
}

TEST_F(AnatomyDataManagerTest, AGroupBecomesWhatIsShownAndSelected) {
    AddBody();
    Open();
    const auto selected = [] { return PartToolsManager::s_SelectionController()->_SelectedPartsIds(); };
    GroupSelection::DisplaySelectedParts({"N01130010"});
    RunFor(0.5f);
    EXPECT_EQ(Spawned(), Ids()) << "an empty scene stays empty";

    Show({"N01130010", "N01130020"});
    Part("N01130010").HidePart();
    Part("N01210010").HidePart();
    GroupSelection::DisplaySelectedParts({"N01130010", "N01210010"});
    RunFor(0.5f);
    EXPECT_EQ(Spawned(), (Ids{"N01130010", "N01210010"}));
    EXPECT_EQ(selected(), (Ids{"N01130010", "N01210010"}));
    EXPECT_TRUE(Part("N01130010")._PartObject->IsActive());
    EXPECT_TRUE(Part("N01210010")._PartObject->IsActive());
}

TEST_F(AnatomyDataManagerTest, ASelectedPartHasAPath) {
    AddBody();
    table.DataID = {"01000000", "01130010", "01130011", "01130020"};
    table.DataName = table.DataInfo = table.DataLatin = table.DataMaxFileName = table.DataDisease =
        table.DataPartOfMaleOrFemale = table.DataChild = table.DataID;
    table.DataChildOrder = {"01000000", "01130010,01000000", "01130011,01130010,01000000", ""};
    Open();
    SelectedItem& item = PartToolsManager::s_SelectionController()->item;
    Ids path;
    item.OnGone.Add([&] { path.clear(); });
    item.OnShown.Add([&] { path = item.PathWithPart(); });
    Show({"N01130010", "N01130020"});

    const struct {
        const char* selected;
        Ids path;
    } cases[] = {
        {"N01130010", {"N01000000", "N01130010"}},
        {"N01130011", {}}, // a subpart
        {"N01130020", {}}, // none in the table
    };
    for (const auto& [id, expected] : cases) {
        Select(id);
        EXPECT_EQ(path, expected) << id;
        EXPECT_EQ(item.PathIds.size(), expected.size()) << id;
    }
}

class MissingBodyTest : public ApplicationTest {};

TEST_F(MissingBodyTest, LeadsBackToTheLobby) {
    KeepBuiltContent();
    for (const auto& catalogue :
         std::filesystem::directory_iterator(runtime->RemoteAssets().CatalogueFolder())) {
        const Result<std::string> text = ReadFile(catalogue.path());
        ASSERT_TRUE(text);
        ASSERT_TRUE(WriteFile(catalogue.path(), Replaced(*text, "Assets/AnatomyDataInfo.xml", "Elsewhere")));
    }
    OpenLobby();
    Click("Anatomy");
    RunFor(10);
    EXPECT_EQ(modules.back(), Brantor::AppModule::Lobby);
    EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive());
    EXPECT_EQ(TakeErrors().size(), 1u);
    Click("Ok");
    RunFor(1);
    EXPECT_TRUE(ButtonWith("Anatomy"));
}
