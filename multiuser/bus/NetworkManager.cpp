#include "multiuser/bus/NetworkManager.h"

#include "engine/Runtime.h"
#include "multiuser/bus/AllStateactions.h"

#include <algorithm>

using namespace Engine;

namespace {

constexpr int AvatarPoses = 7600; // nothing that replays them would send

/// Begins afresh with each run.
struct Shared : Tracked {
    Handle<NetworkManager> manager;
    RoomState state;
    NetworkManager::OnModeActionType onModeAction;
    int locks = 0;
};

Shared& TheRun() { return *Runtime::Current().Single<Shared>(); }

int OrderOf(const NetValues& values) {
    const auto order = values.find("Order");
    const std::int32_t* number = order == values.end() ? nullptr : order->second.As<std::int32_t>();
    return number ? *number : 0;
}

} // namespace

RoomState& NetworkManager::State() { return TheRun().state; }

NetworkManager::OnModeActionType& NetworkManager::OnModeAction() { return TheRun().onModeAction; }

Handle<NetworkManager> NetworkManager::Instance() {
    Shared& run = TheRun();
    if (!run.manager)
        Runtime::Current().Scene().Create("NetworkManager").Add<NetworkManager>()._isBare = true;
    return run.manager;
}

void NetworkManager::OnCreated() {
    Handle<NetworkManager>& registered = TheRun().manager;
    if (registered && !registered->_isBare)
        return Destroy();
    if (registered)
        Replace(*registered);
    registered = this;
}

void NetworkManager::Replace(NetworkManager& bare) {
    UseConnection(std::move(bare._connection));
    _OnJoinedRoom = bare._OnJoinedRoom;
    _loader = bare._loader;
    _isLoading = bare._isLoading;
    bare.Object().Destroy();
}

void NetworkManager::OnEnabled() {
    OnModeAction() = [manager = Handle(this)](int key, const NetValues& values, const Player* target) {
        if (manager)
            manager->ModeAction(key, values, target);
    };
}

Routine NetworkManager::Begin() {
    State() = RoomState();
    ClearStates();
    if (AutoJoinRoomService)
        Start(ConnectLater()); // nobody in the queue waits for it
    co_await NextFrame();
}

Routine NetworkManager::End() { co_await NextFrame(); }

Routine NetworkManager::ConnectLater() {
    co_await Seconds(2.2f);
    _connection->Connect();
}

void NetworkManager::UseConnection(std::unique_ptr<RoomConnection> connection) {
    _connection = std::move(connection);
    _connection->OnReceived.Add(*this,
                                [this](int key, const NetValues& values) { NetValuesTransfer(key, values); });
}

void NetworkManager::WatchLoading(const Tracked& owner, std::function<bool()> isLoading) {
    _loader = &owner;
    _isLoading = std::move(isLoading);
}

void NetworkManager::LeaveRoom() {
    if (!CheckIfRoom())
        return;
    _connection->Leave();
    State().ClientWithPrivileges = false;
}

bool NetworkManager::IsEntitled() const {
    return !CheckIfRoom() || State().ClientWithPrivileges || State().isTrueMaster;
}

bool NetworkManager::CheckNet(bool NoChange) {
    RoomState& state = State();
    if (!IsEntitled() || _replay == Replay::Later)
        return false;
    if (state.SentFromNet) {
        if (!NoChange && _replay == Replay::None)
            state.SentFromNet = false;
        else if (!NoChange)
            _replay = Replay::Asked; // what replays a change may ask more than once
        return false;
    }
    return !LockNet::IsLocked() && !(_loader && _isLoading());
}

void NetworkManager::ModeAction(int key, const NetValues& values, const Player* target) {
    if (!CheckIfRoom())
        return;
    AllSteps[key] = values;
    _connection->Send(key, values, target);
}

void NetworkManager::NetValuesTransfer(int key, const NetValues& values) {
    const bool couldSendBack =
        key != AvatarPoses && (_connection->IsMasterClient() || State().ClientWithPrivileges);
    if (couldSendBack)
        State().SentFromNet = true;
    AllSteps[key] = values;
    MirrorStep(key, values);
    if (couldSendBack && State().SentFromNet) {
        _forgettingEcho.Stop();
        _forgettingEcho = Start(ForgetEcho());
    }
}

void NetworkManager::MirrorStep(int key, const NetValues& values) {
    _replay = Replay::Unasked;
    try {
        AllStateactions::ONetList().at(std::size_t(key / AllStateactions::KeysPerReceiver))(values);
    } catch (...) {
        Log::Exception("An action from the room could not be replayed");
    }
    if (std::exchange(_replay, Replay::None) == Replay::Asked)
        State().SentFromNet = false;
}

Action<> NetworkManager::WithoutEcho(Action<> later) {
    if (_replay == Replay::None)
        return later;
    return [self = Handle(this), later = std::move(later)] {
        if (!self)
            return later();
        const struct Scope {
            Replay& replay;
            Replay before = std::exchange(replay, Replay::Later);
            ~Scope() { replay = before; }
        } scope{self->_replay};
        later();
    };
}

Routine NetworkManager::ForgetEcho() {
    // A replay that asks nothing at once may do so in the next frame, and the user's next change must go out.
    co_await FrameEnd();
    co_await FrameEnd();
    State().SentFromNet = false;
}

std::vector<std::pair<int, NetValues>> NetworkManager::SortStates() const {
    std::vector<std::pair<int, NetValues>> states(AllSteps.begin(), AllSteps.end());
    std::ranges::sort(states, {}, [](const auto& state) { return OrderOf(state.second); });
    return states;
}

LockNet::LockNet() { ++TheRun().locks; }

LockNet::~LockNet() {
    if (_holds && Runtime::Exists())
        --TheRun().locks;
}

bool LockNet::IsLocked() { return TheRun().locks > 0; }

bool ShareValues(int key, NetValues values, const Player* to) {
    if (!NetworkManager::Instance()->CheckNet(false))
        return false;
    SendAction(key, std::move(values), to);
    return true;
}

void SendAction(int key, NetValues values, const Player* to) {
    values["Order"] = NetworkManager::IncStateCounter();
    NetworkManager::OnModeAction()(key, values, to);
}
