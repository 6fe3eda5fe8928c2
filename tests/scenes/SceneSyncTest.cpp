/*
 * Lets one program play both sides of a room: as host it does something while FakeRoom records
 * what it sends, then it becomes a member and receives the same actions. The results are compared
 * as scene documents, as the text of State(), or by recorded receivers and batches. Recorded
 * actions have to be copied or moved out before the change of roles, since that clears them.
 * Further tests feed a member damaged scenes, scenes that never become complete, and one whose
 * loading is abandoned.
 */
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy/Topographic.h"
#include "engine/Tasks.h"
#include "interaction/camera/CameraController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/FeatureMapSelection.h"
#include "multiuser/bus/RoomActions.h"
#include "scenes/PartDataCons.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "scenes/Workspace.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/ScreenNoteManager.h"

#include <algorithm>
#include <cmath>
#include <future>
#include <limits>
#include <map>
#include <set>

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Engine;

class SceneSyncTest : public BodyInterfaceTest {
protected:
    static SceneXML Now() {
        SceneXML scene = WorkSpaceSceneManager::Instance()->SaveSceneData();
        // Without a fixed order two equal scenes could give different documents, and the tests
        // compare these as text.
        std::ranges::sort(scene._PartStateData, {}, &PartStateData::_Id);
        return scene;
    }
    using Sent = std::vector<std::pair<int, NetValues>>;
    using Texts = std::vector<std::string>;

    static PartToolsManager& Tools() { return *PartToolsManager::s_Instance(); }
    static Tools::Explode& Explosion() {
        return *Tools::GenericToolsManager::s_Instance()->Find<Tools::Explode>();
    }
    // Only for values that hold "ChangedParts", such as those of action 5400; the result of the
    // search is dereferenced unchecked.
    static std::size_t PartsIn(const NetValues& values) {
        return AllStateactions::Find<std::vector<PartStateData>>(values, "ChangedParts")->size();
    }
    /// To whom scenes went since the last time.
    static Texts ReceiversOfScenes(FakeRoom& room) {
        // Entry i of sent and entry i of receivers describe the same action. Both are emptied
        // together, or the next call would pair actions with the wrong receivers.
        Texts receivers;
        for (std::size_t i = 0; i < room.sent.size(); ++i) {
            if (room.sent[i].first == 5300)
                receivers.push_back(room.receivers[i]);
        }
        room.sent.clear();
        room.receivers.clear();
        return receivers;
    }
    /// All that can be seen, with what the others would bring back.
    static std::string State() {
        struct Parts {
            int all = 0, hidden = 0, faded = 0, cut = 0;
        };
        std::map<std::string, Parts> systems;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
            // Parts of inactive subsystems are skipped, so it makes no difference whether a system
            // that is off has been loaded or not.
            if (!part->GetSubSystemObject()->IsActive())
                continue;
            // The first three characters of the id are the key, so N01710190 is counted under N01.
            Parts& parts = systems[id.substr(0, 3)];
            ++parts.all;
            parts.hidden += !part->ShownObject()->IsSwitchedOn();
            parts.faded += part->_Fade();
            parts.cut += part->ShownBeside().has_value();
        }
        std::string state;
        for (const auto& [id, parts] : systems)
            state += id + ": " + std::to_string(parts.all) + ", hidden " + std::to_string(parts.hidden) +
                     ", faded " + std::to_string(parts.faded) + ", cut " + std::to_string(parts.cut) + "; ";
        const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
        const Handle<AnatomyModule> module = AnatomyModule::Instance();
        const Engine::Transform& model = module->_ModelHolder->Transform();
        for (const Engine::Transform* skin : model.Find("MaleOutLine")->Children())
            state += skin->Object().IsActive() ? "outline; " : "";
        // The position and the turned x axis are rounded to hundredths, so that tiny differences
        // in floating point don't count: 0.304 and 0.299 both give 30.
        for (const Vector3& place : {model.Position(), model.Rotation() * Vector3(1, 0, 0)})
            state += std::to_string(int(std::round(place.x * 100))) + " " +
                     std::to_string(int(std::round(place.z * 100))) + "; ";
        // An explosion that is off is written as -1, which keeps it apart from one that is on at
        // level 0.
        state += "selected " + selection->_SelectedPartId() + ", muscles " +
                 std::to_string(SystemsManager::Instance()->MuscleLevel()) + ", explosion " +
                 std::to_string(Explosion().ExplodeEnabled() ? Explosion()._currentExplodeValue() : -1) +
                 ", region " + FeatureMapSelection::Instance()->_SelectedSubfeatureId() + ", pointed out";
        for (const auto& [id, isPointedOut] : selection->list.Parts())
            state += isPointedOut ? " " + id : "";
        // Cut to five characters, so a camera at 1.234567 gives 1.234. A minus sign takes up one
        // of them.
        state += ", function " + module->Function() + ", camera " +
                 std::to_string(CameraController::s_Instance()->GetCurrentCameraPosition().z).substr(0, 5);
        return state;
    }
    /// As the program of somebody else, who has just entered.
    void Replace(FakeRoom& room) {
        // The order matters: the program first leaves and resets, and time runs until that has
        // settled. Only then is it put back into the room as a member, so its own reset can't mix
        // with the actions it is about to receive.
        NetworkManager::Instance()->LeaveRoom(); // what this one has done is forgotten
        AnatomyModule::Instance()->ResetAnatomy();
        RunFor(3);
        room.inRoom = true;
        room.BecomeMember();
        // Dropped last, so that a later check for an empty list speaks only of what the member
        // itself has sent.
        room.sent.clear();
    }
};

TEST_F(SceneSyncTest, AMemberSeesWhatTheHostHasRestoredWithItsNotes) {
    OpenBody();
    SceneXML scene = Now();
    // Guards the fixed indices 7, 20 and 30 used below.
    ASSERT_GT(scene._PartStateData.size(), 50u);
    scene._PartStateData[7]._IsHidden = scene._PartStateData[20]._IsFaded = true;
    PartStateData& moved = scene._PartStateData[30];
    moved._LocalPositon += Vector3(0.3f, 0.1f, 0.2f);
    moved._LocalRotation = {0, 0, 50};
    // Goes with the new position and rotation: the data must not claim that a part moved this far
    // is still at its start.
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
    // Entered before the scene is loaded, so that it is the loading itself which makes the host
    // send.
    FakeRoom& room = FakeRoom::EnterAsMaster();
    ASSERT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene("", {}, scene));
    RunFor(5);
    // Taken after the host has loaded the scene, not from the scene put together above, so both
    // sides are measured by what a program really shows.
    const std::string byHost = ToSceneDocument(Now());
    // Moves the recording out and leaves the room's list empty, so that the check at the end of
    // the replay sees only what the member sends.
    const auto sent = std::exchange(room.sent, {});
    ASSERT_GT(sent.size(), 2u);
    // The changed parts go ahead of the scene they belong to.
    EXPECT_EQ(sent[0].first, 5400);
    EXPECT_EQ(sent[1].first, 5300);

    Workspace::Reset();
    RunFor(1);
    // The role has to change before the replay, or the program would receive the scene while it is
    // still the host.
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

    // A scene that lacks one of its values must be refused as a whole. The damage is done to a
    // copy, and the workspace has to stay as the host left it.
    NetValues damaged = sent[1].second;
    damaged.erase("LineData");
    room.OnReceived(5300, damaged);
    RunFor(1);
    EXPECT_EQ(ToSceneDocument(Now()), byHost);
}

TEST_F(SceneSyncTest, WhoDoesNotWaitForTheHostsSceneLeavesTheRoom) {
    OpenBody();
    // A part of S08, which isn't shown here, so that the scene below asks for a model that has yet
    // to be read.
    const std::string organ = AnatomyDataManager::Instance()->_systemInfos.Find("S08")->_PartListIds.front();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    room.Come({"late"});
    RunFor(1);
    // The scene sent to a real latecomer serves as the template; only the values that matter here
    // are replaced.
    NetValues scene = std::ranges::find(room.sent, 5300, &std::pair<int, NetValues>::first)->second;
    // One run with offset 0, which stands for this single part.
    scene["ConsParts"] = std::vector<PartDataCons>{{organ, 0}};
    scene["Behind"] = 0;
    room.BecomeMember();
    room.players = {{.userId = "host"}, {.userId = FakeRoom::Self}};
    NetworkManager::Instance()->_OnJoinedRoom();
    // The tasks below wait for this promise, which keeps the loading unfinished for as long as the
    // test wants.
    std::promise<void> disk;
    const std::shared_future<void> isFree = disk.get_future().share();
    tasksTakeNoTime = false;
    for (int task = 0; task < 100; ++task) // more than run at once, so no model is read
        runtime->Tasks().Run([isFree] { isFree.wait(); }, {});
    room.OnReceived(5300, scene);
    // A hundred frames of a quarter of a second are 25 seconds, and the loading must still be on
    // show.
    for (int frame = 0; frame < 100; ++frame)
        Frame(0.25f);
    EXPECT_TRUE(IsLoading());

    Click("Leave room");
    // Released only after the click, so the models can be read when the room has already been
    // left. The organ must not appear then. Without this line the waiting tasks would never end.
    disk.set_value();
    tasksTakeNoTime = true;
    RunFor(3);
    EXPECT_FALSE(room.inRoom);
    EXPECT_FALSE(IsLoading());
    EXPECT_FALSE(AnatomyDataManager::Instance()->IsShown(organ));
    EXPECT_TRUE(AnatomyDataManager::Instance()->IsShown("N01710190"));
}

TEST_F(SceneSyncTest, AJoinerSeesWhatTheHostHasDoneAndGoesOnWith) {
    constexpr const char *Femur = "N01710190", *Mandible = "N01130010";
    OpenBody();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    // Each lesson has three steps. The first two are done before somebody enters, the third while
    // the scene is on its way. The loop below calls all three by index, so a lesson that needs
    // fewer has to fill up with an empty function.
    const std::vector<std::pair<const char*, std::vector<std::function<void()>>>> lessons = {
        {"muscles",
         {[&] { systems->ChangeMuscleLevel(true); }, [&] { systems->ChangeMuscleLevel(true); },
          [&] { systems->ChangeMuscleLevel(false); }}},
        {"muscles that are away",
         {[&] { systems->ChangeMuscleLevel(true); }, [&] { systems->SystemsListener("S03", false); },
          [&] { systems->SystemsListener("S03", true); }}},
        {"hidden",
         {[] { SelectionController::Select(Femur); }, [] { Tools().ManageSelectedPartsVisibility(true); },
          [] { Tools().ManageSelectedPartsVisibility(false); }}},
        {"hidden by its label",
         {[] { SelectionController::Select(Femur); }, [] { Tools().HidePart(Mandible); },
          [] { Tools().HidePart(Femur); }}},
        {"isolated",
         {[] { SelectionController::Select(Femur); }, [] { Tools().Isolate(true); },
          [] { Tools().Isolate(false); }}},
        {"isolated among muscles",
         {[&] {
              systems->ChangeMuscleLevel(true);
              systems->ChangeMuscleLevel(true);
          },
          [] {
              SelectionController::Select(Femur);
              Tools().Isolate(true);
          },
          [&] {
              Tools().Isolate(false);
              systems->ChangeMuscleLevel(true);
          }}},
        {"isolated before a man becomes a woman",
         {[&] { systems->SystemsListener("S05", true); },
          [] {
              SelectionController::Select(Femur);
              Tools().Isolate(true);
          },
          [&] { systems->GenderListener(false); }}},
        {"hidden under the lock",
         {[] {
              SelectionController::Select(Femur);
              Tools().ManageSelectedPartsVisibility(true);
          },
          [&] {
              systems->_SystemLock = true;
              systems->SystemsListener("S01", false);
          },
          [&] { systems->SystemsListener("S01", true); }}},
        {"an action behind the skin's outline",
         {[&] { systems->OutlineListener(true); },
          [] { AnatomyModule::Instance()->FunctionsListener("Actions", true); },
          [] { AnatomyModule::Instance()->FunctionsListener("Systems", true); }}},
        {"half a jaw",
         {[] { RegionalManager::Instance()->RegionalsListener("11Mouth", false); }, [] {},
          [] { AnatomyModule::Instance()->FunctionsListener("Systems", true); }}},
        {"organs of a man, then those of a woman",
         {[] { RegionalManager::Instance()->RegionalsListener("13Male", false); },
          [&] { systems->GenderListener(false); }, [&] { systems->GenderListener(true); }}},
        {"isolated for a moment",
         {[] { SelectionController::Select(Femur); }, [] {},
          [] {
              // No frame runs between the two calls, so the member has to end up right although
              // both changes were made in the same moment.
              Tools().Isolate(true);
              Tools().Isolate(false);
          }}},
        {"turned",
         {[&] { Drag({{600, 360}, {700, 380}}, 0.3f); }, [] {},
          [&] { Drag({{600, 360}, {650, 300}, {750, 300}}, 0.3f); }}},
        {"others faded",
         {[] { SelectionController::Select(Femur); }, [] { Tools().FadeOther(true); },
          [] { Tools().FadeOther(false); }}},
        {"several",
         {[] { Tools().SwitchMultiSelection(true); },
          [] {
              SelectionController::Select(Femur);
              SelectionController::Select(Mandible);
              PartToolsManager::s_SelectionController()->list.PointOut(Femur, true);
          },
          [] { Tools().ManageSelectedPartsVisibility(true); }}},
        {"a region",
         {[] {
              SelectionController::Select(Femur);
              FeatureMapSelection::Instance()->FeaturesListener(true, FeatureMapModes::Landmarks);
          },
          [] { FeatureMapSelection::Instance()->HighLightSelectedSubfeature("N01L0102R"); },
          [] { Tools().FadeOther(true); }}},
        {"exploded",
         {[] { Explosion().UpdateExplosionStatus(true); },
          [] { Explosion().UpdateExplosionLevelFromUI(0.5f); },
          [&] { systems->SystemsListener("S05", true); }}},
        {"regions",
         {[] { AnatomyModule::Instance()->FunctionsListener("Topographic", true); },
          [] { Topographic::Instance()->TopographicListener("S1104", "4", true); },
          [] { Topographic::Instance()->ResetTopographic(); }}},
    };
    // What the host told a latecomer: the state that the scene should bring about, and the actions
    // up to the first 1000. The last part of the test plays these again in other orders.
    struct Told {
        std::string name, state;
        Sent sent;
    };
    std::vector<Told> workspaces;
    for (const auto& [name, steps] : lessons) {
        steps[0]();
        RunFor(2);
        steps[1]();
        RunFor(2);
        // From here on the list holds only what is sent because of the arrival and after it.
        room.sent.clear();
        room.Come({"late"});
        Frame();
        Frame();
        // Read after the arrival but before the third step, so this is what the scene alone has to
        // bring about.
        const std::string atFirst = State();
        steps[2](); // while the scene travels
        RunFor(3);
        const std::string inTheEnd = State();
        const Sent sent = room.sent;
        // Splits the recording in two: the actions up to and including this one lead to the first
        // state, the rest to the last.
        const auto next = std::ranges::find_if(sent, [](const auto& action) { return action.first == 1000; });
        ASSERT_NE(next, sent.end()) << name;
        // The end of a range is exclusive, hence the + 1: if 1000 stands at index 2, three actions
        // are kept.
        workspaces.push_back({name, atFirst, {sent.begin(), next + 1}});
        // Once with a pause after 1000, so that the first state can be compared, and once with all
        // actions in a row and no frame between them. In the second round the host's later action
        // arrives before the scene has had any time, and the result must be the same.
        for (const bool isSlow : {true, false}) {
            Replace(room);
            for (auto action = sent.begin(); action != sent.end(); ++action) {
                room.OnReceived(action->first, action->second);
                if (action == next && isSlow) {
                    RunFor(3);
                    EXPECT_EQ(State(), atFirst) << name;
                }
            }
            RunFor(3);
            EXPECT_EQ(State(), inTheEnd) << name;
            EXPECT_TRUE(room.sent.empty()) << name;
        }
        // Switched off between the lessons, so that the next one begins with single selection.
        Tools().ToggleMultiSelection(false);
        Replace(room);
        // Replace leaves a member behind, but the next lesson needs a host whose actions are
        // recorded.
        room.master = NetworkManager::State().isTrueMaster = true;
    }

    // Whoever has been away may show any of them.
    Replace(room);
    std::string before = "the start";
    // Each step gives another order, so each workspace follows different ones. There are 18, and
    // 1, 5 and 7 share no factor with 18, so each round reaches them all: step 5 goes 0, 5, 10,
    // 15, 2 and so on. With 20 or 21 lessons, step 5 or 7 would come round too early and leave
    // some out.
    for (const std::size_t step : {1u, 5u, 7u}) {
        for (std::size_t i = 0, next = 0; i < workspaces.size();
             ++i, next = (next + step) % workspaces.size()) {
            const auto& [name, state, sent] = workspaces[next];
            // Nothing is reset in between. The scene itself has to undo whatever the workspace
            // before it has left behind.
            for (const auto& [key, values] : sent)
                room.OnReceived(key, values);
            RunFor(3);
            EXPECT_EQ(State(), state) << name << " after " << std::exchange(before, name);
        }
    }
}

TEST_F(SceneSyncTest, WhoeverMissesTheWorkspaceGetsIt) {
    OpenBody();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    room.Come({"first"});
    room.Come({"second"});
    RunFor(0.3f);
    room.Come({"third"});
    RunFor(1);
    // Two come in the same moment and the third a little later, yet each gets the scene exactly
    // once.
    EXPECT_EQ(ReceiversOfScenes(room), (Texts{"first", "second", "third"}));

    room.Come({"fourth"});
    // After a return the host holds scenes back at first, even the one for whoever has just come.
    // When nobody has spoken up within the 20 seconds, it sends them after all. The fourth is
    // expected twice, once ahead of the others and once among them.
    room.OnReturned();
    RunFor(1);
    EXPECT_EQ(ReceiversOfScenes(room), Texts()) << "others may know more";
    RunFor(20);
    EXPECT_EQ(ReceiversOfScenes(room), (Texts{"fourth", "first", "second", "third", "fourth"}))
        << "but nobody answers, and somebody may be asleep who does";
    // The values name the fourth but the action comes from the first. The scene goes to the real
    // sender, so the claim in the values has no effect.
    room.OnReceived(9400, {{"WorkspaceMissed", true}, {"UserID", "fourth"}}, "first");
    RunFor(1);
    EXPECT_EQ(ReceiversOfScenes(room), Texts{"first"}) << "whoever else he says that he is";

    room.Come({"fifth"});
    // The room is lost before the fifth has been served, and being back in it must not send the
    // scene belatedly.
    room.inRoom = false;
    RunFor(1);
    room.inRoom = true;
    RunFor(1);
    EXPECT_EQ(ReceiversOfScenes(room), Texts());
    // A member answers an arrival with no scene. When it has lost actions itself, it sends a
    // single 9400 to "*", the same kind of action that asked the host for the workspace above.
    room.BecomeMember();
    room.Come({"sixth"});
    room.OnActionsLost();
    RunFor(1);
    ASSERT_EQ(room.sent.size(), 1u);
    EXPECT_EQ(room.sent[0].first, 9400);
    EXPECT_EQ(room.receivers[0], "*");
}

TEST_F(SceneSyncTest, InLargeRoomsPartsTravelInBatches) {
    OpenBody();
    const auto& body = AnatomyDataManager::Instance()->_SpawnedParts;
    std::size_t faded = 0;
    for (const auto& [id, part] : body) {
        // The increment comes last, so only active parts are counted. It never yields 0 and thus
        // never stops a part itself; the first comparison ends the fading at 150.
        if (faded < 150 && part->GetSubSystemObject()->IsActive() && ++faded)
            part->SetFade(true);
    }
    ASSERT_EQ(faded, 150u);
    FakeRoom& room = FakeRoom::EnterAsMaster();
    for (const std::size_t players : {10u, 12u}) {
        // Leaves room for the one who comes next, so the scene is sent with 10 and then with 12
        // players.
        room.players.resize(players - 1);
        room.sent.clear();
        room.Come({"late"});
        RunFor(1);
        std::vector<std::size_t> batches;
        std::set<std::string> untouched;
        for (const auto& [key, values] : room.sent) {
            if (key == 5400) {
                // Only the first batch may say that it starts the changed parts. The list of
                // batches is still empty just then.
                EXPECT_EQ(*AllStateactions::Find<bool>(values, "StartChanged"), batches.empty());
                batches.push_back(PartsIn(values));
            }
            if (key != 5300)
                continue;
            const auto runs = AllStateactions::Find<std::vector<PartDataCons>>(values, "ConsParts");
            for (const PartDataCons& run : *runs) {
                // A run is its first id and the count of ids that follow. N01130010 splits into
                // the prefix N011 and the number 30010, so offset 2 covers 30010, 30011 and 30012.
                const int first = std::stoi(run.StartC.substr(4));
                for (int number = first; number <= first + run.offset; ++number) {
                    const std::string digits = std::to_string(number);
                    // stoi drops leading zeros, so they are put back to reach five digits: 1
                    // becomes 00001. The numbers must not have more than five digits, or the
                    // unsigned subtraction would wrap around.
                    untouched.insert(run.StartC.substr(0, 4) + std::string(5 - digits.size(), '0') + digits);
                }
            }
            // The scene names the total, however many batches carry the parts, so a receiver can
            // tell when it has them all.
            EXPECT_EQ(*AllStateactions::Find<std::int32_t>(values, "ChangedPartsCount"), 150);
        }
        // With 10 players all 150 parts travel at once, with 12 in batches of 100 and 50.
        EXPECT_EQ(batches,
                  (players < 11 ? std::vector<std::size_t>{150} : std::vector<std::size_t>{100, 50}));
        for (const auto& [id, part] : body) {
            // An active part is either faded or covered by a run, never both and never neither.
            // That is what the inequality of the two values checks.
            if (part->GetSubSystemObject()->IsActive())
                EXPECT_NE(untouched.contains(id), part->_Fade()) << id;
        }
    }
}

TEST_F(SceneSyncTest, WhatMakesNoSenseChangesNothing) {
    OpenBody();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    room.Come({"late"});
    RunFor(1);
    const auto scene = std::ranges::find_if(room.sent, [](const auto& sent) { return sent.first == 5300; });
    ASSERT_NE(scene, room.sent.end());
    NetValues sound = scene->second;
    sound["Behind"] = 0;
    room.BecomeMember();
    const std::string before = State();
    using Runs = std::vector<PartDataCons>;
    // Each case spoils one value of a sound scene: negative or huge offsets, an id without a
    // number, a wrong type, null. An offset of the greatest 32-bit value would overflow if it were
    // added to 30010. The 50 runs of 90'000 each stay within five digits and only together ask for
    // some 4.5 million parts.
    const std::pair<const char*, NetValue> cases[] = {
        {"ConsParts", Runs{{"N01130010", -1}}},
        {"ConsParts", Runs{{"N01130010", 100'000}}},
        {"ConsParts", Runs{{"N01130010", std::numeric_limits<std::int32_t>::max()}}},
        {"ConsParts", Runs(50, {"N01100001", 90'000})},
        {"ConsParts", Runs{{"N01ABCDEF", 3}}},
        {"ConsParts", 7},
        {"ChangedPartsCount", -1},
        {"ChangedPartsCount", true},
        {"LineData", nullptr},
    };
    for (const auto& [name, value] : cases) {
        // A fresh copy each time, so that one damage doesn't hide behind another.
        NetValues damaged = sound;
        damaged[name] = value;
        room.OnReceived(5300, damaged);
        RunFor(0.5f);
        EXPECT_EQ(State(), before) << name;
    }

    // Parts that never come are waited for, but not for ever; those of another body don't matter.
    NetValues incomplete = sound;
    // The first run is a single part that exists, the second covers ids that this body doesn't
    // have. The promised count of changed parts can never be reached.
    incomplete["ConsParts"] = Runs{{"N01130010", 0}, {"N01999990", 5}};
    incomplete["ChangedPartsCount"] = std::numeric_limits<std::int32_t>::max();
    room.OnReceived(5300, incomplete);
    RunFor(20);
    // After 20 seconds the scene is still waiting for its parts, so the old workspace is
    // untouched.
    EXPECT_EQ(State(), before);
    RunFor(15);
    // After 35 seconds the wait is over and the scene is shown with what there is: the one known
    // part.
    EXPECT_EQ(AnatomyDataManager::Instance()->_SpawnedParts.Size(), 1u);
}
