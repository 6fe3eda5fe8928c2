/*
 * Feeds a running client workspaces as if the room's host had sent them, and checks that only the
 * differences are applied while the user's own work goes on. A workspace here is the list of
 * messages that a fake room records when a late member joins, and playing it back means handing
 * each message to the room again. The untouched state is recorded once at the beginning; each test
 * records a changed one, goes back to the untouched one and then receives the changed one in some
 * situation. Between the rounds the room is left and entered again, so that earlier actions don't
 * count.
 */
#include "anatomy/ActionsManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/views/RegionalPanel.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/PartToolsManager.h"
#include "multiuser/bus/RoomActions.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/ScreenNoteManager.h"
#include "tools/Spawner.h"
#include "tools/TraceActions.h"
#include "tools/notes/ScreenNote.h"
#include "tools_ui/ToolsUIManager.h"

#include <algorithm>
#include <set>

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;

/// Somebody with rights, at work, while a workspace comes from the room.
class WorkspaceRepairTest : public BodyInterfaceTest {
protected:
    using Workspace = std::vector<std::pair<int, NetValues>>;
    static constexpr const char *Femur = "N01710190", *Mandible = "N01130010";

    // The untouched state is recorded while this client is master, before it enters again as a
    // member. The counter is added last, so the parts that came with opening the body aren't in
    // it.
    void SetUp() override {
        OpenBody();
        room = &FakeRoom::EnterAsMaster();
        start = Told();
        EnterAnew();
        AnatomyDataManager::Instance()->OnPartSpawned.Add(spawned, [this](const std::string&) { ++parts; });
    }
    /// What somebody else would get from here.
    Workspace Told() {
        // Whatever was recorded before is dropped, so the result holds only what goes out from the
        // arrival on. The newcomer leaves again, and the exchange leaves the record empty for the
        // next use.
        room->sent.clear();
        room->Come({"late"});
        RunFor(1);
        room->Go("late");
        return std::exchange(room->sent, {});
    }
    /// Nothing of what has been done here counts any more.
    void EnterAnew() {
        // After leaving, the fake's state is set by hand: inside, a member instead of the master,
        // but with privileges, as the tests go on working on the scene.
        NetworkManager::Instance()->LeaveRoom();
        room->inRoom = true;
        room->BecomeMember();
        NetworkManager::State().ClientWithPrivileges = true;
    }
    // Messages go in one by one in the order they were recorded, with the host as sender. The two
    // seconds afterwards let loading and other work of several frames end before a test looks at
    // the result.
    void Receive(const Workspace& workspace) {
        for (const auto& [key, values] : workspace)
            room->OnReceived(key, values, "host");
        RunFor(2);
    }
    /// What somebody else has made of it since.
    Workspace Changed(const std::function<void()>& change) {
        // The change is really made here, recorded, and then taken back by entering anew and
        // receiving the untouched state. To record it, this client has to be master, in the fake
        // room as well as in the network state, just as it was when the untouched state was
        // recorded. The caller is left with the start scene and the change as mere data.
        change();
        RunFor(3);
        room->master = NetworkManager::State().isTrueMaster = true;
        const Workspace changed = Told();
        EnterAnew();
        Receive(start);
        return changed;
    }

    /// Those that have come to its sender since he opened it, who tells it only then.
    void AddMarks(Workspace& scene, const Workspace& marks) const {
        // All marks go into one group; messages with other keys are passed over.
        ToolArtifactGroup group;
        std::string name;
        for (const auto& [key, values] : marks) {
            if (key != RoomActions::SpawnMark.Key())
                continue;
            // Each message overwrites the name, so the last one's stands for the whole group
            // below. Both values have to be in a mark's message, as they are read without a check.
            name = *AllStateactions::Find<std::string>(values, "Name");
            group.Group.push_back({._PoolType = int(ToolsIds::Spur),
                                   ._PartId = *AllStateactions::Find<std::string>(values, "PartName")});
        }
        // The scene must have an entry with the key 5300, because the result of the search is used
        // directly.
        NetValues& values = std::ranges::find(scene, 5300, &std::pair<int, NetValues>::first)->second;
        // The sender's knowledge is written as user id, colon and number of actions: with 12
        // actions sent it ends in ":12". It is counted anew here because the marks have come to
        // the sender since the scene was first prepared.
        values["Known"] = FakeRoom::Self + (":" + std::to_string(room->actionsSent));
        values["ToolArtifactsGroups"] = std::vector{group};
        // Raised by one along with the one message that is appended below.
        values["Behind"] = std::int32_t(*AllStateactions::Find<std::int32_t>(values, "Behind") + 1);
        scene.emplace_back(TraceActions::MarkNames.Key(),
                           TraceActions::MarkNames.Named(TraceNames::ToText({{name, group.Group.size()}})));
    }

    UITool& Tool(ToolsIds id) { return *runtime->Single<ToolsUIManager>()->GetUITool(id); }
    void Move(InputEvent::Kind kind, const Vector2& place) { Feed({.kind = kind, .position = place}); }
    static PaintTool& Paint() { return *GenericToolsManager::s_Instance()->Find<PaintTool>(); }
    static Spawner& Marks() { return *GenericToolsManager::s_Instance()->Find<Spawner>(); }
    static SystemsManager& Systems() { return *SystemsManager::Instance(); }
    static AnatomyModule& Module() { return *AnatomyModule::Instance(); }
    static Handle<SceneObject> Part(const std::string& id) {
        return AnatomyDataManager::Instance()->SpawnedObject(id);
    }
    // A part that hasn't been spawned counts as not seen; the handle is tested before it is used.
    static bool IsSeen(const std::string& id) { return Part(id) && Part(id)->IsActive(); }
    // The visibility call works on the selection, so the part has to be selected first, and it
    // stays selected afterwards.
    static void Hide(const std::string& id) {
        SelectionController::Select(id);
        PartToolsManager::s_Instance()->ManageSelectedPartsVisibility(true);
    }

    FakeRoom* room = nullptr;
    Workspace start; // the skeleton, and nothing done
    Tracked spawned;
    // Counts spawned parts since a test last set it to zero.
    int parts = 0;
};

// Each of the five changes arrives under each of the three things a user may have in hand, which
// makes fifteen rounds. What is in hand is described by a text that has to be the same before and
// after.
TEST_F(WorkspaceRepairTest, OnlyWhatDiffersChangesUnderTheUsersHand) {
    using Kind = InputEvent::Kind;
    // Declared out here because one function of the case creates it and two others use it later.
    Handle<ScreenNote> note;
    Handle<ScrollView> list;
    const struct {
        const char* what;
        std::function<void()> begin;
        std::function<std::string()> state;
        std::function<void()> end;
    } hands[] = {
        {"nothing", [] {}, [] { return std::string(); }, [] {}},
        {"a line",
         [&] {
             Switch("Tools", true);
             Tool(ToolsIds::Paint).ToggleTool(true);
             Move(Kind::PointerMoved, {600, 300});
             Move(Kind::ButtonDown, {600, 300});
             Move(Kind::PointerMoved, {620, 330});
         },
         [&] {
             // Tool active, stroke begun and number of lines run together into one text, so a
             // single comparison covers all three.
             return std::to_string(Tool(ToolsIds::Paint)._IsActive()) + std::to_string(Paint().HasBegun()) +
                    std::to_string(Paint().GetLines().size());
         },
         [&] {
             Move(Kind::PointerMoved, {640, 300});
             Move(Kind::ButtonUp, {640, 300});
             ASSERT_EQ(Paint().GetLines().size(), 1u);
             // The press and the move came before the scene and the second move after it. Three
             // points in one line show that the stroke was neither broken off nor begun anew.
             EXPECT_EQ(Paint().GetLines()[0]._LinePoints.size(), 3u);
             Tool(ToolsIds::Paint).ToggleTool(false);
         }},
        {"a note",
         [&] {
             note = ScreenNoteManager::Instance()->CreateNewNote();
             Frame();
             Feed({.kind = Kind::Text, .text = "two"});
         },
         [&] {
             Feed({.kind = Kind::Text, .text = "s"}); // goes on in the same field
             // Each call types one more letter and takes all of them out again: "twos" before and
             // "twoss" after both give "two". If the note has been destroyed, the text is "gone".
             std::string text = note ? note->GetScreenNoteData()._Text : "gone";
             std::erase(text, 's');
             return text;
         },
         [&] { ScreenNoteManager::Instance()->CloseNote(*note); }},
    };
    const struct {
        const char* what;
        std::function<void()> change;
        std::function<bool()> isThere;
        int parts; // that come
    } cases[] = {
        {"nothing", [] {}, [] { return true; }, 0},
        {"a hidden bone", [] { Hide(Mandible); }, [] { return !IsSeen(Mandible); }, 0},
        {"the heart", [] { Systems().SystemsListener("S08", true); }, [] { return Systems().IsShown("S08"); },
         int(AnatomyDataManager::Instance()->_systemInfos.Find("S08")->_PartListIds.size())},
        {"another function of the menu", [] { Module().FunctionsListener("Topographic", true); },
         [] { return Module().Function() == "Topographic"; }, 0},
        {"a mark",
         [&] {
             Tool(ToolsIds::Growth).ToggleTool(true);
             ClickAt(PartOnScreen(Femur).value());
             Tool(ToolsIds::Growth).ToggleTool(false);
         },
         [] { return Marks().GetToolArtifacts().size() == 1; }, 0},
    };
    for (const auto& [what, change, isThere, coming] : cases) {
        const Workspace changed = Changed(change);
        // The start scene is back by now, so a real change must not be there yet, while "nothing"
        // is there from the beginning. The two sides therefore have to differ: false against true
        // for the hidden bone, true against false for "nothing".
        EXPECT_NE(isThere(), coming > 0 || what != std::string("nothing")) << what;
        for (const auto& [hand, begin, state, end] : hands) {
            begin();
            const std::string before = state();
            // Taken before the scene arrives. The handle would be empty afterwards if the bone had
            // been removed and spawned again.
            const Handle<SceneObject> femur = Part(Femur);
            parts = 0;
            Receive(changed);
            EXPECT_TRUE(isThere()) << what << " under " << hand;
            EXPECT_EQ(state(), before) << what << " under " << hand;
            EXPECT_TRUE(femur) << what;
            // Only the heart may bring parts, and no more than its system lists; in the other
            // cases a single spawned part is too much.
            EXPECT_LE(parts, coming) << what;
            EXPECT_FALSE(IsLoading()) << what;
            end();
            EnterAnew();
            Receive(start);
            // The start scene has to take away marks and lines alike, or the next round would
            // begin with leftovers.
            EXPECT_EQ(Marks().GetToolArtifacts().size() + Paint().GetLines().size(), 0u) << what;
        }
    }
}

TEST_F(WorkspaceRepairTest, ThePartsWindowTellsWhatOthersHaveDoneMeanwhile) {
    PartToolsManager& tools = *PartToolsManager::s_Instance();
    // Finds the label by its text and asks the toggle around it. Without such a label the answer
    // is false.
    const auto isOn = [](const std::string& text) {
        for (const auto& label : Find<Transform>("PartTools").Object().FindAllInChildren<Label>()) {
            if (label->Text() == text)
                return label->Object().FindInParents<Toggle>()->IsOn();
        }
        return false;
    };
    const struct {
        const char* toggle;
        std::function<void()> use;
    } cases[] = {{"Hide", [&] { tools.ManageSelectedPartsVisibility(true); }},
                 {"Fade", [&] { tools.Fade(true); }}};
    for (const auto& [toggle, use] : cases) {
        const Workspace changed = Changed([&] {
            SelectionController::Select(Femur);
            use();
        });
        // Going back to the start scene came after the selection made for the change, so the bone
        // is selected again. The window then shows it untouched, and the toggle has to follow when
        // the workspace arrives, without a new selection.
        SelectionController::Select(Femur);
        EXPECT_FALSE(isOn(toggle));
        Receive(changed);
        EXPECT_TRUE(isOn(toggle)) << toggle;
        EnterAnew();
        Receive(start);
    }
}

TEST_F(WorkspaceRepairTest, AnActionGoesOnAsTheUserHasLeftIt) {
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    const Workspace shown = Changed([&] {
        Module().FunctionsListener("Actions", true);
        actions->ActionsListener(actions->ActionXmlFiles().begin()->first);
    });
    // Shows that the action opened for the recording has been left again, so the next workspace
    // really has to open it.
    ASSERT_EQ(Module().ModelMode(), ModelModes::Model);
    Receive(shown);
    ASSERT_EQ(Module().ModelMode(), ModelModes::Action);
    RunFor(1);
    ASSERT_TRUE(actions->IsPlaying());
    // A part of the running action, held to see that receiving the same workspace again doesn't
    // build the action anew.
    const Handle<SceneObject> part = actions->_SpawnedActionPartsObjects().begin()->second;
    Receive(shown);
    EXPECT_TRUE(actions->IsPlaying());
    actions->SwitchPlaying(false);
    // Read after pausing. Receiving takes two more seconds, so equal values show that the action
    // neither went on nor jumped to the sender's place.
    const float seconds = actions->PlayedSeconds();
    Receive(shown);
    EXPECT_TRUE(actions->IsPaused() && part);
    EXPECT_EQ(actions->PlayedSeconds(), seconds);
}

TEST_F(WorkspaceRepairTest, ARoomsWorkspaceNeverReplacesASceneThatWasSavedBefore) {
    const Handle<WorkSpaceSceneManager> scenes = WorkSpaceSceneManager::Instance();
    int savedOver = 0, asked = 0;
    scenes->onFileSaved.Add(spawned, [&](const std::string&) { ++savedOver; });
    scenes->SaveNewSceneAction = [&] { ++asked; };
    scenes->SaveAsScene("Mine", WorkSpaceSceneManager::SaveAs::New);
    RunFor(1);
    // Gives how often a file was saved and how often a new scene was asked for, and sets both back
    // to zero. (1, 0) means saved over the old file, (0, 1) means asked instead.
    const auto save = [&] {
        scenes->SaveCurrentScene();
        RunFor(1);
        return std::pair(std::exchange(savedOver, 0), std::exchange(asked, 0));
    };
    Receive(start);
    EXPECT_EQ(save(), std::pair(1, 0)) << "the connection was away for a moment";
    // From here on it is a new room and not the same one again: the join is reported with the host
    // already inside. The same workspace now cuts the tie to the saved scene.
    room->players = {{.userId = "host"}, {.userId = FakeRoom::Self}};
    NetworkManager::Instance()->_OnJoinedRoom();
    Receive(start);
    EXPECT_EQ(save(), std::pair(0, 1)) << "he has entered another room";
}

TEST_F(WorkspaceRepairTest, WhatOneHasDoneWithoutAConnectionComesOnTop) {
    const Workspace others = Changed([] {
        Systems().SystemsListener("S04", true);
        Hide(Mandible);
    });
    Systems().SystemsListener("S08", true);
    RunFor(1);
    // The room confirms everything sent so far, including S08 being shown. What follows happens
    // while the connection is away and is still unknown to the others.
    room->OnTaken(room->actionsSent);
    room->isReturning = true;
    Tool(ToolsIds::Growth).ToggleTool(true);
    ClickAt(PartOnScreen(Femur).value());
    Tool(ToolsIds::Growth).ToggleTool(false);
    Systems().SystemsListener("S08", false);
    Systems().SystemsListener("S07", true);
    Hide(Femur);
    Drag({{1000, 360}, {1050, 380}}, 0.3f);
    RunFor(2);
    // The direction of the model's own x axis after the drag. Comparing it later shows whether the
    // user's rotation has outlasted the received workspace.
    const Vector3 side = Module()._ModelHolder->Transform().Rotation() * Vector3(1, 0, 0);

    room->isReturning = false;
    // Both records start from zero here, so that only what the return itself sends and spawns is
    // counted.
    room->sent.clear();
    parts = 0;
    room->OnReturned();
    Receive(others);
    EXPECT_TRUE(Systems().IsShown("S04") && Systems().IsShown("S07"));
    EXPECT_FALSE(Systems().IsShown("S08"));
    EXPECT_FALSE(IsSeen(Mandible) || IsSeen(Femur));
    EXPECT_EQ(PartToolsManager::s_SelectionController()->_SelectedPartId(), Femur);
    EXPECT_EQ(Marks().GetToolArtifacts().size(), 1u);
    EXPECT_LT(glm::distance(Module()._ModelHolder->Transform().Rotation() * Vector3(1, 0, 0), side), 1e-3f);
    // S07 was spawned before the count began, so exactly the parts of S04 remain. A higher number
    // would mean that something had been rebuilt.
    EXPECT_EQ(parts, int(AnatomyDataManager::Instance()->_systemInfos.Find("S04")->_PartListIds.size()))
        << "and nothing else has gone and come again";
    std::multiset<int> sent;
    // The division leaves the receiver and drops the rest of the key, so all messages to one
    // receiver are counted together.
    for (const auto& [key, values] : room->sent)
        sent.insert(key / AllStateactions::KeysPerReceiver);
    // S08 off and S07 on. Showing S08 had been confirmed before the connection went, so it isn't
    // sent again.
    EXPECT_EQ(sent.count(AllStateactions::SetSystem), 2u) << "the others get it now";
    EXPECT_EQ(sent.count(AllStateactions::SetToolSpawn), 1u);
    EXPECT_EQ(sent.count(AllStateactions::SetHideSelected), 1u);
}

TEST_F(WorkspaceRepairTest, WhatIsInHandWhileSomebodyOpensASceneIsThereForAll) {
    using Kind = InputEvent::Kind;
    const Vector2 bone = PartOnScreen(Femur).value();
    // Points of lines and single marks are added up, so the same check serves both tools.
    const auto count = [] {
        std::size_t all = 0;
        for (const LineData& line : Paint().GetLines())
            all += line._LinePoints.size();
        for (const ToolArtifactGroup& stroke : Marks().GetToolArtifactsGroups())
            all += stroke.Group.size();
        return all;
    };
    // The end is left out: from 1 to 4 gives three moves, 12, 24 and 36 below the bone's place,
    // with time between them for messages to go out.
    const auto draw = [&](int from, int to) {
        for (int step = from; step < to; ++step) {
            Move(Kind::PointerMoved, bone + Vector2(0, 12 * step));
            RunFor(0.2f);
        }
    };
    for (const ToolsIds tool : {ToolsIds::Paint, ToolsIds::Spur}) {
        for (const bool isFinished : {false, true}) { // when the scene arrives
            const std::string what = std::to_string(int(tool)) + (isFinished ? ", finished" : ", in hand");
            EnterAnew();
            Receive(start);
            Tool(tool).ToggleTool(true);
            Move(Kind::PointerMoved, bone);
            Move(Kind::ButtonDown, bone);
            draw(1, 4);
            // Remembers where the record stood when the scene was made; everything behind it is
            // news to the scene's sender.
            const std::size_t known = room->sent.size();
            Workspace scene = start; // by somebody who has got all so far
            std::ranges::find(scene, 5300, &std::pair<int, NetValues>::first)->second["Known"] =
                FakeRoom::Self + (":" + std::to_string(room->actionsSent));
            draw(4, 6);
            if (isFinished)
                Move(Kind::ButtonUp, bone);
            // In this round the later marks had reached the sender before the scene arrived, so
            // they are put into the scene as well.
            if (tool == ToolsIds::Spur && isFinished)
                AddMarks(scene, {room->sent.begin() + std::ptrdiff_t(known), room->sent.end()});
            Receive(scene);
            if (!isFinished) {
                draw(6, 8);
                Move(Kind::ButtonUp, bone);
            }
            Tool(tool).ToggleTool(false);
            RunFor(0.5f);
            const std::size_t here = count();
            // The press and the first three moves make four at most, at one for each place. More
            // than four means that something drawn after the scene was made is here too.
            EXPECT_GT(here, 4u) << what;

            // Somebody who has only the start scene gets what went out since then and must end up
            // with the same number as here.
            const Workspace later(room->sent.begin() + std::ptrdiff_t(known), room->sent.end());
            EnterAnew();
            Receive(start);
            ASSERT_EQ(count(), 0u) << what;
            Receive(later);
            EXPECT_EQ(count(), here) << what;
        }
    }
}
