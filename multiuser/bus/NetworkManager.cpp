/*
 * Links the program to a room: it joins and leaves, keeps the user's role, sends what he does and
 * replays what others do. An own action goes from ShareValues through CheckNet, SendAction and
 * OnModeAction to ModeAction, which hands it to _received or straight to the connection. A
 * received one goes from the connection to _received, whose callback Replay lets MirrorStep find
 * the receiver in AllStateactions. While Replay runs, a RoomsAction is the present Cause, so
 * CheckNet refuses to send the same thing back. A lacking workspace is asked for by the routines
 * that FetchWorkspace starts.
 */
#include "multiuser/bus/NetworkManager.h"

#include "core/Platform.h"
#include "engine/Cause.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Settings.h"
#include "multiuser/bus/AllStateactions.h"
#include "multiuser/bus/ReceivedActions.h"
#include "multiuser/bus/RoomActions.h"
#include "multiuser/bus/RoomProperties.h"
#include "multiuser/wire/ChatText.h"

#include <algorithm>
#include <random>

using namespace Engine;

namespace {

constexpr const char *NameSetting = "NetUserName", *UsualNameSetting = "NetUsualName";
constexpr int LargestNumber = 100; // behind the names of rooms
constexpr float HostsAnswer = 20;  // seconds that it may take
constexpr float Soon = 5;          // he sees who returns

/// Begins afresh with each run.
struct Shared : Tracked {
    Handle<NetworkManager> manager;
    RoomState state;
    NetworkManager::OnModeActionType onModeAction;
    int locks = 0;
};

/// An action that came from the room, or that is done once more.
struct RoomsAction : Cause {
    explicit RoomsAction(std::string actor) : actor(std::move(actor)) {}
    std::string actor;
};

// Null when nothing is the present cause, and also when the cause is of another type.
const RoomsAction* PresentAction() { return dynamic_cast<const RoomsAction*>(Cause::Present().get()); }

Shared& TheRun() { return *Runtime::Current().Single<Shared>(); }

// Values without an order, or with one that isn't a whole number, count as 0.
int OrderOf(const NetValues& values) {
    const auto order = values.find("Order");
    const std::int32_t* number = order == values.end() ? nullptr : order->second.As<std::int32_t>();
    return number ? *number : 0;
}

/// Else, as a workspace, it isn't worth the memory.
bool IsShort(const NetValues& values) {
    constexpr std::size_t Longest = 4096;
    // Measures the values as they would be written to the wire and stops at the first one that
    // takes the sum over the limit; exactly 4096 bytes are still short.
    Wire::Writer writer;
    for (const auto& [name, value] : values) {
        writer.Sized(name);
        value.Write(writer);
        if (writer.bytes.size() > Longest)
            return false;
    }
    return true;
}

// Both ends can come up: AnyNumber(99) gives one of 100 numbers, 0 and 99 included.
int AnyNumber(int largest) {
    static std::minstd_rand random{std::random_device{}()};
    return std::uniform_int_distribution(0, largest)(random);
}

bool Contains(const std::vector<std::string>& functions, const std::string& function) {
    return std::ranges::count(functions, function) > 0;
}

/// Without a connection; his place and rights wait for him.
bool IsAway(const RoomInfo& room, const std::string& userId) {
    return RoomProperties::Of(room, RoomProperties::Away).find(userId) != std::string::npos;
}

} // namespace

// The callbacks read _connection when they are called and not now, so they keep working after
// UseConnection has put another one in its place.
NetworkManager::NetworkManager()
    : _received(std::make_unique<ReceivedActions>(ReceivedActions::Program{
          .userId = [this] { return _connection->UserId(); },
          .replay = [this](int key, const NetValues& values,
                           const std::string& sender) { Replay(key, values, sender); },
          .takeBehind = [this](int key, const NetValues& values,
                               const std::string& sender) { return TakeBehind(key, values, sender); },
          .leaveOut = [this](int key, const NetValues& values) { OnLeftOut(key, values); },
          .send =
              [this](int key, const NetValues& values, int number) {
                  _connection->Send(key, values, nullptr, number);
                  return !_connection->IsReturning();
              },
          .mayAct = [this] { return IsEntitled(); }})) {}

NetworkManager::~NetworkManager() = default;

RoomState& NetworkManager::State() { return TheRun().state; }

NetworkManager::OnModeActionType& NetworkManager::OnModeAction() { return TheRun().onModeAction; }

// Does not fill run.manager itself: OnCreated of the new component registers it. The mark _isBare
// lets a manager that is created later take over from this one.
Handle<NetworkManager> NetworkManager::Instance() {
    Shared& run = TheRun();
    if (!run.manager)
        Runtime::Current().Scene().Create("NetworkManager").Add<NetworkManager>()._isBare = true;
    return run.manager;
}

void NetworkManager::OnCreated() {
    Settings& settings = Runtime::Current().Settings();
    _usualName = settings.Text(UsualNameSetting).value_or(""); // others know him by it when he comes back
    if (_usualName.empty())
        settings.Set(UsualNameSetting, _usualName = "User" + std::to_string(AnyNumber(99)));
    Handle<NetworkManager>& registered = TheRun().manager;
    // The first full manager stays. A later one destroys itself, while a bare one is replaced and
    // its connection kept.
    if (registered && !registered->_isBare)
        return Destroy();
    if (registered)
        Replace(*registered);
    registered = this;
}

void NetworkManager::Replace(NetworkManager& bare) {
    // Following the connection anew matters, as the bare manager's subscriptions are tied to it as
    // their owner and it is destroyed below.
    UseConnection(std::move(bare._connection));
    _OnJoinedRoom = bare._OnJoinedRoom;
    _loader = bare._loader;
    _isLoading = bare._isLoading;
    bare.Object().Destroy();
}

void NetworkManager::OnEnabled() {
    // The handle turns null with its manager, so an action sent after that goes nowhere instead of
    // reaching a destroyed object.
    OnModeAction() = [manager = Handle(this)](int key, const NetValues& values, const Player* target) {
        if (manager)
            manager->ModeAction(key, values, target);
    };
}

Routine NetworkManager::Begin() {
    State() = RoomState();
    ClearStates();
    Runtime::Current().OnQuitting.Add(*this, [this] { LeaveRoom(); });
    if (AutoJoinRoomService && !Brantor::Platform::Current()._IsWeb())
        Start(ConnectLater()); // nobody in the queue waits for it
    co_await NextFrame();
}

Routine NetworkManager::End() { co_await NextFrame(); }

Routine NetworkManager::ConnectLater() {
    co_await Seconds(2.2f);
    Introduce();
    _connection->Connect();
}

void NetworkManager::UseConnection(std::unique_ptr<RoomConnection> connection) {
    _connection = std::move(connection);
    FollowConnection();
}

void NetworkManager::FollowConnection() {
    RoomConnection& connection = *_connection;
    connection.OnReceived.Add(*this, [this](const Wire::ActionFrame& action) { _received->Take(action); });
    connection.OnConnected.Add(*this, [this] {
        State().UserID = _connection->UserId();
        OnRoomsChanged();
    });
    connection.OnRoomsChanged.Add(*this, [this] { OnRoomsChanged(); });
    connection.OnJoined.Add(*this, [this] { EnterRoom(); });
    connection.OnRefused.Add(*this, [this](Wire::Refusal refusal) { TakeRefusal(refusal); });
    connection.OnPlayersChanged.Add(*this, [this] {
        // Without a role the room has been left or refused, so a late change of players must not
        // give him one again.
        if (!_role || !CheckIfRoom())
            return;
        // The role comes first, so that whoever hears OnPlayersChanged finds State() up to date.
        SetRole(RoleInRoom());
        OnPlayersChanged();
        SetOthersWithRights(OthersWithRights());
    });
    connection.OnSaid.Add(*this, [this](const Wire::Said& said) {
        // The oldest line goes before the new one comes, which keeps the list within MostLines.
        if (_lines.size() >= MostLines)
            _lines.pop_front();
        const auto& [name, line] = _lines.emplace_back(said.name, std::string(Wire::LineOf(said.text)));
        OnSaid(name, line);
    });
    connection.OnEnded.Add(*this, [this](Wire::Refusal why) {
        // The role is cleared before OnRoomLost, so its listeners already find the user without
        // rights and with the fetching stopped.
        SetRole({});
        OnRoomLost(why);
    });
    FollowLosses();
}

void NetworkManager::FollowLosses() {
    _connection->OnPlayerEntered.Add(*this, [this](const Player& player) {
        // A host who lacks the workspace himself asks the newcomer first; otherwise the one who
        // speaks for the room has it sent to him.
        if (State().isTrueMaster && _received->LacksWorkspace())
            Start(AskNewcomer(player));
        else if (SpeaksForRoom(player))
            OnWorkspaceMissed(&player);
    });
    _connection->OnReturned.Add(*this, [this] {
        const Wire::Passed passed = _connection->Passed();
        // Must come before the questions below, which _received answers by what it has learnt from
        // the passed actions.
        _received->Return(passed);
        const bool hasLostWorkspace = _received->HasLostWorkspace();
        if (hasLostWorkspace)
            OnWorkspaceMissed(nullptr);
        // Who has lost his rights may never have been away, so nobody sees him return.
        const bool isSeen = !State().isTrueMaster && !_received->HasActedInVain();
        // Three pauses before the host is asked: 20 seconds if an own workspace was lost, 5 if the
        // others saw him return, and none if he is the host or has acted in vain. If nothing was
        // missed, only the unsent rest goes out.
        if (!_received->HasAll(passed))
            FetchWorkspace(hasLostWorkspace ? HostsAnswer : isSeen ? Soon : 0);
        else
            _received->SendRest();
    });
    _connection->OnActionsLost.Add(*this, [this] {
        if (State().isTrueMaster) // others have them in another order
            OnWorkspaceMissed(nullptr);
        else
            FetchWorkspace();
    });
    _connection->OnTaken.Add(*this, [this](int actions) { _received->SetTaken(actions); });
    // _received stays when the connection changes, so without clearing, a second call would fetch
    // the workspace twice for each signal.
    _received->OnOutOfStep.Clear();
    _received->OnOutOfStep.Add(*this, [this] { FetchWorkspace(); });
    FollowAction(*this, RoomActions::WorkspaceMissed, [this](const std::string& userId) {
        const Player player{.userId = userId};
        // An empty id would make a player without a name out of the request, and ModeAction takes
        // such a target for everybody.
        if (!userId.empty())
            OnWorkspaceMissed(&player);
    });
}

/// Where the host is away, somebody else whom the others may hear.
bool NetworkManager::SpeaksForRoom(const Player& to) const {
    if (State().isTrueMaster || IsHostThere())
        return State().isTrueMaster;
    // Everybody works this out for himself from the list of players, so with the same order in
    // each list just one speaks. With A without rights and B and C with them, B speaks to A, and C
    // speaks to B.
    const std::vector<Player> players = _connection->Players();
    const auto speaker = std::ranges::find_if(
        players, [&to](const Player& player) { return player.mayAct && player.userId != to.userId; });
    return speaker != players.end() && speaker->userId == _connection->UserId();
}

/// Who may know what the room shows, the surest first.
std::vector<Player> NetworkManager::Witnesses() const {
    std::vector<Player> others = _connection->Players();
    std::erase_if(others, [this](const Player& player) { return player.userId == _connection->UserId(); });
    // Stable, so within both groups the order of the connection stays: A, B with rights, C, D with
    // rights becomes B, D, A, C.
    std::ranges::stable_partition(others, &Player::mayAct);
    return others;
}

void NetworkManager::FetchWorkspace(float pause) {
    // Stopping the earlier routine keeps two of them from asking at the same time. The pause
    // counts for members only; a host asks the others at once.
    _fetching.Stop();
    _fetching = Start(State().isTrueMaster ? AskOthers() : AskHost(pause));
}

// Ends on arrival or when the time is over, without telling which, so callers ask LacksWorkspace
// afterwards. The deadline is fixed at the call.
Wait NetworkManager::WorkspaceIn(float seconds) const {
    return Until([this, latest = Runtime::Current().Time() + seconds] {
        return !_received->LacksWorkspace() || Runtime::Current().Time() > latest;
    });
}

/// He may be away for a moment himself.
Routine NetworkManager::AskHost(float pause) {
    constexpr float Longest = 60;
    const Player host{.userId = std::string(Wire::MasterClient)};
    // With a pause he first waits for a workspace that comes unasked, and asks only if none has
    // come.
    if (pause > 0) {
        _received->AwaitWorkspace();
        co_await WorkspaceIn(pause);
        if (!_received->LacksWorkspace())
            co_return;
    }
    do {
        SendActionTo(&host, RoomActions::WorkspaceMissed, "");
        // Where nothing takes workspaces there is nothing to wait for, so one request is enough.
        if (!_workspaces)
            co_return;
        _received->AwaitWorkspace();
        // The waits grow from 20 to 60 seconds: a pause of 0 gives 20, 40, 60, 60 and so on; a
        // pause of 5 gives the same, as 10 is raised to 20; a pause of 20 starts at 40.
        pause = std::clamp(2 * pause, HostsAnswer, Longest);
        co_await WorkspaceIn(pause);
    } while (_received->LacksWorkspace());
}

/// The host takes over what the others have done without him. Phones may sleep, so he soon asks the next one.
/// As long as nobody answers, he goes on with what he has, and so does whoever doesn't know better. What he
/// has opened without a line reaches them first, and what they had on top of it then all.
Routine NetworkManager::AskOthers() {
    constexpr float Next = 1, Patience = 10;
    const bool hasOpened = _received->HasLostWorkspace();
    if (hasOpened)
        co_await Until([this] { return !_received->HasLostWorkspace(); });
    // A copy, so players who come or go during the waits below don't disturb the loop.
    const std::vector<Player> witnesses = Witnesses();
    for (const Player& witness : witnesses) {
        SendActionTo(&witness, RoomActions::WorkspaceMissed, "");
        if (!_workspaces)
            co_return;
        _received->AwaitWorkspace();
        // Three witnesses get 1, 1 and 10 seconds. The loop runs over references, so comparing
        // addresses finds the last one.
        co_await WorkspaceIn(&witness == &witnesses.back() ? Patience : Next);
        if (_received->LacksWorkspace())
            continue;
        if (hasOpened)
            OnWorkspaceMissed(nullptr);
        co_return;
    }
    // Nobody has answered, so he stops expecting one and offers what he has to each witness.
    _received->AwaitNoWorkspace();
    if (witnesses.empty())
        co_return OnWorkspaceMissed(nullptr);
    for (const Player& witness : witnesses)
        OnWorkspaceMissed(&witness);
    // Has no time limit; it ends with a late answer, or when FetchWorkspace or SetRole stops the
    // routine.
    co_await Until([this] { return !_received->LacksWorkspace(); });
    OnWorkspaceMissed(nullptr); // somebody has woken up
}

/// He may know what the host lacks. Else he gets what there is.
Routine NetworkManager::AskNewcomer(Player player) {
    constexpr float Patience = 10;
    // The player is taken by value, since the routine goes on after the event that passed a
    // reference to him. After at most 10 seconds he is served, whether he has answered or not.
    SendActionTo(&player, RoomActions::WorkspaceMissed, "");
    co_await WorkspaceIn(Patience);
    OnWorkspaceMissed(&player);
}

void NetworkManager::NoteNewWorkspace() { _received->OpenWorkspace(); }

bool NetworkManager::IsAwaitingWorkspace() const { return _received->IsAwaitingWorkspace(); }

std::string NetworkManager::KnownActions() const { return _received->Known(); }

std::set<std::string> NetworkManager::OthersWithRights() const {
    const RoomInfo room = _connection->Room();
    const std::string host = RoomProperties::Of(room, RoomProperties::HostId);
    std::set<std::string> others = _othersWithRights;
    // Of those known before, only the ones who are away stay without being in the list of players.
    // Whoever is present must earn his place again below, so one whose rights were taken drops
    // out.
    std::erase_if(others, [&room](const std::string& id) { return !IsAway(room, id); });
    for (const Player& player : _connection->Players()) {
        if (player.userId != _connection->UserId() && (player.mayAct || player.userId == host))
            others.insert(player.userId);
    }
    return others;
}

void NetworkManager::SetOthersWithRights(std::set<std::string> others) {
    // The new set is in place before the ends are reported. Only ids that were in the old set and
    // aren't in the new one are told, through _received->Then, with a copy of the id because the
    // set is gone by then.
    const std::set<std::string> before = std::exchange(_othersWithRights, std::move(others));
    for (const std::string& id : before) {
        if (!_othersWithRights.contains(id))
            _received->Then([this, id] { OnActingEnded({.userId = id}); });
    }
}

void NetworkManager::WatchLoading(const Tracked& owner, std::function<bool()> isLoading) {
    _loader = &owner;
    _isLoading = std::move(isLoading);
}

std::string NetworkManager::PlayerName() const {
    const std::string chosen = Runtime::Current().Settings().Text(NameSetting).value_or("");
    return chosen.empty() ? _usualName : chosen;
}

void NetworkManager::SetPlayerName(const std::string& name) {
    const std::string chosen(Trimmed(name));
    // A name of blanks only is ignored, and so is the present one, which may be the usual name;
    // that is then not stored as chosen.
    if (chosen.empty() || chosen == PlayerName())
        return;
    Runtime::Current().Settings().Set(NameSetting, chosen);
    Introduce();
}

void NetworkManager::Introduce() {
    // Written anew each time, so a value that SetPlayerProperty puts under this name doesn't last.
    _properties["ClientWithPrivileges"] = State().ClientWithPrivileges ? "True" : "False";
    _connection->Introduce(PlayerName(), _properties);
}

void NetworkManager::SetPlayerProperty(const std::string& name, const std::string& value) {
    _properties[name] = value;
    Introduce();
}

void NetworkManager::CreateRoom(const RoomData& info, const std::string& password) {
    using namespace RoomProperties;
    // Leaving comes first because it clears the role and _creation, which are set below for the
    // new room.
    LeaveRoom();
    Introduce();
    RoomInfo room{.name = info.RoomHost + info.RoomName,
                  .properties = {{HostName, info.RoomHost},
                                 {HostId, _connection->UserId()},
                                 {Title, info.RoomTitle},
                                 {Password, info.RoomPassword},
                                 {IsVR, info.RoomVR},
                                 {Module, info.RoomModule}},
                  .mostPlayers = ParseInt(info.RoomMaxClients).value_or(0)};
    if (info.RoomTitle.empty())
        room.properties[Title] = std::to_string(AnyNumber(LargestNumber));
    _creation = {std::move(room), password, AnyNumber(LargestNumber)};
    // The role is taken before the room exists. EnterRoom reads a missing role as a sign that the
    // user has left meanwhile.
    SetRole(Wire::Role::Host);
    TryToCreate();
}

void NetworkManager::TryToCreate() {
    constexpr int Step = 37; // has come by all numbers before one returns
    RoomInfo room = _creation->room;
    // 37 and 101 have no common divisor, so all 101 numbers come up before one repeats. From 90
    // the names end in 90, 26, 63, 100, 36.
    const int number = (_creation->number + Step * _creation->tries++) % (LargestNumber + 1);
    room.name += std::to_string(number);
    _connection->Create(room, _creation->password);
}

void NetworkManager::JoinRoom(const RoomInfo& room, const std::string& password) {
    LeaveRoom();
    Introduce();
    // Only provisional, from what the list of rooms says; EnterRoom sets the role again by the
    // room itself.
    SetRole(IsHostOf(room) ? Wire::Role::Host : Wire::Role::Member);
    _connection->Join(room.name, password);
}

void NetworkManager::EnterRoom() {
    _creation.reset();
    if (!_role) // who asked for it has left meanwhile
        return _connection->Leave();
    ClearStates();
    _lines.clear();
    // Starts _received at the count of actions that the room has already passed, before anything
    // below can ask for a workspace.
    _received->Enter(_connection->Passed());
    SetRole(RoleInRoom());
    SetOthersWithRights(OthersWithRights());
    _OnJoinedRoom();
    if (PlayerCount() <= 1)
        return;
    // The host asks the others at once. A member waits 20 seconds for a workspace that comes
    // unasked before he asks the host.
    if (State().isTrueMaster) // the others have gone on without their host
        FetchWorkspace();
    else if (_workspaces)
        FetchWorkspace(HostsAnswer); // who sees him enter
}

void NetworkManager::TakeRefusal(Wire::Refusal refusal) {
    constexpr int MostTries = 10;
    // CreateRoom has made the first try, so tries is 1 at the first refusal and ten names are
    // tried in all before the user hears of it.
    if (refusal == Wire::Refusal::NameTaken && _creation && _creation->tries < MostTries)
        return TryToCreate();
    _creation.reset();
    // He has left while the answer was on its way, so nobody is told.
    if (!_role)
        return;
    SetRole({});
    OnRefused(refusal);
}

void NetworkManager::LeaveRoom() {
    RoomState& state = State();
    state.JoinRoomFromLobby.reset(); // its module may close before it has opened
    state.CreateRoomFromLobby.reset();
    state.passwordFromLobby.clear();
    // A role without a room means that one has been asked for, and this must be called off too.
    if (!_role && !CheckIfRoom())
        return;
    _creation.reset();
    _connection->Leave();
    SetRole({});
}

bool NetworkManager::Say(const std::string& line) {
    return _connection->Say(Wire::ToChatText(PlayerName(), line));
}

bool NetworkManager::IsHostOf(const RoomInfo& room) const {
    const std::string self = _connection->UserId();
    // As long as the connection has no id, nobody counts as host; an empty id could otherwise
    // equal an empty property.
    return !self.empty() && RoomProperties::Of(room, RoomProperties::HostId) == self;
}

bool NetworkManager::IsHostThere() const {
    const std::string host = RoomProperties::Of(_connection->Room(), RoomProperties::HostId);
    return std::ranges::count(_connection->Players(), host, &Player::userId) > 0;
}

bool NetworkManager::HasHostLeft() const {
    const RoomInfo room = _connection->Room(); // which may be none
    const std::string host = RoomProperties::Of(room, RoomProperties::HostId);
    // An absent host has left only if the room doesn't list him as away. Without a room there is
    // no host id, and the answer is false.
    return !host.empty() && !IsHostThere() && !IsAway(room, host);
}

Wire::Role NetworkManager::RoleInRoom() const {
    // Being the host goes before what the list of players says. A user who isn't in the list yet
    // is a plain member.
    if (IsHostOf(_connection->Room()))
        return Wire::Role::Host;
    const std::vector<Player> players = _connection->Players();
    const auto own = std::ranges::find(players, _connection->UserId(), &Player::userId);
    return own != players.end() && own->mayAct ? Wire::Role::MemberWithRights : Wire::Role::Member;
}

void NetworkManager::SetRole(std::optional<Wire::Role> role) {
    RoomState& state = State();
    state.isTrueMaster = role == Wire::Role::Host;
    if (!role) {
        // Without a role nothing of the room may go on: the running fetch ends, _received starts
        // empty, and the others' rights end.
        _fetching.Stop();
        _received->Enter();
        SetOthersWithRights({});
    }
    const bool hasRights = role == Wire::Role::MemberWithRights;
    // State is set before others hear of it, and only a change is told. From Member to
    // MemberWithRights both Introduce and OnRoleChanged follow; from Host to none only
    // OnRoleChanged.
    if (std::exchange(state.ClientWithPrivileges, hasRights) != hasRights)
        Introduce();
    if (std::exchange(_role, role) != role)
        OnRoleChanged();
}

bool NetworkManager::IsLocked(const std::string& function, const Functions& allowed,
                              const Functions& unlockable, const Functions& disabled) const {
    if (!_role)
        return false;
    // Goes before the role, so a disabled function is locked for the host too.
    if (Contains(disabled, function))
        return true;
    // What is allowed is open to everybody, what is unlockable only to members with rights, and
    // what is in neither list only to the host.
    return _role != Wire::Role::Host && !Contains(allowed, function) &&
           (_role == Wire::Role::Member || !Contains(unlockable, function));
}

bool NetworkManager::IsLockedInAnatomy(const std::string& function) const {
    return IsLocked(function, AllowedClientFunctionsAnatomy, UnlockableClientFunctionsAnatomy,
                    DisabledGlobalNetFunctionsAnatomy);
}

bool NetworkManager::IsLockedInDicom(const std::string& function) const {
    return IsLocked(function, AllowedClientFunctionsDicom, UnlockableClientFunctionsDicom,
                    DisabledGlobalNetFunctionsDicom);
}

bool NetworkManager::IsEntitled() const {
    return !CheckIfRoom() || State().ClientWithPrivileges || State().isTrueMaster;
}

bool NetworkManager::CheckNet() const {
    // SentFromNet keeps a replayed action from going back to the room. _loader is asked first, so
    // _isLoading isn't called once its owner is gone.
    return IsEntitled() && !SentFromNet() && !LockNet::IsLocked() && !(_loader && _isLoading());
}

bool NetworkManager::SentFromNet() { return PresentAction() != nullptr; }

std::string NetworkManager::Actor() const {
    const RoomsAction* action = PresentAction();
    return action ? action->actor : _connection->UserId();
}

std::string NetworkManager::NewName() {
    constexpr std::size_t Bytes = 8;
    // Eight bytes make 16 hexadecimal digits, so users can make names without asking each other.
    return ToHex(RandomBytes(Bytes));
}

void NetworkManager::ModeAction(int key, const NetValues& values, const Player* target) {
    if (!CheckIfRoom())
        return;
    Remember(key, values);
    // What everybody gets goes through _received, which keeps it in order with the others'
    // actions. Messages to one player and those about people go out directly.
    if (!target && !Wire::IsAboutPeople(key))
        return _received->Act(key, values);
    // A target with an empty id stands for everybody. Only a workspace sent that way is counted;
    // everything else carries 0.
    const bool isWorkspaceForAll = target && target->userId.empty() && ReceivedActions::IsWorkspace(key);
    _connection->Send(key, values, target, isWorkspaceForAll ? _received->CountWorkspace() : 0);
}

void NetworkManager::Remember(int key, const NetValues& values) {
    if (IsShort(values))
        AllSteps[key] = values;
    else
        AllSteps.erase(key);
}

void NetworkManager::ForgetWaiting() { _received->Forget(); }

void NetworkManager::Replay(int key, const NetValues& values, const std::string& sender) {
    // Lasts until the end of the method, so that all that the receiver does at once counts as the
    // sender's. Without a sender it is an own action done once more.
    const Cause::Scope scope(
        std::make_shared<const RoomsAction>(sender.empty() ? _connection->UserId() : sender));
    Remember(key, values);
    MirrorStep(key, values);
}

bool NetworkManager::TakeBehind(int key, const NetValues& values, const std::string& sender) {
    if (!_workspaces || !_takeBehind)
        return false;
    const Cause::Scope scope(std::make_shared<const RoomsAction>(sender));
    try {
        _takeBehind(key, values);
    } catch (...) {
        Log::Exception("A workspace from the room is incomplete");
    }
    // Also after an exception: the result tells that the workspace was dealt with here, and false
    // only that nothing here takes it.
    return true;
}

bool NetworkManager::IsOutdated(int key, const NetValues& values) const {
    return _received->IsOutdated(key, values);
}

bool NetworkManager::IsWorkedOn(int key, const NetValues& values) const {
    return _received->IsWorkedOn(key, values);
}

bool NetworkManager::IsNews(int key, const NetValues& values) const { return _received->IsNews(key, values); }

void NetworkManager::MirrorStep(int key, const NetValues& values) {
    try {
        // at() throws when the key leads past the last receiver, and the catch below also takes
        // what a receiver throws, so one bad action doesn't stop those after it.
        AllStateactions::ONetList().at(std::size_t(key / AllStateactions::KeysPerReceiver))(values);
    } catch (...) {
        Log::Exception("An action from the room could not be replayed");
    }
}

std::vector<std::pair<int, NetValues>> NetworkManager::SortStates() const {
    std::vector<std::pair<int, NetValues>> states(AllSteps.begin(), AllSteps.end());
    // AllSteps is ordered by key, but they must be done in the order in which they came about:
    // orders 7, 3 and none become none, 3, 7.
    std::ranges::sort(states, {}, [](const auto& state) { return OrderOf(state.second); });
    return states;
}

// A count and not a flag, so locks may overlap and sending resumes only when the last is gone.
LockNet::LockNet() { ++TheRun().locks; }

LockNet::~LockNet() {
    // A lock may outlive the run, and then there is no count left to lower.
    if (_holds && Runtime::Exists())
        --TheRun().locks;
}

bool LockNet::IsLocked() { return TheRun().locks > 0; }

bool ShareValues(int key, NetValues values, const Player* to) {
    if (!NetworkManager::Instance()->CheckNet())
        return false;
    SendAction(key, std::move(values), to);
    // Tells that CheckNet let it pass, not that it left: outside a room ModeAction drops it.
    return true;
}

void SendAction(int key, NetValues values, const Player* to) {
    // Replaces any order that the caller has put in. Unlike ShareValues, this asks for no rights,
    // so callers must have checked them.
    values["Order"] = NetworkManager::IncStateCounter();
    NetworkManager::OnModeAction()(key, values, to);
}
