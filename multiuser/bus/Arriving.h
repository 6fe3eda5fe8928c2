#pragma once

/// What a change of the workspace leads to, and what isn't there yet, as parts that are being loaded. As long
/// as one of these exists, whatever the room does next waits. Copies stand for themselves.
class Arriving {
public:
    Arriving();
    Arriving(const Arriving&) : Arriving() {}
    Arriving& operator=(const Arriving&) { return *this; }
    ~Arriving();

    static bool IsAnything();
};
