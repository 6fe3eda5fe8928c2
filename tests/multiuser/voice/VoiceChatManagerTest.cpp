/*
 * Drives a VoiceChatManager through a faked room service. The fixture enters a room before each
 * test, plays the host's SwitchMic action into the service, and the tests read back both MicIsOn()
 * and the MicIsOn property that the service holds. Switching on takes a while and is waited for;
 * switching off is expected at once.
 */
#include "multiuser/voice/VoiceChatManager.h"

#include "engine/files/Assets.h"
#include "multiuser/Components.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/ServiceTest.h"
#include "tests/multiuser/FakeRoom.h"

#include <cstdlib>

namespace {

class VoiceChatManagerTest : public ServiceTest {
protected:
    VoiceChatManagerTest() {
        RegisterRoomComponents();
        voices = runtime->Assets().Template("NetworkManager").Instantiate<VoiceChatManager>(Scene());
        service = &FakeRoom::Reach();
        Enter();
    }
    // A failed ASSERT leaves a test early, so the variable is also cleared here and can't reach
    // later tests in the same process.
    ~VoiceChatManagerTest() override { ::unsetenv("SDL_AUDIODRIVER"); }

    void Enter() {
        NetworkManager::Instance()->JoinRoom({.name = "Hand"}, "");
        service->Answer();
    }
    void HostSwitches(bool status) {
        service->OnReceived(RoomActions::SwitchMic.Key(), RoomActions::SwitchMic.Named(status));
    }

    Handle<VoiceChatManager> voices;
    FakeRoom* service = nullptr;
};

} // namespace

TEST_F(VoiceChatManagerTest, TheHostSwitchesTheMicrophoneAndItStaysInTheRoom) {
    EXPECT_EQ(service->properties.at("MicIsOn"), "False");
    HostSwitches(true);
    ASSERT_TRUE(WaitUntil([&] { return voices->MicIsOn(); }));
    EXPECT_EQ(service->properties.at("MicIsOn"), "True");
    HostSwitches(false);
    EXPECT_FALSE(voices->MicIsOn());
    EXPECT_EQ(service->properties.at("MicIsOn"), "False");

    HostSwitches(true);
    ASSERT_TRUE(WaitUntil([&] { return voices->MicIsOn(); }));
    NetworkManager::Instance()->LeaveRoom();
    EXPECT_FALSE(voices->MicIsOn());
    // The switch from before LeaveRoom() must not carry over into the room entered next.
    Enter();
    RunFor(1);
    EXPECT_FALSE(voices->MicIsOn());
    EXPECT_EQ(service->properties.at("MicIsOn"), "False");
}

TEST_F(VoiceChatManagerTest, WhoHasNoMicrophoneSaysSoUntilThereIsOne) {
    ::setenv("SDL_AUDIODRIVER", "none", 1);
    // Joining has already left "False" here; without clearing it the wait below would end before
    // the manager had answered the switch.
    service->properties.clear();
    HostSwitches(true);
    ASSERT_TRUE(WaitUntil([&] { return service->properties.contains("MicIsOn"); }));
    EXPECT_EQ(service->properties.at("MicIsOn"), "False");
    ::unsetenv("SDL_AUDIODRIVER");
    // The host doesn't switch again: the earlier switch still holds and takes effect once the
    // driver can be opened.
    RunFor(5);
    ASSERT_TRUE(WaitUntil([&] { return voices->MicIsOn(); }));
}
