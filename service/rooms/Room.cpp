/*
 * Keeps the members of one room in order of entry and decides what a change does to them. Changes
 * come in through Apply, which treats a known person in its switch and hands a stranger to Create
 * or Join; these check first and alter afterwards. A single member goes by way of Remove, so that
 * the host's going can end the rights of the others. The const methods derive roles, the speaker
 * and what others see from the same list.
 */
#include "service/rooms/Room.h"

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <optional>

namespace Service {

using Wire::Refusal;

Refusal Room::Apply(const Change& change) {
    const auto found = std::ranges::find_if(
        _members, [&](const Member& member) { return member.player.userId == change.player.userId; });
    const bool isKnown = found != _members.end();
    // A host whose creation arrives twice is in already, so he goes on to the switch instead of
    // being told NameTaken. HostId is asked only for a known member, since it throws in a room
    // that was never created.
    if (change.kind == Change::Kind::Create && !(isKnown && HostId() == change.player.userId))
        return Create(change);
    if (change.kind == Change::Kind::Join && !isKnown)
        return Join(change);
    if (change.kind == Change::Kind::End && !_members.empty() && HostId() == change.player.userId)
        _members.clear(); // he himself may have gone
    // The clearing above leaves `found` dangling, so an empty room has to return here before it is
    // used.
    if (!isKnown || _members.empty())
        return Refusal::None;

    Wire::Player& player = found->player;
    switch (change.kind) {
    // He still has his entry, so neither the password nor the number of places is looked at again.
    case Change::Kind::Create:
    case Change::Kind::Join: // he is back, with the rights that he had
        found->isLost = false;
        found->server = change.server;
        [[fallthrough]];
    case Change::Kind::Describe:
        player.name = FreeName(change.player, player.name);
        player.properties = change.player.properties;
        found->owner = change.owner;
        if (player.userId == HostId())
            _madeBy = change.owner;
        break;
    case Change::Kind::Allow:
        player.mayAct = change.player.mayAct;
        player.mayTalk = change.player.mayTalk;
        break;
    case Change::Kind::Lose:
        found->isLost = found->isLost || found->server == change.server; // else he is back elsewhere
        break;
    case Change::Kind::Leave:
        // A late farewell from the server he was on before must not take the place that he has by
        // another one.
        if (found->server == change.server)
            Remove(found);
        break;
    case Change::Kind::GiveUp:
        // He may have come back since this was asked for.
        if (found->isLost)
            Remove(found);
        break;
    case Change::Kind::Expel:
        Remove(found);
        break;
    case Change::Kind::End:
        break;
    }
    return Refusal::None;
}

Refusal Room::Create(const Change& change) {
    if (!_members.empty())
        return Refusal::NameTaken;
    _info = change.room;
    _info.properties[Wire::HostIdProperty] = change.player.userId;
    _info.properties[Wire::PasswordProperty] = change.password;
    // Present appends the ids of the lost to this property, so a value given at creation would
    // stand before them.
    _info.properties.erase(Wire::AwayProperty);
    _madeBy = change.owner;
    _members.push_back({.player = change.player, .server = change.server, .owner = change.owner});
    return Refusal::None;
}

Refusal Room::Join(const Change& change) {
    if (_members.empty())
        return Refusal::NoRoom;
    if (_info.properties.at(Wire::PasswordProperty) != change.password)
        return Refusal::WrongPassword;
    if (!HasPlaceFor(change.owner))
        return Refusal::Full;
    // HasPlaceFor has just held, so in a full room somebody gives way and the iterator isn't the
    // end, which Remove couldn't erase.
    if (_members.size() >= std::size_t(_info.mostPlayers))
        Remove(GivesWayTo(change.owner));
    _members.push_back({.player = change.player, .server = change.server, .owner = change.owner});
    // His own entry is in the list by now, but FreeName passes over the same userId.
    _members.back().player.name = FreeName(change.player);
    return Refusal::None;
}

/// Of two with the same name, the later one gets a number, and keeps it when the other one has gone.
std::string Room::FreeName(const Wire::Player& player, const std::string& present) const {
    const std::string numbered = player.name + " ";
    // Who is `Ann 2` and still calls himself `Ann` stays `Ann 2`, even when `Ann` is free.
    if (present.starts_with(numbered) &&
        present.find_first_not_of("0123456789", numbered.size()) == std::string::npos)
        return present;
    const auto isTaken = [&](const std::string& name) {
        return std::ranges::any_of(_members, [&](const Member& other) {
            return !other.isLost && other.player.name == name && other.player.userId != player.userId;
        });
    };
    std::string name = player.name;
    // With `Ann` and `Ann 2` taken it tries both and ends at `Ann 3`. An empty name stays empty,
    // however many have none.
    for (int number = 2; !name.empty() && isTaken(name); ++number)
        name = numbered + std::to_string(number);
    return name;
}

/// Nobody takes all of them. The host's is his own.
std::vector<Room::Member>::const_iterator Room::GivesWayTo(const Owner& newcomer) const {
    constexpr std::size_t Little = 1;
    std::vector<Use> places;
    std::vector<std::vector<Member>::const_iterator> members;
    for (auto member = _members.begin(); member != _members.end(); ++member) {
        if (RoleOf(*member) == Wire::Role::Host)
            continue;
        // The order of entry stands in for a time: of guest, host and guest, the two guests get 0
        // s and 1 s. The host takes no number, so `places` and `members` have the same index.
        const std::chrono::steady_clock::time_point entry(std::chrono::seconds(members.size()));
        places.push_back(
            {.account = member->owner.account, .address = member->owner.address, .since = entry});
        members.push_back(member);
    }
    const std::optional<std::size_t> place =
        WhoGivesWay(places, {.account = newcomer.account, .address = newcomer.address}, Little);
    return place ? members[*place] : _members.end();
}

bool Room::HasPlaceFor(const Owner& newcomer) const {
    return _members.size() < std::size_t(_info.mostPlayers) || GivesWayTo(newcomer) != _members.end();
}

void Room::Remove(std::vector<Member>::const_iterator member) {
    // Asked before the erasure, after which the iterator isn't valid any more.
    const bool isHost = RoleOf(*member) == Wire::Role::Host;
    _members.erase(member);
    const auto headsets = _info.properties.find(Wire::HeadsetsProperty);
    if (!isHost || headsets == _info.properties.end() || headsets->second != "True")
        return;
    for (Member& other : _members) // there, nobody acts without him
        other.player.mayAct = false;
}

const Room::Member* Room::Find(std::string_view userId) const {
    const auto found =
        std::ranges::find_if(_members, [&](const Member& member) { return member.player.userId == userId; });
    return found == _members.end() ? nullptr : &*found;
}

Wire::Role Room::RoleOf(const Member& member) const {
    if (member.player.userId == HostId())
        return Wire::Role::Host;
    return member.player.mayAct ? Wire::Role::MemberWithRights : Wire::Role::Member;
}

std::string Room::MasterClient(const std::string& asking) const {
    std::string master;
    for (const Member& member : _members) {
        // When A asks, and A, B without rights and C with rights are present, it goes from A past
        // B to C. The host replaces whoever stands there, and gives way to a later member with
        // rights only when he asks himself.
        const bool isNext = master.empty() || (master == asking && member.player.mayAct);
        if (!member.isLost && (isNext || RoleOf(member) == Wire::Role::Host))
            master = member.player.userId;
    }
    return master;
}

Wire::RoomInfo Room::Info() const {
    Wire::RoomInfo info = _info;
    info.players = std::int32_t(std::ranges::count(_members, false, &Member::isLost));
    return info;
}

Wire::PresentRoom Room::Present() const {
    Wire::PresentRoom present{.room = Info(), .masterClient = MasterClient()};
    for (const Member& member : _members) {
        if (!member.isLost) {
            present.players.push_back(member.player);
            continue;
        }
        // The ids are joined by spaces. Without anybody lost the property isn't there at all.
        std::string& away = present.room.properties[Wire::AwayProperty];
        away += (away.empty() ? "" : " ") + member.player.userId;
    }
    return present;
}

} // namespace Service
