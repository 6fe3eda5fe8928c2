/*
 * Checks the packed JSON form of a dataset in both directions. Written gathers what
 * DatasetDocument::Write hands out piece by piece, and Made gives a dataset without values, which
 * each test fills. The exact text is pinned first, then a large round trip, then foreign but valid
 * texts, and last what has to be refused.
 */
#include "dicom/documents/DatasetDocument.h"

#include "engine/files/Gzip.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

using namespace Engine;

namespace {

// The UTF-8 byte order mark, which is written first and may be missing when reading.
const std::string Mark = "\xEF\xBB\xBF";

std::string Written(const VolumeDataset& dataset) {
    std::string packed;
    // An empty result tells the writer to go on with the next piece.
    EXPECT_TRUE(DatasetDocument::Write(dataset, [&](std::string_view piece) {
        packed += piece;
        return Result<>();
    }));
    return packed;
}

// The numbers show how floats are written, 100.0 beside 100.5, and the name has quotes that need
// escaping.
VolumeDataset Made(int x, int y, int z) {
    VolumeDataset dataset;
    dataset.dimX = x;
    dataset.dimY = y;
    dataset.dimZ = z;
    dataset.scaleX = 100;
    dataset.scaleY = 100.5f;
    dataset.scaleZ = 80;
    dataset.DatasetName = "Knee \"left\"";
    return dataset;
}

} // namespace

TEST(DatasetDocument, HasTheFormThatOthersRead) {
    VolumeDataset dataset = Made(2, 2, 1);
    dataset.Data = {-1024, 0, 3071, 0.25f};
    EXPECT_EQ(*Gunzipped(Written(dataset)),
              Mark + R"({"dimX":2,"dimY":2,"dimZ":1,"scaleX":100.0,"scaleY":100.5,"scaleZ":80.0,)"
                     R"("DatasetName":"Knee \"left\"","scale":{"x":1.0,"y":1.0,"z":1.0},)"
                     R"("Data":[-1024,0,3071,0.25]})");
    // The sizes still promise four voxels, and the list is written empty all the same.
    dataset.Data.clear();
    EXPECT_TRUE(Gunzipped(Written(dataset))->ends_with("\"Data\":[]}"));
}

TEST(DatasetDocument, GivesBackEveryValueOfALargeOne) {
    VolumeDataset dataset = Made(61, 67, 71); // several parts, and pieces of text that end inside numbers
    // A fixed seed, so that a failure comes back in the next run.
    std::mt19937 random(1);
    for (int i = 0; i < 61 * 67 * 71; ++i) {
        const float value = float(int(random() % 5000) - 1500);
        dataset.Data.push_back(i % 7 == 0 ? value / 3 : i % 1001 == 0 ? value * 1e30f : value);
    }
    const Result<VolumeDataset> read = DatasetDocument::Read(Written(dataset));
    ASSERT_TRUE(read) << read.Why();
    // Compares exactly: a third such as 1000 / 3 needs enough digits to give the same float again.
    EXPECT_EQ(read->Data, dataset.Data);
    EXPECT_EQ(read->DatasetName, dataset.DatasetName);
    EXPECT_EQ(read->scaleY, dataset.scaleY);
}

TEST(DatasetDocument, ReadsWhatOthersWrite) {
    // Covers keys in another order, spaces and line breaks, unknown keys with brackets inside
    // their strings, and absent values, which give an empty list.
    const struct {
        const char* text;
        LargeArray<float> values;
    } cases[] = {
        {R"({"dimX":1,"dimY":1,"dimZ":2,"Data":[1,2]})", {1, 2}},
        {R"({"Data":[1.5, -2e1 ,3.0],"dimX":1,"dimY":3,"dimZ":1})", {1.5f, -20, 3}},
        {" {\r\n\t\"dimX\" : 2 , \"Data\" : [ 1 ,\n 2 ] , \"dimY\" : 1, \"dimZ\" : 1 } \n", {1, 2}},
        {R"({"more":{"a":["}",{"b":"\"]"}],"c":null},"_Is":true,"dimX":1,"dimY":1,"dimZ":1,"Data":[5]})",
         {5}},
        {R"({"dimX":1,"dimY":1,"dimZ":1})", {}},
        {"{}", {}},
    };
    for (const auto& [text, values] : cases) {
        for (const std::string& mark : {std::string(), Mark}) {
            const Result<VolumeDataset> read = DatasetDocument::Read(Gzipped(mark + text));
            ASSERT_TRUE(read) << text << ": " << read.Why();
            EXPECT_EQ(read->Data, values) << text;
        }
    }
    // Stands apart from the table because NaN is not equal to itself.
    EXPECT_TRUE(std::isnan(DatasetDocument::Read(Gzipped("{\"Data\":[null]}"))->Data.at(0)));
}

TEST(DatasetDocument, RefusesWhatIsNone) {
    const std::string whole = R"({"dimX":2,"dimY":1,"dimZ":1,"x":[{"y":"z"}],"Data":[1,-2.5]})";
    // Shows that the whole text is accepted; otherwise the refusals of its parts below would prove
    // nothing.
    ASSERT_TRUE(DatasetDocument::Read(Gzipped(whole)));
    // Cuts the text before it is packed, so the archive is sound and the reader of the JSON has to
    // notice the missing end.
    for (std::size_t length = 0; length < whole.size(); ++length)
        EXPECT_FALSE(DatasetDocument::Read(Gzipped(whole.substr(0, length)))) << length;
    // Among them are two values for one voxel and 1e99, which no float can hold.
    for (const char* text :
         {"[1]", "{} {}", R"({"dimX":1,"dimY":1,"dimZ":1,"Data":[1,2]})", R"({"Data":[1,"2"]})",
          R"({"Data":[1 2]})", R"({"Data":[1,]})", R"({"Data":[1e99]})", R"({"Data":7})", R"({dimX:1})"})
        EXPECT_FALSE(DatasetDocument::Read(Gzipped(text))) << text;

    std::string packed = Gzipped(whole);
    EXPECT_FALSE(DatasetDocument::Read(whole)) << "not packed";
    EXPECT_FALSE(DatasetDocument::Read(packed.substr(0, packed.size() - 1)));
    // A gzip file ends with four bytes of checksum and four of length, so the sixth byte from the
    // end belongs to the checksum.
    packed[packed.size() - 6] ^= 1; // its checksum
    EXPECT_FALSE(DatasetDocument::Read(packed));
}
