#pragma once

#include "multiuser/bus/RoomActions.h"

#include <utility>
#include <vector>

/// What a module without scenes shows, as actions that bring somebody else to the same.
class WorkspaceActions {
public:
    template <class... Values>
    void Add(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
        Add(action.Key(), action.Named(values...));
    }
    void Add(int key, NetValues values) { _all.emplace_back(key, std::move(values)); }

    /// To this player; one without an id stands for all others. What wasn't seen here yet comes on top of it.
    void SendTo(const Player& player) const;

private:
    std::vector<std::pair<int, NetValues>> _all;
};
