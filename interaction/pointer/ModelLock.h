#pragma once

#include <initializer_list>
#include <utility>

/// What users do with the model by their own hands.
enum class ModelControl {
    Interact, // point at its parts, with or without a tool
    Select,
    Turn,
    Move,
    Zoom
};

/// As long as one of these exists, the user can't do what it names. Whoever needs that holds one of his own
/// and drops it: what others hold stays locked.
class ModelLock {
public:
    ModelLock() = default; // holds nothing
    ModelLock(std::initializer_list<ModelControl> controls);
    ModelLock(ModelLock&& other) noexcept : _held(std::exchange(other._held, 0)) {}
    ModelLock& operator=(ModelLock&& other) noexcept {
        std::swap(_held, other._held);
        return *this;
    }
    ~ModelLock();
    static bool IsLocked(ModelControl control);

private:
    void Count(int change) const;

    unsigned _held = 0; // a bit each
};
