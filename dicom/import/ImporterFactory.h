#pragma once

#include "dicom/VolumeDataset.h"
#include "dicom/import/ImageSequenceSeries.h"
#include "engine/Event.h"
#include "engine/Record.h"

#include <filesystem>
#include <memory>
#include <vector>

/// Makes volumes of pictures in files, on background tasks.
class IImageSequenceImporter {
public:
    using Series = std::vector<ImageSequenceSeries>;

    virtual ~IImageSequenceImporter() = default;
    /// Of the last import; null when that has failed.
    virtual VolumeDatasetRef LoadedDataset() const = 0;
    virtual void ImportSeriesAsync(const ImageSequenceSeries& series,
                                   Engine::Action<const VolumeDatasetRef&> onImported) = 0;
    /// All that lie in the folders of these files.
    virtual void LoadSeriesAsync(const std::vector<std::filesystem::path>& files,
                                 Engine::Action<const Series&> onLoaded) = 0;
};

enum class ImageSequenceFormat { ImageSequence, DICOM };
ENUMERATION(ImageSequenceFormat, ImageSequence, DICOM)

struct ImporterFactory {
    /// Null for a format that can't be read.
    static std::unique_ptr<IImageSequenceImporter> CreateImageSequenceImporter(ImageSequenceFormat format);
};
