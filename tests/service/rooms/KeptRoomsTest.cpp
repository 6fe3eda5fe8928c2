/*
 * Starts three room servers one after another on the same database and checks what passes from one
 * to the next. Rooms, their members and rights have to come back, as does the secret while a room
 * is left; ended rooms and damaged rows don't. Each server lives in its own scope, so it is gone
 * before its successor reads.
 */
#include "service/rooms/SharedRooms.h"

#include "service/Database.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Service;

namespace {

/// As a server that knows this database, from its start to its end.
struct Server {
    explicit Server(Database& database) : rooms(OwnRooms(&database)) {
        rooms->OnChanged = [](const std::string&) {};
    }
    // A refusal fails the test, so the steps below count as accepted.
    void Alter(const std::string& room, Change::Kind kind, const std::string& userId, bool mayAct = false) {
        const Change change{
            .kind = kind, .player = {.userId = userId, .mayAct = mayAct}, .room = {room, {}, 0, 11}};
        rooms->Alter(room, change, [](Wire::Refusal refusal) { EXPECT_EQ(refusal, Wire::Refusal::None); });
    }
    std::string Rooms() const {
        std::string names;
        for (const auto& [name, room] : rooms->All())
            names += name + " ";
        return names;
    }

    std::unique_ptr<SharedRooms> rooms;
};

} // namespace

TEST(KeptRooms, TheNextServerKnowsAllThatIsSoundAndHasNotEnded) {
    const TemporaryFolder folder;
    Database database(folder / "service.db");
    std::string secret;
    {
        Server first(database);
        for (const char* room : {"Hand", "Foot"})
            first.Alter(room, Change::Kind::Create, "maria");
        first.Alter("Hand", Change::Kind::Join, "tom");
        first.Alter("Hand", Change::Kind::Allow, "tom", true);
        // Its one member leaves, which ends this room.
        first.Alter("Foot", Change::Kind::Leave, "maria");
        secret = first.rooms->Secret();
    }
    int number = 0;
    // The first rows aren't sound rooms in one way or another; the last has a name but a member
    // without any content. They become Knee0 to Knee4.
    for (const char* damaged : {"", "{", "[]", "{}", R"({"_info":{"name":"Knee4"},"_members":[{}]})"})
        database.Run("INSERT INTO rooms VALUES (?, ?)", {"Knee" + std::to_string(number++), damaged});
    {
        Server next(database);
        EXPECT_EQ(next.Rooms(), "Hand ");
        EXPECT_EQ(next.rooms->Secret(), secret);
        // Refers into the server's rooms, so it mustn't be used after the room has ended below.
        const Room& room = next.rooms->All().at("Hand");
        EXPECT_EQ(room.MasterClient(), "") << "nobody is connected yet";
        EXPECT_TRUE(room.Find("tom")->player.mayAct);
        next.Alter("Hand", Change::Kind::Join, "maria");
        EXPECT_EQ(room.MasterClient(), "maria");
        // With the next line this empties the room, so the last server finds none.
        next.Alter("Hand", Change::Kind::GiveUp, "tom");
        next.Alter("Hand", Change::Kind::Leave, "maria");
    }
    const Server last(database);
    EXPECT_EQ(last.Rooms(), "");
    EXPECT_NE(last.rooms->Secret(), secret) << "whoever was known to it can't be known for ever";
}
