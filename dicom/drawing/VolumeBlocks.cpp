/*
 * Keeps the lowest and highest value of each block of a volume and derives how far each block is
 * from one with something to see. Layers are added in any order, also in separate objects that Add
 * then merges, as only minima and maxima are kept. Distances can be asked for again with another
 * visibility without going through the values anew. Neighbouring blocks overlap by one value on
 * each side, because a place between two values is mixed from both.
 */
#include "dicom/drawing/VolumeBlocks.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace Engine;

namespace {

// Rounds up, so a last block may be partly empty: 100 values in blocks of 16 make 7.
int BlocksIn(int length, int size) { return (length + size - 1) / size; }

/// Lowers each distance to what it is by way of the neighbours before it, or behind it.
void Spread(std::vector<std::uint8_t>& distances, int width, int height, int depth, int direction) {
    const auto at = [&](int x, int y, int z) -> std::uint8_t& {
        return distances[std::size_t(x) + std::size_t(width) * (std::size_t(y) + std::size_t(height) * z)];
    };
    const auto along = [direction](int i, int count) { return direction > 0 ? i : count - 1 - i; };
    for (int k = 0; k < depth; ++k) {
        for (int j = 0; j < height; ++j) {
            for (int i = 0; i < width; ++i) {
                const int x = along(i, width), y = along(j, height), z = along(k, depth);
                std::uint8_t& distance = at(x, y, z);
                if (distance == 0)
                    continue;
                int nearest = distance;
                // Number 13 would be the block itself; those below it lie in an earlier layer, row
                // or column. Diagonal steps count as one. A row of 255 255 0 255 255 becomes 255
                // 255 0 1 2 on the way forward and 2 1 0 1 2 on the way back, so both passes are
                // needed. As `nearest` starts from the old distance, it still fits a byte.
                for (int neighbour = 0; neighbour < 13; ++neighbour) { // of 27 those that were visited before
                    const int u = x + direction * (neighbour % 3 - 1),
                              v = y + direction * (neighbour / 3 % 3 - 1),
                              w = z + direction * (neighbour / 9 - 1);
                    if (u >= 0 && u < width && v >= 0 && v < height && w >= 0 && w < depth)
                        nearest = std::min(nearest, at(u, v, w) + 1);
                }
                distance = std::uint8_t(nearest);
            }
        }
    }
}

} // namespace

VolumeBlocks::VolumeBlocks(int width, int height, int depth) : _valuesInRow(width), _rows(height) {
    constexpr int LongWithSmallBlocks = 256;
    _size = std::max({width, height, depth}) > LongWithSmallBlocks ? 16 : 8;
    _width = BlocksIn(width, _size);
    _height = BlocksIn(height, _size);
    _depth = BlocksIn(depth, _size);
    constexpr float Most = std::numeric_limits<float>::max();
    // An empty range, lowest above highest, which gives way to the first value and changes nothing
    // when merged.
    _ranges.assign(std::size_t(_width) * _height * _depth, {Most, -Most});
}

void VolumeBlocks::AddLayer(int z, const float* values) {
    for (int y = 0; y < _rows; ++y) {
        for (int block = 0; block < _width; ++block) {
            const float* row = values + std::size_t(y) * _valuesInRow;
            // One value more on each side: with blocks of 8, block 1 takes the values 7 to 16.
            const int end = std::min((block + 1) * _size + 1, _valuesInRow);
            const auto [lowest, highest] =
                std::minmax_element(row + std::max(block * _size - 1, 0), row + end);
            Include(block, y, z, {*lowest, *highest});
        }
    }
}

void VolumeBlocks::Add(const VolumeBlocks& other) {
    for (std::size_t i = 0; i < _ranges.size(); ++i) {
        _ranges[i].lowest = std::min(_ranges[i].lowest, other._ranges[i].lowest);
        _ranges[i].highest = std::max(_ranges[i].highest, other._ranges[i].highest);
    }
}

/// What lies between the values of two blocks belongs to both.
void VolumeBlocks::Include(int x, int y, int z, const Range& range) {
    // Here `x` is already a block, while `y` and `z` are places of values. With blocks of 8, row 8
    // counts for the blocks 7 / 8 = 0 and 9 / 8 = 1, but row 10 just for block 1.
    for (int k = std::max(z - 1, 0) / _size; k <= std::min((z + 1) / _size, _depth - 1); ++k) {
        for (int j = std::max(y - 1, 0) / _size; j <= std::min((y + 1) / _size, _height - 1); ++j) {
            Range& whole =
                _ranges[std::size_t(x) + std::size_t(_width) * (std::size_t(j) + std::size_t(_height) * k)];
            whole.lowest = std::min(whole.lowest, range.lowest);
            whole.highest = std::max(whole.highest, range.highest);
        }
    }
}

Texture3DRef VolumeBlocks::Distances(const std::vector<bool>& visible, float first, float last) const {
    const int count = int(visible.size());
    // Entry i counts the visible parts before part i, so one subtraction tells whether a stretch
    // has some, however long it is.
    std::vector<int> visibleBefore{0};
    for (const bool isVisible : visible)
        visibleBefore.push_back(visibleBefore.back() + isVisible);
    const auto place = [&](float value) {
        return std::clamp((value - first) / (last - first), 0.0f, 1.0f) * float(count - 1);
    };
    constexpr std::uint8_t Farthest = 255;
    std::vector<std::uint8_t> distances;
    distances.reserve(_ranges.size());
    for (const auto& [lowest, highest] : _ranges) { // one more to each side, as those between are mixed
        // `to` is the part behind the last one. With 5 parts from 0 to 1, a block that holds just
        // 0.5 is at place 2, so `from` is 1 and `to` is 4: parts 1, 2 and 3 are looked at. If
        // nothing is visible anywhere, all blocks stay at 255.
        const int from = std::max(int(std::floor(place(lowest))) - 1, 0);
        const int to = std::min(int(std::ceil(place(highest))) + 2, count);
        distances.push_back(visibleBefore[std::size_t(to)] > visibleBefore[std::size_t(from)] ? 0 : Farthest);
    }
    Spread(distances, _width, _height, _depth, 1);
    Spread(distances, _width, _height, _depth, -1);
    return std::make_shared<Texture3D>(_width, _height, _depth, Texture3D::Format::R8UI,
                                       std::move(distances));
}
