/*
 * Turns a distance formula, negative inside, into a triangle mesh. Polygonise lays a grid over the
 * bounds, cuts it into blocks, skips those that the surface cannot reach and hands the others to
 * Parallel. A Block works in three passes whose order matters: it measures the corners, puts a
 * point into each crossed cell, then joins the points around each crossed edge. Weld finally
 * merges the points that neighbouring blocks both found.
 */
#include "authoring/drawing/shapes/Polygoniser.h"

#include "authoring/drawing/shapes/Parallel.h"

#include <cstdint>
#include <memory>
#include <unordered_map>

namespace Drawing {

namespace {

using glm::ivec3;

constexpr int BlockSize = 16;
// Blocks overlap by one cell, so that neighbours find the same points along their border.
constexpr int Cells = BlockSize + 1, Corners = BlockSize + 2;

struct Grid {
    const Shape& shape;
    vec3 origin;
    float cell, excess;

    /// Whether the surface stays further away than so many cells from where the shape has this value.
    bool IsFar(float value, float cells) const { return std::abs(value) > cells * cell * excess; }
};

int Index(ivec3 at, int size) { return (at.z * size + at.y) * size + at.x; }

void ForEach(int size, const auto& visit) {
    for (int z = 0; z < size; ++z)
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x)
                visit(ivec3(x, y, z));
}

// Bit 0 is x, bit 1 is y and bit 2 is z: corner 6 lies at (0, 1, 1).
ivec3 CornerOfCell(int index) { return {index & 1, index >> 1 & 1, index >> 2}; }

/// The middle of where the surface crosses a cell's edges.
vec3 MiddleOfCrossings(const float (&values)[8]) {
    // At least one edge must be crossed, or the end divides by zero. AddPoint sees to it by
    // leaving out cells whose corners all lie on one side.
    vec3 sum(0);
    int count = 0;
    for (int from = 0; from < 8; ++from) {
        for (int axis = 1; axis < 8; axis <<= 1) {
            const int to = from | axis;
            if (to == from || (values[from] < 0) == (values[to] < 0))
                continue;
            // The values count as linear along the edge: -1 and 3 cross at -1 / (-1 - 3) = 0.25 of
            // the way.
            const float part = values[from] / (values[from] - values[to]);
            sum += mix(vec3(CornerOfCell(from)), vec3(CornerOfCell(to)), part);
            ++count;
        }
    }
    return sum / float(count);
}

/// A piece of the surface: one point in each cell that it crosses, one square around each edge.
class Block {
public:
    // Begins one corner before `first`, so that the squares around the first edges find the cells
    // before them. The first block covers cells -1 to 15 along an axis, its neighbour 15 to 31.
    Block(const Grid& grid, ivec3 first) : _grid(grid), _first(first - 1) {
        ForEach(Corners / Part, [&](ivec3 part) { Measure(part * Part); });
        ForEach(Cells, [&](ivec3 cell) { AddPoint(cell); });
        ForEach(BlockSize, [&](ivec3 at) { AddSquares(at + 1); });
    }

    Mesh mesh;
    std::vector<ivec3> cells; // of the mesh's points, counted in the whole grid

private:
    static constexpr int Part = 3; // corners along its side, so that one is its middle

    vec3 Place(vec3 at) const { return _grid.origin + (vec3(_first) + at) * _grid.cell; }

    /// Where the surface is far from a part and all corners around it, only the side counts.
    void Measure(ivec3 first) {
        const ivec3 middle = first + 1;
        const float there = _grid.shape(Place(vec3(middle)));
        // From the middle, the furthest corner joined by an edge to this part is sqrt(6) cells
        // away. If the surface is further off, no crossed edge ends here, so the copied value
        // never enters an interpolation.
        const bool isFar = _grid.IsFar(there, length(vec3(2, 1, 1)));
        ForEach(Part, [&](ivec3 at) {
            _values[Index(first + at, Corners)] =
                isFar || at == ivec3(1) ? there : _grid.shape(Place(vec3(first + at)));
        });
    }

    void AddPoint(ivec3 cell) {
        float values[8];
        int inside = 0;
        for (int i = 0; i < 8; ++i) {
            values[i] = _values[Index(cell + CornerOfCell(i), Corners)];
            inside += values[i] < 0;
        }
        if (inside == 0 || inside == 8)
            return;
        _points[Index(cell, Cells)] = uint32_t(mesh.points.size());
        cells.push_back(_first + cell);
        PutOnSurface(Place(vec3(cell) + MiddleOfCrossings(values)));
    }

    void PutOnSurface(vec3 p) {
        const float half = _grid.cell / 2;
        vec3 slope;
        for (int axis = 0; axis < 3; ++axis) {
            vec3 step(0);
            step[axis] = half;
            slope[axis] = (_grid.shape(p + step) - _grid.shape(p - step)) / _grid.cell;
        }
        const float steepness = length(slope);
        const vec3 normal = steepness > 0 ? slope / steepness : vec3(0, 1, 0);
        // Dividing by the steepness turns the formula's value into a length. The lower limit and
        // the clamp keep a flat place from throwing the point more than half a cell away.
        const float height = _grid.shape(p) / max(steepness, 0.3f);
        mesh.points.push_back(p - normal * clamp(height, -half, half));
        mesh.normals.push_back(normal);
    }

    void AddSquares(ivec3 at) {
        const bool isInside = _values[Index(at, Corners)] < 0;
        for (int axis = 0; axis < 3; ++axis) {
            ivec3 along(0), left(0), below(0);
            along[axis] = left[(axis + 1) % 3] = below[(axis + 2) % 3] = 1;
            if (isInside == (_values[Index(at + along, Corners)] < 0))
                continue;
            const auto point = [&](ivec3 cell) { return _points[Index(cell, Cells)]; };
            // The four cells around the edge, in turn, so that the triangles face along it when
            // its start is inside. Otherwise b and d change places, and they still face outwards.
            const uint32_t a = point(at - left - below), c = point(at);
            uint32_t b = point(at - below), d = point(at - left);
            if (!isInside)
                std::swap(b, d);
            mesh.triangles.push_back({a, b, c});
            mesh.triangles.push_back({a, c, d});
        }
    }

    const Grid& _grid;
    ivec3 _first;
    float _values[Corners * Corners * Corners];
    // Filled only for crossed cells. AddSquares reads it only around a crossed edge, where all
    // four cells are crossed too.
    uint32_t _points[Cells * Cells * Cells];
};

Mesh Weld(const std::vector<std::unique_ptr<Block>>& blocks) {
    Mesh all;
    std::unordered_map<uint64_t, uint32_t> known;
    for (const auto& block : blocks) {
        if (!block)
            continue;
        std::vector<uint32_t> places;
        for (size_t i = 0; i < block->cells.size(); ++i) {
            const ivec3 cell = block->cells[i] + 1; // the first ones count from -1
            // Each axis has 20 bits, so cell numbers must stay below 2^20 or different cells would
            // share a key.
            const uint64_t key = uint64_t(cell.z) << 40 | uint64_t(cell.y) << 20 | uint64_t(cell.x);
            const auto [found, isNew] = known.try_emplace(key, uint32_t(all.points.size()));
            if (isNew) {
                all.points.push_back(block->mesh.points[i]);
                all.normals.push_back(block->mesh.normals[i]);
            }
            places.push_back(found->second);
        }
        for (const glm::uvec3& t : block->mesh.triangles)
            all.triangles.push_back({places[t.x], places[t.y], places[t.z]});
    }
    return all;
}

} // namespace

Mesh Polygonise(const Shape& shape, const Bounds& bounds, float cell, float excess) {
    const Grid grid{shape, bounds.low, cell, excess};
    const ivec3 corners = ivec3(glm::ceil((bounds.high - bounds.low) / cell)) + 1;
    const ivec3 count = (corners + BlockSize - 1) / BlockSize;
    // From a block's middle its furthest corner lies 9 cells off along each axis; 9.5 leaves half
    // a cell to spare.
    const float reach = (BlockSize / 2.0f + 1.5f) * std::sqrt(3.0f); // in cells

    std::vector<std::unique_ptr<Block>> blocks(count.x * count.y * count.z);
    Parallel(int(blocks.size()), [&](int i) {
        const ivec3 first = ivec3(i % count.x, i / count.x % count.y, i / count.x / count.y) * BlockSize;
        const vec3 middle = bounds.low + (vec3(first) + BlockSize / 2.0f) * cell;
        // Skipped blocks stay null, which Weld passes over.
        if (!grid.IsFar(shape(middle), reach))
            blocks[i] = std::make_unique<Block>(grid, first);
    });
    return Weld(blocks);
}

} // namespace Drawing
