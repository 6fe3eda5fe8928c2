/*
 * Makes a grid of measured values fit to be shown, then hands it out behind a shared pointer to
 * const. Checked refuses wrong sizes, replaces values that aren't finite, halves what is too long
 * and only then finds the bounds, while Measured takes the bounds from its caller. Those bounds
 * decide whether the values count as Hounsfield units, and so on which scale they are told.
 */
#include "dicom/VolumeDataset.h"

#include "engine/Require.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

struct Size {
    std::size_t x, y, z;
    std::size_t Count() const { return x * y * z; }
};

/// Each new value is the mean of up to eight old ones, as a whole number.
LargeArray<float> Halved(const LargeArray<float>& values, const Size& old, const Size& size) {
    LargeArray<float> halved;
    halved.reserve(size.Count());
    for (std::size_t z = 0; z < old.z; z += 2) {
        for (std::size_t y = 0; y < old.y; y += 2) {
            for (std::size_t x = 0; x < old.x; x += 2) {
                double sum = 0;
                int count = 0;
                // At an odd end the block is cut short: a row of 5 gives blocks 0-1, 2-3 and 4
                // alone, so 3 new values. The sum is therefore divided by what was really counted.
                for (std::size_t k = z; k < std::min(z + 2, old.z); ++k) {
                    for (std::size_t j = y; j < std::min(y + 2, old.y); ++j) {
                        for (std::size_t i = x; i < std::min(x + 2, old.x); ++i, ++count)
                            sum += values[i + old.x * (j + old.y * k)];
                    }
                }
                halved.push_back(float(std::nearbyint(sum / count)));
            }
        }
    }
    return halved;
}

} // namespace

Result<VolumeDatasetRef> VolumeDataset::Checked(VolumeDataset dataset) {
    constexpr int Most = 1 << 20; // so that their product can be told
    // With each at most 2^20, the product is at most 2^60 and can't wrap round in 64 bits to match
    // by accident.
    const auto isCount = [](int count) { return count > 0 && count <= Most; };
    if (!isCount(dataset.dimX) || !isCount(dataset.dimY) || !isCount(dataset.dimZ) ||
        std::uint64_t(dataset.dimX) * dataset.dimY * std::uint64_t(dataset.dimZ) != dataset.Data.size())
        return Error("The volume doesn't have as many values as its dimensions say.");
    for (float* extent : {&dataset.scaleX, &dataset.scaleY, &dataset.scaleZ}) {
        if (!std::isfinite(*extent) || *extent < 0)
            return Error("The volume doesn't say how large it is.");
    }
    // This comes before halving and bounds, as a NaN would spoil each mean it enters and can't be
    // put in order.
    for (float& value : dataset.Data) {
        if (!std::isfinite(value))
            value = DICOMConstants::_HUSCALEMIN;
    }
    dataset.FixDimensions();
    dataset.CalculateValueBounds();
    return std::make_shared<const VolumeDataset>(std::move(dataset));
}

VolumeDatasetRef VolumeDataset::Measured(VolumeDataset dataset, float lowest, float highest) {
    dataset.minDataValue = lowest;
    dataset.maxDataValue = highest;
    const std::size_t count = dataset.Data.size();
    dataset.FixDimensions();
    // Means can lie closer together than the values they come from, so the given bounds hold only
    // if nothing was halved.
    if (dataset.Data.size() != count)
        dataset.CalculateValueBounds();
    return std::make_shared<const VolumeDataset>(std::move(dataset));
}

float VolumeDataset::GetData(int x, int y, int z) const {
    return Data[std::size_t(x) + std::size_t(dimX) * (std::size_t(y) + std::size_t(dimY) * std::size_t(z))];
}

ValueScale VolumeDataset::Scale() const {
    if (IsInHounsfieldUnits())
        return {};
    // A volume of nothing but 7 gets 7 to 8, so that its scale has a width.
    return {minDataValue, maxDataValue > minDataValue ? maxDataValue : minDataValue + 1};
}

void VolumeDataset::CalculateValueBounds() {
    if (Data.empty())
        return;
    const auto [lowest, highest] = std::ranges::minmax(Data);
    minDataValue = lowest;
    maxDataValue = highest;
}

void VolumeDataset::FixDimensions(int longest) {
    // A dimension of 1 stays 1, as (1 + 1) / 2 is 1, so with 0 the loop would never end.
    Require(longest > 0, "A volume keeps some length");
    // All three are halved together, which keeps the proportions: 5000 x 300 x 1 becomes 2500 x
    // 150 x 1, then 1250 x 75 x 1.
    while (std::max({dimX, dimY, dimZ}) > longest) {
        const Size old{std::size_t(dimX), std::size_t(dimY), std::size_t(dimZ)};
        const Size size{(old.x + 1) / 2, (old.y + 1) / 2, (old.z + 1) / 2};
        Data = Halved(Data, old, size);
        dimX = int(size.x);
        dimY = int(size.y);
        dimZ = int(size.z);
    }
}
