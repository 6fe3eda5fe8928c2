/*
 * Checks how hiding, fading, isolating and a change of the model's sex treat the selected parts.
 * The fixture prepares the body and its features and shows three parts before each test. The tests
 * then select parts, work the tools through the manager, and read the result back from the part
 * states rather than from the tools. The outcome often depends on what was selected, hidden or
 * faded before a tool went on, so the order of the calls in a test matters.
 */
#include "interaction/parts/PartToolsManager.h"

#include "anatomy/SystemsManager.h"
#include "tests/anatomy/BodyTest.h"
#include "ui/themes/ThemeManager.h"

#include <algorithm>

using namespace Brantor::Anatomy;
using namespace Engine;

class PartToolsManagerTest : public BodyTest {
protected:
    PartToolsManagerTest() {
        AddBody();
        // Set before Open and the features run. The last test relies on N13530010 and N13530020
        // replacing each other when the sex changes.
        structure._PartInfos.back()._OppositeGenderId = "N13530010";
        Run(ThemeManager::Instance()->InitializeFeature());
        Open();
        Run(SystemsManager::Instance()->InitializeFeature());
        // All can be used here although it is declared last, because member initialisers run
        // before the constructor's body.
        Show(All);
    }
    PartToolsManager& Tools() { return *PartToolsManager::s_Instance(); }
    SelectionController& Selection() { return *PartToolsManager::s_SelectionController(); }
    // Looks only at the ids in All and keeps their order, so expected lists must follow that
    // order, and a part such as N13530010 is never reported.
    template <class Condition> Ids PartsThat(Condition&& condition) {
        Ids ids;
        for (const std::string& id : All) {
            if (condition(Part(id)))
                ids.push_back(id);
        }
        return ids;
    }
    // A part without an object doesn't count as hidden, so despawned parts must be shown again
    // before this list tells anything about them.
    Ids Hidden() {
        return PartsThat(
            [](PartState& part) { return part._PartObject && !part._PartObject->IsSwitchedOn(); });
    }
    Ids Faded() {
        return PartsThat([](PartState& part) { return part._Fade(); });
    }

    const Ids All = {"N01130010", "N01130020", "N01210010"};
};

// Despawning empties the selection, so the hide that follows has no target. Showing the parts
// again would reveal an id that had been kept by mistake.
TEST_F(PartToolsManagerTest, WhatWasSelectedWhenItWentIsNotHidden) {
    Select("N01130010");
    EXPECT_EQ(Selection()._SelectedObject(), Part("N01130010")._PartObject);
    Data().DespawnParts(All, false);
    EXPECT_EQ(Selection()._SelectedPartId(), "");
    Tools().ManageSelectedPartsVisibility(true);
    Show(All);
    EXPECT_EQ(Hidden(), Ids());
}

TEST_F(PartToolsManagerTest, SeveralAreHiddenAndShownTogether) {
    Select("N01130010");
    Tools().ToggleMultiSelection(true);
    Select("N01210010");
    // Selecting the same part again in multi-selection neither drops it nor lists it twice.
    Select("N01210010");
    EXPECT_EQ(Selection()._SelectedPartsIds(), (Ids{"N01130010", "N01210010"}));
    Tools().ManageSelectedPartsVisibility(true);
    EXPECT_EQ(Hidden(), (Ids{"N01130010", "N01210010"}));
    EXPECT_TRUE(Part("N01210010")._PartStateData()->_IsHidden);
    Tools().ManageSelectedPartsVisibility(false);
    EXPECT_EQ(Hidden(), Ids());
    // Leaving multi-selection also clears what was selected.
    Tools().ToggleMultiSelection(false);
    EXPECT_FALSE(Selection().AreAnyPartsSelected());
}

TEST_F(PartToolsManagerTest, HidingAndFadingNothingSwitchNothingOn) {
    // Keeps the last state reported for each tool. The comparison needs an entry for both, so a
    // tool that reports nothing fails the test just as one that reports true.
    std::map<PartTool, bool> shown;
    const Tracked watcher;
    Tools().OnToolUsed.Add(watcher, [&](PartTool tool, bool isOn) { shown[tool] = isOn; });
    Tools().ManageSelectedPartsVisibility(true);
    Tools().Fade(true);
    EXPECT_EQ(shown, (std::map<PartTool, bool>{{PartTool::Hide, false}, {PartTool::Fade, false}}));
}

// N01130020 is faded on its own first. Fading others then follows the selection: with N01210010
// selected, that part becomes clear and N01130010 fades. Switching it off leaves only the fade of
// N01130020.
TEST_F(PartToolsManagerTest, FadingOthersBringsBackWhatItFaded) {
    Select("N01130020");
    Tools().Fade(true);
    Select("N01130010");
    Tools().FadeOther(true);
    EXPECT_EQ(Faded(), (Ids{"N01130020", "N01210010"}));
    Select("N01210010"); // stands out instead
    EXPECT_EQ(Faded(), (Ids{"N01130010", "N01130020"}));
    Tools().FadeOther(false);
    EXPECT_EQ(Faded(), Ids{"N01130020"});
}

TEST_F(PartToolsManagerTest, IsolatingBringsBackWhatItHid) {
    Tools().Isolate(true);
    EXPECT_EQ(Hidden(), Ids()) << "with nothing selected";
    // Hidden before isolating, so it must still be hidden when isolating ends, while N01210010
    // comes back.
    Part("N01130020").HidePart();
    Select("N01130010");
    Tools().Isolate(true);
    EXPECT_EQ(Hidden(), (Ids{"N01130020", "N01210010"}));
    Tools().Isolate(false);
    EXPECT_EQ(Hidden(), Ids{"N01130020"});

    Select("N01130011"); // its part stays, too
    Tools().Isolate(true);
    EXPECT_EQ(Hidden(), (Ids{"N01130020", "N01210010"}));
}

TEST_F(PartToolsManagerTest, TheSelectionFollowsTheModelsSexAndBack) {
    // The ids in ofWoman are sorted, since they are compared with a sorted list: N13530010 and
    // N01130010, selected in that order, are expected as N01130010 and N13530020.
    const struct {
        Ids selected, ofWoman;
    } cases[] = {{{"N13530010"}, {"N13530020"}},
                 {{"N01130010"}, {"N01130010"}},
                 {{"N13530010", "N01130010"}, {"N01130010", "N13530020"}}};
    // The selection is told to keep its ids before the sex changes, then half a second passes for
    // the change to take effect.
    const auto change = [&](Gender gender) { // as the systems window does it
        if (SelectionController::s_MultiSelectionEnabled())
            Selection().KeepMultiSelectionIds(gender, false);
        else
            Selection().KeepSingleSelectionId();
        SystemsManager::Instance()->ChangeModelGender(gender);
        RunFor(0.5f);
    };
    const auto selected = [&] {
        Ids ids = Selection()._SelectedPartsIds();
        std::ranges::sort(ids);
        return SelectionController::s_MultiSelectionEnabled() ? ids : Ids{Selection()._SelectedPartId()};
    };
    // In the second round N13530020 isn't shown at first, yet it must still end up selected after
    // the change to female.
    for (const bool areBothThere : {true, false}) {
        for (const auto& [ids, ofWoman] : cases) {
            Show(areBothThere ? Ids{"N01130010", "N13530010", "N13530020"} : Ids{"N01130010", "N13530010"},
                 RegionalManager::RegionalMode::NewOnSysystems);
            Tools().ToggleMultiSelection(ids.size() > 1);
            for (const std::string& id : ids)
                Select(id);
            const Ids before = selected();
            change(Gender::FEMALE);
            EXPECT_EQ(selected(), ofWoman);
            change(Gender::MALE);
            EXPECT_EQ(selected(), before);
            Tools().ToggleMultiSelection(false);
        }
    }
}
