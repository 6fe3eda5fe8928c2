#pragma once

#include "engine/Routine.h"
#include "engine/network/WebSocket.h"
#include "multiuser/bus/RoomConnection.h"
#include "multiuser/rooms/KeptPlayer.h"

#include <chrono>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The rooms of the service that this program uses.
class ServiceRooms final : public RoomConnection {
public:
    ServiceRooms() = default;
    ~ServiceRooms() override;

    void Connect() override;
    bool IsConnected() const override { return _isWelcome; }
    void Look() override;
    bool IsWakingUp() const override { return _isWakingUp; }
    std::vector<RoomInfo> Rooms() const override { return _rooms; }
    void Introduce(const std::string& name, const Wire::Properties& properties) override;

    void Create(const RoomInfo& room, const std::string& password) override;
    void Join(const std::string& room, const std::string& password) override;

    bool IsInRoom() const override { return _room.has_value(); }
    bool IsReturning() const override { return _isLost; }
    RoomInfo Room() const override { return _room ? _room->room : RoomInfo(); }
    std::vector<Player> Players() const override { return _room ? _room->players : std::vector<Player>(); }
    /// Where it looks for them when the server that it was given doesn't answer.
    const std::vector<std::string>& OtherServers() const { return _otherServers; }
    std::string UserId() const override { return _player ? _player->Known().userId : ""; }
    Wire::Passed Passed() const override { return _passed; }
    bool IsMasterClient() const override { return _room && _room->masterClient == UserId(); }
    void Leave() override;
    bool Say(const std::string& text) override;
    std::unique_ptr<Engine::WebSocket> OpenVoice(std::function<void(std::string_view)> hear) override;

private:
    enum class Question { Enter, Return, Leave };

    void Carry(std::string message) override;

    void Open();
    void Lose();
    void Ask(Question question, const Wire::RoomMessage& message);
    void Enter(const Wire::RoomMessage& message, const std::string& password);
    void Return();
    void GiveUpRoom(Wire::Refusal why);

    void Hear(std::string_view message);
    void Hear(const Wire::Welcome& welcome);
    void Hear(const Wire::Answer& answer);
    void Hear(const Wire::RoomList& list);
    void Hear(const Wire::PresentRoom& present);
    void Hear(const Wire::Incomplete&) { OnActionsLost(); }
    void Hear(const Wire::OtherServers& others);
    void Hear(const Wire::Said& said);
    void Hear(const Wire::Taken& taken) { OnTaken(taken.number); }
    void Hear(const Wire::Passed& passed);
    /// What only programs say.
    template <class T> void Hear(const T&) {}

    std::optional<KeptPlayer> _player; // from the first attempt on
    std::optional<Wire::AboutMe> _aboutMe;
    std::vector<std::string> _otherServers; // beside the one that the program was given
    std::string _place, _lastPlace; // among these, of the latest attempt and the last answer; empty: that one
    std::size_t _attempts = 0;
    Engine::WebSocket::Target _server; // of the latest attempt
    std::unique_ptr<Engine::WebSocket> _socket;
    bool _isWelcome = false;
    bool _isTrying = false;   // to connect
    bool _isWakingUp = false; // the same for somebody who looks
    bool _isResting = false;  // without a further attempt until somebody looks
    std::chrono::steady_clock::time_point _lastLook, _toldLook;
    Wire::Refusal _whyNot = Wire::Refusal::Unreachable;
    std::size_t _failures = 0; // since there was a connection

    std::vector<RoomInfo> _rooms;
    std::deque<Question> _asked; // without an answer so far
    std::optional<Wire::PresentRoom> _room;
    Wire::Passed _passed;
    int _heard = 0;        // the last line there
    std::string _password; // for whoever returns when his place is no longer kept
    bool _isLost = false;  // on the way back to it
    bool _isAnew = false;  // what has been passed on was told since the room was shown last

    Engine::Running _attempt, _givingUp, _refusing; // what comes later
};
