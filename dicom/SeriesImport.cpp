#include "dicom/SeriesImport.h"

#include "accounts/files/FileFolders.h"
#include "dicom/import/VolumeAssembly.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <new>

using namespace Engine;
using std::filesystem::path;

namespace {

/// Without those in folders below.
std::vector<path> FilesIn(const path& folder) {
    std::vector<path> files;
    std::error_code failure;
    for (std::filesystem::directory_iterator at(folder, failure), end; !failure && at != end;
         at.increment(failure)) {
        std::error_code unreadable; // as a link to nowhere
        if (at->is_regular_file(unreadable))
            files.push_back(at->path());
    }
    std::ranges::sort(files);
    return files;
}

/// Those that are DICOM files with pictures.
std::vector<std::shared_ptr<const DicomFile>> Open(const std::vector<path>& files, Tasks& tasks) {
    std::vector<std::shared_ptr<const DicomFile>> opened(files.size());
    tasks.Share(int(files.size()), [&](int i) {
        if (const auto file = DicomFile::Open(files[std::size_t(i)]))
            opened[std::size_t(i)] = *file;
    });
    std::erase(opened, nullptr);
    return opened;
}

bool HasSliceEnding(const path& file) {
    constexpr std::array<std::string_view, 3> Endings{".dcm", ".dicom", ".dicm"};
    std::string name = file.filename().string();
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return std::ranges::any_of(Endings, [&](std::string_view ending) { return name.ends_with(ending); });
}

bool HasNoEnding(const path& file) { return file.filename().string().find('.') == std::string::npos; }

std::size_t CountPictures(const std::vector<std::shared_ptr<const DicomFile>>& files) {
    std::size_t count = 0;
    for (const auto& file : files)
        count += file->Header().pictures.size();
    return count;
}

/// Why there is nothing to choose from. `few` is the reason for less than two pictures.
Error WhyNoSeries(const std::vector<std::shared_ptr<const DicomFile>>& files, std::string_view few) {
    const bool isUnknown = std::ranges::any_of(files, [](const std::shared_ptr<const DicomFile>& file) {
        return !file->Header().isCompressionKnown;
    });
    return Error(std::string(isUnknown                  ? SeriesImportTexts::UnknownCompression
                             : CountPictures(files) < 2 ? few
                                                        : SeriesImportTexts::NoVolume));
}

/// Reasons to look at another series first: it is no scan of its own, or has only a few slices that lie far
/// apart, as those do by which a scan is planned.
int DoubtsAbout(const ImageSequenceSeries& series) {
    constexpr std::size_t Few = 10;
    constexpr double FarApart = 10; // millimetres
    const DicomHeader& header = series.Header();
    const bool isNoScan = header.isLocalizer || header.modality == "SEG" || header.modality == "RTDOSE";
    const auto& layers = series.layers;
    const double reach = layers.back().height - layers.front().height;
    return (isNoScan ? 4 : 0) + (layers.size() < Few ? 1 : 0) +
           (reach >= FarApart * double(layers.size() - 1) ? 1 : 0);
}

/// Of the first series that makes one; otherwise what is wrong with the most promising.
Result<VolumeDatasetRef> FirstVolume(std::vector<ImageSequenceSeries> series, const std::string& name,
                                     Tasks& tasks) {
    std::ranges::stable_sort(series, {}, DoubtsAbout);
    Result<VolumeDatasetRef> volume = AssembleVolume(series.front(), name, tasks);
    for (std::size_t next = 1; !volume && next < series.size(); ++next) {
        if (Result<VolumeDatasetRef> other = AssembleVolume(series[next], name, tasks))
            volume = std::move(other);
    }
    return volume;
}

Result<VolumeDatasetRef> Import(const path& folder, Tasks& tasks) {
    const std::vector<path> candidates = SliceFiles(folder);
    if (candidates.size() < 2) {
        const auto opened = Open(candidates, tasks);
        if (CountPictures(opened) < 2) // one file can hold a whole series
            return WhyNoSeries(opened, opened.empty() ? SeriesImportTexts::TooFewFiles
                                                      : SeriesImportTexts::SingleSlice);
    }
    const std::vector<std::shared_ptr<const DicomFile>> files = Open(FilesIn(folder), tasks);
    std::vector<ImageSequenceSeries> series = SeriesIn(files);
    std::erase_if(series, [](const ImageSequenceSeries& one) { return one.layers.size() < 2; });
    if (series.empty())
        return WhyNoSeries(files, SeriesImportTexts::NoSeries);
    const path whole = std::filesystem::absolute(folder).lexically_normal();
    const path named = whole.has_filename() ? whole : whole.parent_path();
    return FirstVolume(std::move(series), FileFolders::NameFor(named.filename().string()), tasks);
}

} // namespace

bool CouldBeSlice(const path& file) { return HasSliceEnding(file) || HasNoEnding(file); }

std::vector<path> SliceFiles(const path& folder) {
    std::vector<path> named, plain;
    for (const path& file : FilesIn(folder)) {
        if (HasSliceEnding(file))
            named.push_back(file);
        else if (HasNoEnding(file))
            plain.push_back(file);
    }
    return named.empty() ? plain : named;
}

Result<VolumeDatasetRef> ImportSeries(const path& folder, Tasks& tasks) {
    try {
        return Import(folder, tasks);
    } catch (const std::bad_alloc&) {
        return Error(std::string(SeriesImportTexts::TooLarge));
    }
}
