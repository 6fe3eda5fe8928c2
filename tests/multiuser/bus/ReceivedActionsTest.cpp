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

/// Somebody in a room, and what he has replayed.
class ReceivedActionsTest : public SceneTest {
protected:
    ReceivedActionsTest() {
        for (const All::Receiver receiver :
             {All::SetSystem, All::SetSelect, All::SetHideSelected, All::SetToolSpawn, All::SetBodyPosition,
              All::SetSceneData, All::SetClientMic})
            All::Bind(*network, receiver, [this, receiver](const NetValues& values) {
                const auto* text = All::Find<std::string>(values, "Text");
                seen += (seen.empty() ? "" : " ") + std::to_string(receiver) + (text ? *text : "");
            });
        network->OnWorkspaceMissed.Add([this](const Player*) { ++shared; });
    }

    void Receive(All::Receiver receiver, const std::string& text = "") {
        room.OnReceived(receiver * All::KeysPerReceiver, {{"Text", text}});
    }
    void Do(All::Receiver receiver) { SendAction(receiver * All::KeysPerReceiver, {}); }
    std::string Seen() { return std::exchange(seen, ""); }
    /// How often he has asked for the workspace, or has shared his own.
    int Missed() {
        int asked = std::exchange(shared, 0);
        for (const auto& [key, values] : std::exchange(room.sent, {}))
            asked += key == All::SetDicomModelLoaded * All::KeysPerReceiver;
        return asked;
    }

    Handle<NetworkManager> network = NetworkManager::Instance();
    FakeRoom& room = FakeRoom::Enter();
    std::string seen;
    int shared = 0;
};

} // namespace

TEST_F(ReceivedActionsTest, WaitForWhatIsArriving) {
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
    EXPECT_EQ(Seen(), "9a 5b 43 5c") << "in their order, and of places only the last";

    parts.emplace();
    Receive(All::SetSelect);
    Receive(All::SetSceneData);
    EXPECT_EQ(Seen(), "53") << "a whole workspace comes at once";
    network->ForgetWaiting();
    parts.reset();
    RunFor(0.1f);
    EXPECT_EQ(Seen(), "");
    Receive(All::SetSelect);
    EXPECT_EQ(Seen(), "9") << "nothing is on its way any more";
}

TEST_F(ReceivedActionsTest, WhoFallsBehindAsksForTheWorkspace) {
    const Arriving parts;
    Receive(All::SetSelect);
    RunFor(14);
    EXPECT_EQ(Missed(), 0);
    RunFor(3);
    EXPECT_EQ(Missed(), 1);
    EXPECT_EQ(Seen(), "");
    RunFor(15);
    EXPECT_EQ(Seen(), "9") << "nobody has answered";
}

TEST_F(ReceivedActionsTest, ThoseWhoActAtTheSameMomentEndWithTheSame) {
    const struct {
        const char* what;
        All::Receiver own, received;
        bool isOwnFirst; // for the server
        const char* seen;
        int missed;
    } cases[] = {
        {"one after the other", All::SetSelect, All::SetSelect, true, "9", 0},
        {"two select a part", All::SetSelect, All::SetSelect, false, "9", 1},
        {"two move the model: the later one counts", All::SetBodyPosition, All::SetBodyPosition, false, "",
         0},
        {"it doesn't matter", All::SetBodyPosition, All::SetSystem, false, "3", 0},
        {"a mark comes on a model that has moved", All::SetBodyPosition, All::SetToolSpawn, false, "25", 1},
    };
    for (const bool isHost : {false, true}) {
        NetworkManager::State().isTrueMaster = isHost;
        for (const auto& [what, own, received, isOwnFirst, expected, missed] : cases) {
            room.OnReturned();
            Missed();
            room.OnTaken(room.actionsSent);
            Do(own);
            if (isOwnFirst)
                room.OnTaken(room.actionsSent);
            Receive(received);
            EXPECT_EQ(Seen(), expected) << what;
            EXPECT_EQ(Missed(), 0) << what << ": not while somebody acts";
            RunFor(1);
            EXPECT_EQ(Missed(), missed) << what;
        }
    }
}
