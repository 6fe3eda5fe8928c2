#pragma once

#include "core/util/DICOMConstants.h"
#include "dicom/HUScaleTransform.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"
#include "engine/files/LargeArray.h"

#include <memory>
#include <string>
#include <vector>

struct VolumeDataset;
/// Many read it, background tasks too, so nobody changes it any more.
using VolumeDatasetRef = std::shared_ptr<const VolumeDataset>;

/// The values at both ends of a scale: colours, and what chooses among values, count in shares of it.
struct ValueScale {
    float first = DICOMConstants::_HUSCALEMIN, last = DICOMConstants::_HUSCALEMAX;

    float ShareOf(float value) const { return HUScaleTransform::NormalizedValue(value, first, last); }
    float ValueAt(float share) const { return HUScaleTransform::ReverseNormalization(share, first, last); }
};

/// What a scanner has measured, as a grid of values: those of a CT in Hounsfield units, which begin below
/// zero, and all others from zero on.
struct VolumeDataset {
    int dimX = 0, dimY = 0, dimZ = 0;
    float scaleX = 0, scaleY = 0, scaleZ = 0; // the whole extent in millimetres
    std::string DatasetName;
    Engine::Vector3 scale{1};
    Engine::LargeArray<float> Data; // x first, then y, then z
    // What the series lacked, which is told when it is imported, and not stored: slices between others, and
    // those that nothing could be made of.
    bool hasFilledSlices = false, lacksSlices = false;
    RECORD(VolumeDataset, dimX, dimY, dimZ, scaleX, scaleY, scaleZ, DatasetName, scale) // `Data` is too much

    /// A dataset that can be shown: its values are numbers and as many as its dimensions say, and no
    /// dimension is too long. Takes a while for a large one.
    static Engine::Result<VolumeDatasetRef> Checked(VolumeDataset dataset);
    /// The same at once, for whoever has checked its values and knows their bounds.
    static VolumeDatasetRef Measured(VolumeDataset dataset, float lowest, float highest);

    float GetData(int x, int y, int z) const;
    float GetMinDataValue() const { return minDataValue; }
    float GetMaxDataValue() const { return maxDataValue; }
    bool IsInHounsfieldUnits() const { return minDataValue < 0; }
    /// The viewer's range, or the values' own where they have no unit.
    ValueScale Scale() const;
    /// In metres.
    Engine::Vector3 Extent() const { return Engine::Vector3(scaleX, scaleY, scaleZ) / 1000.0f; }

    void CalculateValueBounds();
    /// Halves the volume until no dimension exceeds `longest`; its extent stays.
    void FixDimensions(int longest = 2048);

private:
    float minDataValue = 0, maxDataValue = 0;
};
