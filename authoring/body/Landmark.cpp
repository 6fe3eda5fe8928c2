/*
 * Reads the table of landmarks into places in the engine's world. Each row is turned into vectors
 * and a reach, and the first row that can't be read ends it all with an error that tells its line.
 */
#include "authoring/body/Landmark.h"

#include "authoring/body/Rows.h"
#include "engine/files/Files.h"

using namespace Engine;

namespace Content {

namespace {

struct LandmarkRow {
    std::string part, region, from, to, reach, facing;
    RECORD(LandmarkRow, part, region, from, to, reach, facing)
};

/// The file's world is right-handed.
std::optional<Vector3> ReadVector(std::string_view text) {
    const std::vector<std::string_view> numbers = Split(text, ' ');
    Vector3 vector;
    for (int axis = 0; axis < 3; ++axis) {
        const std::optional<float> number =
            numbers.size() == 3 ? ParseFloat(numbers[std::size_t(axis)]) : std::nullopt;
        if (!number)
            return std::nullopt;
        // Mirroring x changes the handedness: "0.01 1.55 0.06" becomes (-0.01, 1.55, 0.06).
        // Facings are mirrored in the same way.
        vector[axis] = axis == 0 ? -*number : *number;
    }
    return vector;
}

} // namespace

Result<std::vector<Landmark>> ReadLandmarks(const std::filesystem::path& file) {
    std::vector<Landmark> landmarks;
    if (!std::filesystem::exists(file))
        return landmarks;
    const Result<std::string> text = ReadFile(file);
    if (!text)
        return Error(text.Why());
    int line = 1;
    for (const LandmarkRow& row : ReadRows<LandmarkRow>(*text)) {
        ++line;
        const std::optional<Vector3> from = ReadVector(row.from), to = ReadVector(row.to),
                                     facing = ReadVector(row.facing);
        // A reach that isn't a number becomes 0 and is refused below. An empty facing is refused
        // too: all around must be written as three zeros.
        const float reach = ParseFloat(row.reach).value_or(0);
        if (!from || !to || !facing || reach <= 0)
            return Error("landmarks.tsv, line " + std::to_string(line) + ": no place for \"" + row.region +
                         "\"");
        landmarks.push_back({row.part, row.region, *from, *to, reach, *facing});
    }
    return landmarks;
}

} // namespace Content
