#include "dicom/import/ImageSequenceSeries.h"

#include <algorithm>
#include <map>
#include <tuple>

using namespace Engine;

namespace {

using Slices = std::vector<ImageSequenceSlice>;

bool AreAlike(const ImageSequenceSlice& a, const ImageSequenceSlice& b) {
    constexpr double Rounded = 1e-3; // files write few digits
    const auto close = [](const auto& one, const auto& other) { return glm::distance(one, other) < Rounded; };
    const DicomHeader &its = a.file->Header(), &others = b.file->Header();
    return its.trouble == others.trouble && its.columns == others.columns && its.rows == others.rows &&
           close(a.Place().alongRow, b.Place().alongRow) &&
           close(a.Place().alongColumn, b.Place().alongColumn) && close(a.Place().spacing, b.Place().spacing);
}

/// The most pictures that fit each other: a scout or a report may lie among them.
Slices LargestGroup(const Slices& slices) {
    std::vector<Slices> groups;
    for (const ImageSequenceSlice& slice : slices) {
        const auto group =
            std::ranges::find_if(groups, [&](const Slices& one) { return AreAlike(one.front(), slice); });
        if (group == groups.end())
            groups.push_back({slice});
        else
            group->push_back(slice);
    }
    return groups.empty() ? Slices() : *std::ranges::max_element(groups, {}, &Slices::size);
}

ImageSequenceSeries Piled(const Slices& slices) {
    constexpr double Same = 1e-3; // millimetres
    ImageSequenceSeries series;
    if (slices.empty())
        return series;
    const DicomPlace& first = slices.front().Place();
    const glm::dvec3 normal = glm::cross(first.alongRow, first.alongColumn);
    std::vector<std::pair<double, const ImageSequenceSlice*>> sorted;
    for (const ImageSequenceSlice& slice : slices)
        sorted.push_back({glm::dot(slice.Place().origin, normal), &slice});
    std::ranges::stable_sort(sorted, {}, [](const auto& one) { return one.first; });
    for (const auto& [height, slice] : sorted) {
        if (series.layers.empty() || height - series.layers.back().height > Same)
            series.layers.push_back({.height = height});
        series.layers.back().copies.push_back(*slice);
    }
    return series;
}

} // namespace

std::vector<ImageSequenceSeries> SeriesIn(const std::vector<std::shared_ptr<const DicomFile>>& files) {
    std::map<std::string, Slices> named;
    for (const std::shared_ptr<const DicomFile>& file : files) {
        Slices& slices = named[file->Header().series];
        for (std::size_t picture = 0; picture < file->Header().pictures.size(); ++picture) {
            if (file->Header().pictures[picture])
                slices.push_back({file, int(picture)});
        }
    }
    std::vector<ImageSequenceSeries> series;
    for (auto& [name, slices] : named) {
        std::ranges::stable_sort(slices, {}, [](const ImageSequenceSlice& slice) {
            return std::tuple(slice.file->Header().acquisition, slice.file->Header().instance, slice.picture);
        });
        series.push_back(Piled(LargestGroup(slices)));
    }
    return series;
}
