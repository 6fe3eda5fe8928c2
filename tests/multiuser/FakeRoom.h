/*
 * Stands in for the connection to the service, so that a test decides when and how it answers.
 * Create and Join only note the question in asked; Answer then settles it, changes the room and
 * the players and tells the program through the On functions of RoomConnection. State is changed
 * before it is told, since the program may read it back while it is being told. Actions pass
 * through the Wire format in both directions, and those sent are kept in sent and receivers.
 */
#pragma once

#include "multiuser/bus/AllStateactions.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/bus/RoomProperties.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

/// The service and the others in a room, as a test plays them. It keeps what is sent, as they would get it.
struct FakeRoom : RoomConnection {
    // By default one is in a room already, as Enter needs it; Reach sets the state outside of
    // rooms.
    bool inRoom = true, master = false, connected = false, isReturning = false;
    int actionsSent = 0; // the number of the last one
    Wire::Passed passed;
    // Grows together with receivers: the same index gives a message and whom it was for.
    std::vector<std::pair<int, NetValues>> sent;
    std::vector<std::string> receivers;

    /// What this user asked for last and nobody has answered.
    struct Asked {
        RoomInfo room; // of one that exists, only the name
        std::string password;
        bool isNew = false;
    };
    std::optional<Asked> asked;
    std::vector<RoomInfo> rooms;
    RoomInfo room; // the present one
    std::vector<Player> players;
    std::string name; // under which this user introduced himself
    Wire::Properties properties;

    static constexpr const char* Self = "self";

    /// Replaces the way into rooms by this one.
    static FakeRoom& Enter() {
        // The manager takes ownership, so the reference is taken before the move. It must not be
        // used after another connection has replaced this one.
        auto entered = std::make_unique<FakeRoom>();
        FakeRoom& room = *entered;
        NetworkManager::Instance()->UseConnection(std::move(entered));
        return room;
    }
    /// As the one whom the others follow.
    static FakeRoom& EnterAsMaster() {
        FakeRoom& room = Enter();
        // The service and the program's own state have to agree on who leads, so both are set here
        // and in BecomeMember.
        room.master = NetworkManager::State().isTrueMaster = true;
        return room;
    }
    /// Who follows from now on.
    void BecomeMember() { master = NetworkManager::State().isTrueMaster = false; }
    /// Beside all rooms.
    static FakeRoom& Reach(std::vector<RoomInfo> rooms = {}) {
        FakeRoom& service = Enter();
        service.inRoom = false;
        // Connected is set before it is told, and the rooms come last, as they would from a
        // service that has just been reached.
        service.connected = true;
        service.OnConnected();
        service.List(std::move(rooms));
        return service;
    }

    static RoomInfo Described(const std::string& name, const std::string& password = "", int players = 1,
                              int mostPlayers = 11) {
        using namespace RoomProperties;
        // The password is listed only as a digest, the form in which it stands among the
        // properties.
        return {.name = name,
                .properties = {{HostName, "Maria"},
                               {HostId, "maria"},
                               {Title, name},
                               {Password, Wire::DigestOf(password)},
                               {IsVR, "False"},
                               {Module, "2"}},
                .players = players,
                .mostPlayers = mostPlayers};
    }
    void List(std::vector<RoomInfo> all) {
        rooms = std::move(all);
        OnRoomsChanged();
    }
    /// To what was asked.
    void Answer(Wire::Refusal refusal = Wire::Refusal::None) {
        // Needs a question, so Create or Join must have come before. It is taken out at once, and
        // a refusal leaves room and players as they were.
        const Asked question = *std::exchange(asked, {});
        if (refusal != Wire::Refusal::None)
            return OnRefused(refusal);
        // Join knows just the name, so the full description comes from the list. A name that isn't
        // listed gives a room with nothing but that name.
        const auto known = std::ranges::find(rooms, question.room.name, &RoomInfo::name);
        room = question.isNew || known == rooms.end() ? question.room : *known;
        inRoom = true;
        master = question.isNew;
        // Who creates a room is alone in it and leads. Who joins one finds Maria there, in first
        // place and as the one who leads.
        players = {{Self, name}};
        if (!question.isNew)
            players.insert(players.begin(), {"maria", "Maria"});
        OnJoined();
        ShowPlayers();
    }
    void ShowPlayers() {
        room.players = int(players.size());
        OnPlayersChanged();
    }
    void GiveRights(bool has = true) {
        // This user has to be among the players, so it works only after Answer or with a list set
        // by the test.
        std::ranges::find(players, Self, &Player::userId)->mayAct = has;
        ShowPlayers();
    }
    void Come(const Player& player) {
        players.push_back(player);
        OnPlayerEntered(player);
        ShowPlayers();
    }
    void Go(const std::string& userId) {
        const auto player = std::ranges::find(players, userId, &Player::userId);
        // Copied before erasing, which would otherwise leave OnPlayerLeft with a player that is no
        // longer there. The user must be in the list.
        const Player gone = *player;
        players.erase(player);
        OnPlayerLeft(gone);
        ShowPlayers();
    }
    void End() {
        inRoom = false;
        OnEnded(Wire::Refusal::Unreachable);
    }
    /// What the others do comes as bytes, too.
    void OnReceived(int key, const NetValues& values, const std::string& sender = "somebody") {
        // The number of the message is taken from its "Order" value, and is 0 where it has none.
        const auto* order = AllStateactions::Find<std::int32_t>(values, "Order");
        Receive(
            *Wire::ToMessage({.key = key, .values = values, .sender = sender, .number = order ? *order : 0}));
    }
    /// Whatever it is.
    void Hear(std::string_view message) { Receive(message); }

    void Connect() override { connected = true; }
    bool IsConnected() const override { return connected; }
    // Within a room the list is empty, whatever List has set; it is back after leaving.
    std::vector<RoomInfo> Rooms() const override { return inRoom ? std::vector<RoomInfo>() : rooms; }
    void Introduce(const std::string& own, const Wire::Properties& shown) override {
        name = own;
        properties = shown;
    }
    void Create(const RoomInfo& described, const std::string& password) override {
        asked = {described, password, true};
    }
    void Join(const std::string& wanted, const std::string& password) override {
        // The last field stays false, by which Answer knows that this is no new room.
        asked = {{.name = wanted}, password};
    }
    Wire::Passed Passed() const override { return passed; }
    bool IsInRoom() const override { return inRoom; }
    bool IsReturning() const override { return isReturning; }
    RoomInfo Room() const override { return room; }
    std::vector<Player> Players() const override { return players; }
    std::string UserId() const override { return Self; }
    bool IsMasterClient() const override { return master; }
    bool Say(const std::string& text) override {
        // What one says comes back to oneself under the introduced name; without a connection
        // nothing is said and the result is false.
        if (connected)
            OnSaid({Self, name, text});
        return connected;
    }
    void Leave() override {
        inRoom = false;
        // A question still open is dropped, so it can't be answered after leaving.
        asked.reset();
    }

private:
    void Carry(std::string message) override {
        // Takes the bytes apart again, so tests compare what would arrive and not what was passed
        // in. Messages without a positive number leave actionsSent as it is.
        Wire::ActionFrame frame = *Wire::FromMessage(message);
        if (frame.number > 0)
            actionsSent = frame.number;
        sent.emplace_back(frame.key, std::move(frame.values));
        // A message that names no receiver is noted as one for the "others".
        receivers.push_back(frame.to.empty() ? "others" : frame.to);
    }
};
