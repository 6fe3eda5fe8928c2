#include "anatomy/SystemsManager.h"

#include "tests/anatomy/BodyTest.h"
#include "ui/themes/ThemeManager.h"

#include <algorithm>

using namespace Brantor::Anatomy;
using namespace Engine;

class SystemsManagerTest : public BodyTest {
protected:
    SystemsManager& Systems() { return *SystemsManager::Instance(); }
    void OpenSystems() {
        Run(ThemeManager::Instance()->InitializeFeature());
        Open();
        Run(Systems().InitializeFeature());
    }
    void Enable(bool status, const std::string& system) {
        bool isComplete = false;
        Systems().EnableSystem(status, system, [&] { isComplete = true; });
        RunFor(0.5f);
        EXPECT_TRUE(isComplete) << system;
    }
    /// Those that can be seen.
    Ids Seen() {
        Ids ids;
        for (const auto& [id, part] : Data()._SpawnedParts) {
            if (part->_PartObject->IsActive())
                ids.push_back(id);
        }
        std::ranges::sort(ids); // they come as their files have been read
        return ids;
    }
};

TEST_F(SystemsManagerTest, MusclesComeLayerByLayer) {
    AddBody();
    AddSystem("S03");
    AddSubSystem("S0301");
    for (const char* id : {"N03100010", "N03100020", "N03100030", "N03100040"})
        AddPart(id);
    AddText("Assets/Musclegroups/Muscle1.txt", "N03100010_Deepest\r\n\r\nN03100020");
    AddText("Assets/Musclegroups/Muscle2.txt", "N03100020\n"); // also in the one below
    AddText("Assets/Musclegroups/Muscle4.txt", "N03100040");   // the third is missing
    OpenSystems();
    int level = -1;
    Systems().OnMuscleLevelChanged = [&](int changed) { level = changed; };
    Enable(true, "S03");

    const struct {
        void (SystemsManager::*change)();
        int level;
        Ids seen;
    } steps[] = {
        {&SystemsManager::RemoveMuscleLevel, 0, {"N03100010", "N03100030"}},
        {&SystemsManager::AddMuscleLevel, 1, {"N03100010", "N03100020", "N03100030"}},
        {&SystemsManager::AddMuscleLevel, 2, {"N03100010", "N03100020", "N03100030"}},
        {&SystemsManager::AddMuscleLevel, 3, {"N03100010", "N03100020", "N03100030", "N03100040"}},
        {&SystemsManager::AddMuscleLevel, 3, {"N03100010", "N03100020", "N03100030", "N03100040"}},
        {&SystemsManager::RemoveMuscleLevel, 2, {"N03100010", "N03100020", "N03100030"}},
        {&SystemsManager::ResetMuscleLevel, 0, {"N03100010", "N03100030"}},
    };
    for (const auto& [change, expectedLevel, seen] : steps) {
        (Systems().*change)();
        EXPECT_EQ(level, expectedLevel);
        EXPECT_EQ(Seen(), seen);
    }

    const std::pair<Ids, int> shown[] = {{{"N01130010"}, 0}, {{"N01130010", "N03100020"}, 1}};
    for (const auto& [ids, levelOfMuscles] : shown) {
        Show(ids);
        Systems().GetHighestIndexofMusclesLevel(ids);
        EXPECT_EQ(level, levelOfMuscles);
    }
    Select("N03100010");
    PartToolsManager::s_Instance()->Isolate(true);
    EXPECT_EQ(Seen(), Ids{"N03100010"});
    Systems().RemoveMuscleLevel();
    PartToolsManager::s_Instance()->Isolate(false);
    EXPECT_EQ(Seen(), (Ids{"N01130010", "N03100010", "N03100030"}));
}

TEST_F(SystemsManagerTest, ASingleMuscleMakesNoLayer) {
    AddBody();
    AddSystem("S03");
    AddSubSystem("S0301");
    const auto muscle = [](int layer, int number) {
        return "N03100" + std::to_string(layer) + std::to_string(number) + "0";
    };
    const auto upTo = [&muscle](int top) {
        Ids muscles;
        for (int layer = 1; layer <= top; ++layer) {
            for (int number = 1; number <= 3; ++number)
                muscles.push_back(muscle(layer, number));
        }
        return muscles;
    };
    for (int layer = 1; layer <= 4; ++layer) {
        std::string text;
        for (int number = 1; number <= 3; ++number) {
            AddPart(muscle(layer, number));
            text += muscle(layer, number) + "\n";
        }
        AddText("Assets/Musclegroups/Muscle" + std::to_string(layer) + ".txt", text);
    }
    OpenSystems();
    const auto search = [&](const std::string& id) {
        Regional().Uncover({id});
        Show({id});
        Systems().GetHighestIndexofMusclesLevel({id});
    };
    const auto with = [](Ids muscles, const std::string& id) {
        muscles.push_back(id);
        return muscles;
    };

    Show({muscle(4, 1)}); // by a view of a region
    Enable(true, "S03");
    EXPECT_EQ(Seen(), upTo(4));
    Enable(false, "S03");
    Systems().ResetMuscleLevel();

    search(muscle(3, 2)); // nothing else is there
    EXPECT_EQ(Systems().MuscleLevel(), 2);
    Systems().ResetMuscleLevel();
    Enable(true, "S03");
    Systems().AddMuscleLevel();
    for (const int layer : {3, 4}) {
        search(muscle(layer, 2));
        EXPECT_EQ(Systems().MuscleLevel(), layer - 2);
        EXPECT_EQ(Seen(), with(upTo(layer - 1), muscle(layer, 2)));
        Systems().AddMuscleLevel();
        EXPECT_EQ(Seen(), upTo(layer));
    }

    Systems().RemoveMuscleLevel();
    for (const int number : {1, 2}) // as in a scene that was saved without them
        Data().DespawnPart(muscle(3, number), true);
    Systems().AddMuscleLevel();
    RunFor(0.5f);
    EXPECT_EQ(Seen(), upTo(4));
}

TEST_F(SystemsManagerTest, TheLastWishCounts) {
    AddBody();
    OpenSystems();
    Systems().EnableSystem(true, "S01");
    Enable(false, "S01");
    EXPECT_EQ(Spawned(), Ids());
    Systems().EnableSystem(true, "S01");
    Systems().EnableSystem(false, "S01");
    Enable(true, "S01");
    EXPECT_EQ(Spawned().size(), 3u);
    Enable(true, "S99");

    Systems()._SystemLock = true;
    Enable(false, "S01");
    EXPECT_EQ(Spawned().size(), 3u);
    EXPECT_EQ(Seen(), Ids());
}

TEST_F(SystemsManagerTest, OneSexIsSeen) {
    AddBody();
    AddView("13500000F", "<Status><Parts><string>N13530020,False</string></Parts></Status>");
    OpenSystems();
    Enable(true, "S13");
    EXPECT_EQ(Seen(), Ids{"N13530010"});
    bool isComplete = false;
    Systems().ChangeModelGender(Gender::FEMALE, [&] { isComplete = true; });
    EXPECT_EQ(Seen(), Ids{"N13530020"}) << "both are there already";
    RunFor(0.5f);
    EXPECT_TRUE(isComplete);
    EXPECT_EQ(Seen(), Ids{"N13530020"});

    Data().DespawnPart("N13530010", true); // now the other one must come
    Systems().ChangeModelGender(Gender::MALE);
    RunFor(0.5f);
    EXPECT_EQ(Seen(), Ids{"N13530010"});
    Regional().SpawnNewRegionalById("13500000F");
    RunFor(0.5f);
    EXPECT_EQ(Seen(), Ids{"N13530020"});
    EXPECT_EQ(Systems().SystemGender(), Gender::FEMALE);
}

TEST_F(SystemsManagerTest, WhatHasNoCounterpartComesBackWithItsSex) {
    AddBody();
    AddSubSystem("S13M7");
    AddPart("N13720020");
    OpenSystems();
    Enable(true, "S13");
    Systems().ChangeModelGender(Gender::FEMALE);
    RunFor(0.5f);
    EXPECT_EQ(Seen(), Ids{"N13530020"});
    Systems().ChangeModelGender(Gender::MALE);
    RunFor(0.5f);
    EXPECT_EQ(Seen(), (Ids{"N13530010", "N13720020"}));
}

TEST_F(SystemsManagerTest, ManWomanManShowsTheSameAgain) {
    AddBody();
    AddSubSystem("S13M6", "S13F6");
    AddPart("N13600010");
    AddPart("N13600020");
    AddSubSystem("S13F6", "S13M6");
    AddPart("N13600030");
    AddSubSystem("S13M7");
    AddPart("N13720020");
    OpenSystems();
    const auto present = [&] {
        Ids spawned = Spawned();
        std::ranges::sort(spawned);
        return std::pair(spawned, Seen());
    };
    const struct {
        Ids shown;
        Ids seenOfWoman;
    } cases[] = {
        {Data()._systemInfos.Find("S13")->_PartListIds, {"N13530020", "N13600030"}},
        {{"N01130010", "N13600010"}, {"N01130010", "N13600030"}},
        {{"N13530010", "N13720020"}, {"N13530020"}},
    };
    for (const auto& [shown, seenOfWoman] : cases) {
        for (const bool isHasty : {false, true}) {
            Show(shown, RegionalManager::RegionalMode::NewOnSysystems);
            Systems().ChangeModelGender(Gender::MALE);
            RunFor(0.5f);
            const auto before = present();
            Systems().ChangeModelGender(Gender::FEMALE);
            if (!isHasty) {
                RunFor(0.5f);
                EXPECT_EQ(Seen(), seenOfWoman);
            }
            Systems().ChangeModelGender(Gender::MALE);
            RunFor(0.5f);
            EXPECT_EQ(present(), before) << shown.front() << isHasty;
        }
    }
}

TEST_F(SystemsManagerTest, ASystemIsWholeWithAllThatThisSexHas) {
    AddBody();
    OpenSystems();
    EXPECT_FALSE(Systems().IsShown("S13"));
    Show({"N13530010"});
    EXPECT_TRUE(Systems().IsWhole("S13"));
    Show({"N01130010"});
    EXPECT_TRUE(Systems().IsShown("S01"));
    EXPECT_FALSE(Systems().IsWhole("S01"));
    Data().SpawnedObject("N01130011")->SetActive(false); // the chin
    Enable(true, "S01");
    EXPECT_TRUE(Systems().IsWhole("S01"));
    EXPECT_TRUE(Data().SpawnedObject("N01130011")->IsActive());
}

TEST_F(SystemsManagerTest, WhatTwoSystemsListStaysWithEither) {
    AddBody();
    AddSystem("S02");
    AddSubSystem("S0201");
    AddPart("N02130010"); // a disc
    AddPart("N02130020"); // a ligament
    structure._SystemInfos.front()._PartListIds.push_back("N02130010");
    OpenSystems();
    Enable(true, "S01");
    EXPECT_EQ(Seen(), (Ids{"N01130010", "N01130020", "N01210010", "N02130010"}));
    EXPECT_FALSE(Systems().IsWhole("S02"));
    Enable(true, "S02");
    Enable(false, "S01");
    EXPECT_EQ(Seen(), (Ids{"N02130010", "N02130020"}));
    Enable(true, "S01");
    Enable(false, "S02");
    EXPECT_TRUE(Systems().IsWhole("S01"));
    EXPECT_EQ(Seen().size(), 4u);
    Enable(false, "S01");
    EXPECT_EQ(Spawned(), Ids());
}

TEST_F(SystemsManagerTest, LoadingMayEndAfterIt) {
    for (int frames = 0; frames < 6; ++frames) {
        if (frames == 0) {
            AddBody();
            OpenSystems();
        } else {
            Data().SetModelHolder(*holder);
            Run(Data().InitializeFeature());
            Run(Systems().InitializeFeature());
        }
        bool isComplete = false;
        Systems().EnableSystem(true, "S01", [&] { isComplete = true; });
        for (int frame = 0; frame < frames; ++frame)
            Frame();
        Run(Systems().DestroyFeature());
        RunFor(0.5f);
        EXPECT_TRUE(isComplete) << "those who wait for it go on";
        Run(Data().DestroyFeature());
    }
}
