/*
 * Smooths a volume with a bell along each axis, one after the other, which takes far fewer steps
 * than mixing a whole box around each value. For each layer, Each first mixes the layers around
 * it, then the rows of the result, then the values within each row. MixRows does all three, as
 * only the meaning of a "row" changes. The volume is held by reference and must outlive the
 * object.
 */
#include "dicom/drawing/SmoothLayers.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

/// A bell, as wide as this in values; the first weight is that of its middle.
std::vector<float> Bell(float width) {
    // A width of 1 gives three weights beside the middle one, so seven values are mixed. They
    // count twice in the sum, once for each side, so that all together make 1. A width of 0 leaves
    // just the middle, which changes nothing.
    std::vector<float> weights{1};
    float sum = 1;
    for (int i = 1; i <= int(std::ceil(2.5f * width)); ++i) {
        weights.push_back(std::exp(-0.5f * float(i * i) / (width * width)));
        sum += 2 * weights.back();
    }
    for (float& weight : weights)
        weight /= sum;
    return weights;
}

/// The mean of `length` values in a row with those in the rows around it. `row` finds one of `count`.
template <class Row>
void MixRows(const std::vector<float>& weights, int at, int count, int length, Row row, float* mixed) {
    const float* middle = row(at);
    for (int i = 0; i < length; ++i)
        mixed[i] = weights[0] * middle[i];
    for (int away = 1; away < int(weights.size()); ++away) {
        // Beyond the edges the first or last row is repeated, so the weights still add up to 1.
        const float *before = row(std::max(at - away, 0)), *behind = row(std::min(at + away, count - 1));
        const float weight = weights[std::size_t(away)];
        for (int i = 0; i < length; ++i)
            mixed[i] += weight * (before[i] + behind[i]);
    }
}

} // namespace

SmoothLayers::SmoothLayers(const VolumeDataset& volume, const Vector3& widths)
    : _volume(volume), _acrossRow(Bell(widths.x)), _acrossRows(Bell(widths.y)),
      _acrossLayers(Bell(widths.z)) {}

void SmoothLayers::Each(int first, int last,
                        const std::function<void(int z, const float* layer)>& use) const {
    const int width = _volume.dimX, height = _volume.dimY, reach = int(_acrossRow.size()) - 1;
    const std::size_t area = std::size_t(width) * height;
    std::vector<float> layer(area), smooth(area), row(std::size_t(width + 2 * reach));
    for (int z = first; z < last; ++z) {
        MixRows(
            _acrossLayers, z, _volume.dimZ, int(area), [&](int i) { return _volume.Data.data() + area * i; },
            layer.data());
        for (int y = 0; y < height; ++y) {
            MixRows(
                _acrossRows, y, height, width, [&](int i) { return &layer[std::size_t(width) * i]; },
                &row[std::size_t(reach)]);
            // The end values are repeated on both sides. Below, "row" i is this same line shifted
            // by i values, so mixing the shifted lines mixes neighbours in x, and no shift reaches
            // beyond the padding.
            std::fill_n(row.begin(), reach, row[std::size_t(reach)]);
            std::fill_n(row.end() - reach, reach, row[std::size_t(reach + width - 1)]);
            MixRows(
                _acrossRow, reach, int(row.size()), width, [&](int i) { return &row[std::size_t(i)]; },
                &smooth[std::size_t(width) * y]);
        }
        // The next layer overwrites this buffer, so `use` must copy what it wants to keep. Layers
        // come in ascending order.
        use(z, smooth.data());
    }
}
