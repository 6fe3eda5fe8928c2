#include "benchmarks/Measure.h"

#include "dicom/documents/DatasetDocument.h"

#include <cmath>
#include <random>

using namespace Engine;

namespace {

/// A ball of bone in soft tissue, and the noise of a scanner.
VolumeDataset MadeScan(int size) {
    VolumeDataset scan;
    scan.dimX = scan.dimY = scan.dimZ = size;
    scan.Data.reserve(std::size_t(size) * std::size_t(size) * std::size_t(size));
    std::minstd_rand random(1);
    const auto distance = [size](int place) { return 2.0f * float(place) / float(size) - 1; };
    for (int z = 0; z < size; ++z) {
        for (int y = 0; y < size; ++y) {
            for (int x = 0; x < size; ++x) {
                const float radius = std::hypot(distance(x), distance(y), distance(z));
                const int tissue = radius > 0.9f ? -1000 : radius > 0.5f ? 40 : 700;
                scan.Data.push_back(float(tissue + int(random() % 24)));
            }
        }
    }
    return scan;
}

const Measurements measurements([] {
    VolumeDataset scan;
    std::string packed;
    const auto write = [&] {
        packed.clear();
        (void)DatasetDocument::Write(scan, [&](std::string_view piece) {
            packed += piece;
            return Result<>();
        });
    };
    const auto make = [&] {
        if (!scan.Data.empty())
            return;
        scan = MadeScan(256);
        write();
    };
    Measure("dicom: a dataset of 256³ packed", {500, Yardstick::Driver}, [&] { make(), write(); });
    Measure("dicom: a dataset of 256³ unpacked", {600, Yardstick::Driver},
            [&] { make(), (void)DatasetDocument::Read(packed); });
});

} // namespace
