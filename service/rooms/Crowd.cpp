#include "service/rooms/Crowd.h"

#include <algorithm>
#include <tuple>
#include <vector>

namespace Service {

void Crowd::LimitThoseOf(const Owner& owner) {
    std::vector<Guests::value_type*> own;
    for (auto& guest : _guests) {
        if (!guest.second.hasEnded && guest.first->BelongsTo() == owner)
            own.push_back(&guest);
    }
    if (own.size() > (owner.account.empty() ? MostOfAddress : MostOfAccount))
        End(**std::ranges::min_element(own, {}, [](const auto* guest) {
            return std::tuple(guest->first->IsInRoom(), guest->second.heard);
        }));
}

bool Crowd::MakeRoom() {
    const auto idlest = std::ranges::min_element(_guests, {}, [](const auto& guest) {
        return std::tuple(guest.second.hasEnded || guest.first->IsInRoom(), guest.second.heard);
    });
    if (idlest == _guests.end() || idlest->second.hasEnded || idlest->first->IsInRoom())
        return false;
    End(*idlest);
    return true;
}

void Crowd::Update(Clock::time_point now) {
    for (auto& guest : _guests) {
        if (!guest.second.hasEnded && !guest.first->IsInRoom() && now - guest.second.heard > LongestWait)
            End(guest);
    }
}

void Crowd::End(Guests::value_type& guest) {
    guest.second.hasEnded = true;
    guest.first->End();
}

} // namespace Service
