/*
 * Gives each headset user in a shared room a place of his own on a circle around the model.
 * FollowRoom runs on every change of room, role or players, picks the lowest free number,
 * publishes it as a player property and moves the rig. Outside such rooms the user goes back to
 * where he began.
 */
#include "multiuser/avatars/PlaceInRoom.h"

#include "core/ModuleSwitch.h"
#include "core/Platform.h"
#include "engine/Scene.h"
#include "engine/Text.h"
#include "engine/xr/HeadsetRig.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/bus/RoomProperties.h"
#include "ui/headset/StandsBeforeUser.h"

#include <iterator>

using namespace Engine;
using Brantor::AppModule;

namespace {

constexpr const char* Property = "Place";
// Indexed by place number. Place 12 begins again at 0 degrees, so from then on users share a spot.
constexpr float Angles[] = {0, 45, -45, 90, -90, 22.5f, -22.5f, 67.5f, -67.5f, 135, -135, 180};

} // namespace

void PlaceInRoom::OnCreated() {
    if (!Brantor::Platform::Current()._IsVR())
        return;
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->_OnJoinedRoom.Add(*this, [this] { FollowRoom(); });
    network->OnRoleChanged.Add(*this, [this] { FollowRoom(); });
    network->OnPlayersChanged.Add(*this, [this] { FollowRoom(); });
}

void PlaceInRoom::FollowRoom() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    const AppModule module = Brantor::ModuleSwitch::Current()._AppModule;
    const bool hasPlaces = network->Role() && network->CheckIfRoom() &&
                           (module == AppModule::Anatomy || module == AppModule::Dicom);
    if (!hasPlaces) {
        if (_place)
            StandAt(0);
        _place.reset();
        return;
    }
    // Whoever has a place keeps it, unless somebody earlier in the list has the same one.
    if (_place && !IsTaken(*_place))
        return;
    int free = 0;
    while (IsTaken(free))
        ++free;
    _place = free;
    network->SetPlayerProperty(Property, std::to_string(free));
    StandAt(free);
}

/// By somebody who was there before.
bool PlaceInRoom::IsTaken(int place) const {
    const RoomConnection& connection = NetworkManager::Instance()->Connection();
    for (const Player& player : connection.Players()) {
        // The search ends at this user, so of two with the same place only the later one gives
        // way. If A and B both hold 0, A stays and B moves to 1, at 45 degrees.
        if (player.userId == connection.UserId())
            return false;
        if (ParseInt(RoomProperties::Of(player.properties, Property)) == place)
            return true;
    }
    return false;
}

void PlaceInRoom::StandAt(int place) {
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    if (!user)
        return;
    // Kept once, before the first move. Later turns start from here and so don't add up.
    if (!_home)
        _home = {user->Transform().Position(), user->Transform().Rotation()};
    const bool isAnatomy = Brantor::ModuleSwitch::Current()._AppModule == AppModule::Anatomy;
    const Vector3 middle = *_home * Vector3(0, 0, isAnatomy ? _Anatomy : _Dicom);
    const float angle = Angles[std::size_t(place) % std::size(Angles)];
    const Quaternion turn = glm::angleAxis(glm::radians(angle), Vector3(0, 1, 0));
    // Turns the way from the middle to the first place. With that place at the origin, unturned,
    // and the middle at z = 2, place 3 turns by 90 degrees and leads to (-2, 0, 2).
    user->Transform().SetPosition(middle + turn * (_home->position - middle));
    user->Transform().SetRotation(glm::normalize(turn * _home->rotation));
    user->StandAhead();
    // Windows are placed last, since they stand before the user and he has just moved.
    for (const Engine::Transform* root : Scene().Roots()) {
        for (const Handle<StandsBeforeUser>& windows : root->Object().FindAllInChildren<StandsBeforeUser>())
            windows->Place();
    }
}
