#pragma once

#include "multiuser/wire/ActionKeys.h"
#include "multiuser/wire/RoomMessages.h"
#include "service/rooms/Shares.h"

#include <string>
#include <string_view>
#include <vector>

namespace Service {

/// A wish for a room. It may arrive twice, so the second time changes nothing.
struct Change {
    enum class Kind {
        Create, // with `room` and `password`
        Join,   // with `password`
        Describe,
        Allow, // whether the player may act, and talk
        Lose,  // his connection; his place is kept
        Leave,
        GiveUp, // his place, if he is still lost
        End,    // of the whole room that is this host's
        Expel   // whoever fills the lines of others
    };
    Kind kind = Kind::Leave;
    Wire::Player player;  // whom it concerns
    std::string password; // its digest
    Wire::RoomInfo room;
    std::string server; // which has his connection
    Owner owner;        // of it
    RECORD(Change, kind, player, password, room, server, owner)
};

/// The rules of one room. Without players it doesn't exist.
class Room {
public:
    struct Member {
        Wire::Player player;
        bool isLost = false;
        std::string server; // which has his connection, or had it last
        Owner owner;
        RECORD(Member, player, isLost, server, owner)
    };

    /// Nothing has changed when it refuses.
    Wire::Refusal Apply(const Change& change);

    const std::vector<Member>& Members() const { return _members; } // in order of entry
    /// Null when he isn't in it.
    const Member* Find(std::string_view userId) const;
    Wire::Role RoleOf(const Member& member) const;
    bool MayTalk(const Member& member) const {
        return member.player.mayTalk || RoleOf(member) == Wire::Role::Host;
    }
    /// Also when somebody gives his up for it.
    bool HasPlaceFor(const Owner& newcomer) const;
    /// Of whoever has made it, also when he has gone.
    const Owner& MadeBy() const { return _madeBy; }
    const std::string& HostId() const { return _info.properties.at(Wire::HostIdProperty); }
    /// The host, or who of those present has been here longest. Empty when all are lost. To somebody who
    /// asks, another one speaks for the room, if he may.
    std::string MasterClient(const std::string& asking = "") const;

    /// Both without those who are lost, whose ids `Present` tells all the same.
    Wire::RoomInfo Info() const;
    Wire::PresentRoom Present() const;

    RECORD(Room, _info, _members, _madeBy)

private:
    Wire::Refusal Create(const Change& change);
    Wire::Refusal Join(const Change& change);
    std::string FreeName(const Wire::Player& player, const std::string& present = {}) const;
    std::vector<Member>::const_iterator GivesWayTo(const Owner& newcomer) const;
    void Remove(std::vector<Member>::const_iterator member);

    Wire::RoomInfo _info;
    std::vector<Member> _members;
    Owner _madeBy;
};

} // namespace Service
