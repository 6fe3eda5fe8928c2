#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "multiuser/bus/RoomState.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

class ReceivedActions;

/// Shares what a user does with the others in the room, and replays what they do. Alone, everybody may act
/// and nothing is sent.
class NetworkManager : public Engine::Component, public Brantor::Manager {
public:
    RECORD(NetworkManager, AutoJoinRoomService, UnlockableClientFunctionsAnatomy,
           AllowedClientFunctionsAnatomy, DisabledGlobalNetFunctionsAnatomy, UnlockableClientFunctionsDicom,
           AllowedClientFunctionsDicom, DisabledGlobalNetFunctionsDicom)
    using OnModeActionType = Engine::Action<int, const NetValues&, const Player*>;

    NetworkManager();
    ~NetworkManager() override;

    /// That of the template; until there is one, a bare manager.
    static Engine::Handle<NetworkManager> Instance();
    static RoomState& State();
    /// Sends an action; bound to the manager while there is one.
    static OnModeActionType& OnModeAction();
    static int IncStateCounter() { return ++State().StateCounter; }

    /// Whether this user may change something that the room shares, and does so himself.
    bool CheckNet() const;
    /// What is done now follows from an action that was replayed, be it at once or later, so nobody gets it
    /// from here.
    static bool SentFromNet();
    /// Whose action that is, by his id. This user's own for what he does himself, and empty alone.
    std::string Actor() const;
    /// For something new that others may speak of, too. Nothing else anywhere has it.
    static std::string NewName();
    /// Alone, as the host, or with rights that the host has given.
    bool IsEntitled() const;
    bool CheckIfRoom() const { return _connection->IsInRoom(); }
    /// Also of one that he has left and may enter again.
    bool IsHostOf(const RoomInfo& room) const;
    /// Present in this room.
    bool IsHostThere() const;
    /// For good: a host who has lost the connection for a moment isn't there, but hasn't left.
    bool HasHostLeft() const;
    /// Some things only one in the room may do; alone, that is this user.
    bool IsAloneOrMasterClient() const { return !CheckIfRoom() || _connection->IsMasterClient(); }
    int PlayerCount() const { return int(_connection->Players().size()); }
    const RoomConnection& Connection() const { return *_connection; }
    /// For whoever shows the list of rooms, in each frame.
    void LookAtRooms() { _connection->Look(); }

    /// Under which the others see this user; nobody is without one.
    std::string PlayerName() const;
    void SetPlayerName(const std::string& name);
    /// The others see it at once, and with every room that he enters.
    void SetPlayerProperty(const std::string& name, const std::string& value);

    // Lead to `_OnJoinedRoom` or `OnRefused`. The password is the one that was typed.
    void CreateRoom(const RoomData& info, const std::string& password);
    void JoinRoom(const RoomInfo& room, const std::string& password);
    void LeaveRoom();
    /// Everybody there gets it by `OnSaid`, this user too. False while it can't be sent.
    bool Say(const std::string& line);
    /// As `RoomConnection` tells.
    std::unique_ptr<Engine::WebSocket> OpenVoice(std::function<void(std::string_view)> hear) {
        return _connection->OpenVoice(std::move(hear));
    }
    /// In the room, or already on the way there; none alone.
    std::optional<Wire::Role> Role() const { return _role; }
    /// Whether the room takes this function of a module's menu from this user.
    bool IsLockedInAnatomy(const std::string& function) const;
    bool IsLockedInDicom(const std::string& function) const;

    /// Until `owner` is gone, nobody may act while `isLoading`.
    void WatchLoading(const Engine::Tracked& owner, std::function<bool()> isLoading);
    void UseConnection(std::unique_ptr<RoomConnection> connection);

    void ModeAction(int key, const NetValues& values, const Player* target);
    /// What others have done and still waits isn't replayed any more.
    void ForgetWaiting();
    void MirrorStep(int key, const NetValues& values);
    void ClearStates() { AllSteps.clear(); }
    /// The last values of each key, by the order in which they were sent.
    std::vector<std::pair<int, NetValues>> SortStates() const;

    Engine::Event<> _OnJoinedRoom, OnRoleChanged;
    Engine::Event<Wire::Refusal> OnRoomLost; // for good, and why
    Engine::Event<Wire::Refusal> OnRefused;
    Engine::Event<> OnRoomsChanged, OnPlayersChanged;
    Engine::Event<const std::string&, const std::string&> OnSaid; // a player's name, and his line
    static constexpr std::size_t MostLines = 200;
    /// The last ones of those in the present room, for a window that opens later.
    const std::deque<std::pair<std::string, std::string>>& Lines() const { return _lines; }

    /// Another one can't finish what he has begun: he has lost his rights, or has left or been away too long.
    /// Comes behind all that he has done, with nothing but his id.
    Engine::Event<const Player&> OnActingEnded;

    /// This player doesn't know what the room shows, and shall hear it from here; null for all others.
    Engine::Event<const Player*> OnWorkspaceMissed;
    /// Of a workspace that this user doesn't need, as he has it from somebody else.
    Engine::Event<int, const NetValues&> OnLeftOut;
    /// As long as `owner` exists, this program takes whole workspaces. What others do waits for one that is
    /// on its way. `takeBehind` gets the actions behind it that belong to it, one by one, when all that it
    /// leads to is here; without that, they are replayed.
    void TakeWorkspaces(const Engine::Tracked& owner,
                        std::function<void(int key, const NetValues&)> takeBehind = {}) {
        _workspaces = &owner;
        _takeBehind = std::move(takeBehind);
    }
    /// For whoever takes one over: this user has done something that it lacks, and that leaves nothing of
    /// this action.
    bool IsOutdated(int key, const NetValues& values) const;
    /// Or something that is about the same.
    bool IsWorkedOn(int key, const NetValues& values) const;
    /// Or just this action, whatever other values it had.
    bool IsNews(int key, const NetValues& values) const;
    /// What this program shows isn't what the room does, or may not be.
    bool IsAwaitingWorkspace() const;
    /// This user has opened another one. Whoever shares it does so in a moment.
    void NoteNewWorkspace();
    /// Which actions are in what is shown here, for a workspace that goes out now.
    std::string KnownActions() const;

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void Replace(NetworkManager& bare);
    Engine::Routine ConnectLater();

    void Replay(int key, const NetValues& values, const std::string& sender);
    bool TakeBehind(int key, const NetValues& values, const std::string& sender);
    void Remember(int key, const NetValues& values);
    void FollowConnection();
    void FollowLosses();
    bool SpeaksForRoom(const Player& to) const;
    Engine::Routine AskNewcomer(Player player);
    void FetchWorkspace(float pause = 0);
    Engine::Routine AskHost(float pause);
    Engine::Routine AskOthers();
    Engine::Wait WorkspaceIn(float seconds) const; // at most
    std::vector<Player> Witnesses() const;
    std::set<std::string> OthersWithRights() const; // by their ids
    void SetOthersWithRights(std::set<std::string> others);
    void Introduce();
    void TryToCreate();
    void TakeRefusal(Wire::Refusal refusal);
    void EnterRoom();
    Wire::Role RoleInRoom() const;
    void SetRole(std::optional<Wire::Role> role);

    bool AutoJoinRoomService = false;
    bool _isBare = false;
    std::unique_ptr<RoomConnection> _connection = std::make_unique<RoomConnection>();
    std::map<int, NetValues> AllSteps;

    // The menus' functions, by their names for rooms: those that members keep, that they get with rights, and
    // that nobody has in a room.
    using Functions = std::vector<std::string>;
    Functions AllowedClientFunctionsAnatomy, UnlockableClientFunctionsAnatomy,
        DisabledGlobalNetFunctionsAnatomy;
    Functions AllowedClientFunctionsDicom, UnlockableClientFunctionsDicom, DisabledGlobalNetFunctionsDicom;
    bool IsLocked(const std::string& function, const Functions& allowed, const Functions& unlockable,
                  const Functions& disabled) const;

    /// A room that isn't there yet: its name may be taken.
    struct Creation {
        RoomInfo room;
        std::string password;
        int number, tries = 0;
    };
    std::optional<Creation> _creation;
    std::optional<Wire::Role> _role;
    std::deque<std::pair<std::string, std::string>> _lines;
    std::set<std::string> _othersWithRights;
    std::string _usualName; // for somebody who has chosen none
    Wire::Properties _properties;

    Engine::Running _fetching;
    Engine::Handle<const Engine::Tracked> _workspaces; // who takes them
    std::function<void(int key, const NetValues&)> _takeBehind;

    Engine::Handle<const Engine::Tracked> _loader;
    std::function<bool()> _isLoading;
    std::unique_ptr<ReceivedActions> _received;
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
