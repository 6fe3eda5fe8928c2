/*
 * Compares the import of a compressed series with merely loading and decompressing the same files
 * through DCMTK, so that the ratio shows what the import adds. The series is made in a temporary
 * folder when the base first runs, and is deleted at the end. Both sides get the same Tasks to
 * share out the slices.
 */
#include "benchmarks/Measure.h"

#include "dicom/SeriesImport.h"
#include "engine/files/Files.h"
#include "tests/dicom/MadeSlice.h"

#include <dcmtk/config/osconfig.h>

#include <dcmtk/dcmdata/dctk.h>
#include <dcmtk/dcmjpeg/djdecode.h>
#include <dcmtk/dcmjpeg/djencode.h>
#include <dcmtk/dcmjpeg/djrplol.h>

namespace {

using namespace Engine;
constexpr int Slices = 300, Side = 512;

std::filesystem::path FileOf(const std::filesystem::path& folder, int slice) {
    return folder / (std::to_string(slice) + ".dcm");
}

/// A ball with some noise in it, as large as the scan of a chest and compressed as archives hand them out.
void WriteSeries(const std::filesystem::path& folder, Tasks& tasks) {
    // The registration holds for the whole process, so it is done once, before the slices are
    // shared out.
    DJEncoderRegistration::registerCodecs();
    tasks.Share(Slices, [&](int z) {
        std::vector<std::int16_t> pixels;
        for (int i = 0; i < Side * Side; ++i) {
            const glm::vec3 place(i % Side - Side / 2, i / Side - Side / 2, z - Slices / 2);
            // Inside the ball values run from 40 to 56, outside they are -1000. Its radius of 200
            // exceeds the 150 slices to either side, so each slice cuts it: the first still shows
            // a disc of about 132 pixels' radius.
            pixels.push_back(std::int16_t(glm::length(place) < 200 ? 40 + i * 31 % 17 : -1000));
        }
        MadeSlice slice{.position = "0\\0\\" + std::to_string(z), .number = z, .columns = Side, .rows = Side};
        slice.SetPixels(pixels);
        const std::string file = FileOf(folder, z);
        const DJ_RPLossless lossless;
        DcmFileFormat plain;
        // The same path is read and then overwritten. DCMTK may leave large values in the file
        // until they are needed, so all are loaded into memory before saving.
        Require(WriteFile(file, slice.Bytes()) && plain.loadFile(file.c_str()).good() &&
                    plain.loadAllDataIntoMemory().good() &&
                    plain.getDataset()->chooseRepresentation(EXS_JPEGProcess14SV1, &lossless).good() &&
                    plain.saveFile(file.c_str(), EXS_JPEGProcess14SV1).good(),
                "The series of the measurement can be written");
    });
}

/// What the library needs for the same files.
void ReadAlone(const std::filesystem::path& folder, Tasks& tasks) {
    tasks.Share(Slices, [&](int z) {
        DcmFileFormat file;
        const Uint16* values = nullptr;
        Require(file.loadFile(FileOf(folder, z).c_str()).good() &&
                    file.getDataset()->chooseRepresentation(EXS_LittleEndianExplicit, nullptr).good() &&
                    file.getDataset()->findAndGetUint16Array(DCM_PixelData, values).good(),
                "The series of the measurement can be read");
    });
}

const Measurements measurements([] {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "vitrane-bench-series";
    Tasks tasks;
    const auto prepare = [&] {
        // A folder that is already there is taken for the finished series.
        if (!std::filesystem::exists(folder))
            WriteSeries(folder, tasks);
    };
    Compare(
        "series: 300 slices against reading them alone", 1.5, [] {},
        [&] {
            prepare();
            DJDecoderRegistration::registerCodecs();
            ReadAlone(folder, tasks);
        },
        [&] { Require(bool(ImportSeries(folder, tasks)), "The series of the measurement is a volume"); });
    // Also reached when the comparison was skipped; a missing folder is no error here.
    std::filesystem::remove_all(folder);
});

} // namespace
