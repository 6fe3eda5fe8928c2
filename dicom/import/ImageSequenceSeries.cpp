/*
 * Sorts the pictures of DICOM files into series and piles each series into layers by height.
 * SeriesIn gathers the pictures that have a place, puts sound ones before damaged ones, and passes
 * the largest group of matching pictures on to be piled. The later steps keep that order among
 * pictures of equal height, so it decides which copy leads a layer, and a series takes its header
 * and place from the leading copy of its lowest layer. Damaged pictures without a place are only
 * counted.
 */
#include "dicom/import/ImageSequenceSeries.h"

#include <algorithm>
#include <map>
#include <tuple>

using namespace Engine;

namespace {

using Slices = std::vector<ImageSequenceSlice>;

bool IsDamaged(const ImageSequenceSlice& slice) {
    return slice.file->Header().trouble == DicomTroubles::Damaged;
}

// The order of the arguments matters: `a` is the first of a group, `b` the newcomer. A damaged
// newcomer may join a sound group, but a sound one can't join a group that a damaged one began.
bool AreAlike(const ImageSequenceSlice& a, const ImageSequenceSlice& b) {
    constexpr double Rounded = 1e-3; // files write few digits
    const auto close = [](const auto& one, const auto& other) { return glm::distance(one, other) < Rounded; };
    const DicomHeader &its = a.file->Header(), &others = b.file->Header();
    return (its.trouble == others.trouble || IsDamaged(b)) && its.columns == others.columns &&
           its.rows == others.rows && close(a.Place().alongRow, b.Place().alongRow) &&
           close(a.Place().alongColumn, b.Place().alongColumn) && close(a.Place().spacing, b.Place().spacing);
}

/// The most pictures that fit each other: a scout or a report may lie among them.
Slices LargestGroup(const Slices& slices) {
    std::vector<Slices> groups;
    for (const ImageSequenceSlice& slice : slices) {
        const auto group =
            std::ranges::find_if(groups, [&](const Slices& one) { return AreAlike(one.front(), slice); });
        // Only a group's first picture is compared, so small differences can't add up from one
        // member to the next.
        if (group == groups.end())
            groups.push_back({slice});
        else
            group->push_back(slice);
    }
    // Of groups of equal size, the one that was begun first wins.
    return groups.empty() ? Slices() : *std::ranges::max_element(groups, {}, &Slices::size);
}

ImageSequenceSeries Piled(const Slices& slices) {
    constexpr double Same = 1e-3; // millimetres
    ImageSequenceSeries series;
    if (slices.empty())
        return series;
    const DicomPlace& first = slices.front().Place();
    // Heights are measured along this direction. With rows along (1, 0, 0) and columns along (0,
    // 1, 0) it is (0, 0, 1), so an origin of (-120, -120, 35) lies at height 35.
    const glm::dvec3 normal = glm::cross(first.alongRow, first.alongColumn);
    std::vector<std::pair<double, const ImageSequenceSlice*>> sorted;
    for (const ImageSequenceSlice& slice : slices)
        sorted.push_back({glm::dot(slice.Place().origin, normal), &slice});
    std::ranges::stable_sort(sorted, {}, [](const auto& one) { return one.first; });
    for (const auto& [height, slice] : sorted) {
        // Compared with the height that began the layer, not with the last copy: of 10, 10.0004
        // and 10.002, the second joins the first and the third begins a new layer.
        if (series.layers.empty() || height - series.layers.back().height > Same)
            series.layers.push_back({.height = height});
        series.layers.back().copies.push_back(*slice);
    }
    return series;
}

/// Damaged files without a place, unless another one has the same number and so is a copy.
int CountUnplaced(const std::vector<std::shared_ptr<const DicomFile>>& damaged, const Slices& placed) {
    return int(std::ranges::count_if(damaged, [&](const auto& file) {
        const int number = file->Header().instance;
        // A number of 0 can't be matched, so it counts as unplaced. With 1, 2 and 4 placed,
        // damaged files numbered 0, 2 and 3 count as two.
        return number == 0 || std::ranges::none_of(placed, [number](const ImageSequenceSlice& slice) {
                   return slice.file->Header().instance == number;
               });
    }));
}

} // namespace

std::vector<ImageSequenceSeries> SeriesIn(const std::vector<std::shared_ptr<const DicomFile>>& files) {
    struct Members {
        Slices slices;
        std::vector<std::shared_ptr<const DicomFile>> unplaced;
    };
    std::map<std::string, Members> named;
    for (const std::shared_ptr<const DicomFile>& file : files) {
        const DicomHeader& header = file->Header();
        // This makes an entry even for a file without a placed picture. Such a series may end up
        // without layers, so callers have to look at `layers` before they ask for Header() or
        // Place().
        Members& members = named[header.series];
        for (std::size_t picture = 0; picture < header.pictures.size(); ++picture) {
            if (header.pictures[picture])
                members.slices.push_back({file, int(picture)});
            else if (header.trouble == DicomTroubles::Damaged)
                members.unplaced.push_back(file);
        }
    }
    std::vector<ImageSequenceSeries> series;
    for (auto& [name, members] : named) {
        std::ranges::stable_sort(members.slices, {}, [](const ImageSequenceSlice& slice) {
            const DicomHeader& header = slice.file->Header();
            return std::tuple(IsDamaged(slice), header.acquisition, header.instance, slice.picture);
        });
        series.push_back(Piled(LargestGroup(members.slices)));
        series.back().unplaced = CountUnplaced(members.unplaced, members.slices);
    }
    return series;
}
