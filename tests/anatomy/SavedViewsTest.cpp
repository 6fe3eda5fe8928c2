/*
 * Checks that the readers of saved views agree on one XML document, and how they treat the two
 * ways of listing parts. Precon keeps the entries of Parts as they are, while LoadIDRemoteContent
 * splits those of AllChildrenItemNames into ids and fade flags.
 */
#include "anatomy/SavedViews.h"

#include <gtest/gtest.h>

using namespace Brantor::DevelopmentTools;
using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

constexpr std::string_view View = R"(<Status>
 <ModelPosition><x>0</x><y>-0.5</y><z>0</z></ModelPosition>
 <ModelRotation><x>0</x><y>1</y><z>0</z><w>0</w><eulerAngles><x>0</x><y>180</y><z>0</z></eulerAngles></ModelRotation>
 <CameraPosition><x>0</x><y>0.65</y><z>0.6</z></CameraPosition>
 <Dissect>true</Dissect>
 <Parts><string>N01130010,False</string><string>N03110010,True</string></Parts>
</Status>)";

std::string OlderForm(const std::string& entry) {
    return "<Status><Parts /><AllChildrenItemNames><string>N01130010,False</string><string>" + entry +
           "</string></AllChildrenItemNames></Status>";
}

} // namespace

TEST(SavedViews, OneDocumentServesAllReaders) {
    Precon view;
    Micro micro;
    LoadMicroscopicPositions pose;
    ASSERT_TRUE(view.LoadXMLFromTextAsset(View));
    ASSERT_TRUE(micro.LoadXMLFromTextAsset(View));
    ASSERT_TRUE(pose.LoadMicrosscopicPositionsXml(View));

    EXPECT_EQ(view.Parts, (Texts{"N01130010,False", "N03110010,True"}));
    EXPECT_TRUE(micro.Dissect);
    for (const SavedPose& read : {SavedPose(view), SavedPose(micro), SavedPose(pose)}) {
        EXPECT_EQ(read.ModelPosition, Vector3(0, -0.5f, 0));
        EXPECT_EQ(read.ModelRotation, Quaternion(0, 0, 1, 0)); // w first
        EXPECT_EQ(read.CameraPosition, Vector3(0, 0.65f, 0.6f));
    }
    // The unclosed Parts makes the read fail, and the two entries from the earlier read must
    // survive it.
    EXPECT_FALSE(view.LoadXMLFromTextAsset("<Status><Parts></Status>"));
    EXPECT_EQ(view.Parts.size(), 2u);
}

// Spaces around the second piece don't matter, but its case does: " True " fades and "true"
// doesn't. A third piece is ignored here, so "False,True" stays solid.
TEST(SavedViews, TheSecondPieceAloneTellsWhatIsFaded) {
    const struct {
        const char* entry;
        bool faded;
    } cases[] = {
        {"N03110010,True", true},  {"N03110010, True ", true},      {"N03110010,False", false},
        {"N03110010,true", false}, {"N03110010,False,True", false}, {"N03110010,", false},
        {"N03110010", false},
    };
    for (const auto& [entry, faded] : cases) {
        Precon newer;
        ASSERT_TRUE(newer.LoadXMLFromTextAsset(OlderForm(entry)));
        // The document is read without error, but this reader doesn't take the older list for
        // Parts.
        EXPECT_TRUE(newer.Parts.empty());

        LoadIDRemoteContent older;
        const Result<> read = older.LoadXMLFromTextAsset(OlderForm(entry));
        ASSERT_TRUE(read) << read.Why();
        // Ids and flags are parallel lists: index 1 of both belongs to the entry under test.
        EXPECT_EQ(older.AllChildrenItemNames, (Texts{"N01130010", "N03110010"})) << entry;
        EXPECT_EQ(older.AllChildrenFadeBool, (std::vector<bool>{false, faded})) << entry;
    }
}
