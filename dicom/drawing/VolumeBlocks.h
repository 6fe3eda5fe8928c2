#pragma once

#include "engine/drawing/Texture3D.h"

#include <cstdint>
#include <vector>

/// A volume in blocks, with the range of each one's values, so that rays can pass by those in which nothing
/// is to be seen.
class VolumeBlocks {
public:
    VolumeBlocks() = default;
    VolumeBlocks(int width, int height, int depth);
    void AddLayer(int z, const float* values);
    /// The layers that another one has of the same volume.
    void Add(const VolumeBlocks& other);

    /// Along each side, in values.
    int Size() const { return _size; }
    /// `visible` tells of equal parts of the range from `first` to `last` whether there is something to see.
    /// Each block gets its distance to the next one that has such values, in blocks.
    Engine::Texture3DRef Distances(const std::vector<bool>& visible, float first, float last) const;

private:
    struct Range {
        float lowest, highest;
    };

    void Include(int x, int y, int z, const Range& range);

    int _size = 0, _valuesInRow = 0, _rows = 0;
    int _width = 0, _height = 0, _depth = 0;
    std::vector<Range> _ranges;
};
