/*
 * Asks for an importer by format and runs the one for DICOM over a small series in a temporary
 * folder. Loading finds the series, its completion starts the import, and the result is then read
 * from the importer.
 */
#include "dicom/import/ImporterFactory.h"

#include "engine/files/Files.h"
#include "tests/SceneTest.h"
#include "tests/TemporaryFolder.h"
#include "tests/dicom/MadeSlice.h"

using namespace Engine;

TEST_F(SceneTest, OnlyDicomSeriesHaveAnImporter) {
    tasksTakeNoTime = true;
    EXPECT_FALSE(ImporterFactory::CreateImageSequenceImporter(ImageSequenceFormat::ImageSequence));
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"No supported importer for format: ImageSequence"});

    const TemporaryFolder folder;
    for (int height = 0; height < 3; ++height) {
        MadeSlice slice{.position = "0\\0\\" + std::to_string(height), .number = height};
        // 12 pixels fill the default 4 columns and 3 rows.
        slice.SetPixels(std::vector<std::int16_t>(12, std::int16_t(height)));
        ASSERT_TRUE(WriteFile(folder / std::to_string(height), slice.Bytes()));
    }
    const auto importer = ImporterFactory::CreateImageSequenceImporter(ImageSequenceFormat::DICOM);
    // One path is given, yet the result has three slices: the rest of the series is found in the
    // same folder.
    importer->LoadSeriesAsync({folder / "0"}, [&](const IImageSequenceImporter::Series& series) {
        ASSERT_EQ(series.size(), 1u);
        importer->ImportSeriesAsync(series.front(), {});
    });
    EXPECT_FALSE(importer->LoadedDataset());
    // Two frames, because the import begins only in the completion of the loading.
    Frame();
    Frame();
    ASSERT_TRUE(importer->LoadedDataset());
    EXPECT_EQ(importer->LoadedDataset()->dimZ, 3);
}
