/*
 * Finds which part fills each cell by running lines along x through the middles of the cells and
 * noting where they enter and leave a part's surface. FindParts cuts the box into slabs of layers
 * that run in parallel; for each slab and part, FindCrossings lists the crossings in order and
 * Fill turns them into runs of the part's number. Parts are taken in their order, so a later one
 * overwrites an earlier one. SquaredDistances works on its own, spreading marks through a box of
 * the same layout one axis at a time.
 */
#include "authoring/drawing/pictures/PartCells.h"

#include "authoring/drawing/shapes/Parallel.h"

#include <array>

namespace Drawing {

namespace {

/// Where a line along a row's cells goes through a surface: one way in, the other way out.
struct Crossing {
    int line; // of the slab's rows
    float x;
    int turn;
};

/// Layers that one thread fills.
struct Slab {
    int first, end;
};

Bounds BoundsOf(const Mesh& mesh) {
    Bounds bounds{vec3(1e9f), vec3(-1e9f)};
    for (const vec3& point : mesh.points) {
        bounds.low = glm::min(bounds.low, point);
        bounds.high = glm::max(bounds.high, point);
    }
    return bounds;
}

/// Neighbours share an edge, and have to find the same point on it.
vec3 OnEdge(const Mesh& mesh, uint32_t one, uint32_t other, float height) {
    // The ends are ordered by index and not by the triangle's winding, so both triangles at an
    // edge compute exactly the same floats. With different rounding a line could slip between them
    // and upset the count of turns in Fill.
    const vec3 &from = mesh.points[min(one, other)], &to = mesh.points[max(one, other)];
    return mix(from, to, (height - from.y) / (to.y - from.y));
}

/// The piece of a triangle at this height, which lies above on one side of it and below on the other.
std::array<vec3, 2> CutAt(const Mesh& mesh, const glm::uvec3& triangle, float height) {
    const auto isAbove = [&](int corner) { return mesh.points[triangle[corner % 3]].y > height; };
    int alone = 0;
    // Looks for the corner that has both others on the opposite side. It needs corners on both
    // sides of the height, which the test in FindCrossings ensures.
    while (isAbove(alone) == isAbove(alone + 1) || isAbove(alone) == isAbove(alone + 2))
        ++alone;
    const vec3 next = OnEdge(mesh, triangle[alone], triangle[(alone + 1) % 3], height),
               last = OnEdge(mesh, triangle[alone], triangle[(alone + 2) % 3], height);
    // Swapping the ends keeps the upper side of the triangle on the same hand, whichever corner is
    // alone. The sign of a turn then depends only on which way the surface faces.
    return isAbove(alone) ? std::array{next, last} : std::array{last, next};
}

std::vector<Crossing> FindCrossings(const Mesh& mesh, const CellBox& box, const Slab& slab) {
    std::vector<Crossing> crossings;
    // The first layer whose middle is at or above y: with edge 1 and the floor at 0, y = 2.3 gives
    // ceil(1.8) = 2, whose middle is 2.5. The loops below reach one further at both ends against
    // rounding, and the exact tests inside them decide.
    const auto layerAfter = [&](float y) { return int(std::ceil((y - box.room.low.y) / box.edge - 0.5f)); };
    const auto rowAfter = [&](float z) { return int(std::ceil((box.room.high.z - z) / box.edge - 0.5f)); };
    for (const glm::uvec3& triangle : mesh.triangles) {
        const float a = mesh.points[triangle.x].y, b = mesh.points[triangle.y].y,
                    c = mesh.points[triangle.z].y;
        const float low = min(a, min(b, c)), high = max(a, max(b, c));
        const int end = min(layerAfter(high) + 1, slab.end);
        for (int layer = max(layerAfter(low) - 1, slab.first); layer < end; ++layer) {
            const float height = box.MiddleOf({0, 0, layer}).y;
            // A corner right at the height counts as below, just as in CutAt. Level triangles drop
            // out here.
            if (low > height || high <= height)
                continue;
            const auto [from, to] = CutAt(mesh, triangle, height);
            const int lastRow = min(rowAfter(min(from.z, to.z)) + 1, box.size.y);
            for (int row = max(rowAfter(max(from.z, to.z)) - 1, 0); row < lastRow; ++row) {
                const float z = box.MiddleOf({0, row, 0}).z;
                // Half open again, so a line through the joint of two pieces isn't counted twice,
                // and the division below can't be by zero.
                if ((from.z > z) != (to.z > z))
                    crossings.push_back({(layer - slab.first) * box.size.y + row,
                                         mix(from.x, to.x, (z - from.z) / (to.z - from.z)),
                                         from.z > z ? 1 : -1});
            }
        }
    }
    std::ranges::sort(crossings, [](const Crossing& one, const Crossing& other) {
        return one.line != other.line ? one.line < other.line : one.x < other.x;
    });
    return crossings;
}

void Fill(std::vector<std::uint16_t>& cells, const CellBox& box, const Slab& slab,
          const std::vector<Crossing>& crossings, std::uint16_t number) {
    const auto columnAfter = [&](float x) {
        return clamp(int(std::ceil((x - box.room.low.x) / box.edge - 0.5f)), 0, box.size.x);
    };
    int turns = 0;
    for (std::size_t i = 0; i + 1 < crossings.size(); ++i) {
        const Crossing &here = crossings[i], &next = crossings[i + 1];
        // Turns add up along a line and start afresh on the next. Surfaces of one mesh that
        // overlap, with turns 1, 1, -1, -1, give 1, 2, 1, 0, so the space between them is filled
        // throughout.
        turns = here.line == next.line ? turns + here.turn : 0;
        if (turns == 0)
            continue;
        // The line's number may exceed the rows of a layer: IndexOf then runs on into the slab's
        // following layers, which is how FindCrossings numbered it.
        const auto line = cells.begin() + std::ptrdiff_t(box.IndexOf({0, here.line, slab.first}));
        std::fill(line + columnAfter(here.x), line + columnAfter(next.x), number);
    }
}

} // namespace

CellBox::CellBox(const Bounds& room, float edge) : room(room), edge(edge) {
    const vec3 extent = (room.high - room.low) / edge;
    // Rounded, as a room of whole cells may come out as 2.9999 edges after the division.
    size = glm::ivec3(glm::round(vec3(extent.x, extent.z, extent.y)));
}

vec3 CellBox::MiddleOf(glm::ivec3 at) const {
    const vec3 way = (vec3(at) + 0.5f) * edge;
    return {room.low.x + way.x, room.low.y + way.z, room.high.z - way.y};
}

glm::ivec3 CellBox::CellAt(vec3 p) const {
    const vec3 way(p.x - room.low.x, room.high.z - p.z, p.y - room.low.y);
    // The reverse of MiddleOf, except that points outside the room get the nearest cell at its
    // border.
    return glm::clamp(glm::ivec3(glm::floor(way / edge)), glm::ivec3(0), size - 1);
}

std::vector<std::uint16_t> FindParts(const Parts& parts, const CellBox& box) {
    constexpr int SlabHeight = 8;
    std::vector<Bounds> bounds(parts.size());
    Parallel(int(parts.size()),
             [&](int i) { bounds[std::size_t(i)] = BoundsOf(parts[std::size_t(i)].mesh); });
    std::vector<std::uint16_t> cells(box.Count());
    Parallel((box.size.z + SlabHeight - 1) / SlabHeight, [&](int i) {
        const Slab slab{i * SlabHeight, min((i + 1) * SlabHeight, box.size.z)};
        Bounds room = box.room;
        // Half an edge of margin below the slab and above it. Slabs share no layers, so threads
        // can write to `cells` without a lock.
        room.low.y = box.MiddleOf({0, 0, slab.first}).y - box.edge;
        room.high.y = box.MiddleOf({0, 0, slab.end}).y;
        for (std::size_t part = 0; part < parts.size(); ++part) {
            if (Touch(bounds[part], room))
                Fill(cells, box, slab, FindCrossings(parts[part].mesh, box, slab), std::uint16_t(part + 1));
        }
    });
    return cells;
}

std::vector<std::uint8_t> SquaredDistances(const std::vector<std::uint8_t>& isMarked, const CellBox& box,
                                           int reach) {
    // This has to fit in a byte, so `reach` can be 15 at most: 15 * 15 + 1 = 226.
    const int most = reach * reach + 1;
    std::vector<std::uint8_t> nearest(isMarked.size()), before;
    std::ranges::transform(isMarked, nearest.begin(), [&](bool is) { return std::uint8_t(is ? 0 : most); });
    const glm::ivec3 size = box.size;
    for (int axis = 0; axis < 3; ++axis) {
        // Each pass adds the square along one axis to the results of the last: a mark 1, 2 and 2
        // cells away gives 1, then 5, then 9. Reading from a copy keeps a pass from using its own
        // results, and lets threads look into layers that others are writing.
        before = nearest;
        const std::ptrdiff_t step = axis == 0 ? 1 : axis == 1 ? size.x : std::ptrdiff_t(size.x) * size.y;
        Parallel(size.z, [&](int layer) {
            std::size_t index = box.IndexOf({0, 0, layer});
            for (glm::ivec3 at(0, 0, layer); at.y < size.y; ++at.y) {
                for (at.x = 0; at.x < size.x; ++at.x, ++index) {
                    int least = before[index];
                    for (int i = max(-reach, -at[axis]); i <= min(reach, size[axis] - 1 - at[axis]); ++i)
                        least = min(least, before[std::size_t(std::ptrdiff_t(index) + i * step)] + i * i);
                    nearest[index] = std::uint8_t(least);
                }
            }
        });
    }
    return nearest;
}

} // namespace Drawing
