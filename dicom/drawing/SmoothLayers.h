#pragma once

#include "dicom/VolumeDataset.h"
#include "engine/Math.h"

#include <functional>
#include <vector>

/// The layers of a volume, in which each value is the mean of those around it.
class SmoothLayers {
public:
    /// `widths`: how far that reaches along each axis, in values.
    SmoothLayers(const VolumeDataset& volume, const Engine::Vector3& widths);

    /// Those from `first` to before `last`. Several may do this at once.
    void Each(int first, int last, const std::function<void(int z, const float* layer)>& use) const;

private:
    const VolumeDataset& _volume;
    std::vector<float> _acrossRow, _acrossRows, _acrossLayers; // weights
};
