#pragma once

#include "authoring/drawing/body/Part.h"

#include <cstdint>

namespace Drawing {

/// A box of equal cubes in the order in which scanners store them: columns run to the body's left, rows from
/// the front to the back and layers upwards.
struct CellBox {
    Bounds room;
    float edge;
    glm::ivec3 size; // columns, rows and layers

    CellBox(const Bounds& room, float edge);

    std::size_t Count() const { return std::size_t(size.x) * std::size_t(size.y) * std::size_t(size.z); }
    std::size_t IndexOf(glm::ivec3 at) const {
        return (std::size_t(at.z) * std::size_t(size.y) + std::size_t(at.y)) * std::size_t(size.x) +
               std::size_t(at.x);
    }
    vec3 MiddleOf(glm::ivec3 at) const;
    glm::ivec3 CellAt(vec3 p) const;
};

/// For each cell the number of the last part that holds its middle, counted from 1; 0 where there is none.
std::vector<std::uint16_t> FindParts(const Parts& parts, const CellBox& box);

/// For each cell how far it is to the next marked one, squared and in edges. Beyond `reach` it's the square
/// of that and 1 more.
std::vector<std::uint8_t> SquaredDistances(const std::vector<std::uint8_t>& isMarked, const CellBox& box,
                                           int reach);

} // namespace Drawing
