/*
 * Hands the workspace to those in the room who lack it, and follows the one that somebody else
 * sends. For sending, ShareWith collects receivers and a single Serve routine waits until this
 * program is ready; Send then gives each of them the changed parts, the scene and the steps beside
 * it, in this order. At the receiver, ReceiveParts gathers parts, ReceiveScene reads the scene,
 * AwaitParts joins the two, and Follow starts the repair that Finish completes. The receiver
 * counts on that order: parts are gathered before their scene, and steps only count behind one
 * that was accepted.
 */
#include "scenes/SceneSync.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "multiuser/bus/RoomActions.h"
#include "multiuser/bus/RoomProperties.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "scenes/WorkspaceRepair.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

namespace {

constexpr RoomAction<std::vector<PartStateData>, bool> ChangedParts{AllStateactions::SetChangedPartStateData,
                                                                    {"ChangedParts", "StartChanged"}};
constexpr int SceneKey = AllStateactions::SetSceneData * AllStateactions::KeysPerReceiver;

/// Nothing is on its way, which a scene wouldn't have.
bool IsBodyWhole() {
    // Compares only the numbers, which differ as long as some spawned parts aren't shown.
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    return body->ShownParts().size() == body->_SpawnedParts.Size();
}

} // namespace

SceneSync::SceneSync() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    // Without a player it is for all, which the empty id stands for in ShareWith and Send.
    network->OnWorkspaceMissed.Add(*this,
                                   [this](const Player* player) { ShareWith(player ? player->userId : ""); });
    network->TakeWorkspaces(*this, [this](int key, const NetValues& values) { TakeBehind(key, values); });
    FollowAction(*this, ChangedParts, [this](const std::vector<PartStateData>& parts, bool isFirst) {
        ReceiveParts(parts, isFirst);
    });
    AllStateactions::Bind(*this, AllStateactions::SetSceneData,
                          [this](const NetValues& values) { ReceiveScene(values); });
    network->_OnJoinedRoom.Add(*this, [this, network] {
        // Alone in it, there is nobody to learn from, so this workspace is the room's. Otherwise
        // it takes the first scene that is followed.
        _knowsRoom = network->PlayerCount() <= 1;
        _openedScene = NetworkManager::NewName(); // whatever he had open is no room's
    });
    network->OnRoleChanged.Add(*this, [this, network] {
        if (network->Role())
            return;
        // A leftover here would keep IsReady from becoming true, and so hold back all later
        // sending.
        _followed.reset();
        Uncover();
    });
}

void SceneSync::ShareWithAll() {
    // The new name makes the receivers begin a new scene, instead of taking this for a change to
    // the one they have open.
    _openedScene = NetworkManager::NewName();
    NetworkManager::Instance()->NoteNewWorkspace();
    ShareWith("");
}

void SceneSync::ShareWith(const std::string& userId) {
    if (!_knowsRoom && !NetworkManager::State().isTrueMaster)
        return; // others do
    // Whoever asks twice before the next round is served once.
    if (std::ranges::count(_missing, userId) == 0)
        _missing.push_back(userId);
    // One routine at a time: somebody who is added while it runs is served in its next round.
    if (!std::exchange(_isServing, true))
        CoroutineInvoker::Instance()->RunFeature(Serve(this));
}

Routine SceneSync::Serve(Handle<SceneSync> self) {
    constexpr double Patience = 10; // without another part; with a broken connection some never come
    constexpr float Pause = 0.5f;   // in which others may enter, too
    // Gathers all who are missed within this frame, so that one capture serves them.
    co_await NextFrame();
    while (self && !self->_missing.empty()) {
        // Each change in the number of shown parts grants another ten seconds. If the last one
        // appears at second 12, an incomplete body is sent after second 22, provided that IsReady
        // agrees.
        co_await Until([self, parts = std::size_t(0), latest = 0.0]() mutable {
            if (!self)
                return true;
            const std::size_t present = AnatomyDataManager::Instance()->ShownParts().size();
            if (std::exchange(parts, present) != present || latest == 0)
                latest = Runtime::Current().Time() + Patience;
            return self->IsReady() && (IsBodyWhole() || Runtime::Current().Time() > latest);
        });
        if (!self)
            co_return;
        self->Send();
        co_await Seconds(Pause);
    }
    if (self)
        self->_isServing = false;
}

/// Of two who have both lost the connection, the host asks and the other one answers.
bool SceneSync::IsReady() const {
    // Nothing is sent while a scene loads, while a received one is still being repaired or while
    // the connection returns, as that would spread a state in between. Who awaits a workspace
    // himself doesn't send one either, except to the host.
    const Handle<NetworkManager> network = NetworkManager::Instance();
    const std::string host = RoomProperties::Of(network->Connection().Room(), RoomProperties::HostId);
    const bool isForHost = !NetworkManager::State().isTrueMaster && std::ranges::count(_missing, host) > 0;
    return !WorkSpaceSceneManager::Instance()->_isLoading() && !_followed &&
           !network->Connection().IsReturning() && (isForHost || !network->IsAwaitingWorkspace());
}

/// All within one frame, so that it is the workspace of one moment, and what happens next comes behind it.
void SceneSync::Send() {
    constexpr int LargeRoom = 11;
    constexpr std::size_t Batch = 100;
    // Emptied before the check for a room, so that Serve comes to its end also when nothing can be
    // sent. Later requests make a new round.
    std::vector<std::string> receivers = std::exchange(_missing, {});
    const Handle<NetworkManager> network = NetworkManager::Instance();
    if (!network->CheckIfRoom())
        return; // he has left meanwhile
    // All includes those named singly, who would otherwise get it twice.
    if (std::ranges::count(receivers, "") > 0)
        receivers = {""};

    const RoomWorkspace now = RoomWorkspace::Now();
    const std::vector<PartStateData> changed = now.ChangedParts();
    // From 11 players on, parts go in batches of 100, so 250 changed ones make messages of 100,
    // 100 and 50. In smaller rooms they go in one.
    const std::size_t most =
        network->PlayerCount() >= LargeRoom ? Batch : std::max<std::size_t>(changed.size(), 1);
    const StepsBeside beside = ActionsBesideScene();
    NetValues values = now.WithoutChangedParts();
    values["OpenedScene"] = _openedScene;
    values["Known"] = network->KnownActions();
    // By this number the receiver knows which step is the last one.
    values["Behind"] = std::int32_t(beside.size());
    for (const std::string& userId : receivers) {
        // The order matters: the first batch clears what the receiver had gathered, and the scene
        // clears his steps, so steps sent ahead of it would be lost.
        const Player receiver{.userId = userId};
        for (std::size_t begin = 0; begin < changed.size(); begin += most) {
            const auto first = changed.begin() + long(begin),
                       last = first + long(std::min(most, changed.size() - begin));
            SendActionTo(&receiver, ChangedParts, {first, last}, begin == 0);
        }
        SendAction(SceneKey, values, &receiver);
        for (const auto& [key, named] : beside)
            SendAction(key, named, &receiver);
    }
}

void SceneSync::ReceiveParts(const std::vector<PartStateData>& parts, bool isFirst) {
    const auto& known = AnatomyDataManager::Instance()->_partInfos;
    if (isFirst) {
        ReceivedParts.clear();
        _receivedCount = 0;
    }
    for (const PartStateData& part : parts) {
        // Parts that this body lacks are dropped, and there can't be more than it has, whatever is
        // sent.
        if (known.contains(part._Id) && ReceivedParts.size() < known.Size())
            ReceivedParts.push_back(part);
    }
    // Counts the dropped ones too, since the sender's number includes them. Otherwise AwaitParts
    // would wait for parts that have already come.
    _receivedCount += parts.size();
    _lastReceived = Runtime::Current().Time();
}

void SceneSync::ReceiveScene(const NetValues& values) {
    Result<RoomWorkspace> there = RoomWorkspace::ReadWithoutChangedParts(values);
    // Reset before the check, so that TakeBehind ignores the steps that follow a refused scene.
    _missingBeside = 0;
    if (!there)
        return Log::Warning("The room sent no sound scene: " + there.Why());
    const auto* opened = AllStateactions::Find<std::string>(values, "OpenedScene");
    // With the same name it is the scene that is already open, brought up to date, and no new one
    // is begun.
    if (std::string scene = opened ? *opened : ""; scene != _openedScene) {
        _openedScene = std::move(scene);
        WorkSpaceSceneManager::Instance()->NewScene(); // or the next save would replace another one by this
    }
    constexpr int MostBeside = 10'000;
    const auto* beside = AllStateactions::Find<std::int32_t>(values, "Behind");
    // Kept between 0 and 10,000; a negative number would become a huge one as a size.
    _missingBeside = std::size_t(beside ? std::clamp(*beside, 0, MostBeside) : 0);
    _beside.clear();
    _next = std::move(*there); // whatever was to come before is in it
    _lastReceived = Runtime::Current().Time();
    // A wait that is already running takes the new _next in place of the former one, so it needs
    // no second routine.
    if (!_arriving)
        CoroutineInvoker::Instance()->RunFeature(AwaitParts(this));
}

/// They come before it, unless some have been lost.
Routine SceneSync::AwaitParts(Handle<SceneSync> self) {
    constexpr double LongestSilence = 30; // then it goes without those that are missing
    // Looks at _next anew each time, as a later scene may have replaced it. Each batch starts the
    // silence afresh: if the last one came at second 40, it goes on after second 70 with what
    // there is.
    const auto isWhole = [self] {
        return self->_receivedCount >= self->_next->missing ||
               Runtime::Current().Time() > self->_lastReceived + LongestSilence;
    };
    self->_arriving.emplace();
    if (!isWhole())
        co_await Until([=] { return !self || !NetworkManager::Instance()->CheckIfRoom() || isWhole(); });
    if (!self)
        co_return;
    // From here on the next scene starts a wait of its own.
    self->_arriving.reset();
    RoomWorkspace there = *std::exchange(self->_next, std::nullopt);
    // When none were announced, no batch was sent, and ReceivedParts may still hold those of an
    // earlier scene.
    if (there.missing > 0)
        there.AddChangedParts(self->ReceivedParts);
    if (NetworkManager::Instance()->CheckIfRoom())
        self->Follow(std::move(there));
}

void SceneSync::Follow(RoomWorkspace there) {
    const Handle<WorkSpaceSceneManager> scenes = WorkSpaceSceneManager::Instance();
    if (scenes->_isLoading() && _knowsRoom && NetworkManager::Instance()->IsEntitled())
        return; // all get the scene that this user opens since
    // Somebody who doesn't know the room yet gets here even while loading; his own scene gives
    // way.
    scenes->StopLoading();
    Workspace::Repair(there);
    // Kept for FinishRepair. Until it is taken out again, IsReady holds back sending.
    _followed = std::move(there);
    // Covers only for the first scene in a room, and only if something is still on its way.
    if (!std::exchange(_knowsRoom, true) && Arriving::IsAnything())
        Cover();
    // A later scene replaces the wait of the former one, which would finish this one too early.
    _finishing.Stop();
    _finishing = Runtime::Current().Scene().Routines().Start(FinishLater(this));
}

/// Some of the actions behind it may have been lost.
Routine SceneSync::FinishLater(Handle<SceneSync> self) {
    constexpr double LongestSilence = 10;
    const double latest = Runtime::Current().Time() + LongestSilence;
    // The ten seconds limit only the wait for steps; for what is arriving it waits without a
    // limit. This also finishes a scene that has no steps behind it.
    co_await Until([=] {
        const bool isWaiting = self && self->_missingBeside > 0 && Runtime::Current().Time() < latest;
        return !isWaiting && !Arriving::IsAnything();
    });
    if (self)
        self->Finish();
}

void SceneSync::TakeBehind(int key, const NetValues& values) {
    if (_missingBeside == 0)
        return; // of one that was refused
    _beside.emplace_back(key, values);
    // With 3 announced, the third one finishes at once, without waiting for FinishLater.
    if (--_missingBeside > 0)
        return;
    // Or the waiting routine would call Finish a second time.
    _finishing.Stop();
    Finish();
}

void SceneSync::Finish() {
    // Takes everything out first, so a further call finds nothing to repair.
    const std::optional<RoomWorkspace> followed = std::exchange(_followed, std::nullopt);
    const StepsBeside beside = std::exchange(_beside, {});
    // If steps are still missing after the wait, they are given up together with FinishRepair;
    // what Repair has done stays. The screen is uncovered in either case.
    if (followed && std::exchange(_missingBeside, 0) == 0)
        Workspace::FinishRepair(*followed, beside);
    Uncover();
}

/// Somebody who has just come can't do anything with a body that isn't there yet.
void SceneSync::Cover() {
    // Remembers who put up the loading screen, so that Uncover doesn't take away one that is shown
    // for another reason.
    _isCovered = true;
    LoadingUIManager::TryRunInstanceMethod([](LoadingUIManager& screen) {
        screen.EnableLoadingScreen(true);
        screen.OfferWayOut(
            [] {
                NetworkManager::Instance()->LeaveRoom();
                AnatomyModule::Instance()->ResetForAll();
            },
            "QX0097");
    });
}

void SceneSync::Uncover() {
    if (std::exchange(_isCovered, false))
        LoadingUIManager::TryRunInstanceMethod(
            [](LoadingUIManager& screen) { screen.EnableLoadingScreen(false); });
}

} // namespace Brantor::Anatomy
