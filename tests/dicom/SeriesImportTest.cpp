/*
 * These tests make small DICOM slices, write them into a temporary folder, import that folder as a
 * series and check the volume or the reason for a refusal. In most of them a slice holds one
 * value, its own height, so the values read upwards through the volume show at once which slices
 * were taken, in what order, and what was put between them. The fixture holds the folder and the
 * tasks that an import needs, and its helpers write slices, import them and compare the layers.
 * Tests that run through a table of cases reuse one folder, so they either overwrite the same
 * names or empty the folder before each case.
 */
#include "dicom/SeriesImport.h"

#include "engine/files/Files.h"
#include "tests/Paths.h"
#include "tests/TemporaryFolder.h"
#include "tests/dicom/MadeSlice.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>

using namespace Engine;
using Texts = SeriesImportTexts;
using Values = std::vector<float>;

namespace {

/// A folder of slices, each of one value: that of its height in millimetres.
class SeriesImport : public testing::Test {
protected:
    // A failed ASSERT leaves only this function, not the test that called it: the test is marked
    // as failed but goes on to its import.
    void Write(const std::string& name, const std::string& bytes) {
        ASSERT_TRUE(WriteFile(folder / name, bytes));
    }
    // Clears what is inside but keeps the folder itself. Cases that write differing sets of names
    // need this first, or slices of the case before would join the next series.
    void Empty() {
        for (const auto& old : std::filesystem::directory_iterator(folder.Path()))
            std::filesystem::remove_all(old);
    }
    // The twelve pixels fill a picture of 4 columns and 3 rows, the size that a made slice has
    // unless a test changes it. Height, number and pixel value agree here, so a test that wants
    // them to differ has to change one of them afterwards.
    static MadeSlice SliceAt(int height) {
        // DICOM parts the values of one field with a backslash; height 3 gives the position
        // 10\20\3, where only the last value differs between slices.
        MadeSlice slice{.position = "10\\20\\" + std::to_string(height), .number = height};
        slice.SetPixels(std::vector<std::int16_t>(12, std::int16_t(height)));
        return slice;
    }
    // Names each file after its height, so a later Write to the same name, such as 3.dcm, replaces
    // that slice instead of adding one.
    void WriteSlices(const std::vector<int>& heights) {
        for (const int height : heights)
            Write(std::to_string(height) + ".dcm", SliceAt(height).Bytes());
    }
    Result<VolumeDatasetRef> Import() { return ImportSeries(folder.Path(), tasks); }
    /// One value of each layer.
    static Values Layers(const VolumeDataset& volume) {
        // One column of the volume is enough, since the slices compared this way are of one value
        // throughout. It goes through x = 1, y = 1, so the pictures need at least two columns and
        // two rows.
        Values values;
        for (int z = 0; z < volume.dimZ; ++z)
            values.push_back(volume.GetData(1, 1, z));
        return values;
    }
    // The extent is that of the whole volume in millimetres, not the distance between two layers:
    // three layers 1 mm apart give 3, as each layer counts with its full thickness.
    void ExpectLayers(const Values& expected, float extent) {
        const Result<VolumeDatasetRef> volume = Import();
        // Stops here on a refusal, because the lines below reach through the result into the
        // volume.
        ASSERT_TRUE(volume) << volume.Why();
        EXPECT_EQ(Layers(**volume), expected);
        EXPECT_FLOAT_EQ((*volume)->scaleZ, extent);
    }
    // Gives an empty text when the import succeeds, so a test that expects a reason fails then
    // too.
    std::string WhyNot() {
        const Result<VolumeDatasetRef> volume = Import();
        return volume ? "" : volume.Why();
    }

    // GoogleTest makes a new fixture for each test, so tests don't see each other's files; the
    // cases within one test do share them.
    TemporaryFolder folder;
    Tasks tasks;
};

} // namespace

// Checks size, extent, name and the place of single values together. The extents are counts times
// spacing: 4 columns of 0.75 mm give 3, 3 rows of 0.5 mm give 1.5, and 3 slices 2.5 mm apart give
// 7.5.
TEST_F(SeriesImport, GivesAVolumeInMillimetresNamedAsItsFolder) {
    for (int z = 0; z < 3; ++z) {
        // The heights are -1, 1.5 and 4, so places below zero and fractions are covered. In the
        // spacing, DICOM puts the distance between rows first and that between columns second.
        MadeSlice slice{.position = "-5\\7\\" + std::to_string(2.5 * z - 1), .spacing = "0.5\\0.75"};
        std::vector<std::int16_t> pixels;
        // Each pixel tells its slice and its index: row 2, column 0 of slice 1 holds 100 + 2 * 4 =
        // 108, and the last pixel of slice 2 holds 211. A swap of rows, columns or slices would
        // show in these values.
        for (int i = 0; i < 12; ++i)
            pixels.push_back(std::int16_t(100 * z + i));
        slice.SetPixels(pixels);
        // The names run against the heights, 9.DCM being the lowest slice, and their ending is in
        // capitals.
        Write("Head scan/" + std::to_string(9 - z) + ".DCM", slice.Bytes());
    }
    Write("Head scan/notes.txt", "Not a slice");
    // The path ends with a slash, so its last component is empty; the name must still come out as
    // that of the folder.
    const auto volume = ImportSeries(folder / "Head scan/", tasks);
    ASSERT_TRUE(volume) << volume.Why();
    const VolumeDataset& head = **volume;
    EXPECT_EQ(head.DatasetName, "Head scan");
    EXPECT_EQ((std::vector{head.dimX, head.dimY, head.dimZ}), (std::vector{4, 3, 3}));
    EXPECT_EQ((Values{head.scaleX, head.scaleY, head.scaleZ}), (Values{3, 1.5, 7.5}));
    EXPECT_EQ(head.GetData(3, 0, 0), 3);
    EXPECT_EQ(head.GetData(0, 2, 1), 108);
    EXPECT_EQ(head.GetMinDataValue(), 0);
    EXPECT_EQ(head.GetMaxDataValue(), 211);
}

// Files with a known ending count, whatever its case. Only where there are none do files without
// an ending count: IM1 and IM2 make two by themselves, but none beside a.dcm.
TEST_F(SeriesImport, CountsFilesByTheirNames) {
    const struct {
        std::vector<std::string> files;
        std::size_t count;
    } cases[] = {
        {{}, 0},
        {{"a.dcm", "b.DICOM", "c.Dicm", "d", "e.jpg"}, 3},
        {{"IM1", "IM2", "readme.txt", ".hidden"}, 2},
        {{"a.dcm", "IM1", "IM2"}, 1},
    };
    for (const auto& [files, count] : cases) {
        const TemporaryFolder each;
        // A folder counts for nothing, even when its name ends like a slice; without this check
        // the empty case would give 1.
        std::filesystem::create_directory(each / "folder.dcm");
        for (const std::string& file : files)
            ASSERT_TRUE(WriteFile(each / file, "x"));
        EXPECT_EQ(SliceFiles(each.Path()).size(), count);
    }
    // A folder that doesn't exist gives an empty list rather than an exception.
    EXPECT_TRUE(SliceFiles(folder / "gone").empty());
}

// Each case stores four pixels in one of the forms that DICOM allows and tells the values that
// must come out. CT values are held to -1024 to 3071, which is why -2000 and 4000 come out as
// these limits.
TEST_F(SeriesImport, ReadsNumbersInEveryForm) {
    // The change comes before the pixels are set, so that the slice's form is settled by the time
    // it takes them.
    const auto with = [](const std::function<void(MadeSlice&)>& change, const auto& pixels) {
        MadeSlice slice{.columns = 2, .rows = 2};
        change(slice);
        slice.SetPixels(pixels);
        return slice;
    };
    // Three components for each pixel, of which only the first is expected back; the others are 9,
    // so a reader that mixes them in or steps wrongly gives a 9 or a wrong sum.
    const auto inColours = [&](const char* colours, bool byPlane, const std::vector<std::uint8_t>& pixels) {
        return with(
            [&](MadeSlice& slice) {
                slice.bits = slice.storedBits = 8;
                slice.isSigned = false;
                slice.components = 3;
                slice.colours = colours;
                // By plane, all first components come before all second ones: 1, 2, 3, 4 and then
                // the nines. Otherwise they alternate: 1, 9, 9, 2, 9, 9.
                slice.byPlane = byPlane;
            },
            pixels);
    };
    // The bytes are given as they stand in the file. The value -2000 is FF FF F8 30 with the
    // highest byte first, and F8 30 FF FF with its 16-bit halves exchanged; both must give the
    // same number.
    const auto inOrder = [&](const std::vector<std::uint8_t>& pixels) {
        return with(
            [](MadeSlice& slice) {
                slice.isBigEndian = true;
                slice.bits = slice.storedBits = 32;
            },
            pixels);
    };
    using Signed = std::vector<std::int16_t>;
    using Unsigned = std::vector<std::uint16_t>;
    // With 12 stored bits, what lies above them is dropped and bit 11 is the sign: 0xFFF gives -1,
    // 0x8000 gives 0 and 0xF001 gives 1. Where neighbours share their colours, four pixels take 8
    // bytes; a picture that says so but has 12 bytes holds all three components for each pixel and
    // must be read that way.
    const struct {
        const char* what;
        MadeSlice slice;
        Values values;
    } cases[] = {
        {"signed", with([](MadeSlice&) {}, Signed{-2000, -5, 7, 4000}), {-1024, -5, 7, 3071}},
        {"unsigned, with an intercept",
         with(
             [](MadeSlice& slice) {
                 slice.isSigned = false;
                 // The intercept is added before the limits apply: 2000 becomes 976, while 65535
                 // becomes 64511 and is then held to 3071.
                 slice.intercept = "-1024";
             },
             Unsigned{0, 1024, 2000, 65535}),
         {-1024, 0, 976, 3071}},
        {"a slope",
         with([](MadeSlice& slice) { slice.slope = "0.5"; }, Signed{-5, 1, 0, 3}),
         {-2.5, 0.5, 0, 1.5}},
        {"12 bits, with other data above them",
         with([](MadeSlice& slice) { slice.storedBits = 12; }, Unsigned{0xFFF, 0x7FF, 0x8000, 0xF001}),
         {-1, 2047, 0, 1}},
        {"8 bits",
         with(
             [](MadeSlice& slice) {
                 slice.bits = slice.storedBits = 8;
                 slice.isSigned = false;
             },
             std::vector<std::uint8_t>{0, 1, 200, 255}),
         {0, 1, 200, 255}},
        {"colours, of which the first counts",
         inColours("RGB", false, {1, 9, 9, 2, 9, 9, 3, 9, 9, 4, 9, 9}),
         {1, 2, 3, 4}},
        {"colours by plane", inColours("RGB", true, {1, 2, 3, 4, 9, 9, 9, 9, 9, 9, 9, 9}), {1, 2, 3, 4}},
        {"brightness and colours",
         inColours("YBR_FULL", false, {1, 9, 9, 2, 9, 9, 3, 9, 9, 4, 9, 9}),
         {1, 2, 3, 4}},
        {"both by plane", inColours("YBR_FULL", true, {1, 2, 3, 4, 9, 9, 9, 9, 9, 9, 9, 9}), {1, 2, 3, 4}},
        {"neighbours that share their colours",
         inColours("YBR_FULL_422", false, {1, 2, 9, 9, 3, 4, 9, 9}),
         {1, 2, 3, 4}},
        {"neighbours of which that is only said",
         inColours("YBR_FULL_422", false, {1, 9, 9, 2, 9, 9, 3, 9, 9, 4, 9, 9}),
         {1, 2, 3, 4}},
        {"neighbours that share them, by plane",
         inColours("YBR_FULL_422", true, {1, 2, 3, 4, 9, 9, 9, 9}),
         {1, 2, 3, 4}},
        {"32 bits, the highest first",
         inOrder({0xFF, 0xFF, 0xF8, 0x30, 0, 0, 0, 7, 0, 0, 1, 0, 0, 0, 0x0B, 0xFF}),
         {-1024, 7, 256, 3071}},
        {"32 bits, the halves in the other order",
         inOrder({0xF8, 0x30, 0xFF, 0xFF, 0, 7, 0, 0, 1, 0, 0, 0, 0x0B, 0xFF, 0, 0}),
         {-1024, 7, 256, 3071}},
        {"an older file",
         with([](MadeSlice& slice) { slice.saysKinds = false; }, Signed{1, -2, 3, -4}),
         {1, -2, 3, -4}},
    };
    for (const auto& [what, made, values] : cases) {
        MadeSlice slice = made;
        // Two slices are the fewest that make a volume, so the same picture is written at two
        // heights.
        for (const char* height : {"1", "2"}) {
            slice.position = std::string("0\\0\\") + height;
            Write(std::string(height) + ".dcm", slice.Bytes());
        }
        const Result<VolumeDatasetRef> volume = Import();
        ASSERT_TRUE(volume) << what << ": " << volume.Why();
        // Skips the first layer of 2 x 2 pixels and compares the second.
        EXPECT_EQ(Values((*volume)->Data.begin() + 4, (*volume)->Data.end()), values) << what;
    }
}

// Each compressed picture is stored in three slices, of which the last is then cut short. The two
// whole ones must still give a volume, with the right values at two places.
TEST_F(SeriesImport, ReadsCompressedPictures) {
    const struct {
        const char *file, *syntax;
    } cases[] = {
        {"runs.rle", "1.2.840.10008.1.2.5"},
        {"lossless.jpg", "1.2.840.10008.1.2.4.70"},
        {"lossless.jls", "1.2.840.10008.1.2.4.80"},
        {"lossless.j2k", "1.2.840.10008.1.2.4.90"},
    };
    for (const auto& [file, syntax] : cases) {
        // The bytes of the test file go into the slice as they are, so the size given here has to
        // match the picture inside: 8 columns and 6 rows.
        MadeSlice slice{
            .columns = 8, .rows = 6, .syntax = syntax, .pixels = *ReadFile(TestData() / "dicom" / file)};
        for (const char* height : {"1", "2", "3"}) {
            slice.position = std::string("0\\0\\") + height;
            Write(std::string(height) + ".dcm", slice.Bytes());
        }
        // The slice still has the height 3 from the last turn of the loop, so this replaces the
        // topmost slice with one that lacks its last 50 bytes.
        const std::string whole = slice.Bytes();
        Write("3.dcm", whole.substr(0, whole.size() - 50));
        const Result<VolumeDatasetRef> volume = Import();
        ASSERT_TRUE(volume) << file << ": " << volume.Why();
        EXPECT_EQ((*volume)->dimZ, 2) << file << ": the damaged picture is left out";
        // The lost slice lies at the end, where there is no neighbour above it to fill from, so
        // the volume is shorter and says that slices are lacking.
        EXPECT_TRUE((*volume)->lacksSlices) << file;
        EXPECT_EQ((*volume)->GetData(3, 0, 1), -1000) << file;
        EXPECT_EQ((*volume)->GetData(6, 5, 1), 1400) << file;
    }
}

// Names and numbers both run against the heights: height 3 is slice6.dcm with number -3, and
// height 1 is slice8.dcm with number -1. Only sorting by place gives 1, 2, 3.
TEST_F(SeriesImport, PutsSlicesInTheOrderOfTheirPlaces) {
    for (const int height : {3, 1, 2}) {
        MadeSlice slice = SliceAt(height);
        slice.number = -height;
        Write("slice" + std::to_string(9 - height) + ".dcm", slice.Bytes());
    }
    ExpectLayers({1, 2, 3}, 3);
}

// A damaged slice at either end shortens the volume, while one inside is filled from its
// neighbours: without slice 3, the mean of 2 and 4 gives 3 again, and six layers remain.
TEST_F(SeriesImport, DoesWithoutDamagedSlices) {
    const struct {
        int broken;
        Values layers;
    } cases[] = {{0, {1, 2, 3, 4, 5}}, {3, {0, 1, 2, 3, 4, 5}}, {5, {0, 1, 2, 3, 4}}};
    for (const auto& [broken, layers] : cases) {
        // Writes all six again, which also mends the slice that the case before had damaged.
        WriteSlices({0, 1, 2, 3, 4, 5});
        const std::string whole = SliceAt(broken).Bytes();
        Write(std::to_string(broken) + ".dcm", whole.substr(0, whole.size() - 5));
        ExpectLayers(layers, float(layers.size()));
    }
    // Slice 0 is still whole from the last case. With one good slice left, the damage is the
    // reason to tell, not that there is a single slice.
    for (int i = 1; i < 6; ++i)
        Write(std::to_string(i) + ".dcm", SliceAt(i).Bytes().substr(0, 400));
    EXPECT_EQ(WhyNot(), DicomTroubles::Damaged);
}

// A second copy must neither add a layer nor change the distance. A damaged copy of a slice that
// is there whole must not count as a lost slice either.
TEST_F(SeriesImport, TakesADoubledSliceOnce) {
    WriteSlices({1, 2, 3});
    Write("2 copy.dcm", SliceAt(2).Bytes());
    for (const std::size_t left : {420, 240}) { // with its place, and with its number alone
        Write("3 a damaged copy.dcm", SliceAt(3).Bytes().substr(0, left));
        ExpectLayers({1, 2, 3}, 3);
        EXPECT_FALSE((*Import())->lacksSlices) << left;
    }
}

// Of eight slices some are cut short. A loss between whole slices is filled, a loss at an end
// can't be and is told as lacking, and one case may have both.
TEST_F(SeriesImport, TellsWhatASeriesLacks) {
    // The less is left of a file, the less it can tell: first its place goes, then its series, and
    // an empty file has nothing but its name.
    constexpr std::size_t WithoutPixels = 420, WithoutPlace = 240, WithoutSeries = 200, Nothing = 0;
    const struct {
        const char* what;
        std::size_t left; // bytes of the damaged slices
        std::vector<int> damaged;
        bool isFilled, isLacking;
    } cases[] = {
        {"whole", Nothing, {}, false, false},
        {"the crown, cut short", WithoutPixels, {6, 7}, false, true},
        {"the first ones", WithoutPixels, {0, 1}, false, true},
        {"one in the middle", WithoutPixels, {3}, true, false},
        {"every second one", WithoutPixels, {1, 3, 5}, true, false},
        {"both", WithoutPixels, {3, 7}, true, true},
        {"the crown, without places", WithoutPlace, {6, 7}, false, true},
        {"one in the middle, without its place", WithoutPlace, {3}, true, false},
        {"both, without places", WithoutPlace, {3, 7}, true, true},
        {"the crown, unreadable", WithoutSeries, {6, 7}, false, true},
        {"the crown, empty", Nothing, {6, 7}, false, true},
        {"one in the middle, empty", Nothing, {3}, true, false},
        {"both, empty", Nothing, {3, 7}, true, true},
    };
    // Without an ending, VERSION looks like a possible slice as well, so both ways of naming are
    // tried.
    for (const std::string ending : {".dcm", ""}) {
        for (const auto& [what, left, damaged, isFilled, isLacking] : cases) {
            Empty();
            for (int height = 0; height < 8; ++height) {
                const bool isWhole = std::ranges::find(damaged, height) == damaged.end();
                // Cutting at npos keeps all bytes, so only the damaged heights lose any.
                Write("IM" + std::to_string(height) + ending,
                      SliceAt(height).Bytes().substr(0, isWhole ? std::string::npos : left));
            }
            // Files that aren't slices must not be taken for lost ones, even ._IM3.dcm, which has
            // the ending and nearly the name of a slice.
            for (const std::string& other :
                 {std::string("VERSION"), std::string("notes.txt"), "._IM3" + ending})
                Write(other, "Not a slice");
            const Result<VolumeDatasetRef> volume = Import();
            ASSERT_TRUE(volume) << what << ending << ": " << volume.Why();
            EXPECT_EQ((*volume)->hasFilledSlices, isFilled) << what << ending;
            EXPECT_EQ((*volume)->lacksSlices, isLacking) << what << ending;
        }
    }
}

// Both series lie in one folder at the same heights. The three damaged slices belong to 1.2, so
// 1.1 must come out with its 12 layers and without a word of anything lacking.
TEST_F(SeriesImport, AnotherSeriesThatIsDamagedCountsForItself) {
    for (const std::string series : {"1.1", "1.2"}) {
        for (int height = 0; height < 12; ++height) {
            MadeSlice slice = SliceAt(height);
            slice.series = series;
            const bool isWhole = series == "1.1" || height < 9;
            // Adding 10 gives each height two digits, so the names sort in the order of the
            // heights. At 240 bytes a slice has lost its place but still tells its series.
            Write(series + "." + std::to_string(10 + height) + ".dcm",
                  slice.Bytes().substr(0, isWhole ? std::string::npos : 240));
        }
    }
    const Result<VolumeDatasetRef> volume = Import();
    ASSERT_TRUE(volume) << volume.Why();
    EXPECT_EQ((*volume)->dimZ, 12);
    EXPECT_FALSE((*volume)->lacksSlices);
}

// The volume has one distance between its layers, so wider gaps get layers in between. As each
// slice holds its height and filling is linear, layer i must hold i times the distance, or a slice
// has been moved.
TEST_F(SeriesImport, KeepsEverySliceInItsPlace) {
    const struct {
        const char* what;
        std::vector<int> heights;
        int distance, layers; // of the volume
        // Compared with hasFilledSlices below. A distance that changes for good, as from 2 to 4
        // above height 8, is how the scan was made and isn't told as a loss; a single wider gap,
        // as from 2 to 4 among steps of 1, is.
        bool lacksSlices;
    } cases[] = {
        {"whole", {0, 2, 4, 6, 8}, 2, 5, false},
        {"one is missing", {0, 1, 2, 4, 5, 6, 7}, 1, 8, true},
        {"the second one", {0, 2, 3, 4, 5, 6}, 1, 7, true},
        {"the last but one", {0, 1, 2, 3, 4, 6}, 1, 7, true},
        {"two, with one between them", {0, 1, 2, 4, 6, 7, 8}, 1, 9, true},
        {"the most that can be filled", {0, 2, 4, 6, 14, 16, 18, 20}, 2, 11, true},
        {"coarser upwards, as scans of a head are", {0, 2, 4, 6, 8, 12, 16, 20, 24}, 2, 13, false},
        {"coarser downwards", {0, 3, 6, 9, 10, 11, 12}, 1, 13, false},
        {"finer in the middle", {0, 4, 8, 10, 12, 14, 18, 22}, 2, 12, false},
        {"coarser upwards, and one is missing there", {0, 2, 4, 6, 10, 14, 22, 26}, 2, 14, true},
    };
    for (const auto& [what, heights, distance, layers, lacksSlices] : cases) {
        Empty();
        WriteSlices(heights);
        Values expected;
        for (int i = 0; i < layers; ++i)
            expected.push_back(float(i * distance));
        const Result<VolumeDatasetRef> volume = Import();
        ASSERT_TRUE(volume) << what << ": " << volume.Why();
        EXPECT_EQ(Layers(**volume), expected) << what;
        // Heights 0 to 24 in steps of 2 make 13 layers and so 26 mm: the extent reaches one
        // distance further than the last height.
        EXPECT_FLOAT_EQ((*volume)->scaleZ, float(layers * distance)) << what;
        EXPECT_EQ((*volume)->hasFilledSlices, lacksSlices) << what;
    }
}

// Small errors of rounding must not look like gaps. Steps of 0.6 and 0.7 are taken as even ones of
// 2.5 / 4 = 0.625 mm, which gives 3.125 for five layers; a slice at 2.004 counts as a second one
// at 2.
TEST_F(SeriesImport, TakesPlacesThatAreRoundedAsTheyWereMeant) {
    const struct {
        const char* what;
        std::vector<const char*> heights;
        // The pixel values are told apart from the heights, since a height here may be a fraction
        // or come twice.
        std::vector<int> values;
        Values layers;
        float extent;
    } cases[] = {
        {"few digits", {"0", "0.6", "1.3", "1.9", "2.5"}, {0, 1, 2, 3, 4}, {0, 1, 2, 3, 4}, 3.125f},
        {"one came twice", {"0", "1", "2", "2.004", "3", "4"}, {0, 1, 2, 2, 3, 4}, {0, 1, 2, 3, 4}, 5},
    };
    for (const auto& [what, heights, values, layers, extent] : cases) {
        Empty();
        for (std::size_t i = 0; i < heights.size(); ++i) {
            MadeSlice slice = SliceAt(values[i]);
            slice.position = std::string("10\\20\\") + heights[i];
            Write(std::to_string(i) + ".dcm", slice.Bytes());
        }
        const Result<VolumeDatasetRef> volume = Import();
        ASSERT_TRUE(volume) << what << ": " << volume.Why();
        EXPECT_EQ(Layers(**volume), layers) << what;
        EXPECT_FLOAT_EQ((*volume)->scaleZ, extent) << what;
        EXPECT_FALSE((*volume)->hasFilledSlices) << what;
    }
}

// Each case fills an empty folder and names the one reason that must be given, so the order in
// which the importer prefers its reasons is tested too.
TEST_F(SeriesImport, TellsWhatIsWrong) {
    const auto two = [&](const std::function<void(MadeSlice&)>& change) {
        // The returned function runs only after this call has ended, so it takes its own copy of
        // the change; a reference would point to an argument that is gone by then.
        return [=, this] {
            for (const int height : {1, 2}) {
                MadeSlice slice = SliceAt(height);
                change(slice);
                Write(std::to_string(height) + ".dcm", slice.Bytes());
            }
        };
    };
    const struct {
        const char* what;
        std::function<void()> write;
        std::string_view why;
    } cases[] = {
        {"nothing", [] {}, Texts::NoSeries},
        {"one slice", [&] { WriteSlices({1}); }, Texts::SingleSlice},
        {"one damaged file", [&] { Write("1.dcm", "A text"); }, Texts::TooFewFiles},
        {"other files",
         [&] {
             Write("1.dcm", "A text");
             // Long enough to reach past the 128 bytes that precede the DICOM mark, so the file
             // has to be refused for what it holds and not for its length.
             Write("2.dcm", std::string(1000, '\0'));
         },
         Texts::NoSeries},
        {"half of the slices are missing", [&] { WriteSlices({0, 1, 2, 3, 20, 21, 22, 23}); }, Texts::Gap},
        {"a film", two([](MadeSlice& slice) { slice.syntax = "1.2.840.10008.1.2.4.102"; }),
         DicomTroubles::UnknownCompression},
        {"a compression of later years",
         two([](MadeSlice& slice) { slice.syntax = "1.2.840.10008.1.2.4.201"; }),
         DicomTroubles::UnknownCompression},
        {"painted pictures", two([](MadeSlice& slice) { slice.colours = "PALETTE COLOR"; }),
         DicomTroubles::Palette},
        {"painted pictures without places", two([](MadeSlice& slice) {
             slice.colours = "PALETTE COLOR";
             // Without places there would be no volume either, but the kind of picture is the
             // reason that must be told.
             slice.position.clear();
         }),
         DicomTroubles::Palette},
        {"a segmentation", two([](MadeSlice& slice) {
             slice.modality = "SEG";
             // A form of one bit can't be read as a scan, yet the answer must name the
             // segmentation rather than the form.
             slice.bits = slice.storedBits = 1;
         }),
         DicomTroubles::Segmentation},
        {"numbers of 24 bits", two([](MadeSlice& slice) { slice.bits = slice.storedBits = 24; }),
         DicomTroubles::UnknownForm},
        {"reports", two([](MadeSlice& slice) { slice.columns = slice.rows = 0; }), Texts::NoPictures},
        {"a disc",
         [&] {
             // The folder's own slice file has no picture, while the real one lies three folders
             // down. The user is to be told to look further inside instead of that nothing is
             // there.
             Write("DICOMDIR", MadeSlice{.columns = 0, .rows = 0}.Bytes());
             Write("README.TXT", "Read me");
             Write("DICOM/PATIENT1/SERIES1/IMAGE1", SliceAt(1).Bytes());
         },
         Texts::FurtherInside},
        {"a folder for each series",
         [&] {
             Write("Head/1.dcm", SliceAt(1).Bytes());
             Write("Chest/1.dcm", SliceAt(1).Bytes());
         },
         Texts::FurtherInside},
        {"folders with other things", [&] { Write("Letters/Mother", "Dear mother"); }, Texts::NoSeries},
        {"one slice twice",
         [&] {
             WriteSlices({1});
             // Two slices at the same place have no distance between them, so they make no volume
             // though there are two files.
             Write("copy.dcm", SliceAt(1).Bytes());
         },
         Texts::NoVolume},
        {"no places",
         [&] {
             for (const char* name : {"1.dcm", "2.dcm"}) {
                 MadeSlice slice = SliceAt(1);
                 slice.position.clear();
                 Write(name, slice.Bytes());
             }
         },
         Texts::NoVolume},
    };
    for (const auto& [what, write, why] : cases) {
        Empty();
        write();
        EXPECT_EQ(WhyNot(), why) << what;
    }
}

// Series 1.1 has a single slice and can't be a volume; both 1.2 and 1.3 can, and 1.2 must win with
// its heights 1 and 2 instead of 7 and 8.
TEST_F(SeriesImport, ChoosesTheFirstSeriesThatIsAVolume) {
    const auto write = [&](
                           const std::string& name, int height, const std::string& series,
                           const std::function<void(MadeSlice&)>& change = [](MadeSlice&) {}) {
        MadeSlice slice = SliceAt(height);
        slice.series = series;
        change(slice);
        Write(name, slice.Bytes());
    };
    write("a scout.dcm", 50, "1.1");
    write("b1.dcm", 7, "1.3");
    write("b2.dcm", 8, "1.3");
    write("c2.dcm", 2, "1.2");
    write("c1.dcm", 1, "1.2");
    // Six columns of two rows make 12 pixels as well, so the picture is whole and differs only in
    // its shape. If it were let in, the layers would go on to 3.
    write("another size.dcm", 3, "1.2", [](MadeSlice& slice) {
        slice.rows = 2;
        slice.columns = 6;
    });
    // Belongs to the same series but looks along another axis, so it can't be stacked with the
    // other two.
    write("from the side.dcm", 4, "1.2", [](MadeSlice& slice) { slice.orientation = "0\\1\\0\\0\\0\\-1"; });
    ExpectLayers({1, 2}, 2);
}

// The unwanted series has the lower number and in most cases more slices, 12 against 11, or else
// the greater extent, 100 mm against 33. None of that may put it before the scan.
TEST_F(SeriesImport, TakesNothingElseBeforeAScan) {
    using Change = std::function<void(MadeSlice&)>;
    const auto write = [&](const std::string& series, int slices, int distance, const Change& change) {
        for (int i = 0; i < slices; ++i) {
            MadeSlice slice = SliceAt(i * distance);
            slice.series = series;
            change(slice);
            Write(series + "." + std::to_string(i) + ".dcm", slice.Bytes());
        }
    };
    const struct {
        const char* what;
        int slices, distance;
        Change change;
    } cases[] = {
        {"a segmentation", 12, 2, [](MadeSlice& slice) { slice.modality = "SEG"; }},
        {"one that can't be read", 12, 2, [](MadeSlice& slice) { slice.bits = slice.storedBits = 1; }},
        {"a compressed one", 12, 2, [](MadeSlice& slice) { slice.syntax = "1.2.840.10008.1.2.4.102"; }},
        {"one that says that it's a localizer", 12, 2,
         [](MadeSlice& slice) { slice.kind = "ORIGINAL\\PRIMARY\\LOCALIZER"; }},
        {"one that doesn't say so", 5, 20, [](MadeSlice&) {}},
    };
    for (const auto& [what, slices, distance, change] : cases) {
        Empty();
        write("1.1", slices, distance, change);
        write("1.2", 11, 3, [](MadeSlice&) {});
        const Result<VolumeDatasetRef> volume = Import();
        ASSERT_TRUE(volume) << what << ": " << volume.Why();
        EXPECT_EQ(Layers(**volume), (Values{0, 3, 6, 9, 12, 15, 18, 21, 24, 27, 30})) << what;
    }
    // Relies on the last case being the five slices 20 mm apart: its files are still there, and
    // with the scan removed that series is alone.
    for (int i = 0; i < 11; ++i)
        std::filesystem::remove(folder / ("1.2." + std::to_string(i) + ".dcm"));
    ExpectLayers({0, 20, 40, 60, 80}, 100); // better than nothing
}

// The same patient is cut into slices in seven ways, and the volume must come out the same each
// time, with x towards the left, y towards the back and z towards the crown.
TEST_F(SeriesImport, StandsEveryPatientUpright) {
    // Each value tells its place in the patient: towards the left, the back and the crown.
    const glm::ivec3 counts(4, 5, 6);
    const glm::dvec3 spacing(1, 1.5, 2);
    // Each count is below 10, so the digits never mix: 543 is x = 3, y = 4, z = 5. That is also
    // the highest value, well below the upper limit for CT.
    const auto told = [](const glm::ivec3& place) { return place.x + 10 * place.y + 100 * place.z; };
    const auto text = [](const auto&... numbers) {
        std::string joined;
        ((joined += (joined.empty() ? "" : "\\") + std::to_string(numbers)), ...);
        return joined;
    };
    const struct {
        const char* how;
        glm::ivec3 row, column;
    } cases[] = {
        {"on the back", {1, 0, 0}, {0, 1, 0}},
        {"prone", {-1, 0, 0}, {0, -1, 0}},
        {"feet first", {-1, 0, 0}, {0, 1, 0}},
        {"sagittal", {0, 1, 0}, {0, 0, -1}},
        {"sagittal, facing right", {0, -1, 0}, {0, 0, -1}},
        {"coronal", {1, 0, 0}, {0, 0, -1}},
        {"coronal, from behind", {-1, 0, 0}, {0, 0, -1}},
    };
    for (const auto& [how, row, column] : cases) {
        Empty();
        // The slices are stacked along the normal of the picture. GLM's cross product takes only
        // floating-point vectors, hence the way through vec3.
        const glm::ivec3 up = glm::cross(glm::vec3(row), glm::vec3(column));
        // Each axis belongs to just one of the three directions, so their sum has a 1 or -1
        // everywhere. Where it is negative, the walk starts at the far end: prone gives (-1, -1,
        // 1) and so the corner (3, 4, 0).
        const glm::ivec3 first = (counts - 1) * glm::ivec3(glm::lessThan(row + column + up, glm::ivec3(0)));
        // Picks the size that belongs to a direction, whichever way it points: (0, 0, -1) with the
        // counts 4, 5, 6 gives 6.
        const auto along = [](const glm::ivec3& way, const auto& sizes) {
            return glm::dot(glm::dvec3(glm::abs(way)), glm::dvec3(sizes));
        };
        for (int layer = 0; layer < int(along(up, counts)); ++layer) {
            const glm::ivec3 corner = first + layer * up;
            const glm::dvec3 origin = glm::dvec3(corner) * spacing;
            // The distance between rows is measured down a column and comes first. For a sagittal
            // slice that is 2 and then 1.5, with 5 columns, 6 rows and 4 slices.
            MadeSlice slice{.position = text(origin.x, origin.y, origin.z),
                            .orientation = text(row.x, row.y, row.z, column.x, column.y, column.z),
                            .spacing = text(along(column, spacing), along(row, spacing)),
                            .columns = int(along(row, counts)),
                            .rows = int(along(column, counts))};
            std::vector<std::int16_t> pixels;
            for (int y = 0; y < slice.rows; ++y) {
                for (int x = 0; x < slice.columns; ++x)
                    pixels.push_back(std::int16_t(told(corner + x * row + y * column)));
            }
            slice.SetPixels(pixels);
            Write(std::to_string(layer) + ".dcm", slice.Bytes());
        }
        const Result<VolumeDatasetRef> imported = Import();
        ASSERT_TRUE(imported) << how << ": " << imported.Why();
        const VolumeDataset& volume = **imported;
        ASSERT_EQ(glm::ivec3(volume.dimX, volume.dimY, volume.dimZ), counts) << how;
        EXPECT_EQ((Values{volume.scaleX, volume.scaleY, volume.scaleZ}), (Values{4, 7.5f, 12})) << how;
        // Listed with x running fastest, then y, then z, the order in which the volume keeps its
        // data.
        Values expected;
        for (int z = 0; z < counts.z; ++z) {
            for (int y = 0; y < counts.y; ++y) {
                for (int x = 0; x < counts.x; ++x)
                    expected.push_back(float(told({x, y, z})));
            }
        }
        EXPECT_EQ(Values(volume.Data.begin(), volume.Data.end()), expected) << how;
    }
}

// The scanner leans by 30 degrees, so no axis of the pictures but the row lies along the
// patient's. The lower half holds -1000 and the upper 1000, and the border between them must come
// out level.
TEST_F(SeriesImport, StandsAPatientUprightWhomALeaningScannerSaw) {
    constexpr int Side = 24;
    const glm::dvec3 row(1, 0, 0), column(0, std::sqrt(0.75), 0.5), up = glm::cross(row, column);
    for (int layer = 0; layer < Side; ++layer) {
        // The middle of 24 pixels, counted from 0, is at 11.5, so the cube turns around its centre
        // and the border passes through it.
        const auto place = [&](int x, int y) { // in millimetres from the patient's middle
            return (x - 11.5) * row + (y - 11.5) * column + (layer - 11.5) * up;
        };
        const glm::dvec3 origin = place(0, 0);
        MadeSlice slice{.position = std::to_string(origin.x) + "\\" + std::to_string(origin.y) + "\\" +
                                    std::to_string(origin.z),
                        .orientation = "1\\0\\0\\0\\0.8660254\\0.5",
                        .columns = Side,
                        .rows = Side};
        std::vector<std::int16_t> pixels;
        for (int i = 0; i < Side * Side; ++i)
            pixels.push_back(place(i % Side, i / Side).z > 0 ? 1000 : -1000);
        slice.SetPixels(pixels);
        Write(std::to_string(layer) + ".dcm", slice.Bytes());
    }
    const Result<VolumeDatasetRef> imported = Import();
    ASSERT_TRUE(imported) << imported.Why();
    const VolumeDataset& volume = **imported;
    // A leaning cube reaches further up and down than an upright one, so the volume can't have
    // fewer layers than the scan.
    ASSERT_GE(volume.dimZ, Side);
    // Looks at the 16 rows around the middle and at layers on both sides of the border, far enough
    // from it that values blended across it don't matter. A border still leaning would fail at one
    // end of the rows.
    for (int y = volume.dimY / 2 - 8; y < volume.dimY / 2 + 8; ++y) {
        EXPECT_EQ(volume.GetData(12, y, volume.dimZ / 2 + 2), 1000) << y;
        EXPECT_EQ(volume.GetData(12, y, volume.dimZ / 2 - 3), -1000) << y;
    }
    EXPECT_EQ(volume.GetData(12, 0, 0), -1000) << "nothing was scanned there";
}

// CT is cut to -1024 to 3071 and has that whole range as its scale. Other scans keep their high
// values, and their scale goes from their own lowest to their highest value.
TEST_F(SeriesImport, OnlyACTHasTheScaleOfHounsfield) {
    const struct {
        const char* modality;
        std::vector<std::int16_t> stored;
        // In the third case the lowest stored value is -10, so 10 is added to all: 100 becomes 110
        // and 4000 becomes 4010. The second has nothing below zero and stays as it is.
        Values values;
        bool isInHounsfieldUnits;
        float first, last; // of the scale
    } cases[] = {
        {"CT", {-2000, 0, 3000, 5000}, {-1024, 0, 3000, 3071}, true, -1024, 3071},
        {"MR", {7, 100, 3072, 5000}, {7, 100, 3072, 5000}, false, 7, 5000},
        {"MR", {-10, 100, 3000, 4000}, {0, 110, 3010, 4010}, false, 0, 4010},
    };
    for (const auto& [modality, stored, values, isInHounsfieldUnits, first, last] : cases) {
        for (const char* height : {"1", "2"}) {
            MadeSlice slice{
                .modality = modality, .position = std::string("0\\0\\") + height, .columns = 2, .rows = 2};
            slice.SetPixels(stored);
            Write(std::string(height) + ".dcm", slice.Bytes());
        }
        const Result<VolumeDatasetRef> volume = Import();
        ASSERT_TRUE(volume) << volume.Why();
        EXPECT_EQ(Values((*volume)->Data.begin() + 4, (*volume)->Data.end()), values);
        EXPECT_EQ((*volume)->IsInHounsfieldUnits(), isInHounsfieldUnits);
        EXPECT_EQ((*volume)->Scale().first, first);
        EXPECT_EQ((*volume)->Scale().last, last);
    }
}

// The slices are stacked straight up while the pictures lean, so each is shifted against the one
// before. The importer has to undo that shift, or the edge would come out as a staircase.
TEST_F(SeriesImport, MovesATiltedScannersSlicesBack) {
    // The scanner leans by 8 degrees: a straight edge through the patient lies one row further in each
    // slice.
    for (int z = 0; z < 4; ++z) {
        // One step of 1 mm upwards is 0.1391731 mm along the leaning column, the sine of 8
        // degrees, and the rows are just that far apart. So the shift is exactly one row for each
        // slice.
        MadeSlice slice{.position = "0\\0\\" + std::to_string(z),
                        .orientation = "1\\0\\0\\0\\0.99026807\\0.1391731",
                        .spacing = "0.1391731\\1",
                        .columns = 2,
                        .rows = 6};
        std::vector<std::int16_t> pixels(12, 0);
        for (const int column : {0, 1})
            pixels[std::size_t(2 * (4 - z) + column)] = 1000;
        slice.SetPixels(pixels);
        Write(std::to_string(z) + ".dcm", slice.Bytes());
    }
    const Result<VolumeDatasetRef> volume = Import();
    ASSERT_TRUE(volume) << volume.Why();
    // Four slices of 6 rows, each shifted by one more, cover 6 + 3 = 9 rows. The distance between
    // slices is measured across them, 0.99026807 mm, the cosine of 8 degrees.
    EXPECT_EQ((*volume)->dimY, 9);
    EXPECT_NEAR((*volume)->scaleZ, 4 * 0.99026807, 1e-4);
    for (int z = 0; z < 4; ++z) {
        EXPECT_NEAR((*volume)->GetData(0, 4, z), 1000, 1) << z;
        // Slice z covers the rows z to z + 5. Row 8 for the first slice and row z - 1 for the
        // others lie outside and hold the lowest CT value.
        EXPECT_EQ((*volume)->GetData(0, z == 0 ? 8 : z - 1, z), -1024) << "nothing was scanned there";
    }
    // The gap must be filled after the shift is undone. Blending slices 1 and 3 as they were
    // stored would leave two edges of half the strength, in rows 3 and 1, instead of one of 1000
    // in row 4.
    std::filesystem::remove(folder / "2.dcm");
    const Result<VolumeDatasetRef> filled = Import();
    ASSERT_TRUE(filled) << filled.Why();
    EXPECT_NEAR((*filled)->scaleZ, 4 * 0.99026807, 1e-4);
    for (int z = 0; z < 4; ++z)
        EXPECT_NEAR((*filled)->GetData(0, 4, z), 1000, 1) << z << ", with a slice missing";
}

// A single file can make a volume if it holds several pictures, each with its own place. They are
// stored in the order 6, 2, 4 and must be sorted by height, just as separate files are.
TEST_F(SeriesImport, ReadsSeveralPicturesInOneFile) {
    MadeSlice slice{.positions = {"0\\0\\6", "0\\0\\2", "0\\0\\4"}};
    std::vector<std::int16_t> pixels;
    // The pixels of all pictures follow one another, 12 for each, in the same order as the
    // positions above.
    for (const int value : {6, 2, 4})
        pixels.insert(pixels.end(), 12, std::int16_t(value));
    slice.SetPixels(pixels);
    for (const bool saysKinds : {true, false}) {
        slice.saysKinds = saysKinds;
        // The same name is used in both rounds, so the second form replaces the first and there is
        // still only one file.
        Write("all.dcm", slice.Bytes());
        ExpectLayers({2, 4, 6}, 6);
    }
}
