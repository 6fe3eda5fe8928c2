#pragma once

#include "engine/Handle.h"
#include "engine/Log.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

namespace Engine {

/// One callback. It may be empty, and calling an empty one does nothing. Copies are equal to each other and
/// to nothing else, so what was added somewhere can be found and removed again.
template <class... Args> class Action {
public:
    Action() = default;
    Action(std::nullptr_t) {}
    template <class Function>
        requires(!std::same_as<std::remove_cvref_t<Function>, Action> &&
                 std::is_invocable_v<std::decay_t<Function>&, Args...>)
    Action(Function&& function)
        : _function(std::make_shared<std::function<void(Args...)>>(std::forward<Function>(function))) {}

    explicit operator bool() const { return _function != nullptr; }
    void operator()(Args... args) const {
        if (const auto function = _function) // it may be replaced while it runs
            (*function)(std::forward<Args>(args)...);
    }
    friend bool operator==(const Action&, const Action&) = default;

private:
    std::shared_ptr<std::function<void(Args...)>> _function;
};

/// A list of callbacks, called in the order added, over a snapshot. One that throws is logged; the rest still
/// run.
template <class... Args> class Event {
public:
    /// The same callback can be there twice and then runs twice.
    void Add(Action<Args...> handler) { _handlers.push_back({std::move(handler), nullptr, false}); }
    /// Leaves with its owner, so it may capture `this`.
    template <class Owner> void Add(Owner& owner, Action<Args...> handler) {
        _handlers.push_back({std::move(handler), Handle<const Tracked>(&owner), true});
    }
    /// Takes away the first that is equal.
    void Remove(const Action<Args...>& handler) {
        const auto found = std::find_if(_handlers.begin(), _handlers.end(),
                                        [&](const Entry& entry) { return entry.handler == handler; });
        if (found != _handlers.end())
            _handlers.erase(found);
    }
    /// Takes away all that were added with this owner.
    void RemoveOwner(const Tracked& owner) {
        std::erase_if(_handlers, [&](const Entry& entry) { return entry.owned && entry.owner == &owner; });
    }
    void Clear() { _handlers.clear(); }
    std::size_t Count() const {
        return std::size_t(std::count_if(_handlers.begin(), _handlers.end(),
                                         [](const Entry& entry) { return entry.Lives(); }));
    }

    void operator()(Args... args) const {
        std::erase_if(_handlers, [](const Entry& entry) { return !entry.Lives(); });
        const std::vector<Entry> snapshot = _handlers;
        for (const Entry& entry : snapshot) {
            if (!entry.Lives())
                continue;
            try {
                entry.handler(args...);
            } catch (...) {
                Log::Exception("A callback failed");
            }
        }
    }

private:
    struct Entry {
        Action<Args...> handler;
        Handle<const Tracked> owner;
        bool owned;
        bool Lives() const { return !owned || owner; }
    };
    mutable std::vector<Entry> _handlers;
};

} // namespace Engine
