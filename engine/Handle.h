#pragma once

#include "engine/Require.h"

#include <atomic>
#include <concepts>
#include <cstddef>
#include <type_traits>
#include <utility>

namespace Engine {

/// Whatever others may hold weakly: scene objects, components, managers.
/// It counts as gone from `EndLife` on; its memory stays until no running routine of its own needs it.
class Tracked {
public:
    Tracked();
    virtual ~Tracked();
    Tracked(const Tracked&) = delete;
    Tracked& operator=(const Tracked&) = delete;

    bool IsAlive() const { return _life->alive; }

    /// Ends the life of an object made with `new` and frees it, at the latest when its last pin goes.
    static void Dispose(Tracked* object);

protected:
    /// From here on every handle answers "none".
    void EndLife() { _life->alive = false; }

private:
    template <class T> friend class Handle;
    friend class Pin;

    struct Life {
        std::atomic<int> holders = 1;
        bool alive = true;
    };

    Life* _life;
    int _pins = 0;
    bool _disposed = false;
};

/// Keeps an object's memory, not its life.
class Pin {
public:
    Pin() = default;
    explicit Pin(const Tracked& object);
    Pin(Pin&& other) noexcept : _object(std::exchange(other._object, nullptr)) {}
    Pin& operator=(Pin&& other) noexcept {
        std::swap(_object, other._object);
        return *this;
    }
    ~Pin();

private:
    Tracked* _object = nullptr;
};

/// A weak, checked reference: null from the moment its object is destroyed.
template <class T> class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* object) : _object(object), _life(object ? AsTracked(object)->_life : nullptr) { Hold(); }
    Handle(T& object) : Handle(&object) {}
    template <class U>
        requires(!std::same_as<U, T> && std::convertible_to<U*, T*>)
    Handle(const Handle<U>& other) : Handle(static_cast<T*>(other.Get())) {}
    Handle(const Handle& other) : _object(other._object), _life(other._life) { Hold(); }
    Handle(Handle&& other) noexcept
        : _object(std::exchange(other._object, nullptr)), _life(std::exchange(other._life, nullptr)) {}
    Handle& operator=(Handle other) noexcept {
        std::swap(_object, other._object);
        std::swap(_life, other._life);
        return *this;
    }
    ~Handle() {
        if (_life && _life->holders.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete _life;
    }

    T* Get() const { return _life && _life->alive ? _object : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const {
        T* object = Get();
        Require(object != nullptr, "The object behind a handle still exists");
        return object;
    }
    T& operator*() const { return *operator->(); }

    friend bool operator==(const Handle& a, const Handle& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Handle& a, std::nullptr_t) { return a.Get() == nullptr; }
    friend bool operator==(const Handle& a, const T* b) { return a.Get() == b; }

private:
    static const Tracked* AsTracked(const T* object) {
        if constexpr (std::is_base_of_v<Tracked, T>)
            return object;
        else
            return dynamic_cast<const Tracked*>(object); // an interface of something tracked
    }
    void Hold() const {
        if (_life)
            _life->holders.fetch_add(1, std::memory_order_relaxed);
    }

    T* _object = nullptr;
    Tracked::Life* _life = nullptr;
};

} // namespace Engine
