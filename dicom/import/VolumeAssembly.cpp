#include "dicom/import/VolumeAssembly.h"

#include "core/util/DICOMConstants.h"
#include "dicom/SeriesImport.h"
#include "dicom/import/UprightVolume.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>

using namespace Engine;

namespace {

using Layer = ImageSequenceSeries::Layer;

Error Refusal(std::string_view text) { return Error(std::string(text)); }

/// What all slices lie in, and how far each is moved into it, counted in values.
struct Frame {
    glm::ivec2 size{0};
    std::vector<glm::dvec2> shifts;

    std::size_t Area() const { return std::size_t(size.x) * std::size_t(size.y); }
};

Result<Frame> FrameAround(const ImageSequenceSeries& series) {
    constexpr double Rounded = 0.01; // files write few digits
    const DicomPlace& first = series.Place();
    Frame frame{.size = {series.Header().columns, series.Header().rows}};
    for (const Layer& layer : series.layers) {
        const glm::dvec3 offset = layer.copies.front().Place().origin - first.origin;
        frame.shifts.push_back(
            glm::dvec2(glm::dot(offset, first.alongRow), glm::dot(offset, first.alongColumn)) /
            first.spacing);
    }
    for (int axis : {0, 1}) {
        const auto along = [axis](const glm::dvec2& shift) { return shift[axis]; };
        const auto [least, most] = std::ranges::minmax(frame.shifts, {}, along);
        const double start = along(least), width = along(most) - start;
        const bool isStraight = width <= 1;
        if (!(width <= frame.size[axis]))
            return Refusal(SeriesImportTexts::NoVolume);
        for (glm::dvec2& shift : frame.shifts)
            shift[axis] = isStraight ? 0 : shift[axis] - start;
        frame.size[axis] += isStraight ? 0 : int(std::ceil(width - Rounded));
    }
    return frame;
}

/// Lays a picture into the frame, between the frame's own values too.
void Lay(const std::vector<float>& picture, glm::ivec2 size, glm::dvec2 shift, float outside,
         const Frame& frame, std::span<float> plane) {
    const glm::ivec2 whole = glm::ceil(shift);
    const glm::vec2 part = glm::dvec2(whole) - shift;
    const auto at = [&](int x, int y) {
        const bool isInside = x >= 0 && y >= 0 && x < size.x && y < size.y;
        return isInside ? picture[std::size_t(y) * std::size_t(size.x) + std::size_t(x)] : outside;
    };
    float* value = plane.data();
    for (int y = -whole.y; y < frame.size.y - whole.y; ++y) {
        for (int x = -whole.x; x < frame.size.x - whole.x; ++x)
            *value++ = glm::mix(glm::mix(at(x, y), at(x + 1, y), part.x),
                                glm::mix(at(x, y + 1), at(x + 1, y + 1), part.x), part.y);
    }
}

/// False when every copy of it is damaged.
bool Read(const Layer& layer, const Frame& frame, glm::dvec2 shift, float outside, std::span<float> plane) {
    const DicomHeader& header = layer.copies.front().file->Header();
    const glm::ivec2 size(header.columns, header.rows);
    const auto read = [&](std::span<float> values) {
        return std::ranges::any_of(layer.copies, [&](const ImageSequenceSlice& copy) {
            return bool(copy.file->ReadValues(copy.picture, values));
        });
    };
    if (size == frame.size)
        return read(plane);
    std::vector<float> picture(std::size_t(size.x) * std::size_t(size.y));
    if (!read(picture))
        return false;
    Lay(picture, size, shift, outside, frame, plane);
    return true;
}

struct Bounds {
    float lowest, highest;
};
constexpr Bounds OfCT{DICOMConstants::_HUSCALEMIN, DICOMConstants::_HUSCALEMAX};
constexpr Bounds OfOthers{std::numeric_limits<float>::lowest(), std::numeric_limits<float>::max()};

/// Keeps the values within these bounds and answers their own. What is no number becomes the lowest.
Bounds Clamp(std::span<float> values, const Bounds& bounds) {
    constexpr std::size_t Lanes = 16; // for the processor, which takes several numbers at once
    std::array<float, Lanes> lowest, highest;
    lowest.fill(bounds.highest);
    highest.fill(bounds.lowest);
    const auto clamp = [&](float& value, std::size_t lane) {
        value = value > bounds.lowest ? value : bounds.lowest;
        value = value < bounds.highest ? value : bounds.highest;
        lowest[lane] = value < lowest[lane] ? value : lowest[lane];
        highest[lane] = value > highest[lane] ? value : highest[lane];
    };
    std::size_t i = 0;
    for (; i + Lanes <= values.size(); i += Lanes) {
        for (std::size_t lane = 0; lane < Lanes; ++lane)
            clamp(values[i + lane], lane);
    }
    for (; i < values.size(); ++i)
        clamp(values[i], 0);
    return {std::ranges::min(lowest), std::ranges::max(highest)};
}

/// Of scans without a scale of their own: what holds no number is without a signal.
Bounds Measure(std::span<float> values) {
    std::ranges::replace_if(values, [](float value) { return !std::isfinite(value); }, 0.0f);
    return Clamp(values, OfOthers);
}

/// At least one.
std::vector<double> DistancesOf(const std::vector<double>& heights) {
    std::vector<double> distances(heights.size());
    std::adjacent_difference(heights.begin(), heights.end(), distances.begin());
    distances.erase(distances.begin());
    return distances;
}

constexpr double MostMissing = 4; // of the usual distances; scans of a head become coarser upwards

/// Whether so much is missing between two layers that nobody can tell what was there.
bool HasGap(std::vector<double> distances) {
    std::ranges::sort(distances);
    return distances.back() > MostMissing * distances[distances.size() / 2];
}

/// How many are missing where layers lie further apart than others both below and above. Where a scan becomes
/// coarser, only those on one side are closer. `finest` is the least distance that counts: a slice may come
/// twice, slightly moved.
int MissingBetween(const std::vector<double>& distances, double finest) {
    constexpr double Further = 1.5;
    const std::size_t count = distances.size();
    if (count < 2)
        return 0;
    std::vector<double> closestAbove(count); // the last one is judged by the one beside it, as is the first
    closestAbove.back() = distances[count - 2];
    for (std::size_t i = count - 1; i > 0; --i)
        closestAbove[i - 1] = std::min(closestAbove[i], distances[i]);
    double closestBelow = distances[1];
    int missing = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const double usual = std::max({closestBelow, closestAbove[i], finest});
        if (distances[i] > Further * usual)
            missing += int(std::round(distances[i] / usual)) - 1;
        closestBelow = std::min(closestBelow, distances[i]);
    }
    return missing;
}

/// Damaged layers, by where they lay among the others.
struct LostLayers {
    int between = 0, outside = 0;
};

LostLayers LostAmong(const std::vector<double>& heights, const std::vector<Layer>& all, double distance) {
    constexpr double Same = 0.25; // of a distance: a slice may come twice, slightly moved
    LostLayers lost;
    for (const Layer& layer : all) {
        const auto isThere = [&](double height) {
            return std::abs(height - layer.height) <= Same * distance;
        };
        if (std::ranges::none_of(heights, isThere))
            ++(layer.height < heights.front() || layer.height > heights.back() ? lost.outside : lost.between);
    }
    return lost;
}

/// Layers at even distances, from the lowest to the highest of those that were scanned.
struct EvenPile {
    std::size_t layers;
    double distance;
};

/// As close as the scan is where it's finest, so that slices stay as they are wherever they can.
EvenPile PileFor(const std::vector<double>& heights, const std::vector<double>& distances) {
    std::vector<double> sorted = distances;
    std::ranges::sort(sorted);
    const double finest = std::max(sorted[sorted.size() / 4], sorted[sorted.size() / 2] / MostMissing);
    double steps = 0;
    for (const double distance : distances) // one by one, since files write few digits
        steps += std::round(distance / finest);
    return {std::size_t(steps) + 1, (heights.back() - heights.front()) / steps};
}

bool IsEven(const std::vector<double>& heights, const EvenPile& pile) {
    constexpr double Rounded = 0.1; // of a distance
    for (std::size_t i = 0; i < heights.size(); ++i) {
        if (std::abs(heights[i] - heights.front() - double(i) * pile.distance) > Rounded * pile.distance)
            return false;
    }
    return heights.size() == pile.layers;
}

/// Makes each layer of the pile of the two that lie around it.
void EvenOut(LargeArray<float>& values, const Frame& frame, const std::vector<double>& heights,
             const EvenPile& pile, Tasks& tasks) {
    const std::size_t layers = heights.size(), row = std::size_t(frame.size.x);
    values.resize(frame.Area() * std::max(layers, pile.layers));
    struct Mixed {
        std::size_t below;
        float part;
    };
    std::vector<Mixed> mixed;
    for (std::size_t i = 0, below = 0; i < pile.layers; ++i) {
        const double height = heights.front() + double(i) * pile.distance;
        while (below + 2 < layers && heights[below + 1] <= height)
            ++below;
        const double part = (height - heights[below]) / (heights[below + 1] - heights[below]);
        mixed.push_back({below, float(std::clamp(part, 0.0, 1.0))});
    }
    tasks.Share(frame.size.y, [&](int y) {
        std::vector<float> old(layers * row);
        const auto at = [&](std::size_t layer) {
            return &values[layer * frame.Area() + std::size_t(y) * row];
        };
        for (std::size_t layer = 0; layer < layers; ++layer)
            std::copy_n(at(layer), row, &old[layer * row]);
        for (std::size_t layer = 0; layer < pile.layers; ++layer) {
            const float *below = &old[mixed[layer].below * row], *above = below + row;
            for (std::size_t x = 0; x < row; ++x)
                at(layer)[x] = glm::mix(below[x], above[x], mixed[layer].part);
        }
    });
    values.resize(frame.Area() * pile.layers);
}

/// Or they would be taken for Hounsfield units.
Bounds BeginAtZero(VolumeDataset& dataset, const Bounds& bounds, Tasks& tasks) {
    const std::size_t area = std::size_t(dataset.dimX) * std::size_t(dataset.dimY);
    tasks.Share(dataset.dimZ, [&](int layer) {
        for (float& value : std::span(dataset.Data).subspan(std::size_t(layer) * area, area))
            value -= bounds.lowest;
    });
    return {0, bounds.highest - bounds.lowest};
}

} // namespace

Result<VolumeDatasetRef> AssembleVolume(const ImageSequenceSeries& series, const std::string& name,
                                        Tasks& tasks) {
    // To halve a larger one, all of it would have to lie in memory first, which ends the program on most
    // devices.
    constexpr std::size_t MostValues = std::size_t(1) << 30;
    const std::string& trouble = series.Header().trouble;
    if (!trouble.empty() && trouble != DicomTroubles::Damaged) // the others may be sound
        return Error(trouble);
    const Result<Frame> frame = FrameAround(series);
    if (!frame)
        return Error(frame.Why());
    const std::size_t area = frame->Area(), layers = series.layers.size();
    if (area * layers > MostValues)
        return Refusal(DicomTroubles::TooLarge);
    VolumeDataset dataset;
    dataset.DatasetName = name;
    dataset.Data.resize(area * layers);
    const auto plane = [&](std::size_t layer) { return std::span(dataset.Data).subspan(layer * area, area); };
    std::vector<std::optional<Bounds>> bounds(layers);
    const bool isFromCT = series.Header().modality == "CT";
    tasks.Share(int(layers), [&](int layer) {
        const auto i = std::size_t(layer);
        if (Read(series.layers[i], *frame, frame->shifts[i], isFromCT ? OfCT.lowest : 0, plane(i)))
            bounds[i] = isFromCT ? Clamp(plane(i), OfCT) : Measure(plane(i));
    });

    std::vector<double> heights;
    Bounds all{OfOthers.highest, OfOthers.lowest};
    for (std::size_t i = 0; i < layers; ++i) {
        if (!bounds[i])
            continue;
        if (heights.size() < i) // moves over those that are damaged
            std::ranges::copy(plane(i), plane(heights.size()).begin());
        heights.push_back(series.layers[i].height);
        all = {std::min(all.lowest, bounds[i]->lowest), std::max(all.highest, bounds[i]->highest)};
    }
    if (heights.size() < 2)
        return Refusal(DicomTroubles::Damaged);
    const std::vector<double> distances = DistancesOf(heights);
    if (HasGap(distances))
        return Refusal(SeriesImportTexts::Gap);
    const EvenPile pile = PileFor(heights, distances);
    if (area * pile.layers > MostValues)
        return Refusal(DicomTroubles::TooLarge);
    dataset.Data.resize(area * heights.size());
    if (!IsEven(heights, pile))
        EvenOut(dataset.Data, *frame, heights, pile, tasks);

    dataset.dimX = frame->size.x;
    dataset.dimY = frame->size.y;
    dataset.dimZ = int(pile.layers);
    dataset.scaleX = float(series.Place().spacing.x * dataset.dimX);
    dataset.scaleY = float(series.Place().spacing.y * dataset.dimY);
    dataset.scaleZ = float(pile.distance * dataset.dimZ);
    if (!isFromCT && all.lowest < 0)
        all = BeginAtZero(dataset, all, tasks);
    const DicomPlace& place = series.Place();
    const glm::dmat3 axes(place.alongRow, place.alongColumn, glm::cross(place.alongRow, place.alongColumn));
    VolumeDataset upright = StoodUpright(std::move(dataset), axes, all.lowest, tasks);
    const LostLayers lost = LostAmong(heights, series.layers, pile.distance);
    const int missing = std::max(MissingBetween(distances, pile.distance), lost.between);
    upright.hasFilledSlices = missing > 0;
    upright.lacksSlices = lost.outside > 0 || series.unplaced > missing - lost.between;
    return VolumeDataset::Measured(std::move(upright), all.lowest, all.highest);
}
