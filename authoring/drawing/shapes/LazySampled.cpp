#include "authoring/drawing/shapes/LazySampled.h"

namespace Drawing {

using glm::ivec3;

LazySampled::LazySampled(Shape shape, const Bounds& bounds, float cell)
    : _shape(std::move(shape)), _origin(bounds.low), _cell(cell),
      _blockCount(ivec3(glm::ceil((bounds.high - bounds.low) / (cell * BlockSize)))),
      _blocks(std::size_t(_blockCount.x) * std::size_t(_blockCount.y) * std::size_t(_blockCount.z)) {}

void LazySampled::Fill(Block& block, ivec3 first) const {
    block.values.reserve(std::size_t(Corners) * Corners * Corners);
    for (int z = 0; z < Corners; ++z)
        for (int y = 0; y < Corners; ++y)
            for (int x = 0; x < Corners; ++x)
                block.values.push_back(_shape(_origin + vec3(first + ivec3(x, y, z)) * _cell));
}

float LazySampled::Distance(vec3 p) const {
    const vec3 place = glm::clamp((p - _origin) / _cell, vec3(0), vec3(_blockCount * BlockSize) - 0.001f);
    const ivec3 cell(place), number = cell / BlockSize, corner = cell - number * BlockSize;
    Block& block = _blocks[std::size_t((number.z * _blockCount.y + number.y) * _blockCount.x + number.x)];
    std::call_once(block.isKnown, [&] { Fill(block, number * BlockSize); });
    const vec3 part = place - vec3(cell);
    const float* value = &block.values[std::size_t((corner.z * Corners + corner.y) * Corners + corner.x)];
    const auto row = [&](int up, int forwards) {
        const float* from = value + (forwards * Corners + up) * Corners;
        return mix(from[0], from[1], part.x);
    };
    return mix(mix(row(0, 0), row(1, 0), part.y), mix(row(0, 1), row(1, 1), part.y), part.z);
}

} // namespace Drawing
