#pragma once

#include "authoring/drawing/shapes/Polygoniser.h"

#include <array>
#include <mutex>

namespace Drawing {

/// As `Sampled`, but worked out piece by piece where it is asked, so that it may be both large and fine.
class LazySampled {
public:
    LazySampled(Shape shape, const Bounds& bounds, float cell);

    float Distance(vec3 p) const;

private:
    static constexpr int BlockSize = 8, Corners = BlockSize + 1;
    struct Block {
        std::once_flag isKnown;
        std::vector<float> values;
    };
    void Fill(Block& block, glm::ivec3 first) const;

    Shape _shape;
    vec3 _origin;
    float _cell;
    glm::ivec3 _blockCount;
    mutable std::vector<Block> _blocks;
};

} // namespace Drawing
