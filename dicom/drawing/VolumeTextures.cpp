#include "dicom/drawing/VolumeTextures.h"

#include <algorithm>
#include <bit>
#include <cmath>

using namespace Engine;

namespace {

struct Grid {
    int width, height, depth;
    Vector3 spacing; // in millimetres
    const float* values;
};

Grid GridOf(const VolumeDataset& volume) {
    const Vector3 counts(volume.dimX, volume.dimY, volume.dimZ);
    Vector3 spacing = Vector3(volume.scaleX, volume.scaleY, volume.scaleZ) / counts;
    for (int axis = 0; axis < 3; ++axis) {
        if (spacing[axis] <= 0)
            spacing[axis] = 1;
    }
    return {volume.dimX, volume.dimY, volume.dimZ, spacing, volume.Data.data()};
}

/// A bell, as wide as this in values; the first weight is that of its middle.
std::vector<float> Bell(float width) {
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

/// Rows of `length` values, `count` of them in all, each the mean of those around it. `row` finds one.
template <class Row>
void MixRows(const std::vector<float>& weights, int at, int count, int length, Row row, float* mixed) {
    const float* middle = row(at);
    for (int i = 0; i < length; ++i)
        mixed[i] = weights[0] * middle[i];
    for (int away = 1; away < int(weights.size()); ++away) {
        const float *before = row(std::max(at - away, 0)), *behind = row(std::min(at + away, count - 1));
        const float weight = weights[std::size_t(away)];
        for (int i = 0; i < length; ++i)
            mixed[i] += weight * (before[i] + behind[i]);
    }
}

/// Calls `use` with each layer of the smoothed grid. Widths are in values.
template <class Use> void Smooth(const Grid& grid, const Vector3& widths, Use use) {
    const std::vector<float> acrossRow = Bell(widths.x), acrossRows = Bell(widths.y),
                             acrossLayers = Bell(widths.z);
    const std::size_t area = std::size_t(grid.width) * grid.height;
    const int reach = int(acrossRow.size()) - 1;
    std::vector<float> layer(area), smooth(area), row(std::size_t(grid.width + 2 * reach));
    for (int z = 0; z < grid.depth; ++z) {
        MixRows(
            acrossLayers, z, grid.depth, int(area), [&](int i) { return grid.values + area * i; },
            layer.data());
        for (int y = 0; y < grid.height; ++y) {
            float* mixed = &smooth[std::size_t(grid.width) * y];
            MixRows(
                acrossRows, y, grid.height, grid.width,
                [&](int i) { return &layer[std::size_t(grid.width) * i]; }, &row[std::size_t(reach)]);
            std::fill_n(row.begin(), reach, row[std::size_t(reach)]);
            std::fill_n(row.end() - reach, reach, row[std::size_t(reach + grid.width - 1)]);
            MixRows(
                acrossRow, reach, int(row.size()), grid.width, [&](int i) { return &row[std::size_t(i)]; },
                mixed);
        }
        use(z, smooth.data());
    }
}

/// Values from 0 to 1 over a range as half floats, each rounded to the next one.
class Halves {
public:
    Halves(const VolumeDataset& volume)
        : _lowest(volume.GetMinDataValue()),
          _factor(volume.GetMaxDataValue() > _lowest ? 1 / (volume.GetMaxDataValue() - _lowest) : 0),
          _bytes(volume.Data.size() * 2) {}

    void Append(const float* values, std::size_t count) {
        auto* halves = reinterpret_cast<std::uint16_t*>(_bytes.data()) + _written;
        constexpr float Smallest = 1.0f / 16384; // below it the steps no longer become finer
        for (std::size_t i = 0; i < count; ++i) {
            const float value = std::clamp((values[i] - _lowest) * _factor, 0.0f, 1.0f);
            const std::uint32_t bits = std::bit_cast<std::uint32_t>(value);
            const std::uint32_t usual = ((bits + 0xFFF + (bits >> 13 & 1)) >> 13) - (112 << 10);
            halves[i] = std::uint16_t(value < Smallest ? std::uint32_t(value * 16777216.0f + 0.5f) : usual);
        }
        _written += count;
    }
    std::vector<std::uint8_t> Take() { return std::move(_bytes); }

private:
    float _lowest, _factor;
    std::vector<std::uint8_t> _bytes;
    std::size_t _written = 0;
};

/// Slices that lie far apart would show as rings, so they are mixed the more.
Vector3 MoreAcrossSlices(const Grid& grid) {
    const Vector3 coarse = grid.spacing / std::min({grid.spacing.x, grid.spacing.y, grid.spacing.z});
    return glm::min(coarse, 1.75f);
}

std::vector<std::uint8_t> SmoothHalves(const VolumeDataset& volume, VolumeBlocks& blocks) {
    const Grid grid = GridOf(volume);
    Halves halves(volume);
    const Vector3 more = MoreAcrossSlices(grid);
    Smooth(grid, 0.5f * more * more, [&](int z, const float* layer) {
        blocks.AddLayer(z, layer);
        halves.Append(layer, std::size_t(grid.width) * grid.height);
    });
    return halves.Take();
}

Texture3DRef Normals(const VolumeDataset& volume) {
    const Grid grid = GridOf(volume);
    const std::size_t area = std::size_t(grid.width) * grid.height;
    std::vector<std::uint8_t> texels(area * grid.depth * 4);
    std::vector<float> layers[3]; // the last ones, by their number modulo 3
    for (std::vector<float>& layer : layers)
        layer.resize(area);
    const auto write = [&](int z) {
        constexpr float Clear = 60; // Hounsfield units in a millimetre that make a surface
        const float *before = layers[std::max(z - 1, 0) % 3].data(), *here = layers[z % 3].data(),
                    *behind = layers[std::min(z + 1, grid.depth - 1) % 3].data();
        std::uint8_t* texel = &texels[area * z * 4];
        for (int y = 0; y < grid.height; ++y) {
            const std::ptrdiff_t up = y > 0 ? -grid.width : 0, down = y + 1 < grid.height ? grid.width : 0;
            for (int x = 0; x < grid.width; ++x, texel += 4) {
                const std::size_t at = std::size_t(grid.width) * y + x;
                const Vector3 outward = Vector3(here[at - (x > 0)] - here[at + (x + 1 < grid.width)],
                                                here[at + up] - here[at + down], before[at] - behind[at]) /
                                        (2.0f * grid.spacing);
                const float length = glm::length(outward);
                const Vector3 normal = outward / std::max(length, Clear) * 127.0f + 128.5f;
                for (int axis = 0; axis < 3; ++axis)
                    texel[axis] = std::uint8_t(normal[axis]);
                texel[3] = std::uint8_t(std::min(length / Clear, 1.0f) * 255 + 0.5f);
            }
        }
    };
    constexpr float Width = 1; // in millimetres
    const Vector3 more = MoreAcrossSlices(grid);
    Smooth(grid, Width / grid.spacing * more * more, [&](int z, const float* layer) {
        std::copy_n(layer, area, layers[z % 3].begin());
        if (z > 0)
            write(z - 1);
    });
    write(grid.depth - 1);
    return std::make_shared<Texture3D>(grid.width, grid.height, grid.depth, Texture3D::Format::RGBA8,
                                       std::move(texels));
}

Texture3DRef ValuesOf(const VolumeDataset& volume, std::vector<std::uint8_t> halves) {
    return std::make_shared<Texture3D>(volume.dimX, volume.dimY, volume.dimZ, Texture3D::Format::R16F,
                                       std::move(halves));
}

} // namespace

VolumeTextures::VolumeTextures(const VolumeDataset& volume, int longest) {
    if (std::max({volume.dimX, volume.dimY, volume.dimZ}) > longest) {
        VolumeDataset halved = volume;
        halved.FixDimensions(longest);
        *this = VolumeTextures(halved, longest);
        return;
    }
    counts = {volume.dimX, volume.dimY, volume.dimZ};
    Halves halves(volume);
    halves.Append(volume.Data.data(), volume.Data.size());
    values = ValuesOf(volume, halves.Take());
    blocks = VolumeBlocks(volume.dimX, volume.dimY, volume.dimZ);
    smooth = ValuesOf(volume, SmoothHalves(volume, blocks));
    normals = Normals(volume);
}
