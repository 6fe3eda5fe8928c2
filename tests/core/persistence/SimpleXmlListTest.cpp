#include "core/persistence/SimpleXmlList.h"
#include "core/persistence/CustomJsonSerializer.h"
#include "engine/Gzip.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <clocale>

using namespace Engine;
using Brantor::Utilities::Files::SimpleXmlList;

namespace {

struct ProbePosition {
    std::string _Name;
    float depth = 0;
    RECORD(ProbePosition, _Name, depth)
};

std::string Content(const std::filesystem::path& file) {
    const Result<std::string> text = ReadFile(file);
    return text ? *text : text.Why();
}

constexpr const char* Head = "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
                             "<DataListOfString xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\" "
                             "xmlns:xsd=\"http://www.w3.org/2001/XMLSchema\"";

} // namespace

TEST(SimpleXmlList, TheFileFollowsEveryChange) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder / "new folder" / "Categories";
    SimpleXmlList<std::string> list("Categories", folder / "new folder");
    EXPECT_EQ(Content(file), std::string(Head) + " />");
    ASSERT_TRUE(list.AddElements({"a", "b"}));
    EXPECT_EQ(Content(file),
              std::string(Head) +
                  ">\n  <Elements>a</Elements>\n  <Elements>b</Elements>\n</DataListOfString>");
    ASSERT_TRUE(list.RemoveElement("a"));
    ASSERT_TRUE(list.AddElement(" "));
    ASSERT_TRUE(list.AddElement("<\x01&\r>"));
    EXPECT_EQ(SimpleXmlList<std::string>("Categories", folder / "new folder")._List(),
              (std::vector<std::string>{"b", " ", "<&\r>"}));
}

TEST(SimpleXmlList, ReadsFilesOfOtherSystemsAndPutsDamagedOnesAside) {
    const TemporaryFolder folder;
    ASSERT_TRUE(WriteFile(folder / "List",
                          "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"utf-8\"?>\r\n"
                          "<DataListOfString>\r\n  <Elements>a</Elements>\r\n</DataListOfString>\r\n"));
    EXPECT_EQ(SimpleXmlList<std::string>("List", folder.Path())._List(), std::vector<std::string>{"a"});

    ASSERT_TRUE(WriteFile(folder / "List", "<DataListOfString><Elem"));
    int errors = 0;
    Log::SetSink([&](Log::Level, const std::string&) { ++errors; });
    SimpleXmlList<std::string> list("List", folder.Path());
    Log::SetSink({});
    EXPECT_EQ(errors, 1);
    EXPECT_TRUE(list._List().empty());
    EXPECT_EQ(Content(folder / "List.damaged"), "<DataListOfString><Elem");
}

TEST(SimpleXmlList, RemovesTheSameRecordNotAnEqualOne) {
    const TemporaryFolder folder;
    SimpleXmlList<ProbePosition> list("SavedProbePositions", folder.Path());
    const auto record = std::make_shared<ProbePosition>(ProbePosition{"liver", 0.5f});
    ASSERT_TRUE(list.AddElement(record));
    ASSERT_TRUE(list.RemoveElement(std::make_shared<ProbePosition>(*record)));
    EXPECT_EQ(SimpleXmlList<ProbePosition>("SavedProbePositions", folder.Path())._List().at(0)->depth, 0.5f);
    ASSERT_TRUE(list.RemoveElement(record));
    EXPECT_TRUE(list._List().empty());
}

namespace {

struct ToolInstanceData {
    std::string _ID = "Paint";
    bool _ToolIsVisible = true;
    RECORD(ToolInstanceData, _ID, _ToolIsVisible)
};
struct Painting {
    Color _PaintColor{1, 0, 0, 1};
    float _BrushSize = 0.5f;
    std::vector<Vector3> _PaintPoints{{0, 2, 0.1f}};
    RECORD(Painting, _PaintColor, _BrushSize, _PaintPoints)
};
struct PaintData : ToolInstanceData {
    std::vector<Painting> _Paintings{{}};
    Color _SelectedColor;
    RECORD_ON(ToolInstanceData, PaintData, _Paintings, _SelectedColor)
};

} // namespace

TEST(CustomJsonSerializer, WritesAToolsDataInItsOwnOrderInEveryLanguage) {
    const std::string text =
        R"({"_Paintings":[{"_PaintColor":{"r":1.0,"g":0.0,"b":0.0,"a":1.0},"_BrushSize":0.5,)"
        R"("_PaintPoints":[{"x":0.0,"y":2.0,"z":0.1}]}],"_SelectedColor":{"r":1.0,"g":1.0,"b":1.0,"a":1.0},)"
        R"("_ID":"Paint","_ToolIsVisible":true})";
    std::setlocale(LC_ALL, "de_DE.UTF-8"); // has no effect where it isn't installed
    EXPECT_EQ(CustomJsonSerializer::Serialize(PaintData()), text);
    const Result<PaintData> back = CustomJsonSerializer::Deserialize<PaintData>(text);
    ASSERT_TRUE(back);
    EXPECT_EQ(CustomJsonSerializer::Serialize(*back), text);
    std::setlocale(LC_ALL, "C");
}

TEST(Gzip, UnpacksWhatItPackedAndRefusesTheRest) {
    const std::string large(3'000'000, 'x');
    for (const std::string& text : {std::string(), std::string("abc"), large})
        EXPECT_EQ(*Gunzipped(Gzipped(text)), text);
    std::string packed = Gzipped(large);
    EXPECT_FALSE(Gunzipped(packed, 1'000'000));
    EXPECT_FALSE(Gunzipped(packed.substr(0, packed.size() - 9)));
    EXPECT_FALSE(Gunzipped("no gzip"));
    packed[packed.size() / 2] ^= 0x55;
    EXPECT_FALSE(Gunzipped(packed));
}
