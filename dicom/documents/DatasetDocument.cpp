#include "dicom/documents/DatasetDocument.h"

#include "dicom/documents/PackedJson.h"
#include "engine/Gzip.h"
#include "engine/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <span>

using namespace Engine;

namespace {

constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF", ValuesKey = "Data";

/// The document up to its first value.
std::string Beginning(const VolumeDataset& dataset) {
    std::string text = ToJson(dataset);
    text.back() = ','; // the values are still to come
    return std::string(ByteOrderMark) + text + JsonQuoted(ValuesKey) + ":[";
}

/// With a comma behind each.
std::string ValuesText(std::span<const float> values) {
    constexpr std::size_t LongestNumber = 32;
    constexpr float MostWhole = 1e7f;
    std::string text(values.size() * LongestNumber, '\0');
    char* next = text.data();
    char* const end = next + text.size();
    for (const float value : values) {
        const bool isWhole = std::abs(value) < MostWhole && value == float(int(value));
        next = isWhole ? std::to_chars(next, end, int(value)).ptr : std::to_chars(next, end, value).ptr;
        *next++ = ',';
    }
    text.resize(std::size_t(next - text.data()));
    return text;
}

/// What the dimensions say; 0 as long as they aren't known.
std::uint64_t SaidValues(const VolumeDataset& dataset, std::uint64_t most) {
    std::uint64_t said = 1;
    for (const int count : {dataset.dimX, dataset.dimY, dataset.dimZ})
        said = std::min(said * std::uint64_t(std::max(count, 0)), most);
    return said;
}

void ReadValues(PackedJson& json, VolumeDataset& dataset, std::size_t packedSize) {
    constexpr std::uint64_t MostOfAll = 1 << 30;
    constexpr std::uint64_t BestPacked = 1032 / 2; // in each byte, as a value has two letters or more
    std::uint64_t most = std::min(MostOfAll, packedSize * BestPacked);
    dataset.Data.clear();
    if (const std::uint64_t said = SaidValues(dataset, most)) {
        most = said;
        dataset.Data.reserve(std::size_t(said));
    }
    json.Numbers(dataset.Data, std::size_t(most));
}

void ReadMember(PackedJson& json, const std::string& key, VolumeDataset& dataset) {
    bool isKnown = false;
    EachMember<VolumeDataset>([&](std::string_view name, auto member) {
        if (name != key)
            return;
        isKnown = true;
        using Value = std::remove_cvref_t<decltype(dataset.*member)>;
        if (Result<Value> value = FromJson<Value>(json.Value()))
            dataset.*member = std::move(*value);
    });
    if (!isKnown)
        json.Skip();
}

} // namespace

Result<> DatasetDocument::Write(const VolumeDataset& dataset,
                                const std::function<Result<>(std::string_view)>& take) {
    constexpr std::size_t PartSize = 1 << 18;
    const std::span<const float> values(dataset.Data);
    const std::size_t parts = (values.size() + PartSize - 1) / PartSize;
    const auto make = [&](std::size_t part) {
        if (part == 0)
            return Beginning(dataset);
        if (part > parts)
            return std::string("]}");
        const std::size_t begin = (part - 1) * PartSize;
        std::string text = ValuesText(values.subspan(begin, std::min(PartSize, values.size() - begin)));
        if (part == parts)
            text.pop_back();
        return text;
    };
    return GzipParts(parts + 2, make, take);
}

Result<VolumeDataset> DatasetDocument::Read(std::string_view packed) {
    VolumeDataset dataset;
    PackedJson json(packed);
    json.EachMember([&](const std::string& key) {
        if (key == ValuesKey)
            ReadValues(json, dataset, packed.size());
        else
            ReadMember(json, key, dataset);
    });
    if (Result<> read = json.Finish(); !read)
        return Error(read.Why());
    return dataset;
}
