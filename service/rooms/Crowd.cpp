/*
 * Notes when each connection was last heard, and ends those that must give way to a newcomer or
 * have been silent too long outside a room. Ended ones stay in `_guests`, marked, until `Remove`.
 */
#include "service/rooms/Crowd.h"

#include <vector>

namespace Service {

bool Crowd::MakeRoom(const std::string& address) {
    constexpr std::size_t Little = 4; // two devices, each with a voice
    std::vector<Use> connections;
    std::vector<Guests::value_type*> guests;
    for (auto& guest : _guests) {
        if (guest.second.hasEnded)
            continue;
        const Owner& owner = guest.first->BelongsTo();
        connections.push_back({.account = owner.account,
                               .address = guest.second.address,
                               .isKnown = owner != Owner(),
                               .isNeeded = guest.first->IsInRoom(),
                               .since = guest.second.heard});
        guests.push_back(&guest);
    }
    // `guests` is filled in step with `connections`, so the index fits both. The newcomer counts
    // as unknown, since only its address is given.
    const std::optional<std::size_t> first =
        WhoGivesWay(connections, {.address = address, .isKnown = false}, Little);
    if (first)
        End(*guests[*first]);
    return first.has_value();
}

void Crowd::Update(Clock::time_point now) {
    for (auto& guest : _guests) {
        if (!guest.second.hasEnded && !guest.first->IsInRoom() && now - guest.second.heard > LongestWait)
            End(guest);
    }
}

void Crowd::End(Guests::value_type& guest) {
    // Marked so that neither `MakeRoom` nor `Update` picks it a second time.
    guest.second.hasEnded = true;
    guest.first->End();
}

} // namespace Service
