/*
 * Checks which parts are in the scene after sets of parts or saved views have been asked for,
 * above all when requests overlap. Parts arrive some time after the call, so the tests make their
 * requests, run the engine and then compare the spawned ids, the gender events and the
 * completions. MergeOnSystems adds to what is there, while NewOnSysystems leaves just the new set.
 */
#include "anatomy/RegionalManager.h"

#include "tests/anatomy/BodyTest.h"

using namespace Brantor::Anatomy;
using namespace Engine;
using Mode = RegionalManager::RegionalMode;

class RegionalManagerTest : public BodyTest {
protected:
    RegionalManagerTest() { AddBody(); }

    // Completion is expected for views that can't be shown, too: the tests also pass an unknown
    // name and a damaged document. The callback writes to a local, so it has to come within the
    // half second.
    void ShowView(const std::string& name) {
        bool isComplete = false;
        Regional().SpawnNewRegionalById(name, [&] { isComplete = true; });
        RunFor(0.5f);
        EXPECT_TRUE(isComplete) << name;
    }
};

TEST_F(RegionalManagerTest, ReplacesOrAdds) {
    Open();
    Show({"N01130010", "N01130020"});
    // Just one of these four is new: N01130020 is there already, N01210010 is named twice and
    // N99999990 isn't part of the body.
    Show({"N01130020", "N01210010", "N01210010", "N99999990"});
    EXPECT_EQ(Spawned(), (Ids{"N01130010", "N01130020", "N01210010"}));
    Show({"N01210010", "N13530010"}, Mode::NewOnSysystems);
    EXPECT_EQ(Spawned(), (Ids{"N01210010", "N13530010"}));
}

TEST_F(RegionalManagerTest, TurningGoesAroundTheMiddleOfAllParts) {
    Open();
    // Moved before the parts are shown, since the middle is worked out from their places: x = 3
    // for one of the two parts puts it at 1.5.
    Part("N01130010")._PartStateData()->_LocalPositon = {3, 0.9f, 0};
    Show({"N01130010", "N01130020"});
    EXPECT_TRUE(AlmostEqual(model->positionToRotateAround(), {1.5f, 0.3f, 0}));
    // An empty set in this mode removes all parts, and the point to turn around goes back to the
    // origin.
    Show({}, Mode::NewOnSysystems);
    EXPECT_TRUE(AlmostEqual(model->positionToRotateAround(), {0, 0, 0}));
}

TEST_F(RegionalManagerTest, WhatIsSwitchedOffOnItsWayDoesNotAppear) {
    Open();
    int completions = 0;
    const auto show = [&](Mode mode, const Ids& ids) {
        Regional().SpawnRegional(mode, ids, [&] { ++completions; });
    };
    show(Mode::MergeOnSystems, {"N01130010", "N01130020"});
    // No frame has run since the request, so the part is still on its way; N01130020 from the same
    // request must arrive all the same.
    Data().DespawnParts({"N01130010"}, false);
    RunFor(0.5f);
    EXPECT_EQ(Spawned(), Ids{"N01130020"});

    show(Mode::MergeOnSystems, {"N01130010"});
    show(Mode::NewOnSysystems, {"N01210010"}); // replaces what hasn't come yet, too
    RunFor(0.5f);
    EXPECT_EQ(Spawned(), Ids{"N01210010"});

    show(Mode::MergeOnSystems, {"N01130010"});
    Data().DespawnParts({"N01130010"}, false);
    show(Mode::MergeOnSystems, {"N01130010"}); // and yet
    RunFor(0.5f);
    EXPECT_EQ(Spawned(), (Ids{"N01210010", "N01130010"}));
    // Five requests were made and five completions are expected, including those whose parts were
    // switched off or replaced before they came.
    EXPECT_EQ(completions, 5);
    // N01130010 was asked for, switched off and asked for again in a row; a single child shows
    // that the dropped request hasn't brought a second copy.
    EXPECT_EQ(Data()._subSystemStates.Find("S0101")->_Object->Transform().Children().size(), 1u);
}

TEST_F(RegionalManagerTest, CompletesLaterWithNothingToBring) {
    Open();
    Ids calls;
    Regional().OnPartBundleSpawn.Add([&] { calls.push_back("bundle"); });
    Regional().OnSameGender.Add([&](bool isMerged) { calls.push_back(isMerged ? "merged" : "replaced"); });
    Regional().OnFinishedSpawning.Add([&](bool) { calls.push_back("finished"); });
    Regional().SpawnRegional(Mode::NewOnSysystems, {}, [&] { calls.push_back("complete"); });
    // Nothing may be called back inside SpawnRegional, even if there is nothing to load. Callers
    // can thus rely on one order, in which their own completion comes after the events.
    EXPECT_EQ(calls, Ids());
    RunFor(0.1f);
    EXPECT_EQ(calls, (Ids{"bundle", "replaced", "finished", "complete"}));
}

TEST_F(RegionalManagerTest, ShowsViewsOfBothForms) {
    // Holds a part that the body lacks, which is passed over, and a model position, which moves
    // the holder to y = -1.
    AddView("01100000",
            "<Status><ModelPosition><x>0</x><y>-1</y><z>0</z></ModelPosition>"
            "<Parts><string>N01130010,False</string><string>N99999990,True</string></Parts></Status>");
    // The other form lists its parts under AllChildrenItemNames instead of Parts.
    AddView("01200000", "<Status><AllChildrenItemNames><string>N01210010,True</string></AllChildrenItemNames>"
                        "</Status>");
    AddView("13500000F", "<Status><Parts><string>N13530020,False</string><string>N01210010,False</string>"
                         "</Parts></Status>");
    AddView("short", "<Status><Parts><string>N01210010</string></Parts></Status>");
    AddView("broken", "<Status><Parts>");
    Open();
    std::vector<Gender> switched, shown;
    Regional().OnChangeGender.Add([&](Gender gender) { switched.push_back(gender); });
    Regional().OnSpawnRegionalFromTextAsset.Add([&](Gender gender) { shown.push_back(gender); });

    ShowView("01100000");
    EXPECT_EQ(Spawned(), Ids{"N01130010"});
    EXPECT_EQ(holder->Position().y, -1);
    // One of the two is in the scene and the other hasn't been spawned yet. Both have been hidden
    // by hand, and the views that name them must bring them back into sight.
    Part("N01130010").HidePart();
    Part("N01210010").HidePart();
    ShowView("01100000");
    EXPECT_TRUE(Part("N01130010")._PartObject->IsActive());
    ShowView("01200000");
    EXPECT_EQ(Spawned(), Ids{"N01210010"});
    EXPECT_TRUE(Part("N01210010")._PartObject->IsActive());
    EXPECT_TRUE(switched.empty());

    ShowView("13500000F");
    // A single entry: the views shown before it haven't switched the gender, and this one does so
    // once.
    EXPECT_EQ(switched, std::vector<Gender>{Gender::FEMALE});
    EXPECT_EQ(shown.back(), Gender::FEMALE);
    ShowView("short"); // nothing says that it is faded
    EXPECT_EQ(Spawned(), Ids{"N01210010"});
    ShowView("unknown");
    ShowView("broken");
    // The unknown name and the damaged document leave one error between them, and neither touches
    // the parts on show.
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_EQ(Spawned(), Ids{"N01210010"});
}

TEST_F(RegionalManagerTest, AViewOfBothSexesShowsWhatTheModelHas) {
    AddView("12500000", "<Status><Parts><string>N01130010,False</string><string>N13530010,False</string>"
                        "<string>N13530020,False</string></Parts></Status>");
    Open();
    // The same view is shown for both sexes in turn. N01130010 comes both times, but of N13530010
    // and N13530020 just the one that fits the chosen sex, and the second pass must also remove
    // the part of the first.
    for (const auto& [sex, part] : {std::pair(Gender::FEMALE, "N13530020"), {Gender::MALE, "N13530010"}}) {
        Regional().ChangeRegionalGenderMode(sex);
        ShowView("12500000");
        EXPECT_EQ(Spawned(), (Ids{"N01130010", part}));
    }
}

TEST_F(RegionalManagerTest, CutsPartsUntilTheyAreShownWhole) {
    const auto add = [&](const char* name, const char* entry) {
        AddView(name, std::string("<Status><Parts><string>") + entry + "</string></Parts></Status>");
    };
    // The optional third piece of an entry tells how the part is cut, either by a name or by "Cut"
    // and four numbers. An entry without it, as in "whole", takes away the cut of an earlier view.
    add("half", "N01130010,False,RightHalf");
    add("whole", "N01130010,False");
    add("behind", "N01130010,False,Cut 0 0.6 -0.8 0.05");
    Open();
    ShowView("half");
    EXPECT_TRUE(Part("N01130010").ShownBeside());
    ShowView("whole");
    EXPECT_FALSE(Part("N01130010").ShownBeside());
    ShowView("behind");
    // Has to stop the test on failure, because the next line dereferences the result.
    ASSERT_TRUE(Part("N01130010").ShownBeside());
    EXPECT_EQ(*Part("N01130010").ShownBeside(), Vector4(0, 0.6f, -0.8f, 0.05f));
    Regional().Uncover({"N01130010"});
    EXPECT_FALSE(Part("N01130010").ShownBeside());
}

TEST_F(RegionalManagerTest, TheLastOfTwoQuickViewsCounts) {
    AddView("13500000F", "<Status><Parts><string>N13530020,False</string></Parts></Status>");
    AddView("01100000", "<Status><Parts><string>N01130010,False</string></Parts></Status>");
    Open();
    std::vector<Gender> switched;
    Regional().OnChangeGender.Add([&](Gender gender) { switched.push_back(gender); });
    int completions = 0;
    // Both views are requested without a frame between them. The parts of the first must not
    // remain, yet its gender switch is still announced and its completion still called.
    for (const char* view : {"13500000F", "01100000"})
        Regional().SpawnNewRegionalById(view, [&] { ++completions; });
    RunFor(0.5f);
    EXPECT_EQ(Spawned(), Ids{"N01130010"});
    EXPECT_EQ(switched, std::vector<Gender>{Gender::FEMALE}) << "as when both are shown slowly";
    EXPECT_EQ(completions, 2);
}

TEST_F(RegionalManagerTest, PartsOfTheOtherSexTakeTheirPlaces) {
    Open();
    Show({"N01130010", "N13530010"});
    // N13530010 gives way to N13530020, while N01130010, which lies outside the given subsystem,
    // stays.
    Regional().SpawnWholeOppositeGender({*Data()._subSystemStates.Find("S13M5")}, Gender::FEMALE);
    RunFor(0.5f);
    EXPECT_EQ(Spawned(), (Ids{"N01130010", "N13530020"}));
}

TEST_F(RegionalManagerTest, MergingEndsWithTheModule) {
    Open();
    Regional().SetRegionalSpawnMode(true);
    Run(Regional().DestroyFeature());
    Run(Regional().InitializeFeature());
    // Unlike the favorites in the next test, the merge setting must not outlast the feature.
    EXPECT_FALSE(Regional().IsMergeOn());
}

TEST_F(RegionalManagerTest, RemembersFavorites) {
    Open();
    Regional().SetRegionalFavoriteStatus("01100000", true);
    Regional().SetRegionalFavoriteStatus("01100000", true);
    Regional().SetRegionalFavoriteStatus("01100000", false);
    Run(Regional().DestroyFeature());
    Run(Regional().InitializeFeature());
    // Adding the same id twice and removing it once leaves it listed once, and the list is still
    // there after the feature has been destroyed and started again.
    EXPECT_EQ(Regional()._ReadFavorites(), Ids{"01100000"});
    EXPECT_TRUE(Regional().IsRegionalFavorite("01100000"));
    EXPECT_FALSE(Regional().IsRegionalFavorite("01200000"));
}
