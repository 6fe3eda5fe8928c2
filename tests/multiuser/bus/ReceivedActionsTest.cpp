/*
 * Checks whether, and in which order, actions received in a room are replayed while something is
 * still arriving, when the user has acted meanwhile or after a lost connection. The fixture's
 * handlers write the number of each replayed receiver, its text and perhaps " again" into one
 * string. A test feeds actions to a fake room with Receive or Hear, does its own with SendAction,
 * lets time pass with RunFor and compares that string through Seen. Requests and own actions that
 * go out are read from the fake room.
 */
#include "multiuser/bus/ReceivedActions.h"
#include "multiuser/bus/Arriving.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/SceneTest.h"
#include "tests/multiuser/FakeRoom.h"

#include <optional>
#include <string>
#include <vector>

using namespace Engine;
using All = AllStateactions;

namespace {

using Named = std::pair<int, NetValues>;

/// Somebody in a room, and what he has replayed.
class ReceivedActionsTest : public SceneTest {
protected:
    ReceivedActionsTest() {
        for (int receiver = 0; receiver < Wire::ReceiverCount; ++receiver) {
            if (receiver != All::SetDicomModelLoaded)
                All::Bind(*network, All::Receiver(receiver), [this, receiver](const NetValues& values) {
                    const auto* text = All::Find<std::string>(values, "Text");
                    // Gives "9a" for SetSelect with the text a, and "3 again" when this user is
                    // the actor, which marks his own action being put on top of a received one.
                    seen += (seen.empty() ? "" : " ") + std::to_string(receiver) + (text ? *text : "") +
                            (network->Actor() == FakeRoom::Self ? " again" : "");
                });
        }
        room.players = {{FakeRoom::Self}, {"host"}};
        room.room.properties[RoomProperties::HostId] = "host";
        network->TakeWorkspaces(*network);
        NetworkManager::State().ClientWithPrivileges = true;
    }

    void Receive(const Named& action, const std::string& sender = "host") {
        NetValues values = action.second;
        // One count runs over all senders, so the numbers of one of them can have gaps: after
        // host:1 comes pupil:2. Tests that write Known or passed numbers by hand rely on this.
        values.emplace("Order", ++order);
        room.OnReceived(action.first, values, sender);
    }
    // The text only tells actions of one receiver apart in the log.
    void Receive(All::Receiver receiver, const std::string& text = "") {
        Receive({receiver * All::KeysPerReceiver, {{"Text", text}}});
    }
    // The type_identity_t keeps the values out of deduction, so the action alone fixes the types
    // and callers can write {} or a plain literal.
    template <class... Values>
    static Named Of(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
        return {action.Key(), action.Named(values...)};
    }
    std::string Seen() { return std::exchange(seen, ""); }
    /// How often he has asked for the workspace.
    std::size_t Missed() {
        // Throws away everything else that was sent as well, so a test that wants to look into
        // room.sent has to do so before.
        const std::vector<Named> sent = std::exchange(room.sent, {});
        return std::size_t(std::ranges::count(sent, RoomActions::WorkspaceMissed.Key(), &Named::first));
    }

    Handle<NetworkManager> network = NetworkManager::Instance();
    FakeRoom& room = FakeRoom::Enter();
    std::string seen;
    int order = 0;
};

} // namespace

TEST_F(ReceivedActionsTest, WaitForWhatIsArriving) {
    // While this exists, received actions queue up; resetting it lets them go with the next step
    // of time.
    std::optional<Arriving> parts(std::in_place);
    Receive(All::SetSelect, "a");
    Receive(All::SetBodyPosition, "a");
    Receive(All::SetBodyPosition, "b");
    Receive(All::SetHideSelected);
    Receive(All::SetBodyPosition, "c");
    Receive(All::SetClientMic);
    RunFor(1);
    EXPECT_EQ(Seen(), "68") << "what is about people never waits";
    parts.reset();
    RunFor(0.1f);
    // Position a is dropped because b follows it directly. Between b and c something was hidden,
    // so b is replayed as well.
    EXPECT_EQ(Seen(), "9a 5b 43 5c") << "in their order, and of places only the last";

    parts.emplace();
    Receive(All::SetSelect);
    // The workspace replaces the state as a whole, so the selection that still waits is dropped
    // and not replayed on top of it.
    Receive(All::SetSceneData);
    EXPECT_EQ(Seen(), "53") << "a whole workspace comes at once";
    parts.reset();
    RunFor(0.1f);
    EXPECT_EQ(Seen(), "") << "with all that was to come before";
    Receive(All::SetSelect);
    EXPECT_EQ(Seen(), "9") << "nothing is on its way any more";
}

TEST_F(ReceivedActionsTest, WhoFallsBehindAsksForTheWorkspace) {
    const Arriving parts;
    Receive(All::SetSelect);
    // The request goes out after 14 to 17 seconds of waiting. When no answer comes, the selection
    // is replayed within the next 15 seconds, although the part is still arriving.
    RunFor(14);
    EXPECT_EQ(Missed(), 0u);
    RunFor(3);
    EXPECT_EQ(Missed(), 1u);
    EXPECT_EQ(Seen(), "");
    RunFor(15);
    EXPECT_EQ(Seen(), "9") << "nobody has answered";
}

TEST_F(ReceivedActionsTest, WhatComesFirstForAllComesUnderWhatTheUserHasDoneSince) {
    using namespace RoomActions;
    const Named heart = Of(System, "S08", true, {}), nerves = Of(System, "S13", true, {}),
                noHeart = Of(System, "S08", false, {}), ofHeart = Of(HidePart, "N08100010"),
                place = Of(BodyPosition, Vector3(1), {}, {}),
                turn = Of(BodyRotation, Quaternion(1, 0, 0, 0), {}),
                region = Of(Regional, "0101", "S01", false), reset = Of(Reset, true);
    const struct {
        const char* what;
        std::vector<Named> own;
        Named received;
        // What is replayed if the received action came first for the server: nothing if the user's
        // own makes it pointless, the received one alone if the two don't touch, and the own ones
        // again after it if it would spoil them.
        const char* seen;
    } cases[] = {
        {"two move the model: the later one counts", {place}, place, ""},
        {"one moves it, one turns it", {place}, turn, "6"},
        {"two systems", {heart}, nerves, "3"},
        {"one system, on and off", {heart}, noHeart, ""},
        {"a part of the system that is switched on", {heart}, ofHeart, ""},
        {"which is only out of sight", {Of(System, "S08", false, true)}, ofHeart, "43 3 again"},
        {"and keeps its maps", {noHeart}, Of(FeatureMode, true, "Landmarks", "N08100010"), "47 3 again"},
        {"a side of the model, wherever that stands", {Of(ViewFace, 1, {})}, place, "5 59 again"},
        {"what is alone is seen from there", {Of(Isolate, true, "N01720190")}, turn, "6 44 again"},
        {"until all comes back as it was", {Of(Isolate, false, "N01720190")}, turn, ""},
        {"a system comes under the part that has been hidden", {ofHeart}, heart, "3 43 again"},
        {"a view replaces what was done before it", {region}, heart, ""},
        {"but not what was done since", {heart, place, ofHeart}, region, "1 3 again 5 again 43 again"},
        {"a reset, too", {heart}, reset, "11 3 again"},
        {"what is selected would stand out among what is faded",
         {Of(FadeOther, true, "N01710190")},
         Of(Select, "N01720190", {}),
         "9 46 again"},
        {"marks have nothing to do with the model's place",
         {place},
         {All::SetToolSpawn * All::KeysPerReceiver, {{"Name", "a"}}},
         "25"},
        {"another function of the menu", {Of(Mode, "Actions", true)}, Of(Mode, "Diagram", true), ""},
        {"another model ends what was selected",
         {Of(Select, "N01720190", {})},
         Of(Mode, "Actions", true),
         "0 9 again"},
        {"and the look at what was isolated", {place}, Of(BodyLeft), "0 5 again"},
        {"one closes the list, another one opens the next",
         {Of(Mode, "Systems", false)},
         Of(Mode, "Regional", true),
         "0 0 again"},
        {"two unfold a note, so it is closed again", {Of(ClinicalNote, 1)}, Of(ClinicalNote, 1), "81"},
    };
    // In the first round the own actions are still unconfirmed when the received one comes, so
    // they belong on top of it. In the second they are confirmed before, so the received one is
    // the later and is simply replayed. With an own region and a received heart, the log is empty
    // in the first round and "3" in the second.
    for (const bool isOwnFirst : {false, true}) { // for the server
        for (const auto& [what, own, received, expected] : cases) {
            // Confirms what earlier cases have sent; otherwise their actions would still count as
            // done since and could be replayed in this case.
            room.OnTaken(room.actionsSent);
            for (const auto& [key, values] : own)
                SendAction(key, values);
            if (isOwnFirst)
                room.OnTaken(room.actionsSent);
            Receive(received);
            const std::string alone = std::to_string(received.first / All::KeysPerReceiver);
            EXPECT_EQ(Seen(), isOwnFirst ? alone : expected) << what;
            RunFor(1);
            // The "0" is an empty log followed by a count of zero: nothing is replayed late, and
            // nobody asks for the workspace.
            EXPECT_EQ(Seen() + std::to_string(Missed()), "0") << what;
        }
    }
}

TEST_F(ReceivedActionsTest, TwoWorkOnAScanOrWithUltrasound) {
    using namespace RoomActions;
    const auto other = [](All::Receiver receiver, NetValues values) {
        return Named(receiver * All::KeysPerReceiver, std::move(values));
    };
    // Both look and view go to receiver 91, but only view has the restore flag. A pin that came
    // before a look is kept and the look replayed after it, whereas a pin that came before a view
    // is dropped.
    const Named colors = Of(Mode, "Colorize", true), look = other(All::SetLoadDicomPreset, {}),
                view = other(All::SetLoadDicomPreset, {{std::string(Wire::RestoreFlag), true}}),
                pin = other(All::SetPlaceDicomTool, {{"Name", "a"}}),
                bin = other(All::SetRemoveDicomTool, {}), pose = other(All::SetMoveProbe, {});
    // Both slices have the receiver 87, so "87 87 again" is the received slice followed by the
    // user's own.
    const struct {
        const char* what;
        std::vector<Named> own;
        Named received;
        const char* seen;
    } cases[] = {
        {"two planes, of which the later one is in use",
         {Of(DicomSlice(0), 1)},
         Of(DicomSlice(1), 1),
         "87 87 again"},
        {"a plane ends the box", {Of(DicomCutoffScale, 1)}, Of(DicomSlice(1), 1), "87 88 again"},
        {"a plane and how the volume is drawn", {Of(DicomSlice(0), 1)}, Of(DicomDensity, 1), "89"},
        {"another function", {colors}, Of(Mode, "Shaders", true), ""},
        {"one that is on beside it", {colors}, Of(Mode, "Views", true), "0"},
        {"one that also cuts", {colors}, Of(Mode, "Slicing", true), "0 0 again"},
        {"a look replaces a cut", {look}, Of(DicomSlice(0), 1), ""},
        {"and comes under one", {Of(DicomSlice(0), 1)}, look, "91 87 again"},
        {"but has no marks", {look}, pin, "97 91 again"},
        {"a whole view has them", {view}, pin, ""},
        {"two mark something", {other(All::SetPlaceDicomTool, {{"Name", "b"}})}, pin, "97"},
        {"what was marked after the bin stays", {pin}, bin, "98 97 again"},
        {"another scan",
         {pin, Of(DicomSlice(0), 1)},
         other(All::SetLoadDicomFile, {}),
         "90 97 again 87 again"},
        {"the probe's type brings its settings", {Of(ProbeSetting, 0, 1)}, Of(ProbeType, 1), "85 86 again"},
        {"a reset leaves the probe where it is", {Of(ProbeReset)}, pose, "84"},
        {"the skin changes under it", {pose}, Of(Gender, true), "7 84 again"},
    };
    for (const auto& [what, own, received, expected] : cases) {
        room.OnTaken(room.actionsSent);
        for (const auto& [key, values] : own)
            SendAction(key, values);
        Receive(received);
        EXPECT_EQ(Seen(), expected) << what;
    }
}

TEST_F(ReceivedActionsTest, WhatTheUserDoesWhileSomethingArrivesComesOnTopOfIt) {
    using namespace RoomActions;
    std::optional<Arriving> view;
    // Takes the place of the fixture's handler, so the preset itself is not in the log. It starts
    // something arriving, and the test decides when that ends.
    All::Bind(*network, All::SetLoadDicomPreset, [&](const NetValues&) { view.emplace(); });
    room.OnTaken(0);
    Receive(All::SetLoadDicomPreset);
    SendAction(DicomSlice(0).Key(), DicomSlice(0).Named(1));
    RunFor(0.1f);
    EXPECT_EQ(Seen(), "");
    view.reset();
    RunFor(0.1f);
    EXPECT_EQ(Seen(), "87 again");
}

TEST_F(ReceivedActionsTest, AnotherVolumeNeedsNotWaitForTheOneBefore) {
    std::optional<Arriving> volume(std::in_place);
    Receive(All::SetDicomSlice, "a");
    Receive(All::SetMode, "a");
    // Loading a volume overtakes what waits and removes slice a, which was meant for the volume
    // before. Mode a doesn't depend on the volume, so it stays in the queue ahead of slice b.
    Receive(All::SetLoadDicomFile, "b");
    Receive(All::SetDicomSlice, "b");
    EXPECT_EQ(Seen(), "90b");
    volume.reset();
    RunFor(0.1f);
    EXPECT_EQ(Seen(), "0a 87b") << "what was done to the one before isn't done to this one";

    // As a part of what somebody is told who can't know it, it leaves what was done since.
    volume.emplace();
    Receive(All::SetDicomSlice, "seen"); // number 5
    Receive(All::SetDicomSlice, "since");
    // Known ends at host:5, so "seen" is already part of this answer and is dropped, while
    // "since", number 6, is kept. Behind announces two more messages of the answer: the file,
    // which comes at once, and the preset, which waits. Only after them does the slice follow.
    Receive({All::SetSceneData * All::KeysPerReceiver, {{"Known", "host:5"}, {"Behind", 2}}}, "pupil");
    Receive({All::SetLoadDicomFile * All::KeysPerReceiver, {{"Text", "c"}}}, "pupil");
    Receive({All::SetLoadDicomPreset * All::KeysPerReceiver, {{"Text", "c"}}}, "pupil");
    EXPECT_EQ(Seen(), "53 90c");
    volume.reset();
    RunFor(0.1f);
    EXPECT_EQ(Seen(), "91c 87since");
}

TEST_F(ReceivedActionsTest, AWorkspaceBringsNothingBackThatWasDoneSince) {
    using namespace RoomActions;
    const auto system = [](const char* id, const char* text) {
        Named action = Of(System, id, true, {});
        action.second.emplace("Text", text);
        return action;
    };
    const auto own = [&](const char* id, const char* text) {
        const auto [key, values] = system(id, text);
        SendAction(key, values);
        return NetworkManager::State().StateCounter;
    };
    const int known = own("S01", "known");
    room.OnTaken(room.actionsSent);
    own("S02", "unknown");
    Receive(system("S03", "a"), "pupil");
    // The order is 1 here, so the host knows a, but neither b, number 2, nor what the user does
    // after "known".
    const std::string seenByHost = "host:0 pupil:" + std::to_string(order) + " self:" + std::to_string(known);
    Receive(system("S04", "b"), "pupil");
    room.isReturning = true;
    own("S05", "offline");
    room.isReturning = false;
    Seen();
    room.sent.clear();
    // The server has passed on number 3 of the pupil while only 2 has been received here, so
    // something is missing and a workspace is needed. Of the user's own actions it has got just
    // the first.
    room.passed = {{{FakeRoom::Self, known}, {"pupil", order + 1}}, true};
    room.OnReturned();
    Receive(system("S06", "c"), "pupil");
    EXPECT_EQ(Seen(), "") << "it waits for the workspace";
    // Behind is 1, so nothing is put on top of this workspace until the selection below has come.
    Receive({All::SetSceneData * All::KeysPerReceiver, {{"Known", seenByHost}, {"Behind", 1}}});
    Receive(system("S07", "d"), "pupil");
    RunFor(0.1f);
    EXPECT_EQ(Seen(), "53");
    Receive(All::SetSelect, "behind");
    RunFor(0.1f);
    // The workspace already holds "known" and a, so they are not replayed. What it lacks goes on
    // top, the user's own first and then the pupil's, both in their order.
    EXPECT_EQ(Seen(), "9behind 3unknown again 3offline again 3b 3c 3d");
    ASSERT_EQ(room.sent.size(), 2u) << "what the server may not have got, and what it hasn't";
}

TEST_F(ReceivedActionsTest, WhoOpensASceneForAllHasOnTopOfItWhatTheyHave) {
    using namespace RoomActions;
    const Player all;
    room.OnTaken(0);
    // The reset is not confirmed yet, so for the server it comes after the line received next and
    // wipes it out. That is why the line isn't replayed.
    SendAction(Reset.Key(), Reset.Named(true));
    Receive(All::SetPaintCreateLine, "before");
    EXPECT_EQ(Seen(), "");
    // KnownActions is read before the second line comes in. The scene therefore doesn't contain
    // that line, which has to be replayed although the scene itself is still unconfirmed.
    SendAction(All::SetSceneData * All::KeysPerReceiver, {{"Known", network->KnownActions()}}, &all);
    Receive(All::SetPaintCreateLine, "unknown there");
    EXPECT_EQ(Seen(), std::to_string(All::SetPaintCreateLine) + "unknown there");
}

TEST_F(ReceivedActionsTest, WhatWasDoneWithoutAConnectionGoesOutBeforeWhatIsDoneSince) {
    using namespace RoomActions;
    const auto act = [](const Named& action) { SendAction(action.first, action.second); };
    room.isReturning = true;
    act(Of(System, "S05", true, {}));
    act(Of(System, "S08", true, {}));
    room.isReturning = false;
    room.sent.clear();
    room.OnReturned();
    // S08 was switched on without a connection and is switched off now. If this one overtook the
    // older one, the others would end up with the system on.
    act(Of(System, "S08", false, {}));
    RunFor(11); // nobody sends the workspace
    std::vector<std::string> systems;
    for (const auto& [key, values] : room.sent) {
        if (const auto* system = All::Find<std::string>(values, "System"))
            systems.push_back(*system);
    }
    EXPECT_EQ(systems, (std::vector<std::string>{"S05", "S08", "S08"}));
}

TEST_F(ReceivedActionsTest, WhoeverWasAwayAndHasMissedNothingOnlySendsWhatHasNotArrived) {
    using namespace RoomActions;
    const auto act = [](const char* id) {
        SendAction(System.Key(), System.Named(id, true, {}));
        return NetworkManager::State().StateCounter;
    };
    const int arrived = act("S01");
    act("S02"); // when the line was gone and nobody knew
    Receive(Of(System, "S03", true, {}), "pupil");
    // The order of the rounds matters. In the first, the pupil's number is 1, just what has been
    // received, so nothing is missing. The workspace that ends the round raises the count to 2,
    // which would look like something missed.
    for (const bool hasMissed : {false, true}) {
        for (const bool isWhole : {true, false}) {
            room.passed = {{{FakeRoom::Self, arrived}, {"pupil", order + hasMissed}}, isWhole};
            room.sent.clear();
            room.OnReturned();
            EXPECT_EQ(network->IsAwaitingWorkspace(), hasMissed || !isWhole);
            // If nothing is missing, S02 goes out again at once. Otherwise it is held back while
            // the workspace is awaited.
            EXPECT_EQ(room.sent.size(), hasMissed || !isWhole ? 0u : 1u);
            Receive({All::SetSceneData * All::KeysPerReceiver, {{"Known", network->KnownActions()}}});
            RunFor(0.1f);
        }
    }
}

TEST_F(ReceivedActionsTest, AServerThatHasBegunAnewBringsNothingOldBack) {
    using namespace RoomActions;
    SendAction(Reset.Key(), Reset.Named(true));
    room.sent.clear();
    room.passed = {}; // it doesn't know
    room.OnReturned();
    // Long enough for the wait for an answer to run out. A reset sent after that would wipe out
    // what others have done on the new server.
    RunFor(30); // nobody answers
    EXPECT_EQ(std::ranges::count(room.sent, Reset.Key(), &Named::first), 0);
    // The old reset must not count as done since either, or it would swallow this action.
    Receive(Of(System, "S03", true, {}), "pupil");
    EXPECT_EQ(Seen(), "3");
}

TEST_F(ReceivedActionsTest, OfSeveralAnswersTheFirstCounts) {
    const auto answer = [&](const std::string& sender, All::Receiver receiver, const char* text) {
        room.Hear(*Wire::ToMessage({.key = receiver * All::KeysPerReceiver,
                                    .values = {{"Text", text}, {"Known", ""}, {"Behind", 1}},
                                    .to = FakeRoom::Self,
                                    .sender = sender}));
    };
    answer("host", All::SetSceneData, "a");
    // The workspace has announced one more message, so this selection is dropped with it. The
    // rotation below no longer belongs to it and is replayed.
    answer("host", All::SetSelect, "a");
    EXPECT_EQ(Seen(), "") << "nobody has asked";
    answer("host", All::SetBodyRotation, "a");
    EXPECT_EQ(Seen(), "6a") << "something else for this user alone";
    room.OnActionsLost();
    // Whoever begins first is the one whose answer counts, even though the workspace of "second"
    // comes earlier. Everything from "second" is left out, and so is d, which comes when the
    // answer is already complete.
    answer("first", All::SetChangedPartStateData, "b");
    answer("second", All::SetChangedPartStateData, "c");
    answer("second", All::SetSceneData, "c");
    answer("first", All::SetSceneData, "b");
    answer("second", All::SetSelect, "c");
    answer("first", All::SetSelect, "b");
    RunFor(0.1f);
    answer("first", All::SetSceneData, "d");
    EXPECT_EQ(Seen(), "54b 53b 9b");
}

TEST_F(ReceivedActionsTest, AHostWhoComesBackTakesOverWhatTheOthersHaveDone) {
    int shared = 0, told = 0;
    // A call without a player counts as sharing with all, one with a player as telling him alone.
    network->OnWorkspaceMissed.Add(*this->network, [&](const Player* player) { ++(player ? told : shared); });
    NetworkManager::State().isTrueMaster = true;
    room.room.properties[RoomProperties::HostId] = FakeRoom::Self;
    room.players = {{.userId = FakeRoom::Self}, {.userId = "first"}, {.userId = "entitled", .mayAct = true}};
    // Whoever may act is asked at once, the other one within 2 seconds if no answer has come.
    room.OnReturned();
    EXPECT_EQ(room.receivers, std::vector<std::string>{"entitled"});
    RunFor(2);
    EXPECT_EQ(room.receivers, (std::vector<std::string>{"entitled", "first"})) << "he may be asleep";
    Receive({All::SetSceneData * All::KeysPerReceiver, {}}, "first");
    RunFor(20);
    EXPECT_EQ(room.receivers.size(), 2u);
    EXPECT_EQ(shared + told, 0);

    // This time nobody answers, so the host's workspace is not shared with all but offered twice
    // to single players. An answer that comes late still leads to sharing.
    room.OnReturned();
    RunFor(20);
    EXPECT_EQ(shared, 0) << "somebody asleep may know it";
    EXPECT_EQ(told, 2) << "for whoever doesn't";
    Receive({All::SetSceneData * All::KeysPerReceiver, {}}, "first");
    RunFor(1);
    EXPECT_EQ(std::exchange(shared, 0), 1) << "he does";

    room.players.resize(1);
    room.OnReturned();
    EXPECT_EQ(shared, 1) << "his own";
}

TEST_F(ReceivedActionsTest, WhatAHostHasOpenedWithoutALineComesUnderWhatWasDoneMeanwhile) {
    int shared = 0;
    network->OnWorkspaceMissed.Add(*this->network, [&](const Player*) { ++shared; });
    const Named workspace{All::SetSceneData * All::KeysPerReceiver, {}};
    const Player all;
    NetworkManager::State().isTrueMaster = true;
    network->NoteNewWorkspace();
    // The pupil's actions up to 5 have not come here, so the host has something to share and also
    // lacks something. He must share first and ask only when his workspace has gone out to all.
    room.passed = {{{"pupil", 5}}, true};
    room.players = {{.userId = FakeRoom::Self}, {.userId = "pupil", .mayAct = true}};
    room.OnReturned();
    RunFor(1);
    EXPECT_EQ(shared, 1);
    EXPECT_EQ(Missed(), 0u) << "the answer would take it away";
    SendAction(workspace.first, workspace.second, &all);
    RunFor(0.1f);
    EXPECT_EQ(Missed(), 1u);
    Receive(workspace, "pupil");
    RunFor(0.1f);
    EXPECT_EQ(shared, 2) << "others have missed the same";
}

TEST_F(ReceivedActionsTest, AWorkspaceSaysWhatHasGivenWayToSomethingLater) {
    using namespace RoomActions;
    const auto isKnown = [&](const std::string& action) {
        // The spaces at both ends make whole entries match, so one:1 isn't found in one:12.
        return (" " + network->KnownActions() + " ").find(" " + action + " ") != std::string::npos;
    };
    {
        // The second position replaces the first while both wait. Until the queue has run, one:1
        // may not be reported as known; afterwards it must be, although only two:2 is replayed.
        const Arriving body;
        Receive(Of(BodyPosition, Vector3(1), {}, {}), "one");
        Receive(Of(BodyPosition, Vector3(2), {}, {}), "two");
        RunFor(0.1f);
        EXPECT_FALSE(isKnown("one:1"));
    }
    RunFor(0.1f);
    EXPECT_TRUE(isKnown("one:1") && isKnown("two:2")) << network->KnownActions();
    {
        const Arriving volume;
        Receive(Of(BodyPosition, Vector3(1), {}, {}), "one");
        Receive(All::SetLoadDicomFile);
    }
    RunFor(0.1f);
    EXPECT_TRUE(isKnown("one:3") && isKnown("host:4")) << network->KnownActions();
}

TEST_F(ReceivedActionsTest, WhatOneDoesAtOnceStaysAlsoWhenOnlyTheOthersKnowHisNumbers) {
    using namespace RoomActions;
    room.OnActionsLost();
    SendAction(System.Key(), System.Named("S07", true, {}));
    Seen();
    room.sent.clear();
    // The others know numbers up to 57 from him, while the count here is lower. His action goes
    // out again as 58, the first number they can't take for an old one.
    Receive({All::SetSceneData * All::KeysPerReceiver, {{"Known", "self:57"}}});
    RunFor(0.1f);
    EXPECT_EQ(Seen(), "53 3 again");
    EXPECT_EQ(std::ranges::count(room.sent, System.Key(), &Named::first), 1);
    EXPECT_EQ(room.actionsSent, 58);
}

TEST_F(ReceivedActionsTest, AnAnswerThatALostLineHasCutShortHidesNothingLater) {
    const auto say = [&](All::Receiver receiver, const NetValues& values) {
        room.Hear(*Wire::ToMessage({.key = receiver * All::KeysPerReceiver,
                                    .values = values,
                                    .to = FakeRoom::Self,
                                    .sender = "host"}));
    };
    // Only one of the two announced messages follows. The return has to end that count, or the
    // rotation would be taken for the second one and dropped.
    say(All::SetSceneData, {{"Known", ""}, {"Behind", 2}}); // nobody has asked for it
    say(All::SetSelect, {});
    room.passed.isWhole = true;
    room.OnReturned();
    say(All::SetBodyRotation, {});
    EXPECT_EQ(Seen(), "6");

    room.OnActionsLost();
    // This answer was asked for, but the line is lost after one of its two messages, so the user
    // has to go on waiting for a whole one.
    say(All::SetSceneData, {{"Known", ""}, {"Behind", 2}});
    say(All::SetSelect, {});
    room.OnReturned();
    EXPECT_TRUE(network->IsAwaitingWorkspace()) << "it wasn't whole";
}

TEST_F(ReceivedActionsTest, WhoseRightsEndWhileHeActsNeedsNotWaitUntilHeSeesTheLessonAgain) {
    using namespace RoomActions;
    SendAction(System.Key(), System.Named("S07", true, {}));
    // The server lacks his action and he may no longer act, so he has to ask for the workspace.
    // The request goes out within OnReturned, without any time passing.
    NetworkManager::State().ClientWithPrivileges = false;
    room.passed.isWhole = true; // and hasn't got it
    room.OnReturned();
    EXPECT_EQ(Missed(), 1u);
}
