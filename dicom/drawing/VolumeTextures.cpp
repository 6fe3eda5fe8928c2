/*
 * Makes the textures for drawing a volume: its own values, slightly smoothed ones, the directions
 * of its surfaces and the ranges of its blocks. The layers are shared out in parts that may run at
 * the same time. Each part writes its own layers of the textures, so only the block ranges need a
 * lock. A volume that is too long for the device is made smaller first.
 */
#include "dicom/drawing/VolumeTextures.h"

#include "dicom/drawing/SmoothLayers.h"
#include "engine/Tasks.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <mutex>

using namespace Engine;

namespace {

using Bytes = std::vector<std::uint8_t>;

Vector3 SpacingOf(const VolumeDataset& volume) { // in millimetres
    Vector3 spacing =
        Vector3(volume.scaleX, volume.scaleY, volume.scaleZ) / Vector3(volume.dimX, volume.dimY, volume.dimZ);
    for (int axis = 0; axis < 3; ++axis) {
        // Without a usable size the spacing counts as one millimetre, as it is divided by later
        // on.
        if (spacing[axis] <= 0)
            spacing[axis] = 1;
    }
    return spacing;
}

/// Slices that lie far apart would show as rings, so they are mixed the more.
Vector3 MoreAcrossSlices(const Vector3& spacing) {
    // Relative to the finest axis: a spacing of 0.5, 0.5 and 2 gives 1, 1 and 4, of which the last
    // is cut to 1.75.
    return glm::min(spacing / std::min({spacing.x, spacing.y, spacing.z}), 1.75f);
}

/// Calls `work` with the first layer and the one behind the last, for all parts of a volume.
void ShareLayers(Tasks& tasks, const VolumeDataset& volume, const std::function<void(int, int)>& work) {
    constexpr int LayersInPart = 16;
    // The last part may be shorter: 40 layers make the parts 0 to 16, 16 to 32 and 32 to 40.
    tasks.Share((volume.dimZ + LayersInPart - 1) / LayersInPart, [&](int part) {
        work(part * LayersInPart, std::min((part + 1) * LayersInPart, volume.dimZ));
    });
}

/// Turns a volume's values into half floats from 0 to 1 over its range.
class Halves {
public:
    // If all values are the same, the factor is 0 and each becomes 0, instead of a division by
    // zero.
    Halves(const VolumeDataset& volume)
        : _area(std::size_t(volume.dimX) * volume.dimY), _lowest(volume.GetMinDataValue()),
          _factor(volume.GetMaxDataValue() > _lowest ? 1 / (volume.GetMaxDataValue() - _lowest) : 0),
          _bytes(volume.Data.size() * 2) {}

    void SetLayer(int z, const float* values) {
        auto* halves = reinterpret_cast<std::uint16_t*>(_bytes.data()) + _area * z;
        constexpr float Smallest = 1.0f / 16384; // below it the steps no longer become finer
        for (std::size_t i = 0; i < _area; ++i) {
            const float value = std::clamp((values[i] - _lowest) * _factor, 0.0f, 1.0f);
            const std::uint32_t bits = std::bit_cast<std::uint32_t>(value);
            // Drops 13 of the 23 bits behind the point, rounding ties to even, and moves the
            // exponent's bias from 127 to 15. For 1.0 that is 0x1FC00 - 0x1C000 = 0x3C00.
            const std::uint32_t usual = ((bits + 0xFFF + (bits >> 13 & 1)) >> 13) - (112 << 10);
            // Small values are counted in steps of 1 / 16777216, the finest that a half float has.
            // Just below `Smallest` this rounds to 1024, which is the very pattern of `Smallest`,
            // so there is no gap. `usual` wraps around for them but isn't taken.
            halves[i] = std::uint16_t(value < Smallest ? std::uint32_t(value * 16777216.0f + 0.5f) : usual);
        }
    }
    Texture3DRef Take(const VolumeDataset& volume) {
        return std::make_shared<Texture3D>(volume.dimX, volume.dimY, volume.dimZ, Texture3D::Format::R16F,
                                           std::move(_bytes));
    }

private:
    std::size_t _area;
    float _lowest, _factor;
    Bytes _bytes;
};

/// Which way each place looks. Of a long volume every second one is enough.
class Normals {
public:
    Normals(const VolumeDataset& volume)
        : _width(volume.dimX), _height(volume.dimY), _depth(volume.dimZ), _spacing(SpacingOf(volume)),
          _step(std::max({_width, _height, _depth}) > 256 ? 2 : 1), _clear(ClearSurface(volume.Scale())),
          _texels(std::size_t(Texels(_width)) * Texels(_height) * Texels(_depth) * 4) {}

    void SetLayers(const SmoothLayers& smooth, int first, int last) {
        const std::size_t area = std::size_t(_width) * _height;
        std::vector<float> layers[3]; // the last ones, by their number modulo 3
        const auto layer = [&](int z) { return layers[std::clamp(z, 0, _depth - 1) % 3].data(); };
        // Each layer needs the one before and the one behind, so a part also smooths one layer
        // beyond both of its ends. For 16 to 32 these are 15 to 32: layer 16 is set once 17 has
        // come, and 31 once 32 has. This relies on ascending order, as three layers are kept at a
        // time.
        smooth.Each(std::max(first - 1, 0), std::min(last + 1, _depth), [&](int z, const float* values) {
            layers[z % 3].assign(values, values + area);
            if (z > first)
                SetLayer(z - 1, layer(z - 2), layer(z - 1), layer(z));
        });
        // Nothing lies behind the last layer, so it stands in for its own neighbour.
        if (last == _depth)
            SetLayer(last - 1, layer(last - 2), layer(last - 1), layer(last - 1));
    }
    Texture3DRef Take() {
        return std::make_shared<Texture3D>(Texels(_width), Texels(_height), Texels(_depth),
                                           Texture3D::Format::RGBA8, std::move(_texels));
    }

private:
    /// How much the values change in a millimetre where there is one: by 60 Hounsfield units.
    static float ClearSurface(const ValueScale& scale) {
        // Converted to the volume's own values: a scale that spans half as much as the usual one
        // gives 30.
        return 60 * (scale.last - scale.first) / (ValueScale().last - ValueScale().first);
    }
    int Texels(int length) const { return (length + _step - 1) / _step; }

    void SetLayer(int z, const float* before, const float* here, const float* behind) {
        if (z % _step != 0)
            return;
        std::uint8_t* texel = &_texels[std::size_t(Texels(_width)) * Texels(_height) * (z / _step) * 4];
        for (int y = 0; y < _height; y += _step) {
            // At the edges the offset is 0, so the place itself is taken instead of a neighbour
            // outside the volume.
            const int up = y > 0 ? -_width : 0, down = y + 1 < _height ? _width : 0;
            for (int x = 0; x < _width; x += _step, texel += 4) {
                const std::ptrdiff_t at = std::ptrdiff_t(_width) * y + x;
                // The value before less the one behind, so it points to where values fall.
                // Dividing by the spacing of each axis makes slopes comparable when slices lie
                // further apart than pixels.
                const Vector3 outward = Vector3(here[at - (x > 0)] - here[at + (x + 1 < _width)],
                                                here[at + up] - here[at + down], before[at] - behind[at]) /
                                        (2.0f * _spacing);
                const float length = glm::length(outward);
                // Maps -1 to 1, 0 to 128 and 1 to 255. Slopes weaker than `_clear` give a shorter
                // vector, so noise in even regions doesn't get a full direction, and there is no
                // division by zero. The fourth byte holds that strength: half of `_clear` gives
                // 128.
                const Vector3 normal = outward / std::max(length, _clear) * 127.0f + 128.5f;
                for (int axis = 0; axis < 3; ++axis)
                    texel[axis] = std::uint8_t(normal[axis]);
                texel[3] = std::uint8_t(std::min(length / _clear, 1.0f) * 255 + 0.5f);
            }
        }
    }

    int _width, _height, _depth;
    Vector3 _spacing;
    // Must stay declared before `_texels`, whose size is computed with it by Texels.
    int _step;
    float _clear;
    Bytes _texels;
};

} // namespace

VolumeTextures::VolumeTextures(const VolumeDataset& volume, int longest, Tasks& tasks) {
    if (std::max({volume.dimX, volume.dimY, volume.dimZ}) > longest) {
        // Works on a copy, as the caller's volume is constant. FixDimensions must bring each side
        // down to `longest`, or this would call itself without end.
        VolumeDataset halved = volume;
        halved.FixDimensions(longest);
        *this = VolumeTextures(halved, longest, tasks);
        return;
    }
    counts = {volume.dimX, volume.dimY, volume.dimZ};
    blocks = VolumeBlocks(volume.dimX, volume.dimY, volume.dimZ);
    const Vector3 spacing = SpacingOf(volume), more = MoreAcrossSlices(spacing);
    // Widths are in values: dividing by the spacing turns millimetres into them, which the slight
    // smoothing leaves out. Directions need the wider one, as differences between neighbours bring
    // out noise.
    const SmoothLayers slightly(volume, 0.5f * more * more), // or thin things would fade
        widely(volume, more * more / spacing);               // a millimetre
    Halves own(volume), mixed(volume);
    Normals directions(volume);
    std::mutex access;
    ShareLayers(tasks, volume, [&](int first, int last) {
        // Each part has its own ranges because parts meet in the same blocks: with blocks of 8,
        // layer 16 also counts for block 15 / 8 = 1, which belongs to the layers before. So the
        // lock is held just for the merging.
        VolumeBlocks part(volume.dimX, volume.dimY, volume.dimZ);
        slightly.Each(first, last, [&](int z, const float* layer) {
            own.SetLayer(z, &volume.Data[std::size_t(volume.dimX) * volume.dimY * z]);
            mixed.SetLayer(z, layer);
            // The ranges are those of the smoothed values, in the volume's own units and not from
            // 0 to 1, so the limits given to Distances must be in these units too.
            part.AddLayer(z, layer);
        });
        directions.SetLayers(widely, first, last);
        const std::scoped_lock lock(access);
        blocks.Add(part);
    });
    // Taking moves the bytes out, so all parts must have ended by now, and each can be taken just
    // once.
    values = own.Take(volume);
    smooth = mixed.Take(volume);
    normals = directions.Take();
}
