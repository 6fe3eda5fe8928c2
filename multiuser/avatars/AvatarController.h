#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "multiuser/avatars/NetAvatar.h"

#include <map>
#include <set>
#include <string>
#include <vector>

/// Lets users with headsets see each other in rooms: the host, and members with rights. Where there are no
/// headsets it does nothing.
class AvatarController : public Engine::Component {
public:
    RECORD(AvatarController, AvailableAvatarModels, NetControllerTemplate)
    /// The parts of a user, in the order in which all programs send them.
    enum SyncedObjects { LeftController, RightController, Headset };

    /// That of the present manager of rooms; null where it has none.
    static Engine::Handle<AvatarController> Current();

    /// The name of one of the models: how the others see this user.
    const std::string& ActiveAvatarID() const { return _activeAvatarID; }
    void ChooseAvatar(const std::string& name);

    bool AvatarVisible() const { return _avatarVisible; }
    /// By the ids of their users.
    const std::map<std::string, Engine::Handle<NetAvatar>>& AllNetAvatars() const { return _netAvatars; }

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    void SendAvatar(bool visible);
    void SendPoses();
    void SpawnAvatarFromNet(const std::string& userId, const std::string& avatarId, bool visible);
    NetAvatar& BuildAvatar(const std::string& userId, const Engine::Template& head);

    void FollowRoom();
    /// The others see this user.
    bool IsSeen() const;
    /// Takes away the avatars of those who have left. True when somebody is new.
    bool FollowPlayers();
    void ClearNetAvatar(const std::string& userId);

    std::vector<Engine::Template> AvailableAvatarModels; // heads; the first one is the usual one
    Engine::Template NetControllerTemplate;              // a hand
    std::string _activeAvatarID;
    std::map<std::string, Engine::Handle<NetAvatar>> _netAvatars;
    std::set<std::string> _players; // who knows this user's avatar
    bool _avatarVisible = false;
    int NetCounter = 0; // frames that the others haven't seen
    float _secondsUnseen = 0;
    int _posesSinceShown = 0;
    // From the user's floor, where the hands were seen last; at first they hang down.
    Engine::Vector3 _handPositions[2] = {{-0.2f, 0.8f, 0.05f}, {0.2f, 0.8f, 0.05f}};
    Engine::Quaternion _handRotations[2] = {{1, 0, 0, 0}, {1, 0, 0, 0}};
};
