#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "multiuser/bus/RoomState.h"

#include <functional>
#include <map>
#include <memory>
#include <utility>
#include <vector>

/// Shares what a user does with the others in the room, and replays what they do. Alone, everybody may act
/// and nothing is sent.
class NetworkManager : public Engine::Component, public Brantor::Manager {
public:
    RECORD(NetworkManager, AutoJoinRoomService)
    using OnModeActionType = Engine::Action<int, const NetValues&, const Player*>;

    /// That of the template; until there is one, a bare manager.
    static Engine::Handle<NetworkManager> Instance();
    static RoomState& State();
    /// Sends an action; bound to the manager while there is one.
    static OnModeActionType& OnModeAction();
    static int IncStateCounter() { return ++State().StateCounter; }

    /// Whether this user may change something that the room shares. A question with `NoChange` false belongs
    /// to one change: it uses up the mark of a change that came from the room. Ask it once for each change,
    /// and with `NoChange` true for everything else.
    bool CheckNet(bool NoChange);
    /// Alone, as the host, or with rights that the host has given.
    bool IsEntitled() const;
    /// For what follows later from the present change: if that came from the room, nothing of it is sent
    /// back.
    Engine::Action<> WithoutEcho(Engine::Action<> later);
    bool CheckIfRoom() const { return _connection->IsInRoom(); }
    /// Some things only one in the room may do; alone, that is this user.
    bool IsAloneOrMasterClient() const { return !CheckIfRoom() || _connection->IsMasterClient(); }
    int PlayerCount() const { return int(_connection->Players().size()); }
    void LeaveRoom();

    /// Until `owner` is gone, nobody may act while `isLoading`.
    void WatchLoading(const Engine::Tracked& owner, std::function<bool()> isLoading);
    void UseConnection(std::unique_ptr<RoomConnection> connection);

    void ModeAction(int key, const NetValues& values, const Player* target);
    void NetValuesTransfer(int key, const NetValues& values);
    void MirrorStep(int key, const NetValues& values);
    void ClearStates() { AllSteps.clear(); }
    /// The last values of each key, by the order in which they were sent.
    std::vector<std::pair<int, NetValues>> SortStates() const;

    Engine::Event<> _OnJoinedRoom;

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void Replace(NetworkManager& bare);
    Engine::Routine ConnectLater();
    Engine::Routine ForgetEcho();

    bool AutoJoinRoomService = false;
    bool _isBare = false;
    std::unique_ptr<RoomConnection> _connection = std::make_unique<RoomConnection>();
    std::map<int, NetValues> AllSteps;

    enum class Replay { None, Unasked, Asked, Later };
    Replay _replay = Replay::None;
    Engine::Running _forgettingEcho;

    Engine::Handle<const Engine::Tracked> _loader;
    std::function<bool()> _isLoading;
};

/// As long as one of these exists, nobody may act: something is being rebuilt from outside. A routine can
/// keep it across its waits.
class LockNet {
public:
    LockNet();
    LockNet(LockNet&& other) noexcept : _holds(std::exchange(other._holds, false)) {}
    ~LockNet();
    static bool IsLocked();

private:
    bool _holds = true;
};

/// Sends named values to the others in the room, if this user may change them; the answer says so.
/// `ShareAction` is the way for actions that are declared.
bool ShareValues(int key, NetValues values, const Player* to = nullptr);
/// The same without asking.
void SendAction(int key, NetValues values, const Player* to = nullptr);
