#include "dicom/SeriesImport.h"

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

Result<VolumeDatasetRef> Import(const path& folder, Tasks& tasks) {
    const std::vector<path> candidates = SliceFiles(folder);
    // One file can hold a whole series.
    if (candidates.size() < 2 && CountPictures(Open(candidates, tasks)) < 2)
        return Error(std::string(SeriesImportTexts::TooFewFiles));
    const std::vector<std::shared_ptr<const DicomFile>> files = Open(FilesIn(folder), tasks);
    const std::vector<ImageSequenceSeries> series = SeriesIn(files);
    const auto first =
        std::ranges::find_if(series, [](const ImageSequenceSeries& one) { return one.layers.size() >= 2; });
    if (first == series.end())
        return Error(std::string(CountPictures(files) < 2 ? SeriesImportTexts::NoSeries
                                                          : SeriesImportTexts::NoVolume));
    const path whole = std::filesystem::absolute(folder).lexically_normal();
    return AssembleVolume(*first, (whole.has_filename() ? whole : whole.parent_path()).filename().string(),
                          tasks);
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
