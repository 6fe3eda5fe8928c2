#pragma once

#include "engine/Event.h"
#include "multiuser/wire/ActionKeys.h"
#include "multiuser/wire/NetValues.h"

#include <cstdint>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

/// What of several things a receiver is to do, as a value tells that is always the same.
struct RoomFunction {
    std::string_view name; // empty: the only one, or whatever no other function is meant by
    std::variant<bool, std::int32_t> value;
    friend bool operator==(const RoomFunction&, const RoomFunction&) = default;
};

/// Replays what others in the room have done.
class AllStateactions {
public:
    using Receiver = Wire::Receiver;
    using enum Wire::Receiver;
    static constexpr int KeysPerReceiver = Wire::KeysPerReceiver;
    using SetNetAction = Engine::Action<const NetValues&>;
    /// All 101. One without a target does nothing.
    static std::vector<SetNetAction>& ONetList();

    /// Until `owner` is gone. `FollowAction` is the way for actions that always bring the same values; this
    /// one asks for each with `Find`.
    static void Bind(const Engine::Tracked& owner, Receiver receiver, SetNetAction replay,
                     const RoomFunction& function = {});
    /// Who follows the room now, and in which of a receiver's things.
    static std::vector<std::pair<Receiver, RoomFunction>> Bound();
    /// Null for one that is missing or of another kind. `NetValue::As` tells which pointer it is.
    template <class T> static auto Find(const NetValues& values, std::string_view name) {
        static const NetValue None;
        const auto found = values.find(name);
        return (found != values.end() ? found->second : None).template As<T>();
    }

    static void LogRefusal(Receiver receiver);
};
