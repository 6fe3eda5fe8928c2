#pragma once

#include "engine/Handle.h"

#include <concepts>
#include <cstddef>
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
    Action(Function&& function) : _function(Share(std::forward<Function>(function))) {}

    explicit operator bool() const { return _function != nullptr; }
    void operator()(Args... args) const {
        if (const auto function = _function) // it may be replaced while it runs
            (*function)(std::forward<Args>(args)...);
    }
    friend bool operator==(const Action&, const Action&) = default;

private:
    template <class...> friend class Event;
    using Function = std::function<void(Args...)>;

    // Compiled once, not for each function.
    static std::shared_ptr<Function> Share(Function function) {
        return std::make_shared<Function>(std::move(function));
    }

    std::shared_ptr<Function> _function;
};

/// The functions behind an event's callbacks, whatever they take. Hundreds of sources use events; this part
/// of them is compiled once.
class Handlers {
public:
    using Function = std::shared_ptr<void>;

    Handlers();
    Handlers(const Handlers&);
    Handlers(Handlers&&) noexcept;
    Handlers& operator=(const Handlers&);
    Handlers& operator=(Handlers&&) noexcept;
    ~Handlers();

    void Add(Function function);
    void Add(Function function, const Tracked& owner);
    void Remove(const Function& function);
    void RemoveOwner(const Tracked& owner);
    void Clear();
    std::size_t Count() const;
    /// Hands each function to `call`.
    void Call(const std::function<void(void*)>& call) const;

private:
    struct Entry {
        Function function;
        Handle<const Tracked> owner;
        bool owned;
        bool Lives() const { return !owned || owner; }
    };
    mutable std::vector<Entry> _entries;
};

/// A list of callbacks, called in the order added, over a snapshot. One that throws is logged; the rest still
/// run.
template <class... Args> class Event {
public:
    /// The same callback can be there twice and then runs twice.
    void Add(Action<Args...> handler) { _handlers.Add(std::move(handler._function)); }
    /// Leaves with its owner, so it may capture `this`.
    template <class Owner> void Add(Owner& owner, Action<Args...> handler) {
        _handlers.Add(std::move(handler._function), owner);
    }
    /// Takes away the first that is equal.
    void Remove(const Action<Args...>& handler) { _handlers.Remove(handler._function); }
    /// Takes away all that were added with this owner.
    void RemoveOwner(const Tracked& owner) { _handlers.RemoveOwner(owner); }
    void Clear() { _handlers.Clear(); }
    std::size_t Count() const { return _handlers.Count(); }

    void operator()(Args... args) const {
        const auto call = [&](void* function) {
            (*static_cast<const std::function<void(Args...)>*>(function))(args...);
        };
        _handlers.Call(std::ref(call));
    }

private:
    Handlers _handlers;
};

} // namespace Engine
