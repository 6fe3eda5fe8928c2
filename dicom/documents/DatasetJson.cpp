/*
 * Turns a dataset into packed JSON and back, piece by piece. Pack divides the text into a head
 * with the plain members, parts with values and a tail, and GzipParts gets each of them by its
 * number. Read takes the members as they come, so dimensions that stand before the values can tell
 * how much room to reserve.
 */
#include "dicom/documents/DatasetJson.h"

#include "engine/files/Gzip.h"
#include "engine/files/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <span>

using namespace Engine;

namespace {

constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF", ValuesKey = "Data";

/// Up to the first value.
std::string Beginning(const VolumeDataset& dataset) {
    std::string text = ToJson(dataset);
    // The closing brace gives way to a comma, so {"dimX":2} goes on as {"dimX":2,"Data":[ and the
    // tail closes it again.
    text.back() = ','; // the values are still to come
    return text + JsonQuoted(ValuesKey) + ":[";
}

/// With a comma behind each.
void WriteValues(std::span<const float> values, std::string& text) {
    constexpr float MostWhole = 1e7f;
    for (const float value : values) {
        char number[24];
        char* const end = std::end(number);
        // The size is compared first, as turning a float beyond the range of int into an int is
        // undefined.
        const bool isWhole = std::abs(value) < MostWhole && value == float(int(value));
        char* behind =
            isWhole ? std::to_chars(number, end, int(value)).ptr : std::to_chars(number, end, value).ptr;
        *behind++ = ',';
        text.append(number, behind);
    }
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
    // Whatever the dimensions say, 1000 packed bytes allow for 516000 values at most, so a short
    // document can't have gigabytes reserved.
    std::uint64_t most = std::min(MostOfAll, packedSize * BestPacked);
    dataset.Data.clear();
    if (const std::uint64_t said = SaidValues(dataset, most)) {
        most = said;
        dataset.Data.reserve(std::size_t(said));
    }
    json.Numbers(dataset.Data, std::size_t(most));
}

} // namespace

Result<> DatasetJson::Pack(std::string_view before, const VolumeDataset& dataset, std::string_view behind,
                           const std::function<Result<>(std::string_view)>& take) {
    constexpr std::size_t PartSize = 1 << 18;
    const std::span<const float> values(dataset.Data);
    // This rounds up: 300000 values make 2 parts, of 262144 and 37856. Without values there are
    // none, and the tail directly follows the head.
    const std::size_t parts = (values.size() + PartSize - 1) / PartSize;
    const auto make = [&](std::size_t part, std::string& text) {
        if (part == 0) {
            text = std::string(ByteOrderMark).append(before) + Beginning(dataset);
        } else if (part > parts) {
            text = std::string("]}").append(behind);
        } else {
            const std::size_t begin = (part - 1) * PartSize;
            WriteValues(values.subspan(begin, std::min(PartSize, values.size() - begin)), text);
            // JSON allows no comma behind the last value.
            if (part == parts)
                text.pop_back();
        }
    };
    return GzipParts(parts + 2, make, take);
}

void DatasetJson::Read(PackedJson& json, std::size_t packedSize, VolumeDataset& dataset) {
    json.EachMember([&](const std::string& key) {
        if (key == ValuesKey)
            ReadValues(json, dataset, packedSize);
        else
            json.Member(key, dataset);
    });
}
