#pragma once

#include "authoring/drawing/pictures/PartCells.h"
#include "authoring/drawing/shapes/Sampled.h"

namespace Drawing {

/// Knows for each place of head and neck what a computed tomograph measures there, in Hounsfield units. All
/// parts of the body lie in it, with air, fluid and fat between them.
class HeadScanner {
public:
    /// Where parts overlap, the later ones count.
    explicit HeadScanner(const Parts& parts);

    /// In the order of `Box`, each the mean of what lies in its cell.
    std::vector<float> Scan() const;

    const CellBox& Box() const { return _values; }

private:
    enum class Kind : std::uint8_t { Soft, Bone, Skull, Tooth };

    static Kind KindOf(const Part& part);

    float DensityAt(glm::ivec3 at) const;
    float DensityInside(glm::ivec3 at, float skin) const;
    float DensityOfBone(glm::ivec3 at) const;
    bool IsSuture(glm::ivec3 at) const;

    CellBox _cells, _values;           // the former are finer
    std::vector<std::uint16_t> _parts; // which one lies in a cell
    std::vector<float> _densities;     // of each part, by its number
    std::vector<Kind> _kinds;
    std::vector<std::uint8_t> _toBone, _toOutside; // squared distances, in cells
    Sampled _skin, _skull;
};

} // namespace Drawing
