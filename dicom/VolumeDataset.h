#pragma once

#include "engine/LargeArray.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"

#include <memory>
#include <string>
#include <vector>

struct VolumeDataset;
/// Many read it, background tasks too, so nobody changes it any more.
using VolumeDatasetRef = std::shared_ptr<const VolumeDataset>;

/// What a scanner has measured, in Hounsfield units, as a grid of values.
struct VolumeDataset {
    int dimX = 0, dimY = 0, dimZ = 0;
    float scaleX = 0, scaleY = 0, scaleZ = 0; // the whole extent in millimetres
    std::string DatasetName;
    Engine::Vector3 scale{1};
    Engine::LargeArray<float> Data; // x first, then y, then z
    RECORD(VolumeDataset, dimX, dimY, dimZ, scaleX, scaleY, scaleZ, DatasetName, scale) // `Data` is too much

    /// A dataset that can be shown: its values are numbers and as many as its dimensions say, and no
    /// dimension is too long. Takes a while for a large one.
    static Engine::Result<VolumeDatasetRef> Checked(VolumeDataset dataset);
    /// The same at once, for whoever has checked its values and knows their bounds.
    static VolumeDatasetRef Measured(VolumeDataset dataset, float lowest, float highest);

    float GetData(int x, int y, int z) const;
    float GetMinDataValue() const { return minDataValue; }
    float GetMaxDataValue() const { return maxDataValue; }
    /// In metres.
    Engine::Vector3 Extent() const { return Engine::Vector3(scaleX, scaleY, scaleZ) / 1000.0f; }

    void CalculateValueBounds();
    /// Halves the volume until no dimension exceeds `longest`; its extent stays.
    void FixDimensions(int longest = 2048);

private:
    float minDataValue = 0, maxDataValue = 0;
};
