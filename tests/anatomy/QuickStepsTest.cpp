/*
 * Checks that the pace of the input doesn't change where it leads. A script of steps is played on
 * a new body with 64 frames after each step, and the resulting state is the expectation for the
 * same script with 0, 1 and 2 frames. After splits the script, Do carries out one step and State
 * turns the body into text, so runs are compared with one another and not with a state written by
 * hand.
 */
#include "anatomy/AnatomyModule.h"
#include "anatomy/SearchManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy/Topographic.h"
#include "engine/Text.h"
#include "interaction/selection/GroupSelection.h"
#include "tests/anatomy/BodyTest.h"
#include "ui/themes/ThemeManager.h"

#include <functional>
#include <map>

using namespace Brantor::Anatomy;
using namespace Engine;

namespace {

/// Somebody who works with a small body, at his own pace.
class Player : public BodyTest {
public:
    // Players are built by hand inside a test, so the framework doesn't call SetUp for them; the
    // constructor has to leave a body that is ready for the first step.
    explicit Player(int framesBetweenSteps) : _framesBetweenSteps(framesBetweenSteps) {
        AddBody();
        // Means the last part that AddBody made, so it has to come before the AddPart calls below.
        // The scripts that switch between woman and man need this link.
        structure._PartInfos.back()._OppositeGenderId = "N13530010";
        AddSubSystem("S13M7");
        AddPart("N13720020");
        AddSystem("S03");
        AddSubSystem("S0301");
        for (const char* id : {"N03100010", "N03100020", "N03100030", "N03100040"})
            AddPart(id);
        AddSystem("S04");
        AddSubSystem("S0401");
        AddPart("N04100010");
        AddPart("N04100020");
        // One part for each muscle group, so that a wrong level after "more" or "less" shows in
        // the state as a certain part too many or too few.
        AddText("Assets/Musclegroups/Muscle1.txt", "N03100010");
        AddText("Assets/Musclegroups/Muscle2.txt", "N03100020");
        AddText("Assets/Musclegroups/Muscle3.txt", "N03100030");
        AddText("Assets/Musclegroups/Muscle4.txt", "N03100040");
        AddView("head", "<Status><Parts><string>N01130010,False,RightHalf</string>"
                        "<string>N04100010,True</string></Parts></Status>");
        AddView("woman", "<Status><Parts><string>N13530020,False</string><string>N01210010,True</string>"
                         "</Parts></Status>");
        Run(ThemeManager::Instance()->InitializeFeature());
        Open();
        _module = std::make_unique<AnatomyModule>(holder->Object(), ModelModes::Model);
        _module->_InitializationFinished = true;
        Run(SystemsManager::Instance()->InitializeFeature());
        Run(Topographic::Instance()->InitializeFeature());
        Regional().fadeController = PartToolsManager::s_FadeController();
        // Passes requests to fade a part on to the fade controller. The module owns the
        // subscription and must exist by now.
        Data().FadeOutPartInScene.Add(*_module, [](const std::string& id) {
            PartToolsManager::s_FadeController()->ForceFadeOutPart(id);
        });
        // The scripts start with S01 shown and settled, which is why they can select N01130010 at
        // once.
        Do("S01 on");
        Do("wait");
    }

    // Steps are separated by commas and may have spaces in front: "S04 on, isolate" gives "S04 on"
    // and "isolate". An empty step isn't allowed, since substr would throw. With 0 frames, the
    // steps follow one another without any frame unless one of them is "wait"; the last second
    // lets everything settle before the state is read.
    std::string After(const std::string& steps) {
        for (const std::string_view step : Split(steps, ',')) {
            Do(std::string(step.substr(step.find_first_not_of(' '))));
            for (int frame = 0; frame < _framesBetweenSteps; ++frame)
                Frame();
        }
        RunFor(1);
        return State();
    }

private:
    // The framework's base class leaves this pure virtual; without a body for it, Player couldn't
    // be created as a plain object.
    void TestBody() override {}

    // The shape of the first word decides: "S04" has three characters and is a system, "S0401" is
    // longer and is a subsystem, and both are switched off by anything but "on". Other words, such
    // as "select" with its small s, are looked up in the map, so a new word needs an entry there
    // before a script may use it.
    void Do(const std::string& step) {
        const Handle<SystemsManager> systems = SystemsManager::Instance();
        PartToolsManager& tools = *PartToolsManager::s_Instance();
        const auto [what, rest] = SplitOnce(step, ' ');
        const std::string name(rest);
        if (what.starts_with('S') && what.size() == 3)
            return systems->SystemsListener(std::string(what), name == "on");
        if (what.starts_with('S'))
            return Topographic::Instance()->TopographicListener(std::string(what), "", name == "on");
        // std::less<> lets the string_view be looked up without making a string of it. The actions
        // hold references to locals of this call and are run before it returns.
        const std::map<std::string, std::function<void()>, std::less<>> steps = {
            {"wait", [&] { RunFor(1); }}, // for what is to be clicked
            {"lock", [&] { systems->_SystemLock = !systems->_SystemLock; }},
            {"woman", [&] { systems->GenderListener(false); }},
            {"man", [&] { systems->GenderListener(true); }},
            {"more", [&] { systems->ChangeMuscleLevel(true); }},
            {"less", [&] { systems->ChangeMuscleLevel(false); }},
            {"view", [&] { Regional().RegionalsListener(name, Regional().IsMergeOn()); }},
            {"merge", [&] { Regional().MergeListener(true); }},
            {"select", [&] { Select(name); }},
            {"hide", [&] { tools.ManageSelectedPartsVisibility(true); }},
            {"fade", [&] { tools.Fade(true); }},
            {"others", [&] { tools.FadeOther(name == "faded"); }},
            {"isolate", [&] { tools.Isolate(true); }},
            {"all", [&] { tools.Isolate(false); }},
            {"group", [&] { GroupSelection::DisplaySelectedParts({name, "N01210010"}); }},
            {"one", [&] { tools.ToggleMultiSelection(false); }},
            {"find", [&] { SearchManager::Instance()->DisplayParts({name}, {}, {}); }},
            {"open", [&] { _module->FunctionsListener(name, true); }},
            {"back", [&] { Topographic::Instance()->ResetTopographic(); }},
        };
        steps.find(what)->second();
    }

    // Parts without an object are left out, so a part that was removed differs from one that is
    // hidden. A hidden, faded part reads "N04100010 hidden faded; ".
    std::string State() {
        const Handle<SystemsManager> systems = SystemsManager::Instance();
        std::string state;
        for (const auto& [id, part] : Data()._partStates) {
            if (!part._PartObject)
                continue;
            state += id + (part._PartObject->IsActive() ? "" : " hidden") + (part._Fade() ? " faded" : "") +
                     (part.ShownBeside() ? " cut" : "") + "; ";
        }
        for (const auto& [id, system] : Data()._systemInfos)
            state += systems->IsWhole(id) ? id + " " : "";
        const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
        // Goes through all part states, also those without an object, so that a selection left
        // behind on a removed part makes the texts differ.
        for (const auto& [id, part] : Data()._partStates)
            state += selection->IsSelected(id) ? "selected " + id + "; " : "";
        return state + "level " + std::to_string(systems->MuscleLevel()) +
               (PartToolsManager::s_IsolateController()->IsIsolating() ? ", isolating" : "") +
               (systems->SystemGender() == Gender::MALE ? ", man" : ", woman");
    }

    int _framesBetweenSteps;
    std::unique_ptr<AnatomyModule> _module;
};

} // namespace

TEST(QuickSteps, LeadToTheSameBody) {
    // A part of a system that the script itself switches on can be selected after it has arrived,
    // hence the "wait" between "S13 on" and "select N13530010".
    const char* const cases[] = {
        "S04 on, select N01130010, isolate",
        "S04 on, select N01130010, isolate, all",
        "S03 on, select N01130010, isolate, all, more",
        "S04 on, select N01130010, others faded",
        "S04 on, select N01130010, others faded, others solid",
        "select N01130010, isolate, S04 on, all",
        "select N01130010, others faded, S04 on, others solid",
        "S04 on, others faded, S04 off, others solid, S04 on",
        "S03 on, more, more, less",
        "more, others faded, more",
        "S03 on, S03 off, more",
        "S13 on, woman, man",
        "S13 on, woman, S13 off, S13 on",
        "woman, S13 on, man",
        "S13 on, wait, select N13530010, woman, man",
        "S13 on, wait, select N13530010, woman, man, woman",
        "select N01130010, isolate, S13 on, woman, all",
        "select N01130010, hide, lock, S01 off, S01 on, lock",
        "select N01130010, hide, S01 off, S01 on",
        "S04 on, lock, S04 off, lock, S01 off, S04 on",
        "S04 on, lock, S04 off, lock, view head",
        "view head, others faded, others solid",
        "view head, woman",
        "view head, S04 on",
        "view head, S01 on",
        "view woman, man",
        "view woman, view head",
        "view woman, view head, man, woman",
        "merge, view head, view woman",
        "merge, view woman, man",
        "S13 on, merge, view woman, man",
        "view head, open Diagram, open Systems",
        "S03 on, open Diagram, open Systems, more",
        "S04 on, open Diagram, open Systems, S01 on",
        "group N04100010, one",
        "S04 on, group N04100010",
        "find N03100030, less, S03 on",
        "find N03100030, S03 on, S03 off",
        "open Topographic, S0301 on, S0301 off, S0401 on",
        "open Topographic, S0301 on, open Systems, less",
        "open Diagram, open Topographic, S0401 on, back",
        "open Topographic, S1305 on, woman, back",
    };
    for (const char* steps : cases) {
        // The Player is a temporary and is gone before the next one is built, so runs that reach
        // the same static managers don't overlap.
        const std::string expected = Player(64).After(steps);
        for (const int frames : {0, 1, 2})
            EXPECT_EQ(Player(frames).After(steps), expected) << steps << " / " << frames;
    }
}
