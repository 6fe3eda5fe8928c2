#pragma once

#include "dicom/VolumeDataset.h"
#include "dicom/import/ImageSequenceSeries.h"
#include "engine/Tasks.h"
#include "engine/files/DicomFile.h"

#include <filesystem>
#include <string_view>
#include <vector>

/// Why a folder gives no volume, as texts by their ids. Others are those of `DicomTroubles`.
struct SeriesImportTexts {
    static constexpr std::string_view TooFewFiles = "QX0346", NoSeries = "QX0492";
    static constexpr std::string_view SingleSlice = "A single slice doesn't make a volume",
                                      NoVolume = "These pictures don't form a volume",
                                      NoPictures = "These files hold no pictures",
                                      FurtherInside =
                                          "The pictures lie in folders inside this one. Choose one of those.",
                                      Gap = "Slices are missing in this series";
    /// Of a series that gives one nevertheless.
    static constexpr std::string_view Filled = "Missing slices were filled in from their neighbours",
                                      Lacking =
                                          "Some slices are damaged, so a part of this series may be missing";
};

/// By its name. Many scanners give none of the usual endings.
bool CouldBeSlice(const std::filesystem::path& file);

/// The files in a folder whose names are those of slices. Without at least two there is nothing to import.
std::vector<std::filesystem::path> SliceFiles(const std::filesystem::path& folder);

/// All in a folder, whatever its files are called. To be called in one of these tasks; the others help.
std::vector<ImageSequenceSeries> SeriesInFolder(const std::filesystem::path& folder, Engine::Tasks& tasks);

/// What the dataset made of a folder is called: as the folder, if a file can have that name.
std::string DatasetNameOf(const std::filesystem::path& folder);

/// Reads the first series in a folder that makes a volume, whatever its files are called. Those by which a
/// scan was planned, or that were drawn over one, come last. To be called in one of these tasks; the others
/// help. A failure's reason is one of the texts above.
Engine::Result<VolumeDatasetRef> ImportSeries(const std::filesystem::path& folder, Engine::Tasks& tasks);
