#pragma once

#include "engine/Math.h"

#include <array>

namespace Engine {

/// Leaves everything outside an area of the bound target as it is, and outside the scissors around these.
class Scissors {
public:
    explicit Scissors(const Rect& pixels);
    ~Scissors();
    Scissors(const Scissors&) = delete;

private:
    std::array<int, 4> _before{};
    bool _areWithin;
};

/// Of the bound target, in pixels.
Rect PixelsOfShare(const Rect& share);

} // namespace Engine
