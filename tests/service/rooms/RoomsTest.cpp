/*
 * Plays whole conversations between clients and the rooms in memory, with no connection and no
 * real waiting, and checks who is let in, who hears what and who is dropped. A request is turned
 * into its wire form and handed to the rooms; whatever they send back piles up in the receiving
 * client until a test takes it out by kind. Time for the rooms moves when a test asks for it, so
 * nothing that depends on an update happens before then. Because taking removes messages, an
 * expectation speaks of what came since the last taking, and the order of the steps within a test
 * matters.
 */
#include "service/rooms/Crowd.h"

#include "multiuser/wire/ActionFrame.h"
#include "multiuser/wire/VoiceFrame.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <variant>
#include <vector>

using namespace Service;
using namespace std::chrono_literals;
using Wire::Refusal;

namespace {

/// A program without a connection. It keeps what comes.
class Program final : public Client {
public:
    // Both text arguments are ignored, so tests see messages but not whatever else goes with them.
    void Send(Message message, const std::string&, const std::string&) override {
        _messages.push_back(std::move(message));
    }
    std::string TakeOutWhoFills() override { return ""; }
    // Adds up the ids of the speakers without a separator. The frame is read back without a check,
    // so it has to be a well-formed voice frame.
    void SendInTime(Message message) override { voices += Wire::ReadVoiceFrame(*message)->userId; }
    void Listen() override { ++heard; }
    void TakeTime(std::chrono::milliseconds time) override { timeTaken += time; }
    void AllowMuch() override { maySendMuch = true; }
    void End() override { hasEnded = true; }

    /// The last of its kind since the one before was taken.
    template <class T> std::optional<T> Take() {
        // Takes out every message of the wanted kind, not just the one it returns. If two states
        // of a room have come, the newer is returned and the older is gone. Actions and other
        // kinds stay in their order, and without a match the result is empty, so callers that
        // dereference it rely on an answer having come.
        std::optional<T> last;
        std::erase_if(_messages, [&](const Message& message) {
            if (Wire::IsAction(*message))
                return false;
            const Wire::RoomMessage read = *Wire::ReadRoomMessage(*message);
            const T* wanted = std::get_if<T>(&read);
            if (wanted)
                last = *wanted;
            return wanted != nullptr;
        });
        return last;
    }
    /// The actions that have come, as "key sender".
    std::string TakeActions() {
        // Removes the actions and leaves the other messages, so a later Take still finds them. Key
        // 900 from a sender "x" gives "900 x;", and several are strung together in the order they
        // came.
        std::string actions;
        std::erase_if(_messages, [&](const Message& message) {
            if (!Wire::IsAction(*message))
                return false;
            const Wire::ActionFrame action = *Wire::FromMessage(*message);
            actions += std::to_string(action.key) + " " + action.sender + ";";
            return true;
        });
        return actions;
    }

    /// The same among what was told of its own actions, as "(the last that was taken)".
    std::string TakeOrder() {
        // Actions give their key and each Taken gives its number in brackets, so "(4) 1100 " means
        // that the client was told of its number 4 before it got 1100. Other kinds add nothing to
        // the text, but they are thrown away as well, because everything is cleared at the end.
        std::string order;
        for (const Message& message : std::vector(_messages)) {
            if (Wire::IsAction(*message)) {
                order += std::to_string(Wire::FromMessage(*message)->key) + " ";
                continue;
            }
            const Wire::RoomMessage read = *Wire::ReadRoomMessage(*message);
            if (const auto* taken = std::get_if<Wire::Taken>(&read))
                order += "(" + std::to_string(taken->number) + ") ";
        }
        _messages.clear();
        return order;
    }

    int heard = 0;
    std::chrono::milliseconds timeTaken{0};
    bool hasEnded = false, maySendMuch = false;
    // Filled from the Welcome in Connect. Both are needed to come back as the same user, which is
    // what Reconnect does with them.
    std::string id, proof;
    std::string voices; // whose have come

private:
    std::vector<Message> _messages;
};

// Holds the rooms, their clock and the clients for one test. Every test gets a new fixture, so
// names of rooms and accounts can be used again from test to test.
class RoomsTest : public testing::Test {
protected:
    void Say(Program& program, const Wire::RoomMessage& message) {
        // Each message must lead to exactly one outcome: either the rooms listen for the next one,
        // or the connection has ended. Were neither to happen, a real client would hang; were
        // Listen called twice, the sum would be one too high.
        const int before = program.heard;
        rooms.Take(program, Wire::ToMessage(message));
        EXPECT_EQ(program.heard + int(program.hasEnded), before + 1);
    }
    std::shared_ptr<Program> Connect(const std::string& id = "", const std::string& proof = "") {
        // The shared pointer is copied out of the vector, so it stays valid when later connections
        // make the vector grow.
        const auto program = programs.emplace_back(std::make_shared<Program>());
        Say(*program, Wire::Hello{std::string(Wire::Version), id, proof});
        const auto welcome = program->Take<Wire::Welcome>();
        // Without a Welcome the id and the proof stay empty, and Reconnect would then ask for a
        // new identity.
        if (welcome)
            program->id = welcome->userId, program->proof = welcome->proof;
        return program;
    }
    std::shared_ptr<Program> Reconnect(const Program& program) { return Connect(program.id, program.proof); }
    Refusal Create(Program& program, const std::string& password = "", int mostPlayers = 11) {
        // The property claims a host of its own making, and the default of 11 places keeps a room
        // from filling up unless a test asks for fewer.
        Say(program, Wire::CreateRoom{{"Hand", {{"RoomHostNameId", "mine"}}, 0, mostPlayers}, password});
        return program.Take<Wire::Answer>()->refusal;
    }
    Refusal Join(Program& program, const std::string& password = "", const std::string& room = "Hand") {
        Say(program, Wire::JoinRoom{room, password});
        return program.Take<Wire::Answer>()->refusal;
    }
    void Act(Program& program, int key, const std::string& to = "", const NetValues& values = {},
             int number = 0) {
        // The frame claims to come from "somebody". Tests expect the id of the real sender at the
        // other end, so the rooms must replace that name. Unlike Say, this does not check that the
        // rooms listen again.
        rooms.Take(program, *Wire::ToMessage(Wire::ActionFrame{key, values, to, "somebody", number}));
    }
    /// The ids of those present, the one who speaks for them first.
    std::string Present(Program& program) {
        // Gives "a: a b" when a speaks for the room and a and b are present, in the order of the
        // player list. It is empty if no state of the room has come since the last one was taken.
        const auto room = program.Take<Wire::PresentRoom>();
        std::string present = room ? room->masterClient + ":" : "";
        for (const Wire::Player& player : room ? room->players : std::vector<Wire::Player>())
            present += " " + player.userId;
        return present;
    }
    // Moves the clock first and then updates once, however long the time is. Wait(0s) is therefore
    // an update at the same moment, which lets the rooms notice what has changed before a longer
    // wait begins.
    void Wait(std::chrono::seconds time) { rooms.Update(now += time); }

    // Must be declared before the rooms, which are built with a reference to it. Members are
    // destroyed in reverse order, so it also outlives them.
    std::unique_ptr<SharedRooms> shared = OwnRooms();
    Rooms rooms{*shared};
    // Starts at the zero of the clock and not at the present time, so results do not depend on
    // when the test runs.
    Rooms::Clock::time_point now;
    std::vector<std::shared_ptr<Program>> programs; // the rooms know them until they are lost
};

} // namespace

TEST_F(RoomsTest, WhoMayEnter) {
    const auto host = Connect(), member = Connect(), late = Connect();
    EXPECT_EQ(Join(*member), Refusal::NoRoom);
    // Two places: the host takes the first and the member the second, so the third client finds
    // the room full even with the right password.
    EXPECT_EQ(Create(*host, "secret", 2), Refusal::None);
    EXPECT_EQ(Create(*member), Refusal::NameTaken);
    const std::string digest = "2bb80d537b1da3e38bd30361aa855686bde0eacd7162fef6a25fe97bf527a25b";
    EXPECT_EQ(Join(*member, digest), Refusal::WrongPassword); // everybody knows that
    EXPECT_EQ(Join(*member, "secret"), Refusal::None);
    EXPECT_EQ(Join(*late, "secret"), Refusal::Full);

    // The list reaches clients outside a room with an update, so time has to pass before the late
    // one can see the two players.
    Wait(1s);
    const auto list = late->Take<Wire::RoomList>();
    ASSERT_EQ(list->rooms.size(), 1u);
    EXPECT_EQ(list->rooms[0].players, 2);
    EXPECT_EQ(list->rooms[0].properties.at(Wire::PasswordProperty), digest);
    EXPECT_EQ(list->rooms[0].properties.at(Wire::HostIdProperty), host->id); // whatever the program says

    // Once the last one has left, the room is gone at once rather than kept, and its name can be
    // used again.
    Say(*member, Wire::LeaveRoom{});
    Say(*host, Wire::LeaveRoom{});
    Wait(1s);
    EXPECT_TRUE(late->Take<Wire::RoomList>()->rooms.empty());
    EXPECT_EQ(Create(*late), Refusal::None);
}

TEST_F(RoomsTest, WhoIsWhoCannotBeClaimed) {
    const auto host = Connect();
    // An id alone is not enough, nor is an id with the proof of somebody else. Both attempts still
    // get a connection, but under a new id, and the real owner is not disturbed by them.
    EXPECT_NE(Connect(host->id, "")->id, host->id);
    EXPECT_NE(Connect(host->id, Connect()->proof)->id, host->id);
    EXPECT_FALSE(host->hasEnded);
    // With the right proof the new connection takes over the id and the old one is ended, so that
    // one user is not there twice.
    const auto again = Reconnect(*host);
    EXPECT_EQ(again->id, host->id);
    EXPECT_TRUE(host->hasEnded); // the connection that is no longer his

    Program other;
    rooms.Take(other, Wire::ToMessage(Wire::Hello{"of another make"}));
    EXPECT_EQ(other.Take<Wire::Answer>()->refusal, Refusal::OtherVersion);
}

TEST_F(RoomsTest, WhoIsLostKeepsPlaceAndRightsForAWhile) {
    const auto host = Connect(), member = Connect(), other = Connect();
    Create(*host, "secret", 3);
    Join(*member, "secret");
    Join(*other, "secret");
    // Gives the member the right to act, which must still be there after he has been lost and has
    // come back.
    Act(*host, 6000, member->id);
    EXPECT_EQ(Present(*other), host->id + ": " + host->id + " " + member->id + " " + other->id);

    rooms.Lose(*host);
    rooms.Lose(*member);
    // The lost are no longer shown as present, and the one who is left speaks for the room in the
    // meantime.
    EXPECT_EQ(Present(*other), other->id + ": " + other->id);
    Wait(0s);
    Wait(Wire::PlaceIsKept - 1s);
    // One is present and two places are kept, which makes three of three. The newcomer is refused
    // although he knows the password.
    EXPECT_EQ(Join(*Connect(), "secret"), Refusal::Full);
    const auto hostAgain = Reconnect(*host), memberAgain = Reconnect(*member);
    // No password is given here: whoever returns to a kept place is let in without it.
    EXPECT_EQ(Join(*memberAgain), Refusal::None);
    EXPECT_EQ(Join(*hostAgain), Refusal::None);
    EXPECT_EQ(Present(*other), host->id + ": " + host->id + " " + member->id + " " + other->id);
    // Without rights this action would reach nobody, so its arrival shows that they came back with
    // the place.
    Act(*memberAgain, 900);
    EXPECT_EQ(other->TakeActions(), "900 " + member->id + ";");

    rooms.Lose(*memberAgain);
    Wait(0s);
    Wait(Wire::PlaceIsKept);
    // The full time has passed, so the member is treated like any stranger and has to give the
    // password again.
    EXPECT_EQ(Join(*Reconnect(*member)), Refusal::WrongPassword);
    rooms.Lose(*hostAgain);
    rooms.Lose(*other);
    Wait(0s);
    Wait(Wire::PlaceIsKept);
    // With everybody lost and the time over, the room itself is removed, not just its people.
    EXPECT_TRUE(shared->All().empty());
}

TEST_F(RoomsTest, WhoSpeaksForTheRoom) {
    const auto host = Connect(), first = Connect(), second = Connect();
    Create(*host);
    Join(*first);
    Join(*second);
    Say(*host, Wire::LeaveRoom{});
    EXPECT_EQ(Present(*second), first->id + ": " + first->id + " " + second->id);
    // The receiver "*" stands for whoever speaks for the room at that moment, here the first
    // member since the host has left.
    Act(*second, 9400, "*");
    EXPECT_EQ(first->TakeActions(), "9400 " + second->id + ";");
    Join(*host);
    // The host speaks for the room again as soon as he is back, although he now comes last in the
    // list of players.
    EXPECT_EQ(Present(*second), host->id + ": " + first->id + " " + second->id + " " + host->id);
}

TEST_F(RoomsTest, WhenTheHostHasLeftForGoodRightsStayExceptInHeadsets) {
    // The host counts as away when the two properties name the same user. This needs a new state
    // of the room each time, since the one before has been taken out.
    const auto isHostAway = [](Program& program) {
        const Wire::RoomInfo room = program.Take<Wire::PresentRoom>()->room;
        return room.properties.contains(Wire::AwayProperty) &&
               room.properties.at(Wire::AwayProperty) == room.properties.at(Wire::HostIdProperty);
    };
    for (const bool isVR : {false, true}) {
        const auto host = Connect(), member = Connect();
        Say(*host, Wire::CreateRoom{{"Hand", {{"RoomVR", isVR ? "True" : "False"}}, 0, 11}, ""});
        Join(*member);
        Act(*host, 6000, member->id);
        // Looks the right up in the shared rooms on each call, so it shows the present state and
        // not what a client was last told.
        const auto mayAct = [&] { return shared->All().at("Hand").Find(member->id)->player.mayAct; };

        rooms.Lose(*host);
        // While the place of the host is kept, rights hold in both kinds of room. The difference
        // begins when he is gone for good.
        EXPECT_TRUE(isHostAway(*member) && mayAct());
        const auto again = Reconnect(*host);
        Join(*again);
        EXPECT_FALSE(isHostAway(*member));
        EXPECT_TRUE(mayAct());
        rooms.Lose(*again);
        Wait(0s);
        Wait(Wire::PlaceIsKept);
        EXPECT_FALSE(isHostAway(*member));
        EXPECT_EQ(mayAct(), !isVR);

        const auto back = Reconnect(*host);
        Join(*back);
        // The same action gives rights and takes them away. In the other kind of room the member
        // still has his, so sending it there would end them.
        if (isVR)
            Act(*back, 6000, member->id);
        EXPECT_TRUE(mayAct());
        // Leaving on purpose has the same result as running out of time, but without a wait.
        Say(*back, Wire::LeaveRoom{});
        EXPECT_FALSE(isHostAway(*member));
        EXPECT_EQ(mayAct(), !isVR);
        // Empties the room, so that the second round can create one with the same name.
        Say(*member, Wire::LeaveRoom{});
    }
}

TEST_F(RoomsTest, ActionsGoWhereTheyMay) {
    const auto host = Connect(), member = Connect(), other = Connect(), outside = Connect();
    Create(*host);
    Join(*member);
    Join(*other);
    // Sends one action and returns the names of those who got it, in the fixed order host, member,
    // other. Each of them must have got it just once and under the id of the real sender, and the
    // one outside must get nothing in any case.
    const auto acts = [&](Program& sender, int key, const std::string& to = "",
                          const NetValues& values = {}) {
        Act(sender, key, to, values);
        std::string whoGotIt;
        for (const auto& [program, name] :
             {std::pair(host, "host "), {member, "member "}, {other, "other "}}) {
            if (const std::string got = program->TakeActions(); !got.empty()) {
                EXPECT_EQ(got, std::to_string(key) + " " + sender.id + ";");
                whoGotIt += name;
            }
        }
        EXPECT_EQ(outside->TakeActions(), "");
        return whoGotIt;
    };
    EXPECT_EQ(acts(*host, 900), "member other ");
    EXPECT_EQ(acts(*host, 5300, other->id), "other ");
    // The same key went through from the host just before. From a member without rights it is
    // dropped silently, while 7600 and a question to the host pass without any.
    EXPECT_EQ(acts(*member, 900), "");
    EXPECT_EQ(acts(*member, 7600), "host other ");
    EXPECT_EQ(acts(*member, 9400, host->id), "host ");
    EXPECT_EQ(acts(*outside, 7600), "");
    EXPECT_EQ(acts(*member, 6000, member->id), "");
    EXPECT_EQ(acts(*member, 4200) + acts(*member, 10000), "");
    EXPECT_EQ(acts(*host, 6000), ""); // to nobody in particular

    EXPECT_EQ(acts(*host, 6000, member->id), "member ");
    // Players stand in the order in which they joined, so index 1 is the member. The change is
    // shown to the others as well, not just to him.
    EXPECT_TRUE(other->Take<Wire::PresentRoom>()->players[1].mayAct);
    EXPECT_EQ(acts(*member, 4200), "host other ");
    EXPECT_EQ(acts(*member, 9100, "", {{"IsRestorePreset", false}}), "host other ");
    EXPECT_EQ(acts(*member, 9100, "", {{"IsRestorePreset", true}}), ""); // the host's own view
    EXPECT_EQ(acts(*member, 9300), "");
    // Having rights does not include handing them on; that stays with the host.
    EXPECT_EQ(acts(*member, 6000, other->id), "");
    EXPECT_EQ(acts(*other, 4200), "");
    // Sent a second time, the same action takes the rights away again, as the next expectation
    // shows.
    EXPECT_EQ(acts(*host, 6000, member->id), "member ");
    EXPECT_EQ(acts(*member, 4200), "");
}

TEST_F(RoomsTest, WhoseRightsEndWhileHeActsHearsThatHeAloneHasDoneIt) {
    const auto host = Connect(), member = Connect();
    Create(*host);
    Join(*member);
    // Joining may already have brought such a message. It is removed so that it is not mistaken
    // for a refusal below.
    member->Take<Wire::Passed>();
    // A member whose action is turned down because his rights have ended is sent the state of the
    // numbers. One without that message was either heard or never had rights to lose.
    const auto isRefused = [&](int number) {
        Act(*member, 4200, "", {}, number);
        return member->Take<Wire::Passed>().has_value();
    };
    EXPECT_FALSE(isRefused(1)); // he never had any
    Act(*host, 6000, member->id);
    EXPECT_FALSE(isRefused(2));
    Act(*host, 6000, member->id);
    EXPECT_TRUE(isRefused(3));
    EXPECT_FALSE(isRefused(4)); // he knows
    // Given and taken away again without an action in between. The member has to be told once
    // more, although he was told after the earlier loss.
    Act(*host, 6000, member->id);
    Act(*host, 6000, member->id);
    EXPECT_TRUE(isRefused(5)) << "the first one that he did with them";
}

TEST_F(RoomsTest, WhoeverActsKnowsWhichOfHisActionsCameBeforeThoseOfOthers) {
    const auto host = Connect(), member = Connect(), other = Connect();
    Create(*host);
    Join(*member);
    Join(*other);
    const auto act = [&](Program& program, int key, int number) { Act(program, key, "", {}, number); };
    Act(*host, 6000, member->id);
    act(*host, 1000, 3);
    act(*host, 1000, 4);
    EXPECT_EQ(member->TakeOrder(), "6000 1000 1000 ");
    // This reaches nobody, but its number still counts as dealt with: the sender is told (7)
    // before the next action of somebody else.
    act(*other, 1000, 7); // without rights
    act(*member, 1100, 1);
    act(*member, 1200, 2);
    // The host is told of his latest number, 4, just before the first foreign action and not again
    // before the second, since nothing of his came in between. Number 3 needs no mention, because
    // 4 covers it.
    EXPECT_EQ(host->TakeOrder(), "(4) 1100 1200 ");
    EXPECT_EQ(other->TakeOrder(), "1000 1000 (7) 1100 1200 ");
    act(*host, 1300, 5);
    EXPECT_EQ(member->TakeOrder(), "(2) 1300 ");

    // Holds the last number of each sender whose actions were passed on. The 7 of the one without
    // rights is not among them.
    const std::map<std::string, int> numbers{{host->id, 5}, {member->id, 2}};
    const auto again = Reconnect(*member);
    Join(*again);
    const auto passed = again->Take<Wire::Passed>();
    EXPECT_EQ(passed->numbers, numbers);
    EXPECT_TRUE(passed->isWhole);
    act(*host, 1300, 6);
    act(*again, 1300, 9);
    act(*host, 1300, 7);
    // His own 9 lies between the two actions of the host, and the notice comes exactly there, so a
    // returning client can put its own action in the right place.
    EXPECT_EQ(again->TakeOrder(), "1300 (9) 1300 ");
}

TEST_F(RoomsTest, WhoeverTheHostAsksMayTellHimWhatTheRoomShows) {
    // The question arrives as key 9400 further down, which is what the product of the two
    // constants comes to.
    constexpr int Question = Wire::SetDicomModelLoaded * Wire::KeysPerReceiver, Scene = 5300;
    const auto host = Connect(), asked = Connect(), other = Connect();
    Create(*host);
    Join(*asked);
    Join(*other);
    const auto answers = [&](Program& program, const std::string& to) {
        Act(program, Scene, to);
        return host->TakeActions() + other->TakeActions();
    };
    // Before the host has asked, a scene from a member without rights goes nowhere, even when it
    // is meant for the host.
    EXPECT_EQ(answers(*asked, host->id), "");
    Act(*other, Question, asked->id);
    EXPECT_EQ(asked->TakeActions(), "") << "only the host asks members";
    Act(*host, Question, asked->id);
    EXPECT_EQ(asked->TakeActions(), "9400 " + host->id + ";");
    // An answer may be large, so the question also lifts the limit on how much this client may
    // send.
    EXPECT_TRUE(asked->maySendMuch);
    EXPECT_EQ(answers(*asked, host->id), "5300 " + asked->id + ";");
    Act(*asked, 9000, host->id); // a scan, and how he sees it
    Act(*asked, 9100, host->id, {{"IsRestorePreset", true}});
    EXPECT_EQ(host->TakeActions(), "9000 " + asked->id + ";9100 " + asked->id + ";");
    // Being asked opens the way for answers to the host and for nothing more: rights cannot be
    // given with it, and nothing goes to the whole room.
    Act(*asked, 6000, host->id);
    Act(*asked, 9000);
    EXPECT_EQ(host->TakeActions() + other->TakeActions(), "");
    EXPECT_EQ(answers(*asked, other->id), "");
    EXPECT_EQ(answers(*asked, ""), "") << "nobody else hears it";
    EXPECT_EQ(answers(*other, host->id), "");
    // The permission runs out by itself, and 31 seconds are enough for that.
    Wait(31s);
    EXPECT_EQ(answers(*asked, host->id), "") << "not for ever";
}

TEST_F(RoomsTest, WithoutTheirHostThoseWithRightsTellNewcomersWhichScanTheRoomShows) {
    const auto host = Connect(), entitled = Connect(), watcher = Connect(), late = Connect();
    Create(*host);
    Join(*entitled);
    Join(*watcher);
    Join(*late);
    Act(*host, 6000, entitled->id);
    const auto heard = [&](Program& sender, const std::string& to) {
        // Empties what has piled up, so that the result holds just what these two actions brought.
        for (const auto& program : {entitled, watcher, late})
            program->TakeActions();
        Act(sender, 9000, to);
        Act(sender, 9100, to, {{"IsRestorePreset", true}});
        return watcher->TakeActions() + late->TakeActions();
    };
    EXPECT_EQ(heard(*entitled, late->id), "") << "the host is there";
    rooms.Lose(*host);
    // While the host is lost, somebody with rights may stand in for him, but the message must name
    // one receiver. The same two actions to everybody, or from somebody without rights, are still
    // dropped.
    EXPECT_EQ(heard(*entitled, late->id), "9000 " + entitled->id + ";9100 " + entitled->id + ";");
    EXPECT_EQ(heard(*entitled, ""), "") << "nobody else is disturbed";
    EXPECT_EQ(heard(*watcher, late->id), "");
}

TEST_F(RoomsTest, WithoutTheirHostThoseWithRightsAskEachOther) {
    const auto host = Connect(), first = Connect(), second = Connect();
    Create(*host);
    for (const auto& member : {first, second}) {
        Join(*member);
        Act(*host, 6000, member->id);
        member->TakeActions();
    }
    rooms.Lose(*host);
    // Both directions are tried because one of the two now speaks for the room himself. His
    // question must go to the other one and not back to him.
    for (const auto& [asking, asked] : {std::pair(first, second), {second, first}}) {
        Act(*asking, 9400, std::string(Wire::MasterClient));
        EXPECT_EQ(asked->TakeActions(), "9400 " + asking->id + ";");
    }
}

TEST_F(RoomsTest, LinesGoToAllInTheRoomInTheSendersName) {
    const auto host = Connect(), member = Connect(), outside = Connect();
    Create(*host);
    Join(*member);
    // The line break becomes a space in names and in lines alike, so nobody can make one line look
    // like several.
    Say(*member, Wire::AboutMe{"Tom\n", {}});
    Say(*member, Wire::Say{"First\nsecond " + std::string(20'000, 'a')});
    for (const auto& program : {host, member}) {
        const auto said = program->Take<Wire::Said>();
        ASSERT_TRUE(said);
        EXPECT_EQ(said->userId, member->id);
        EXPECT_EQ(said->name, "Tom ");
        EXPECT_TRUE(said->text.starts_with("First second a"));
        EXPECT_LE(said->text.size(), 2000u);
    }
    Say(*outside, Wire::Say{"Hello"});
    EXPECT_FALSE(host->Take<Wire::Said>() || outside->Take<Wire::Said>());

    rooms.Lose(*member);
    Say(*host, Wire::Say{"Is he gone?"});
    const auto again = Reconnect(*member);
    // The last value says how many lines he has read already. He knew the first, so the one said
    // while he was lost is still due to him.
    Say(*again, Wire::JoinRoom{"Hand", "", 1});
    EXPECT_EQ(again->Take<Wire::Said>()->text, "Is he gone?");
    Join(*outside);
    EXPECT_EQ(outside->Take<Wire::Said>()->text, "Is he gone?") << "who comes late reads all of it";
    // Two lines have been said in this room, so 57 cannot be right. The count is then not trusted
    // and the lines are sent anyway.
    Say(*outside, Wire::JoinRoom{"Hand", "", 57});
    EXPECT_EQ(outside->Take<Wire::Said>()->text, "Is he gone?")
        << "a server before this one had counted more";
}

TEST_F(RoomsTest, OfTwoWithOneNameTheLaterOneGetsANumber) {
    const std::shared_ptr<Program> programs[] = {Connect(), Connect(), Connect()};
    for (const auto& program : programs)
        Say(*program, Wire::AboutMe{"Tom", {}});
    Create(*programs[0]);
    Join(*programs[1]);
    Join(*programs[2]);
    // Telling about oneself again must not lead to a new number: he stays "Tom 2", although he
    // asks for "Tom" and that name is taken by another.
    Say(*programs[1], Wire::AboutMe{"Tom", {{"MicIsOn", "True"}}});
    std::string names;
    for (const auto& program : programs) {
        Say(*program, Wire::Say{"Hello"});
        names += programs[0]->Take<Wire::Said>()->name + ";";
    }
    EXPECT_EQ(names, "Tom;Tom 2;Tom 3;");
    // Changes may be shown with a delay, so the names are read from a state that is sent after
    // some time has passed.
    Wait(1s);
    names.clear();
    const auto room = programs[2]->Take<Wire::PresentRoom>();
    for (const Wire::Player& player : room->players)
        names += player.name + ";";
    EXPECT_EQ(names, "Tom;Tom 2;Tom 3;");

    // "Tom 2" is free from here on, but the third keeps his number, since a name that changes
    // would confuse the others.
    Say(*programs[1], Wire::LeaveRoom{});
    Say(*programs[2], Wire::AboutMe{"Tom", {{"MicIsOn", "True"}}});
    Say(*programs[2], Wire::Say{"Bye"});
    Wait(1s);
    std::string name;
    while (const auto said = programs[0]->Take<Wire::Said>())
        name = said->name;
    EXPECT_EQ(name, "Tom 3") << "as the others know him";
}

TEST_F(RoomsTest, OnlyThoseAreHeardWhomTheHostLetsSpeak) {
    const auto host = Connect(), member = Connect(), stranger = Connect(), other = Connect();
    Create(*host);
    Join(*member);
    Join(*stranger);
    Say(*other, Wire::CreateRoom{{"Foot", {}, 0, 11}, ""});
    // Voice runs over a connection of its own, which names the user, his proof and the room. With
    // the proof of somebody else it is ended at once.
    const auto openVoice = [&](const Program& of, const std::string& room, const std::string& proof) {
        const auto voice = programs.emplace_back(std::make_shared<Program>());
        Say(*voice, Wire::HelloVoice{of.id, proof, room});
        return voice;
    };
    const auto hostVoice = openVoice(*host, "Hand", host->proof),
               memberVoice = openVoice(*member, "Hand", member->proof),
               fromElsewhere = openVoice(*other, "Hand", other->proof);
    EXPECT_TRUE(openVoice(*stranger, "Hand", other->proof)->hasEnded);
    // Gives what the three connections heard, separated by bars: "|x|" means that the member alone
    // heard x. The frame claims another sender, so the ids also show that the rooms put in the
    // real one.
    const auto whoHears = [&](Program& speaker) {
        for (const auto& voice : {hostVoice, memberVoice, fromElsewhere})
            voice->voices.clear();
        rooms.Take(speaker, Wire::ToMessage(Wire::VoiceFrame{"somebody", 1, "Hm"}));
        return hostVoice->voices + "|" + memberVoice->voices + "|" + fromElsewhere->voices;
    };
    const auto open = [&](bool status) {
        rooms.Take(*host, *Wire::ToMessage(Wire::ActionFrame{
                              .key = 6800, .values = {{"Status", status}}, .to = member->id}));
    };
    EXPECT_EQ(whoHears(*hostVoice), "|" + host->id + "|");
    EXPECT_EQ(whoHears(*memberVoice), "||");
    open(true);
    EXPECT_EQ(whoHears(*memberVoice), member->id + "||");
    // His proof is right, but he is in another room, so naming this one does not let him be heard
    // here.
    EXPECT_EQ(whoHears(*fromElsewhere), "||");
    open(false);
    EXPECT_EQ(whoHears(*memberVoice), "||");
    open(true);
    // The permission was open when he left. It belongs to his stay in the room and not to him, so
    // after coming back he is silent until the host opens it again.
    Say(*member, Wire::LeaveRoom{});
    Join(*member);
    EXPECT_EQ(whoHears(*memberVoice), "||");
    rooms.Take(*memberVoice, "no voice");
    EXPECT_TRUE(memberVoice->hasEnded);
}

TEST_F(RoomsTest, WhoBreaksTheRulesIsDropped) {
    const std::string hello = Wire::ToMessage(Wire::Hello{std::string(Wire::Version)});
    // Each case gets a client of its own, because the first broken rule ends the connection. The
    // sizes differ by kind: 1,000 letters are too many for a pose, while the question is tried
    // with 40,000. The damaged action gives its length of 8 because it starts with zero bytes, at
    // which a plain literal would end.
    const struct {
        const char* what;
        std::string message;
        bool hasGreeted;
    } cases[] = {
        {"nothing", "", true},
        {"a damaged action", std::string("\0\0\1\0\x7F\0\0\0", 8), true},
        {"an action without a receiver", *Wire::ToMessage(Wire::ActionFrame{.key = 10100}), true},
        {"half a wish", Wire::ToMessage(Wire::JoinRoom{"Hand", "secret"}).substr(0, 9), true},
        {"what only servers say", Wire::ToMessage(Wire::Welcome{"id", "proof"}), true},
        {"a second greeting", hello, true},
        {"a wish without a greeting", Wire::ToMessage(Wire::LeaveRoom{}), false},
        {"an action without a greeting", *Wire::ToMessage(Wire::ActionFrame{.key = 900}), false},
        {"a room without a name", Wire::ToMessage(Wire::CreateRoom{}), true},
        {"a huge name", Wire::ToMessage(Wire::AboutMe{std::string(40'000, 'a'), {}}), true},
        {"a huge avatar", *Wire::ToMessage({.key = 7600, .values = {{"Pose", std::string(1000, 'a')}}}),
         true},
        {"a huge question", *Wire::ToMessage({.key = 9400, .values = {{"UserID", std::string(40'000, 'a')}}}),
         true},
    };
    for (const auto& [what, message, hasGreeted] : cases) {
        // Without a greeting the rooms have not met this client before, and it must be dropped all
        // the same.
        const auto program = hasGreeted ? Connect() : std::make_shared<Program>();
        rooms.Take(*program, message);
        EXPECT_TRUE(program->hasEnded) << what;
    }
}

TEST_F(RoomsTest, WhatEverybodySeesIsShort) {
    const auto host = Connect();
    Wire::Properties many{{"RoomTitle", std::string(20'000, 'a')}};
    for (int i = 0; i < 1000; ++i)
        many.emplace(std::to_string(i), "");
    // The single "a" takes one byte and each letter after it two in UTF-8. A cut after an even
    // number of bytes would therefore split a letter, which the last expectation rules out.
    std::string name = "a";
    for (int i = 0; i < 200; ++i)
        name += "ж";
    Say(*host, Wire::AboutMe{name, many});
    Say(*host, Wire::CreateRoom{{name, many, 0, 1'000'000'000}, ""});
    const auto present = host->Take<Wire::PresentRoom>();
    // This is the limit for the whole message, with the room, the player and the properties of
    // both, not for each text by itself.
    EXPECT_LT(Wire::ToMessage(*present).size(), 2000u);
    EXPECT_LE(present->room.mostPlayers, 100);
    EXPECT_TRUE(present->room.name.ends_with("ж")); // no half letter
}

TEST_F(RoomsTest, OnlyRightsAllowMuch) {
    const auto host = Connect(), member = Connect();
    Create(*host);
    Join(*member);
    EXPECT_TRUE(host->maySendMuch);
    EXPECT_FALSE(member->maySendMuch);
    Act(*host, 6000, member->id);
    EXPECT_TRUE(member->maySendMuch);
}

TEST_F(RoomsTest, WhoAsksForTheWorkspaceWithoutRightsIsHeardLessOften) {
    const auto host = Connect(), member = Connect();
    Create(*host);
    Join(*member);
    // Returns how much time one action is charged with, as the difference before and after, so
    // earlier charges do not matter.
    const auto timeOf = [&](const NetValues& values) {
        const auto before = member->timeTaken;
        Act(*member, 9400, "*", values);
        return member->timeTaken - before;
    };
    const auto often = timeOf({{"UserLoadedModel", "Tom"}});
    EXPECT_GT(timeOf({{"WorkspaceMissed", true}}), 100 * often);
    Act(*host, 6000, member->id); // two who act at once come into step by it
    EXPECT_EQ(timeOf({{"WorkspaceMissed", true}}), often);
}

TEST_F(RoomsTest, ARoomThatChangesAllTheTimeIsShownNowAndThen) {
    const auto host = Connect(), member = Connect();
    Create(*host);
    Join(*member);
    // Drops the states that came with creating and joining, so what is found later was sent during
    // the flood.
    host->Take<Wire::PresentRoom>();
    const std::string text(200, 'a');
    Wire::Properties many;
    for (int i = 0; i < 12; ++i)
        many.emplace(std::to_string(i) + text, text);
    // Each round carries twelve properties of more than 400 letters, nearly 5,000 in all, and no
    // update comes between the rounds. Passing every change on would send all that to everybody in
    // the room 10,000 times.
    for (int i = 0; i < 10'000; ++i)
        Say(*member, Wire::AboutMe{std::to_string(i), many});
    EXPECT_NE(host->Take<Wire::PresentRoom>()->players[1].name, "9999");
    // The last state must not be lost through the saving: once time has passed, it is sent without
    // a further change.
    Wait(10s);
    EXPECT_EQ(host->Take<Wire::PresentRoom>()->players[1].name, "9999");
}

TEST_F(RoomsTest, RoomsAreLimited) {
    constexpr int Most = 1000;
    // One client more than there may be rooms, so the last one meets the limit.
    for (int host = 0; host <= Most; ++host)
        Connect();
    const std::vector<std::shared_ptr<Program>> hosts = programs;
    for (int room = 0; room <= Most; ++room) {
        Program& host = *hosts[std::size_t(room)];
        // Each has an account of its own with one room at most. Nobody has more than the others,
        // so no room is taken from anybody and the last one is refused, although his name is new.
        rooms.SetOwner(host, {.account = std::to_string(room)});
        Say(host, Wire::CreateRoom{{std::to_string(room), {}, 0, 11}, ""});
        EXPECT_EQ(host.Take<Wire::Answer>()->refusal, room < Most ? Refusal::None : Refusal::NameTaken);
    }
    // Those whose people may still return give way, the longest deserted first.
    for (const int room : {8, 3}) {
        rooms.Lose(*hosts[std::size_t(room)]);
        // The second between the two losses makes room 8 the longer deserted one. It goes first
        // although 3 has the smaller number, so the order of creation does not decide.
        Wait(1s);
    }
    Say(*hosts.back(), Wire::CreateRoom{{"new", {}, 0, 11}, ""});
    EXPECT_TRUE(shared->All().contains("new") && shared->All().contains("3"));
    EXPECT_FALSE(shared->All().contains("8"));
    EXPECT_EQ(Join(*hosts.back(), "", "7"), Refusal::None);
}

TEST_F(RoomsTest, WhoHasMostRoomsGivesOneThatIsSilentToWhoeverNeedsOne) {
    const auto open = [&](const std::string& account, const std::string& name) {
        const auto host = Connect();
        rooms.SetOwner(*host, {.account = account, .address = "school"});
        Say(*host, Wire::CreateRoom{{name, {}, 0, 11}, ""});
        EXPECT_EQ(host->Take<Wire::Answer>()->refusal, Refusal::None);
        return host;
    };
    const auto other = open("eva", "other"), unknown = open("", "unknown"), lesson = open("ada", "lesson"),
               silent = open("ada", "silent");
    Wait(1s);
    // These 996 rooms fill up the 1,000 together with the four above. Spread over 30 accounts they
    // make 33 or 34 each, while the account "ada" has two.
    for (int i = 4; i < 1000; ++i)
        open("ada" + std::to_string(i % 30), std::to_string(i));
    open("ada", "a further one");
    // Rooms in which something has just been done do not count as silent, which protects these two
    // in what follows.
    for (const auto& program : {lesson, other})
        Act(*program, 900);
    Wait(1s);
    const auto ended = [&] { return std::ranges::count_if(programs, &Program::hasEnded); };
    const auto before = ended();
    EXPECT_EQ(before, 1) << "of those who had more already";
    open("tom", "a last one");
    EXPECT_EQ(ended(), before + 1);
    EXPECT_FALSE(other->hasEnded || unknown->hasEnded || lesson->hasEnded);
    EXPECT_EQ(shared->All().size(), 1000u);
    EXPECT_EQ(Join(*Connect(), "", "nowhere"), Refusal::NoRoom);
    EXPECT_EQ(ended(), before + 1) << "who only looks for a room takes none from others";
}

TEST_F(RoomsTest, WhoHasMostPlacesOfAFullRoomGivesOneToWhoeverHasLess) {
    const auto come = [&](const std::string& account) {
        const auto program = Connect();
        rooms.SetOwner(*program, {.account = account});
        return program;
    };
    // Asks a new client, since the list is what somebody outside sees. It shows one place free in
    // the full room, because somebody with fewer places could still get in.
    const auto free = [&] {
        const auto list = Connect()->Take<Wire::RoomList>();
        return list->rooms[0].mostPlayers - list->rooms[0].players;
    };
    const auto host = come("eva"), first = come("eva"), second = come("eva"), third = come("eva");
    EXPECT_EQ(Create(*host, "", 4), Refusal::None);
    for (const auto& member : {first, second, third})
        EXPECT_EQ(Join(*member), Refusal::None);
    EXPECT_EQ(Join(*come("eva")), Refusal::Full);
    EXPECT_EQ(free(), 1) << "else nobody would try";
    EXPECT_EQ(Join(*come("tom")), Refusal::None);
    // The first member gives way and not the host, although all four places belong to one account.
    EXPECT_TRUE(first->hasEnded && !host->hasEnded);
    // One account now holds three places and the other one. A second place would make it two each,
    // and the first account could then claim one back in the same way.
    EXPECT_EQ(Join(*come("tom")), Refusal::Full) << "they would take it from each other for ever";
    rooms.Lose(*second); // whose place is kept
    // A kept place is given away before anybody present is dropped, so the third member stays and
    // the lost one finds the room full.
    EXPECT_EQ(Join(*come("ann")), Refusal::None);
    EXPECT_EQ(Join(*Reconnect(*second)), Refusal::Full);
    // The largest share is down to two, which is not enough to give one up to a newcomer. The list
    // therefore shows no free place any more.
    EXPECT_EQ(Join(*come("zoe")), Refusal::Full);
    EXPECT_EQ(free(), 0);
    EXPECT_FALSE(host->hasEnded || third->hasEnded);
}

TEST_F(RoomsTest, WhoHasMostConnectionsGivesWayThenWhoeverUsesNone) {
    Crowd crowd;
    // Joins the crowd and the rooms with the same client, as both have a say in it: the crowd
    // picks who must go, and having a room counts in favour of staying.
    const auto come = [&](const std::string& account, const std::string& room = "") {
        const auto program = Connect();
        crowd.Add(*program, "school");
        rooms.SetOwner(*program, {.account = account, .address = "school"});
        if (!room.empty())
            Say(*program, Wire::CreateRoom{{room, {}, 0, 11}, ""});
        return program;
    };
    const auto ended = [&] { return std::ranges::count_if(programs, &Program::hasEnded); };
    const auto teacher = come("ada", "lesson"), pupil = come("tom"), other = come("eva");
    constexpr int Many = 20, Little = 4;
    std::vector<std::shared_ptr<Program>> villains;
    for (int i = 0; i < Many; ++i)
        villains.push_back(come("villain", std::to_string(i)));
    // Sixteen calls bring the account with 20 connections down to 4, each ending one of them.
    // Those with a single connection are not touched, even if they are in no room.
    for (int i = Little; i < Many; ++i)
        EXPECT_TRUE(crowd.MakeRoom("school"));
    EXPECT_EQ(std::ranges::count_if(villains, &Program::hasEnded), Many - Little);
    EXPECT_EQ(ended(), Many - Little);
    EXPECT_TRUE(crowd.MakeRoom("elsewhere"));
    EXPECT_TRUE(pupil->hasEnded && !other->hasEnded) << "it has waited for longest";

    // The crowd is measured against its real clock here and not against the one of the fixture,
    // since it is given no time when a client is added.
    crowd.Update(Crowd::Clock::now() + Crowd::LongestWait / 2);
    EXPECT_FALSE(other->hasEnded);
    crowd.Update(Crowd::Clock::now() + Crowd::LongestWait * 2);
    EXPECT_TRUE(other->hasEnded);
    // What is left are the teacher and four others, all with rooms. None of them has to go, so the
    // newcomer is turned away instead.
    EXPECT_FALSE(crowd.MakeRoom("elsewhere")) << "those in rooms who use little stay";
    EXPECT_FALSE(teacher->hasEnded);
}
