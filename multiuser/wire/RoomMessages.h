#pragma once

#include "engine/Record.h"
#include "engine/Result.h"

#include <chrono>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// What a program and the room server tell each other beside actions. A connection begins with `Hello`; what
// is asked is answered in order.

namespace Wire {

/// Programs and servers that say the same understand each other.
constexpr std::string_view Version = "Brantor Vitrane 2";

using Properties = std::map<std::string, std::string>;

/// The property of a room that names who opened it, and is its host for good. Only the server writes it.
constexpr const char* HostIdProperty = "RoomHostNameId";
/// The password's digest, as hexadecimal digits, or empty: so that a program can tell a wrong one at once.
constexpr const char* PasswordProperty = "RoomPassword";
/// "True" in a room of headsets.
constexpr const char* HeadsetsProperty = "RoomVR";
/// The ids of those who have lost the connection and may still return, with spaces between them. Only the
/// server writes it.
constexpr const char* AwayProperty = "RoomAway";

/// So long the server keeps the place of whoever has lost the connection, and so long his program tries to
/// return.
constexpr std::chrono::seconds PlaceIsKept(120);

/// Somebody in a room.
struct Player {
    std::string userId, name;
    Properties properties; // what he says of himself
    // Only the server knows these, and the host decides them.
    bool mayAct = false;  // as the host does
    bool mayTalk = false; // to all
    RECORD(Player, userId, name, properties, mayAct, mayTalk)
};

/// A room as everybody may see it.
struct RoomInfo {
    std::string name;
    Properties properties;
    std::int32_t players = 0, mostPlayers = 0;
    RECORD(RoomInfo, name, properties, players, mostPlayers)
};

/// Why the server doesn't do what was asked.
enum class Refusal : std::int32_t { None, OtherVersion, NameTaken, NoRoom, Full, WrongPassword, Unreachable };
ENUMERATION(Refusal, None, OtherVersion, NameTaken, NoRoom, Full, WrongPassword, Unreachable)

/// By which a program's list knows whether a typed password is the room's; empty for none. It opens no room:
/// for that the password itself has to be sent.
std::string DigestOf(const std::string& password);

// What programs ask.

/// An id that the server gave earlier comes with the proof that it is one's own; new players have none.
struct Hello {
    std::string version, userId, proof;
    RECORD(Hello, version, userId, proof)
};
/// What others see of this player, in this room and in the next ones.
struct AboutMe {
    std::string name;
    Properties properties;
    RECORD(AboutMe, name, properties)
};
/// The password as it was typed; the server keeps only a digest of it.
struct CreateRoom {
    RoomInfo room;
    std::string password;
    RECORD(CreateRoom, room, password)
};
/// Whoever was in this room a moment ago has his place there, and needs no password. He gets the lines behind
/// the last one that he has heard there; who is new, all of them.
struct JoinRoom {
    std::string room, password;
    std::int32_t heard = 0;
    RECORD(JoinRoom, room, password, heard)
};
struct LeaveRoom {
    RECORD(LeaveRoom)
};
/// A line to everybody in the room, oneself among them, as `ChatText.h` writes it.
struct Say {
    std::string text;
    RECORD(Say, text)
};

/// Begins a connection for nothing but `VoiceFrame`s, for as long as this player is in the room.
struct HelloVoice {
    std::string userId, proof, room;
    RECORD(HelloVoice, userId, proof, room)
};

// What the server says.

struct Welcome {
    std::string userId, proof;
    RECORD(Welcome, userId, proof)
};
/// To `Hello`, when it refuses, and to all that is asked about rooms.
struct Answer {
    Refusal refusal = Refusal::None;
    RECORD(Answer, refusal)
};
/// All there are, to whoever is in none, whenever they have changed.
struct RoomList {
    std::vector<RoomInfo> rooms;
    RECORD(RoomList, rooms)
};
/// The present room, to all in it, whenever it has changed: after `Answer` to whoever has entered, and before
/// any action of somebody new. The players stand in order of entry.
struct PresentRoom {
    RoomInfo room;
    std::vector<Player> players;
    std::string masterClient;
    RECORD(PresentRoom, room, players, masterClient)
};
/// Actions were lost on the way, so this program doesn't know what the room shows.
struct Incomplete {
    RECORD(Incomplete)
};
/// What somebody in the room says, with his name as the server knows it. The server counts the lines there.
struct Said {
    std::string userId, name, text;
    std::int32_t number = 0;
    RECORD(Said, userId, name, text, number)
};

/// Where else these rooms are found, as "https://host:7443#fingerprint", whenever that has changed.
struct OtherServers {
    std::vector<std::string> addresses;
    RECORD(OtherServers, addresses)
};

/// The number of this program's last action that the server has taken. Comes before each action of somebody
/// else that follows further ones of its own: so the program knows what everybody else sees before its own
/// actions, and what behind them.
struct Taken {
    std::int32_t number = 0;
    RECORD(Taken, number)
};

/// The number of the last action that the room has got from each who has acted there, by his id. Comes before
/// `PresentRoom` to whoever enters or returns, so he knows what he lacks, what of his own hasn't arrived, and
/// from where his numbers go on. Also to him whose rights end while he acts.
struct Passed {
    std::map<std::string, std::int32_t> numbers;
    bool isWhole = false; // else the server has taken the room over, and doesn't know what was before
    RECORD(Passed, numbers, isWhole)

    /// 0 for somebody who hasn't acted.
    std::int32_t Of(const std::string& userId) const {
        const auto last = numbers.find(userId);
        return last == numbers.end() ? 0 : last->second;
    }
};

// New ones come last: they go by their places.
using RoomMessage = std::variant<Hello, AboutMe, CreateRoom, JoinRoom, LeaveRoom, Welcome, Answer, RoomList,
                                 PresentRoom, Incomplete, OtherServers, Say, Said, HelloVoice, Taken, Passed>;

/// Begins with a number below 0, an `ActionFrame` doesn't.
std::string ToMessage(const RoomMessage& message);
bool IsAction(std::string_view message);
/// An error for whatever isn't a whole and sound one.
Engine::Result<RoomMessage> ReadRoomMessage(std::string_view message);

} // namespace Wire
