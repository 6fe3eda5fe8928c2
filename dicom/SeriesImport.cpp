#include "dicom/SeriesImport.h"

#include "accounts/files/FileFolders.h"
#include "dicom/import/VolumeAssembly.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <new>
#include <set>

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

bool CanBeListed(const path& folder) {
    std::error_code failure;
    std::filesystem::directory_iterator(folder, failure);
    return !failure;
}

using Files = std::vector<std::shared_ptr<const DicomFile>>;

/// Null for those that are no DICOM files.
Files Open(const std::vector<path>& files, Tasks& tasks) {
    Files opened(files.size());
    tasks.Share(int(files.size()), [&](int i) {
        if (const auto file = DicomFile::Open(files[std::size_t(i)]))
            opened[std::size_t(i)] = *file;
    });
    return opened;
}

Files WithoutOthers(Files files) {
    std::erase(files, nullptr);
    return files;
}

bool HasSliceEnding(const path& file) {
    constexpr std::array<std::string_view, 3> Endings{".dcm", ".dicom", ".dicm"};
    std::string name = file.filename().string();
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return std::ranges::any_of(Endings, [&](std::string_view ending) { return name.ends_with(ending); });
}

bool HasNoEnding(const path& file) { return file.filename().string().find('.') == std::string::npos; }

/// Those that can be read.
std::size_t CountPictures(const Files& files) {
    std::size_t count = 0;
    for (const auto& file : files)
        count += file->Header().trouble.empty() ? file->Header().pictures.size() : 0;
    return count;
}

/// Whether folders below hold pictures, as those of a disc do.
bool HasPicturesInside(const path& folder) {
    constexpr int Most = 10000; // the user may have chosen his whole disk
    std::error_code failure;
    std::filesystem::recursive_directory_iterator at(
        folder, std::filesystem::directory_options::skip_permission_denied, failure);
    for (int seen = 0; !failure && at != std::filesystem::end(at) && seen < Most;
         at.increment(failure), ++seen) {
        std::error_code unreadable;
        if (at.depth() == 0 || !at->is_regular_file(unreadable) || !CouldBeSlice(at->path()))
            continue;
        if (const auto file = DicomFile::Open(at->path()); file && !(*file)->Header().pictures.empty())
            return true;
    }
    return false;
}

/// Why there is nothing to choose from. `none` is the reason where nothing comes from a scanner.
Error WhyNoSeries(const path& folder, const Files& files, std::string_view none) {
    const std::size_t pictures = CountPictures(files);
    std::vector<std::string> troubles;
    for (const auto& file : files) {
        if (!file->Header().trouble.empty())
            troubles.push_back(file->Header().trouble);
    }
    if (pictures >= std::max<std::size_t>(2, troubles.size()))
        return Error(std::string(SeriesImportTexts::NoVolume));
    if (!troubles.empty())
        return Error(troubles.front());
    return Error(std::string(HasPicturesInside(folder) ? SeriesImportTexts::FurtherInside
                             : pictures == 1           ? SeriesImportTexts::SingleSlice
                             : files.empty()           ? none
                                                       : SeriesImportTexts::NoPictures));
}

/// A file's name without its numbers, which may be hexadecimal.
std::string WithoutNumbers(const path& file) {
    std::string rest;
    for (const char letter : file.filename().string()) {
        const bool isDigit = std::isxdigit(static_cast<unsigned char>(letter));
        if (!isDigit || !rest.ends_with('0'))
            rest += isDigit ? '0' : letter;
    }
    return rest;
}

/// Whether a file that is none by now has been a slice, to judge by its name beside that of one.
bool WasSlice(const path& file, const path& slice) {
    const bool isHidden = file.filename().string().starts_with('.'); // other systems leave such beside each
    return !isHidden && (HasSliceEnding(file) || WithoutNumbers(file) == WithoutNumbers(slice));
}

/// Files that are damaged from their beginning don't tell their series. They count for those of the slices
/// beside them.
void CountNameless(const std::vector<path>& names, const Files& opened,
                   std::vector<ImageSequenceSeries>& all) {
    std::vector<std::size_t> slices;
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (opened[i] && !opened[i]->Header().series.empty() && !opened[i]->Header().pictures.empty())
            slices.push_back(i);
    }
    const auto wasBeside = [&](std::size_t i, std::size_t slice) {
        return opened[i] ? opened[i]->Header().trouble == DicomTroubles::Damaged
                         : WasSlice(names[i], names[slice]);
    };
    for (std::size_t i = 0; i < names.size(); ++i) {
        const auto next = std::ranges::lower_bound(slices, i);
        if (next != slices.end() && *next == i)
            continue;
        std::set<std::string> beside;
        for (auto slice = next == slices.begin() ? next : next - 1; slice != slices.end() && slice <= next;
             ++slice) {
            if (wasBeside(i, *slice))
                beside.insert(opened[*slice]->Header().series);
        }
        for (ImageSequenceSeries& series : all)
            series.unplaced += beside.contains(series.Header().series);
    }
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
        const Files opened = WithoutOthers(Open(candidates, tasks));
        const bool isWithoutAny = candidates.empty() && CanBeListed(folder);
        if (CountPictures(opened) < 2) // one file can hold a whole series
            return WhyNoSeries(folder, opened,
                               isWithoutAny ? SeriesImportTexts::NoSeries : SeriesImportTexts::TooFewFiles);
    }
    const std::vector<path> names = FilesIn(folder);
    const Files opened = Open(names, tasks), files = WithoutOthers(opened);
    std::vector<ImageSequenceSeries> series = SeriesIn(files);
    std::erase_if(series, [](const ImageSequenceSeries& one) { return one.layers.size() < 2; });
    if (series.empty())
        return WhyNoSeries(folder, files, SeriesImportTexts::NoSeries);
    CountNameless(names, opened, series);
    return FirstVolume(std::move(series), DatasetNameOf(folder), tasks);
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

std::vector<ImageSequenceSeries> SeriesInFolder(const path& folder, Tasks& tasks) {
    return SeriesIn(WithoutOthers(Open(FilesIn(folder), tasks)));
}

std::string DatasetNameOf(const path& folder) {
    const path whole = std::filesystem::absolute(folder).lexically_normal();
    const path named = whole.has_filename() ? whole : whole.parent_path();
    return FileFolders::NameFor(named.filename().string());
}

Result<VolumeDatasetRef> ImportSeries(const path& folder, Tasks& tasks) {
    try {
        return Import(folder, tasks);
    } catch (const std::bad_alloc&) {
        return Error(std::string(DicomTroubles::TooLarge));
    }
}
