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
        return std::visit(
            [&](auto wanted) {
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
    std::map<AllStateactions::Receiver, std::vector<Follower>> functions; // of those that have several
};

Table& TheTable() { return *Runtime::Current().Single<Table>(); }

void ReplayFunction(AllStateactions::Receiver receiver, const NetValues& values) {
    std::vector<Follower>& followers = TheTable().functions[receiver];
    std::erase_if(followers, [](const Follower& follower) { return !follower.owner; });
    const auto meant =
        std::ranges::find_if(followers, [&](const Follower& follower) { return follower.IsMeant(values); });
    if (meant != followers.end())
        AllStateactions::SetNetAction(meant->replay)(values); // which may bring other followers
    else if (!followers.empty())
        AllStateactions::LogRefusal(receiver);
}

} // namespace

std::vector<AllStateactions::SetNetAction>& AllStateactions::ONetList() { return TheTable().receivers; }

void AllStateactions::Bind(const Tracked& owner, Receiver receiver, SetNetAction replay,
                           const RoomFunction& function) {
    if (function.name.empty()) {
        ONetList()[receiver] = [owner = Handle(&owner), replay](const NetValues& values) {
            if (owner)
                replay(values);
        };
        return;
    }
    std::vector<Follower>& followers = TheTable().functions[receiver];
    std::erase_if(followers, [&](const Follower& other) { return other.function == function; });
    followers.push_back({&owner, function, std::move(replay)});
    ONetList()[receiver] = [receiver](const NetValues& values) { ReplayFunction(receiver, values); };
}

void AllStateactions::LogRefusal(Receiver receiver) {
    Log::Warning("The room sent an action " + std::to_string(receiver * 100) +
                 " without the values it needs");
}
