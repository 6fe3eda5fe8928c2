/*
 * Keeps, for each run, who replays which of the room's actions. Bind puts a follower into its
 * receiver's list and points the receiver's slot in ONetList at Replay. An arriving action calls
 * that slot, and Replay hands the values to the first follower that is meant by them. Followers
 * whose owner is gone drop out when FollowersOf next reads their list.
 */
#include "multiuser/bus/AllStateactions.h"

#include "engine/Log.h"
#include "engine/Runtime.h"

#include <algorithm>
#include <map>
#include <string>

using namespace Engine;

namespace {

struct Follower {
    Handle<const Tracked> owner;
    RoomFunction function;
    AllStateactions::SetNetAction replay;

    bool IsMeant(const NetValues& values) const {
        if (function.name.empty())
            return true;
        return std::visit(
            [&](auto wanted) {
                // Kind and content must both match: a function for true isn't meant by the whole
                // number 1, as Find gives null for another kind.
                const auto* found = AllStateactions::Find<decltype(wanted)>(values, function.name);
                return found && *found == wanted;
            },
            function.value);
    }
};

/// Begins afresh with each run.
struct Table : Tracked {
    std::vector<AllStateactions::SetNetAction> receivers =
        std::vector<AllStateactions::SetNetAction>(AllStateactions::SetLoadingScreen + 1);
    std::map<AllStateactions::Receiver, std::vector<Follower>> followers; // who takes all others is the last
};

Table& TheTable() { return *Runtime::Current().Single<Table>(); }

std::vector<Follower>& FollowersOf(AllStateactions::Receiver receiver) {
    std::vector<Follower>& followers = TheTable().followers[receiver];
    std::erase_if(followers, [](const Follower& follower) { return !follower.owner; });
    return followers;
}

void Replay(AllStateactions::Receiver receiver, const NetValues& values) {
    const std::vector<Follower>& followers = FollowersOf(receiver);
    const auto meant =
        std::ranges::find_if(followers, [&](const Follower& follower) { return follower.IsMeant(values); });
    // The copy stays whole when the call binds others and so shifts this list. If nobody follows,
    // the action passes silently.
    if (meant != followers.end())
        AllStateactions::SetNetAction(meant->replay)(values); // which may bring other followers
    else if (!followers.empty())
        AllStateactions::LogRefusal(receiver);
}

} // namespace

std::vector<AllStateactions::SetNetAction>& AllStateactions::ONetList() { return TheTable().receivers; }

void AllStateactions::Bind(const Tracked& owner, Receiver receiver, SetNetAction replay,
                           const RoomFunction& function) {
    std::vector<Follower>& followers = FollowersOf(receiver);
    // A second Bind for the same function takes the place of the first, whoever owned that.
    std::erase_if(followers, [&](const Follower& other) { return other.function == function; });
    // Named functions go before the nameless one, since Replay takes the first that fits and an
    // empty name fits everything.
    const auto others = std::ranges::find_if(
        followers, [](const Follower& follower) { return follower.function.name.empty(); });
    followers.insert(others, {&owner, function, std::move(replay)});
    ONetList()[receiver] = [receiver](const NetValues& values) { Replay(receiver, values); };
}

std::vector<std::pair<AllStateactions::Receiver, RoomFunction>> AllStateactions::Bound() {
    std::vector<std::pair<Receiver, RoomFunction>> bound;
    for (int receiver = 0; receiver < Wire::ReceiverCount; ++receiver) {
        for (const Follower& follower : FollowersOf(Receiver(receiver)))
            bound.emplace_back(Receiver(receiver), follower.function);
    }
    return bound;
}

void AllStateactions::LogRefusal(Receiver receiver) {
    Log::Warning("The room sent an action " + std::to_string(receiver * 100) +
                 " without the values it needs");
}
