#pragma once

#include <memory>

/// What a change of the workspace leads to, and what isn't there yet, as parts that are being loaded. As long
/// as one of these exists, whatever the room does next waits. Copies stand for themselves.
class Arriving {
public:
    Arriving();
    Arriving(const Arriving& other) : _count(other._count) { ++*_count; }
    Arriving& operator=(const Arriving&) { return *this; }
    ~Arriving() { --*_count; }

    static bool IsAnything();

private:
    std::shared_ptr<int> _count; // of all; some go later than the engine's own instances
};
