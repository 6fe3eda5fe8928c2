/*
 * Brings a volume's axes in line with the patient's in one of three ways. StoodUpright looks for
 * the quarter turns closest to the needed turn. If all axes are near them, the values are only
 * rearranged, or kept as they are when no turn is needed; otherwise a new box is filled with
 * interpolated values. Both ways of filling share the new volume's layers among tasks and only
 * read the old volume.
 */
#include "dicom/import/UprightVolume.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace Engine;

namespace {

glm::dvec3 CountsOf(const VolumeDataset& volume) { return {volume.dimX, volume.dimY, volume.dimZ}; }
// The size of the whole volume, not of one value: divided by the counts it gives the spacing.
glm::dvec3 ExtentOf(const VolumeDataset& volume) { return {volume.scaleX, volume.scaleY, volume.scaleZ}; }

// Without signs a turn can carry counts and sizes, which must not become negative.
glm::dmat3 Absolute(const glm::dmat3& matrix) {
    return {glm::abs(matrix[0]), glm::abs(matrix[1]), glm::abs(matrix[2])};
}

/// The old axis, backwards or not, that leads most in a direction.
glm::dvec3 AxisTowards(const glm::dvec3& direction) {
    const glm::dvec3 size = glm::abs(direction);
    // On a tie the earlier axis wins. For (0.1, -0.9, 0.4) the answer is (0, -1, 0).
    const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    glm::dvec3 towards(0);
    towards[axis] = direction[axis] < 0 ? -1 : 1;
    return towards;
}

/// The quarter turns that come nearest. The third axis follows from the others, so nobody is mirrored.
glm::dmat3 NearestQuarters(const glm::dmat3& turn) {
    // The axis taken by `up` is set to zero before `back` is chosen. If both took the same one,
    // their cross product would be zero and the turn would lose an axis.
    const glm::dvec3 up = AxisTowards(turn[2]), back = AxisTowards(turn[1] * (1.0 - glm::abs(up)));
    return {glm::cross(back, up), back, up};
}

/// Slices that were planned along a leaning head stand better as they are, and stay sharp.
bool IsNear(const glm::dmat3& turn, const glm::dmat3& quarters) {
    constexpr double Cosine = 0.985; // of 10 degrees
    const auto isNear = [&](int axis) { return glm::dot(turn[axis], quarters[axis]) >= Cosine; };
    return isNear(0) && isNear(1) && isNear(2);
}

VolumeDataset Empty(const VolumeDataset& like, const glm::dvec3& counts, const glm::dvec3& extent) {
    VolumeDataset volume;
    volume.DatasetName = like.DatasetName;
    volume.dimX = int(counts.x);
    volume.dimY = int(counts.y);
    volume.dimZ = int(counts.z);
    volume.scaleX = float(extent.x);
    volume.scaleY = float(extent.y);
    volume.scaleZ = float(extent.z);
    volume.Data.resize(std::size_t(volume.dimX) * std::size_t(volume.dimY) * std::size_t(volume.dimZ));
    return volume;
}

/// Calls `work` with each row's y and z and its first value.
template <class Work> void ForEachRow(VolumeDataset& volume, Tasks& tasks, const Work& work) {
    // Each call has one z to itself, so rows can be written without locks.
    tasks.Share(volume.dimZ, [&](int z) {
        for (int y = 0; y < volume.dimY; ++y)
            work(y, z,
                 &volume.Data[std::size_t(volume.dimX) * (std::size_t(y) + std::size_t(volume.dimY) * z)]);
    });
}

VolumeDataset Turned(const VolumeDataset& old, const glm::dmat3& quarters, Tasks& tasks) {
    const glm::dmat3 toNew = glm::transpose(Absolute(quarters));
    VolumeDataset volume = Empty(old, toNew * CountsOf(old), toNew * ExtentOf(old));
    const std::array<std::ptrdiff_t, 3> strides{1, old.dimX, std::ptrdiff_t(old.dimX) * old.dimY};
    // Turning 256 by 200 by 40 values with the columns (1, 0, 0), (0, 0, 1) and (0, -1, 0) gives
    // 256 by 40 by 200. The steps are then 1, 51200 and -256, and `first` is 199 * 256 = 50944,
    // since the new z starts at the last old row.
    std::ptrdiff_t first = 0, steps[3] = {}; // through the old values
    for (int axis = 0; axis < 3; ++axis) {
        for (int along = 0; along < 3; ++along) {
            const auto sign = std::ptrdiff_t(quarters[axis][along]);
            steps[axis] += sign * strides[std::size_t(along)];
            if (sign < 0)
                first += std::ptrdiff_t(CountsOf(old)[along] - 1) * strides[std::size_t(along)];
        }
    }
    ForEachRow(volume, tasks, [&](int y, int z, float* row) {
        const float* value = old.Data.data() + first + y * steps[1] + z * steps[2];
        for (int x = 0; x < volume.dimX; ++x)
            row[x] = value[x * steps[0]];
    });
    return volume;
}

/// The value between the eight around a place.
float ValueAt(const VolumeDataset& volume, const glm::vec3& place, float outside) {
    // Rounded down, not towards zero: -0.5 gives corner -1 and part 0.5, so the border blends
    // evenly into `outside`.
    const glm::vec3 whole = glm::floor(place), part = place - whole;
    const glm::ivec3 corner(whole);
    const auto at = [&](int x, int y, int z) {
        const bool isInside =
            x >= 0 && y >= 0 && z >= 0 && x < volume.dimX && y < volume.dimY && z < volume.dimZ;
        return isInside ? volume.GetData(x, y, z) : outside;
    };
    const auto layer = [&](int z) {
        return glm::mix(glm::mix(at(corner.x, corner.y, z), at(corner.x + 1, corner.y, z), part.x),
                        glm::mix(at(corner.x, corner.y + 1, z), at(corner.x + 1, corner.y + 1, z), part.x),
                        part.y);
    };
    return glm::mix(layer(corner.z), layer(corner.z + 1), part.z);
}

/// In a box around it, as finely as it was scanned.
VolumeDataset Sampled(const VolumeDataset& old, const glm::dmat3& turn, const glm::dmat3& quarters,
                      float outside, Tasks& tasks) {
    const glm::dvec3 oldSpacing = ExtentOf(old) / CountsOf(old);
    // Each new axis takes the spacing of the old axis nearest to it.
    const glm::dvec3 spacing = glm::transpose(Absolute(quarters)) * oldSpacing;
    // The box that holds the turned volume. A face of 200 by 100 mm turned by 30 degrees is 200 *
    // 0.866 + 100 * 0.5 = 223.2 mm wide, which makes 224 values at 1 mm.
    const glm::dvec3 counts = glm::ceil(glm::transpose(Absolute(turn)) * ExtentOf(old) / spacing);
    VolumeDataset volume = Empty(old, counts, counts * spacing);
    // Turns about the middle of both volumes, in millimetres, and answers in old values. The
    // middle of 224 values is 111.5, hence the 1 that is taken off.
    const auto placeOf = [&](const glm::dvec3& value) {
        return turn * ((value - (counts - 1.0) / 2.0) * spacing) / oldSpacing + (CountsOf(old) - 1.0) / 2.0;
    };
    // The same everywhere, as the mapping is linear. Places are counted from the row's start, so
    // rounding doesn't build up along it.
    const glm::vec3 step(placeOf({1, 0, 0}) - placeOf({0, 0, 0}));
    ForEachRow(volume, tasks, [&](int y, int z, float* row) {
        const glm::vec3 first(placeOf({0, y, z}));
        for (int x = 0; x < volume.dimX; ++x)
            row[x] = ValueAt(old, first + float(x) * step, outside);
    });
    return volume;
}

} // namespace

VolumeDataset StoodUpright(VolumeDataset volume, const glm::dmat3& axes, float outside, Tasks& tasks) {
    // The transpose is the inverse only while the axes are perpendicular and of length one.
    const glm::dmat3 turn = glm::transpose(axes); // from the patient into the volume
    const glm::dmat3 quarters = NearestQuarters(turn);
    if (!IsNear(turn, quarters))
        return Sampled(volume, turn, quarters, outside, tasks);
    // Comparing exactly works because `quarters` holds nothing but 0, 1 and -1.
    return quarters == glm::dmat3(1) ? std::move(volume) : Turned(volume, quarters, tasks);
}
