#pragma once

#include "multiuser/wire/ActionFrame.h"
#include "service/rooms/SharedRooms.h"
#include "service/rooms/Voices.h"

#include <chrono>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Service {

/// A program that is connected, as the rooms see it.
class Client : public std::enable_shared_from_this<Client> {
public:
    virtual ~Client() = default;
    /// `from` is a member without rights, or empty. With `about`, it takes the place of an earlier one about
    /// the same that still waits.
    virtual void Send(Message message, const std::string& from, const std::string& about) = 0;
    void Send(Message message) { Send(std::move(message), "", ""); }
    /// Of such members, who has so much waiting here that it keeps others waiting; the rest of it won't come
    /// any more. Mostly empty.
    virtual std::string TakeOutWhoFills() = 0;
    /// Leaves it out when others wait already.
    virtual void SendInTime(Message message) = 0;
    /// What it says next. Called once for each thing that it has said, as soon as that is done.
    virtual void Listen() = 0;
    /// What it has said counts for so long. Whoever says more than time passes is heard later.
    virtual void TakeTime(std::chrono::milliseconds time) = 0;
    /// It may send more than `Wire::LargestFreeFrame` from now on: when its rights end, something large may
    /// be on its way.
    virtual void AllowMuch() = 0;
    /// It breaks the rules, or its player comes from elsewhere by now. `Rooms::Lose` follows.
    virtual void End() = 0;

    bool IsInRoom() const { return !_room.empty(); }
    const Owner& BelongsTo() const { return _owner; }

private:
    friend class Rooms;
    friend class Voices;
    Wire::Player _player; // without an id until he has said who he is
    std::string _room;    // empty: none
    Owner _owner;
    bool _isVoice = false;
    int _roomsLeft = 0;
    std::int32_t _taken = 0, _toldTaken = 0; // the number of its last action, and of the one that it knows of
    bool _hadRights = false;                 // and hasn't heard that they have ended
    // The host wants to know from it what the room shows, so it may tell him that for a while.
    std::string _asker;
    std::chrono::steady_clock::time_point _asked;
};

/// What programs may do in rooms: who they are, where they are, and to whom their actions go. Knows no
/// sockets, and is used by one thread.
class Rooms {
public:
    explicit Rooms(SharedRooms& shared);

    /// What a client says.
    void Take(Client& from, std::string_view message);
    /// Who answers for the client, once that is known; also for what he has done before.
    void SetOwner(Client& client, const Owner& owner);
    /// Its connection has ended. The player keeps his place for a while.
    void Lose(Client& client);
    /// A few times a second.
    using Clock = std::chrono::steady_clock;
    void Update(Clock::time_point now);

private:
    void Answer(Client& from, const Wire::Hello& hello);
    void Answer(Client& from, const Wire::HelloVoice& hello);
    void Answer(Client& from, const Wire::AboutMe& about);
    void Answer(Client& from, const Wire::CreateRoom& wish);
    void Answer(Client& from, const Wire::JoinRoom& wish);
    void Answer(Client& from, const Wire::LeaveRoom&);
    void Answer(Client& from, const Wire::Say& line);
    /// What only servers say.
    template <class T> void Answer(Client& from, const T&) { from.End(); }

    std::string ProofOf(const std::string& userId) const;
    bool IsProved(const std::string& userId, const std::string& proof) const;
    void Enter(Client& client, const std::string& room, const Change& change, std::int32_t heard = 0);
    void Leave(Client& client, const std::function<void()>& then);
    bool MakeRoomFor(const Owner& newcomer);
    /// Null outside of rooms.
    const Room::Member* MemberOf(const Client& client) const;
    void Claim(Client& client);
    void Pass(Client& from, std::string_view message);
    static void TellTaken(Client& client);
    void NoteQuestion(Client& client, const Room& room, const Wire::Envelope& action) const;
    bool IsAnswer(const Client& from, std::string_view to) const;

    void Show(const std::string& room);
    /// What its people get to see. Null when it has changed too often; then that comes with `Update`.
    Message PresentInTime(const std::string& name, const Room& room);
    static void FollowRights(Client& client, const Room& room);
    static void SendLatest(Client& client, const std::string& about, const Message& message,
                           const std::string& from = "");
    void Deliver(const std::string& room, const Message& message);
    Message Count(const std::string& room, const Message& line);
    const Message& RoomList();
    /// Of a player's, if he is in that room and connected.
    Client* FindClient(const std::string& userId, const std::string& room) const;

    SharedRooms& _shared;
    Voices _voices{_shared};
    std::unordered_map<std::string, Client*> _clients;                           // by the player's id
    std::map<std::pair<std::string, std::string>, Clock::time_point> _goneSince; // by room and player
    Clock::time_point _now;                                                      // at the last `Update`
    std::map<std::string, Clock::time_point> _nextShow;                          // by room
    std::map<std::string, Clock::time_point> _heard;     // the last action of each room
    std::map<std::string, Wire::Passed> _passed;         // by room
    std::map<std::string, std::deque<Wire::Said>> _said; // the last lines of each
    std::set<std::string> _late;                         // rooms that have changed since they were shown
    Message _list;                                       // null when it has to be made anew
    bool _listHasChanged = false;                        // since all in no room got it
    Clock::time_point _nextList;
    std::vector<std::string> _otherServers; // as all have been told
};

} // namespace Service
