#pragma once

#include "multiuser/wire/NetValues.h"

#include <cstdint>
#include <string>
#include <vector>

/// What one action changes in the room. By this, two that were done at the same moment find their order.
struct ActionScope {
    static ActionScope Of(int key, const NetValues& values);

    std::uint64_t changes = 0;  // a bit for each side of the workspace
    std::uint64_t replaces = 0; // those of them that look the same behind it, whatever was there before
    std::uint64_t mayEnd = 0;   // what some of that has been done to before is gone then
    /// Beginnings of ids: "04" is a system, "0411" a part of it. None: all that there is.
    std::vector<std::string> things;
    int toggled =
        0; // the receiver of what changes to and fro, so that two of them lead to the same in any order

    /// Nothing is left of the other one if it comes first.
    bool Covers(const ActionScope& other) const;
    /// In either order they lead to the same.
    bool IsApartFrom(const ActionScope& other) const;
};
