#pragma once

#include "engine/Record.h"

#include <chrono>
#include <compare>
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Service {

/// Who answers for what a connection takes: an account, and the address that it is used from. All who come
/// from an address and tell no account answer together.
struct Owner {
    std::string account, address;
    RECORD(Owner, account, address)
    auto operator<=>(const Owner&) const = default;
};

/// One of something that may run out: a connection, a place in a room, a room.
struct Use {
    std::string_view account, address; // of its owner
    bool isKnown = true;               // so far nobody knows whose it is: it answers for itself alone
    bool isNeeded = true;              // right now
    std::chrono::steady_clock::time_point since{}; // when something was last heard of it
};

/// When nothing is left for a newcomer, whoever uses most gives way, counted by account first and then by
/// address: of his, what he doesn't need, and of that what was silent for longest. Who uses no more than
/// `little`, or than the newcomer will, keeps what he needs. Gives its place in the list.
std::optional<std::size_t> WhoGivesWay(const std::vector<Use>& uses, const Use& newcomer, std::size_t little);

} // namespace Service
