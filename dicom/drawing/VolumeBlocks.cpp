#include "dicom/drawing/VolumeBlocks.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace Engine;

namespace {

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

VolumeBlocks::VolumeBlocks(const VolumeDataset& volume) {
    constexpr int LongWithSmallBlocks = 256;
    _size = std::max({volume.dimX, volume.dimY, volume.dimZ}) > LongWithSmallBlocks ? 16 : 8;
    _width = BlocksIn(volume.dimX, _size);
    _height = BlocksIn(volume.dimY, _size);
    _depth = BlocksIn(volume.dimZ, _size);
    constexpr float Most = std::numeric_limits<float>::max();
    _ranges.assign(std::size_t(_width) * _height * _depth, {Most, -Most});
    // What lies between two blocks' values belongs to both.
    const auto reach = [this](int block, int length) {
        return std::pair(std::max(block * _size - 1, 0), std::min((block + 1) * _size + 1, length));
    };
    for (int z = 0, block = 0; z < _depth; ++z) {
        const auto [front, back] = reach(z, volume.dimZ);
        for (int y = 0; y < _height; ++y) {
            const auto [bottom, top] = reach(y, volume.dimY);
            for (int x = 0; x < _width; ++x, ++block) {
                const auto [left, right] = reach(x, volume.dimX);
                Range& range = _ranges[std::size_t(block)];
                for (int k = front; k < back; ++k) {
                    for (int j = bottom; j < top; ++j) {
                        const float* row = &volume.Data[(std::size_t(k) * volume.dimY + j) * volume.dimX];
                        for (int i = left; i < right; ++i) {
                            range.lowest = std::min(range.lowest, row[i]);
                            range.highest = std::max(range.highest, row[i]);
                        }
                    }
                }
            }
        }
    }
}

Texture3DRef VolumeBlocks::Distances(const std::vector<bool>& visible, float first, float last) const {
    const int count = int(visible.size());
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
        const int from = std::max(int(std::floor(place(lowest))) - 1, 0);
        const int to = std::min(int(std::ceil(place(highest))) + 2, count);
        distances.push_back(visibleBefore[std::size_t(to)] > visibleBefore[std::size_t(from)] ? 0 : Farthest);
    }
    Spread(distances, _width, _height, _depth, 1);
    Spread(distances, _width, _height, _depth, -1);
    return std::make_shared<Texture3D>(_width, _height, _depth, Texture3D::Format::R8UI,
                                       std::move(distances));
}
