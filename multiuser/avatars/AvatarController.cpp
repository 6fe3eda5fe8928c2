/*
 * Shows users with headsets to each other, by sending this user's head and hands and by building
 * avatars for the others. Changes of the room lead to FollowRoom, which updates the known players
 * and announces whether this user is seen. While he is, OnUpdate sends poses at intervals. On the
 * receiving side a Shown message creates, shows or hides an avatar, and Poses messages move it.
 * Both sides depend on the same order of parts: left hand, right hand, head.
 */
#include "multiuser/avatars/AvatarController.h"

#include "core/ModuleSwitch.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "multiuser/avatars/AvatarActions.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/bus/RoomProperties.h"

#include <algorithm>

using namespace Engine;
using Brantor::AppModule;
using Brantor::ModuleSwitch;

namespace {

AppModule PresentModule() { return ModuleSwitch::Current()._AppModule; }

} // namespace

Handle<AvatarController> AvatarController::Current() {
    return NetworkManager::Instance()->Object().Get<AvatarController>();
}

void AvatarController::OnCreated() {
    // Done before the platform is asked, so a name is known without a headset too.
    if (!AvailableAvatarModels.empty())
        _activeAvatarID = AvailableAvatarModels.front().Name();
    if (!Brantor::Platform::Current()._IsVR())
        return;
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->_OnJoinedRoom.Add(*this, [this] { FollowRoom(); });
    network->OnRoleChanged.Add(*this, [this] { FollowRoom(); });
    network->OnPlayersChanged.Add(*this, [this] { FollowRoom(); });
    FollowAction(*this, AvatarActions::Shown,
                 [this](const std::string& avatarId, const std::string& userId, bool visible) {
                     SpawnAvatarFromNet(userId, avatarId, visible);
                 });
    FollowAction(*this, AvatarActions::Poses,
                 [this](const std::string& userId, const std::vector<Vector3>& positions,
                        const std::vector<Quaternion>& rotations) {
                     // Slightly longer than LongestPause in OnUpdate, so that a glide is usually
                     // still under way when the next poses come and the avatar doesn't halt in
                     // between.
                     constexpr float Duration = 0.3f;
                     const auto avatar = _netAvatars.find(userId);
                     // Poses of somebody whose avatar hasn't been announced are dropped.
                     if (avatar != _netAvatars.end())
                         avatar->second->SyncObjectMoveListener(positions, rotations, Duration);
                 });
}

void AvatarController::ChooseAvatar(const std::string& name) {
    // The exchange yields the old name, so choosing the same model again sends nothing.
    if (std::exchange(_activeAvatarID, name) != name && _avatarVisible)
        SendAvatar(true);
}

void AvatarController::FollowRoom() {
    // FollowPlayers has to run every time, also when nothing is sent, because it removes the
    // avatars of those who left.
    const bool hasNew = FollowPlayers(), isSeen = IsSeen();
    // Newcomers missed the earlier announcement, so it is repeated for them while this user is
    // seen.
    if (isSeen != _avatarVisible || (isSeen && hasNew))
        SendAvatar(isSeen);
}

bool AvatarController::IsSeen() const {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    if (!network->CheckIfRoom() || network->Role() == Wire::Role::Member ||
        (PresentModule() != AppModule::Anatomy && PresentModule() != AppModule::Dicom))
        return false;
    const std::string host = RoomProperties::Of(network->Connection().Room(), RoomProperties::HostId);
    // Without the host among the players nobody is shown.
    return std::ranges::count(network->Connection().Players(), host, &Player::userId) > 0;
}

bool AvatarController::FollowPlayers() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    std::set<std::string> present;
    if (network->Role() && network->CheckIfRoom()) {
        for (const Player& player : network->Connection().Players())
            present.insert(player.userId);
    }
    // Goes through a copy, since ClearNetAvatar takes entries out of the map itself.
    for (const auto& [userId, avatar] : std::map(_netAvatars)) {
        if (!present.contains(userId))
            ClearNetAvatar(userId);
    }
    // Asks whether everybody present was known before, so it must come before the move. From {a,
    // b} to {a, c} somebody is new; from {a, b} to {a} nobody is. Outside a room the set is empty
    // and all avatars go.
    const bool hasNew = !std::ranges::includes(_players, present);
    _players = std::move(present);
    return hasNew;
}

void AvatarController::SendAvatar(bool visible) {
    _avatarVisible = visible;
    _posesSinceShown = 0;
    SendActionTo(nullptr, AvatarActions::Shown, _activeAvatarID, NetworkManager::State().UserID, visible);
}

void AvatarController::OnUpdate(float seconds) {
    constexpr int FramesBetween = 15;
    constexpr float LongestPause = 0.25f; // also where frames take long
    constexpr int PosesBetweenNews = 20;  // somebody may have lost the connection, and with it the avatar
    const Handle<NetworkManager> network = NetworkManager::Instance();
    if (!_avatarVisible || network->PlayerCount() < 2 ||
        !(network->CheckNet() || PresentModule() == AppModule::Dicom))
        return;
    _secondsUnseen += seconds;
    // At 90 frames a second the counter decides: 15 frames are skipped and the 16th sends. At 10
    // frames a second time decides, and the third frame sends, after 0.3 seconds.
    if (NetCounter < FramesBetween && _secondsUnseen < LongestPause) {
        ++NetCounter;
        return;
    }
    // SendAvatar sets the count back to zero, so it goes out ahead of every 20th set of poses.
    // Whoever already shows this avatar is not disturbed by it.
    if (++_posesSinceShown >= PosesBetweenNews)
        SendAvatar(true);
    SendPoses();
    NetCounter = 0;
    _secondsUnseen = 0;
}

void AvatarController::SendPoses() {
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    if (!user)
        return;
    const HeadsetReport& report = Runtime::Current().Headset().Now();
    std::vector<Vector3> positions;
    std::vector<Quaternion> rotations;
    const auto add = [&](const Pose& pose) {
        const Pose inWorld = user->InWorld(pose);
        positions.push_back(inWorld.position);
        rotations.push_back(glm::normalize(inWorld.rotation));
    };
    for (const SyncedObjects part : {LeftController, RightController}) {
        const HandReport& hand = report.HandAt(part == LeftController ? HandSide::Left : HandSide::Right);
        // A hand that isn't tracked keeps its last place. Three parts are sent in any case, as the
        // receiver ignores a message with another number of them.
        if (hand.kind != HandKind::None) {
            _handPositions[part] = hand.grip.position;
            _handRotations[part] = hand.grip.rotation;
        }
        // Remembered from the floor and turned into world places only here, so a lost hand still
        // moves along with the user.
        add({_handPositions[part], _handRotations[part]});
    }
    add(report.head);
    SendActionTo(nullptr, AvatarActions::Poses, NetworkManager::State().UserID, positions, rotations);
}

void AvatarController::SpawnAvatarFromNet(const std::string& userId, const std::string& avatarId,
                                          bool visible) {
    // News from somebody who isn't yet in _players is dropped; the repeated announcement makes up
    // for it.
    if (userId.empty() || AvailableAvatarModels.empty() || !_players.contains(userId))
        return;
    const auto named = std::ranges::find(AvailableAvatarModels, avatarId, &Template::Name);
    const Template& head = named == AvailableAvatarModels.end() ? AvailableAvatarModels.front() : *named;
    const auto known = _netAvatars.find(userId);
    // Compares with the model really used, not the id that came. An unknown id leads to the first
    // model each time, and the avatar isn't rebuilt for it.
    if (known != _netAvatars.end() && (!visible || known->second->AvatarID == head.Name()))
        return known->second->Show(visible);
    ClearNetAvatar(userId); // he has chosen another one
    BuildAvatar(userId, head).Show(visible);
}

NetAvatar& AvatarController::BuildAvatar(const std::string& userId, const Template& head) {
    NetAvatar& avatar = Scene().Create("Avatar_" + userId, &Transform()).Add<NetAvatar>();
    avatar.AvatarID = head.Name();
    // This order decides which received place moves which part, so it must match SendPoses.
    for (const Template& part : {NetControllerTemplate, NetControllerTemplate, head}) {
        SceneObject& object = part.Instantiate(Scene(), &avatar.Transform());
        object.SetActive(false); // until its place is known
        avatar.AvatarObjects.emplace_back(object.Transform());
    }
    _netAvatars[userId] = avatar;
    return avatar;
}

void AvatarController::ClearNetAvatar(const std::string& userId) {
    if (const auto avatar = _netAvatars.extract(userId); !avatar.empty())
        avatar.mapped()->Object().Destroy();
}
