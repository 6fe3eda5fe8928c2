/*
 * Tests how feature maps take the place of body parts and how their regions are selected. SetUp
 * serves a map model for each pair of part and kind, writes the list that names them, opens the
 * small body and shows three parts. The tests then request maps and compare what is visible with
 * Seen, which maps are kept with ShownMaps, and how many models lie in the scene with
 * CountOfModels. Loading takes several frames, so they let time pass before looking, and some
 * change their mind in between. The last test also plays a room, to see which selections are sent
 * and which are received.
 */
#include "anatomy/FeatureMappingManager.h"

#include "anatomy/SystemsManager.h"
#include "interaction/selection/FeatureMapSelection.h"
#include "interaction/selection/ISelectable.h"
#include "tests/anatomy/BodyTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/themes/ThemeManager.h"

#include <algorithm>

using namespace Brantor::Anatomy;
using namespace Engine;
using Mode = FeatureMapModes;

/// A jaw and a vertebra with maps of two kinds each, and a part of each sex with one.
class FeatureMappingManagerTest : public BodyTest {
protected:
    // The maps and their list have to be added before Open, which publishes the content. The
    // managers that work on maps start after it, when data and parts are ready.
    void SetUp() override {
        AddBody();
        structure._PartInfos[4]._OppositeGenderId = "N13530010"; // the woman's
        // The name up to the underscore becomes the key of a region, so N01L0101R_Chin is found as
        // N01L0101R. The two attachments below share N01A0101R and are expected under their whole
        // names instead.
        AddMap("N01130010", "Landmarks", {"N01L0101R_Chin", "N01L0102R_Angle", "LN01L000R"});
        AddMap("N01130010", "Muscle_Attachments", {"N01A0101R_Masseter", "N01A0101R_Masseter, deep"});
        AddMap("N01130020", "Landmarks", {"N01L0101L_Chin", "N01L0102R_Angle"}); // one key is taken
        AddMap("N01210010", "Landmarks", {"N01L0201R_Arch"});
        AddMap("N13530010", "Surfaces", {"N13S0101R_Front"});
        AddMap("N13530020", "Surfaces", {"N13S0101L_Front"});
        std::string list = "<FeatureMaps><featuremap>";
        for (const auto& [system, kinds] : lists) {
            list += "<FeatureMaps><systemid>" + system + "</systemid><featurecategories>";
            // An entry without a semicolon closes each category. It names no address, and the
            // valid entries before it must still be usable.
            for (const auto& [kind, paths] : kinds)
                list += "<FeatureCategories><featuremapcategory>" + kind +
                        "</featuremapcategory><featurepaths>" + paths +
                        "<string>nonsense</string></featurepaths></FeatureCategories>";
            list += "</featurecategories></FeatureMaps>";
        }
        AddText("Assets/AddressablesFeaturesMapsTest.xml", list + "</featuremap></FeatureMaps>");
        Run(ThemeManager::Instance()->InitializeFeature());
        Open();
        Run(SystemsManager::Instance()->InitializeFeature());
        Run(Maps().InitializeFeature());
        Run(FeatureMapSelection::Instance()->InitializeFeature());
        Show({"N01130010", "N01130020", "N01210010"});
    }
    // The map's model holds its regions below one object called Regions, which CountOfModels
    // counts. The system comes from the two digits after the first letter: N13530010 is listed
    // under S13.
    void AddMap(const std::string& part, const std::string& kind, const Ids& regions) {
        const std::string address = part + "_" + kind + ".glb";
        std::string model = "<Object name=\"" + part + "_" + kind + "\"><Object name=\"Regions\">";
        for (const std::string& region : regions)
            model += "<Object name=\"" + region + "\"/>";
        AddModel(address, model + "</Object></Object>");
        lists["S" + part.substr(1, 2)][kind] += "<string>" + part + ";" + address + "</string>";
    }

    FeatureMappingManager& Maps() { return *FeatureMappingManager::Instance(); }
    // The system must have maps of this kind, since the result of FindAssets is used without a
    // check.
    const FeatureMappingManager::Assets& Assets(Mode mode, const std::string& system = "S01") {
        return *Maps().FindAssets(system, mode);
    }
    void ShowMap(const std::string& id, Mode mode = Mode::Landmarks, const std::string& system = "S01") {
        Maps().EnableFeatureMap(id, mode, Assets(mode, system));
        // Lets the model load and take its place before the caller looks.
        RunFor(0.2f);
    }
    /// What is seen of a part: itself, its map, or nothing.
    std::string Seen(const std::string& id) {
        const bool part = Part(id)._PartObject && Part(id)._PartObject->IsActive();
        const FeatureMap* map = Maps().featureMapObjects().Find(id);
        const bool isMapSeen = map && map->featuremapObject && map->featuremapObject->IsActive();
        // No test expects both; it is there so that a failure shows that map and part are visible
        // together.
        return part && isMapSeen ? "both" : part ? "part" : isMapSeen ? "map" : "";
    }
    // In the order the manager keeps them, which tests compare as well.
    Ids ShownMaps() {
        Ids ids;
        for (const auto& [id, map] : Maps().featureMapObjects())
            ids.push_back(id);
        return ids;
    }
    /// Objects of maps, whoever keeps them.
    int CountOfModels() {
        // Searches the whole scene and not the manager's own list, so a model that the manager has
        // lost track of is counted too.
        int count = 0;
        for (const Engine::Transform* root : Scene().Roots())
            Count(*root, count);
        return count;
    }
    static void Count(const Engine::Transform& place, int& count) {
        count += place.Object().Name() == "Regions";
        for (const Engine::Transform* child : place.Children())
            Count(*child, count);
    }

    std::map<std::string, std::map<std::string, std::string>> lists;
};

TEST_F(FeatureMappingManagerTest, AMapIsSeenInPlaceOfItsPart) {
    // Moves the part away from the height of 1.5 that AddPart gave it. The map has to come at 2,
    // so it follows the current state and not the record.
    Part("N01130010")._PartStateData()->_LocalPositon = {0, 2, 0};
    ShowMap("N01130010");
    EXPECT_EQ(Seen("N01130010"), "map");
    EXPECT_TRUE(Part("N01130010")._PartStateData()->_IsFeatureMap);
    const FeatureMap& map = *Maps().featureMapObjects().Find("N01130010");
    EXPECT_EQ(map.subfeatureids, (Ids{"N01L0101R", "N01L0102R", "LN01L000R"}));
    EXPECT_EQ(map.featuremapObject->Transform().LocalPosition(), Vector3(0, 2, 0));
    // The map hangs beside the part, below the same parent, and not below the part it replaces.
    EXPECT_EQ(map._featuremapParent,
              &Part("N01130010")._PartObject->Transform().Parent()->Object().Transform());

    ShowMap("N01130010", Mode::Muscle_Attachments);
    EXPECT_EQ(CountOfModels(), 1) << "in place of the other map";
    EXPECT_EQ(Maps().featureMapObjects().Find("N01130010")->subfeatureids,
              (Ids{"N01A0101R_Masseter", "N01A0101R_Masseter, deep"}));

    // Hiding the part hides its map, and reinitializing brings back the map, not the part. The
    // part itself returns when the map is deleted, and the regions leave the table with it.
    Part("N01130010").HidePart();
    EXPECT_EQ(Seen("N01130010"), "");
    Part("N01130010").Reinitialize();
    EXPECT_EQ(Seen("N01130010"), "map");
    Maps().DeleteFeatureMap("N01130010");
    EXPECT_EQ(Seen("N01130010"), "part");
    EXPECT_FALSE(Part("N01130010")._PartStateData()->_IsFeatureMap);
    EXPECT_TRUE(Maps().subFeatureObjects().IsEmpty());
}

TEST_F(FeatureMappingManagerTest, WhatIsNoLongerWantedDoesntCome) {
    const auto request = [&](const std::string& id, Mode mode = Mode::Landmarks) {
        Maps().EnableFeatureMap(id, mode, Assets(mode));
    };
    // Each change is made right after the request, before a frame has passed, so the map arrives
    // when it is no longer wanted. With another kind, the later request wins.
    const struct {
        const char* what;
        std::function<void()> change;
        std::string seen;
    } cases[] = {
        {"despawned", [&] { Data().DespawnParts({"N01130010"}, true); }, ""},
        {"removed", [&] { Maps().DeleteFeatureMap("N01130010"); }, "part"},
        {"another kind", [&] { request("N01130010", Mode::Muscle_Attachments); }, "map"},
        {"all removed", [&] { Maps().DeleteAllFeatureMaps(); }, "part"},
    };
    for (const auto& [what, change, seen] : cases) {
        // Brings the part back after the first case, which despawns it.
        Show({"N01130010"});
        request("N01130010");
        change();
        RunFor(0.3f);
        EXPECT_EQ(Seen("N01130010"), seen) << what;
        // Catches a model that came too late and was left in the scene although nothing shows it.
        EXPECT_EQ(CountOfModels(), seen == "map" ? 1 : 0) << what;
        Maps().DeleteAllFeatureMaps();
    }
}

TEST_F(FeatureMappingManagerTest, AMissingMapLeavesThePart) {
    FeatureMappingManager::Assets missing;
    missing.Add("N01130010", FeatureMapAsset{{"N01130010", "nowhere.glb"}});
    // Completion has to be reported in both cases, for an address that can't be loaded and for a
    // part without an entry. A caller waiting for it would otherwise wait forever.
    int completions = 0;
    for (const char* id : {"N01130010", "N01210010"}) // the other one isn't in the table
        Maps().EnableFeatureMap(id, Mode::Landmarks, missing, [&] { ++completions; });
    RunFor(0.3f);
    EXPECT_EQ(completions, 2);
    EXPECT_EQ(Seen("N01130010"), "part");
    EXPECT_FALSE(Part("N01130010")._PartStateData()->_IsFeatureMap);
}

TEST_F(FeatureMappingManagerTest, SeveralPartsGetTheirMapsAtOnce) {
    int completions = 0;
    Ids come;
    // Notes the order of arrival, on which the check of the shared region below depends.
    Maps().OnFeatureMapSpawned.Add(Maps(), [&](const std::string& id) { come.push_back(id); });
    Maps().EnableFeatureMaps({"N01130010", "N01130020", "N01210010"}, Mode::Landmarks,
                             Assets(Mode::Landmarks), [&] { ++completions; });
    RunFor(0.3f);
    EXPECT_EQ(completions, 3);
    ASSERT_EQ(come.size(), 3u);
    // Both jaw maps have a region N01L0102R, and the one that arrives first owns the key. Which
    // one that is isn't fixed, so the test looks it up, deletes the other map and expects the key
    // to remain with its owner.
    const std::string first = *std::ranges::find(come, "N0113", [](auto& id) { return id.substr(0, 5); });
    Maps().DeleteFeatureMap(first == "N01130010" ? "N01130020" : "N01130010");
    ASSERT_TRUE(Maps().subFeatureObjects().contains("N01L0102R")) << "that of the other map came first";
    EXPECT_EQ(Maps().subFeatureObjects().Find("N01L0102R")->featuremapid, first);

    Maps().EnableFeatureMaps({"N01130010", "N01130020"}, Mode::Muscle_Attachments,
                             Assets(Mode::Muscle_Attachments), [&] { ++completions; });
    RunFor(0.3f);
    // One more than before, because the table for muscle attachments has N01130010 but not
    // N01130020.
    EXPECT_EQ(completions, 4);
    // N01130020 ends without a map, whichever of the jaw maps was left above. N01130010 stands
    // last because its map was made anew.
    EXPECT_EQ(ShownMaps(), (Ids{"N01210010", "N01130010"}));
    EXPECT_EQ(Seen("N01130020"), "part");
}

TEST_F(FeatureMappingManagerTest, MapsFollowTheModel) {
    SystemsManager& systems = *SystemsManager::Instance();
    ShowMap("N01130010");
    // Isolating the vertebra hides the jaw, so the jaw's map has to go with it and come back
    // afterwards.
    Select("N01210010");
    PartToolsManager::s_Instance()->Isolate(true);
    EXPECT_EQ(Seen("N01130010"), "");
    PartToolsManager::s_Instance()->Isolate(false);
    EXPECT_EQ(Seen("N01130010"), "map");
    systems.EnableSystem(false, "S01");
    EXPECT_EQ(Seen("N01130010"), "");
    systems.EnableSystem(true, "S01");
    RunFor(0.3f);
    EXPECT_EQ(Seen("N01130010"), "map");
    // The default mode merges and keeps the map, while the new view two lines below drops it.
    Show({"N01130010", "N01130020"});
    EXPECT_EQ(Seen("N01130010"), "map");
    Show({"N01130010"}, RegionalManager::RegionalMode::NewOnSysystems);
    EXPECT_EQ(Seen("N01130010"), "part") << "a view shows the parts themselves";

    ShowMap("N01130010");
    Show({"N13530010"});
    ShowMap("N13530010", Mode::Surfaces, "S13");
    // The map of the male part gives way to the map of its opposite, N13530020, of the same kind.
    systems.ChangeModelGender(Gender::FEMALE);
    RunFor(0.5f);
    EXPECT_EQ(ShownMaps(), (Ids{"N01130010", "N13530020"}));
    EXPECT_EQ(Seen("N13530020"), "map");

    // Taken before the parts are deleted, since that removes the maps too. Returning to the model
    // brings back the plain parts; the maps come from this saved list.
    const std::vector<FeatureMapInfo> saved = Maps().GetFeatureMapInfo();
    Data().DeleteAndCacheSpawnedParts();
    EXPECT_EQ(ShownMaps(), Ids());
    Data().SelectModelMode();
    RunFor(0.3f);
    EXPECT_EQ(Seen("N01130010"), "part");
    Maps().SpawnFeatureMapsFromScene(saved);
    RunFor(0.3f);
    EXPECT_EQ(ShownMaps(), (Ids{"N01130010", "N13530020"}));
}

TEST_F(FeatureMappingManagerTest, OneRegionIsSelectedWithItsPart) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto region = [&](const std::string& key) {
        return Maps().subFeatureObjects().Find(key)->subfeatureObject->Get<ISelectable>();
    };
    const Handle<FeatureMapSelection> selection = FeatureMapSelection::Instance();
    // A reference, so the later checks see the current selection without asking again.
    const std::string& selectedPart = PartToolsManager::s_SelectionController()->_SelectedPartId();
    ShowMap("N01130010");
    ShowMap("N01210010");
    region("N01L0101R")->OnSelect();
    EXPECT_EQ(selectedPart, "N01130010");
    // The second region lies on the part that is already selected, so the part isn't sent a second
    // time.
    selection->HighLightSelectedSubfeature("N01L0102R");
    EXPECT_FALSE(region("N01L0101R")->_IsSelected());
    EXPECT_TRUE(region("N01L0102R")->_IsSelected());
    EXPECT_EQ(room.sent.size(), 3u) << "a part and two regions";

    // The rows build on each other: the first selects a region, and an unknown or empty id then
    // leaves that selection alone.
    const std::pair<NetValues, const char*> received[] = {
        {{{"MapID", "N01L0201R"}}, "N01L0201R"},
        {{{"MapID", "nothing"}}, "N01L0201R"},
        {{{"MapID", ""}}, "N01L0201R"},
    };
    for (const auto& [values, selected] : received) {
        room.OnReceived(5002, values);
        EXPECT_EQ(selection->_SelectedSubfeatureId(), selected);
    }
    // A received region selects its own part too, here the vertebra in place of the jaw.
    EXPECT_EQ(selectedPart, "N01210010");
    EXPECT_FALSE(region("N01L0102R")->_IsSelected());
    ShowMap("N01130010", Mode::Muscle_Attachments);
    room.OnReceived(5002, {{"MapID", "N01A0101R"}}); // lists send the beginning of a whole name
    // The received beginning fits both attachments, and the first of them is taken.
    EXPECT_EQ(selection->_SelectedSubfeatureId(), "N01A0101R_Masseter");
    // Still three: what came from the room isn't sent back to it.
    EXPECT_EQ(room.sent.size(), 3u);

    PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    EXPECT_EQ(selection->_SelectedSubfeatureId(), "");
    EXPECT_FALSE(region("N01A0101R_Masseter")->_IsSelected());
}
