/*
 * Tests the item table, which is stored as parallel columns: entry n of each filled column belongs
 * to the item at entry n of DataID. Load reads the columns, RowsById turns them into rows keyed by
 * item id, and SelectionPath and the id helpers derive paths and related ids from texts. The last
 * test reads the table that the service delivers and checks that its tree of groups agrees with
 * its paths.
 */
#include "anatomy/ItemTable.h"

#include "anatomy/ItemIds.h"
#include "core/content/RemoteContentLoader.h"
#include "engine/Text.h"
#include "tests/ServiceTest.h"

using namespace Brantor::Anatomy;
using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

// Three entries with two different ids, a name surrounded by white space, a foreign note among the
// file names and a list of children with stray commas.
constexpr std::string_view Table = R"(<?xml version="1.0"?>
<ItemsData xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">
 <DataID><string>01000000</string><string>01130010</string><string>01130010</string></DataID>
 <DataName><string> Skeletal system
 </string><string>Mandible</string><string>Second</string></DataName>
 <DataInfo><string /><string> </string><string>last</string></DataInfo>
 <DataLatin><string></string><string>Mandibula</string><string /></DataLatin>
 <DataMaxFileName><string /><note>none</note><string /><string /></DataMaxFileName>
 <DataPartOfMaleOrFemale><string>Both</string><string>Male</string><string>Both</string></DataPartOfMaleOrFemale>
 <DataChild><string> 01130010 , 01140000,, ,</string><string /><string>01150000</string></DataChild>
 <DataDisease><string /><string /><string /></DataDisease>
 <DataChildOrder><string>01000000</string><string>01130010,01000000</string><string /></DataChildOrder>
 <SelectionBelongs><BelongsTo>Both</BelongsTo></SelectionBelongs>
</ItemsData>)";

} // namespace

TEST(ItemTable, EmptyTextsKeepTheColumnsParallel) {
    DataHolder table;
    const Result<> read = table.Load(Table);

    ASSERT_TRUE(read) << read.Why();
    // The single space survives as text, so loading doesn't trim; names and child ids lose their
    // white space later, in RowsById.
    EXPECT_EQ(table.DataInfo, (Texts{"", " ", "last"}));
    EXPECT_EQ(table.DataLatin, (Texts{"", "Mandibula", ""}));
    // The note isn't a string element and gives no entry; with it the column would have four.
    EXPECT_EQ(table.DataMaxFileName, (Texts{"", "", ""}));
    // Stays empty although the table has a BelongsTo. Its value is still checked, as the None case
    // below shows.
    EXPECT_TRUE(table.SelectionBelongs.empty());
}

TEST(ItemTable, ADamagedOneChangesNothing) {
    // In the last row the Latin names would be two against three ids, and a column of the wrong
    // length is reason enough to refuse the table.
    const struct {
        const char *what, *with;
    } cases[] = {
        {"</ItemsData>", ""},
        {"ItemsData", "Items"},
        {"<BelongsTo>Both", "<BelongsTo>None"},
        {"<string>Mandibula</string>", ""}, // all later names would move up
    };
    DataHolder table;
    ASSERT_TRUE(table.Load(Table));
    for (const auto& [what, with] : cases) {
        EXPECT_FALSE(table.Load(Replaced(std::string(Table), what, with))) << what;
        EXPECT_EQ(table.DataID.size(), 3u) << what;
    }
}

TEST(ItemTable, FindsRowsById) {
    DataHolder table;
    ASSERT_TRUE(table.Load(Table));

    const auto rows = RowsById(table);

    ASSERT_EQ(rows.Size(), 2u);
    EXPECT_EQ(rows.begin()->second.dataname, "Skeletal system");
    // The commas make five pieces, three of them blank, and the result has a single empty id for
    // those.
    EXPECT_EQ(rows.begin()->second.childrenids, (Texts{"01130010", "01140000", ""}));
    const ChildrenDataIdsList& mandible = *rows.Find("01130010");
    // Counts from 0 and points into the columns, so the same index finds the item's entry in
    // DataChildOrder.
    EXPECT_EQ(mandible.index, 1); // the first of two
    EXPECT_EQ(mandible.dataname, "Mandible");
    EXPECT_EQ(mandible.childrenids, Texts());
}

TEST(ItemTable, APathLeadsFromTheSystemToTheItem) {
    // The stored text runs from the item up to its system and the result is turned round.
    EXPECT_EQ(SelectionPath("01130010,01100000,01000000"), (Texts{"01000000", "01100000", "01130010"}));
    EXPECT_EQ(SelectionPath("0,1"), Texts());
    EXPECT_EQ(SelectionPath(""), Texts());
}

TEST(ItemIds, FollowFromEachOther) {
    // Item, part and definition ids differ by the leading letter alone, and the system takes the
    // first two digits. A subsystem's gender is the letter after its system, and empty ids are
    // allowed.
    EXPECT_EQ(ItemIdOf("N01130010"), "01130010");
    EXPECT_EQ(PartIdOf("01130010"), "N01130010");
    EXPECT_EQ(DefinitionIdOf("01130010"), "D01130010");
    EXPECT_EQ(SystemIdOf("01130010"), "S01");
    EXPECT_EQ(GenderOfSubsystem("S13M5"), Gender::MALE);
    EXPECT_EQ(GenderOfSubsystem("S13F5"), Gender::FEMALE);
    EXPECT_EQ(GenderOfSubsystem("S0101"), Gender::SHARED);
    EXPECT_EQ(GenderOfSubsystem(""), Gender::SHARED);
    EXPECT_EQ(ItemIdOf(""), "");
}

class ServedItemTableTest : public ServiceTest {};

TEST_F(ServedItemTableTest, EachChildKnowsItsGroup) {
    StartService();
    DataHolder table;
    const auto run = [&](Routine routine) {
        const Running running = Scene().Routines().Start(std::move(routine));
        // A failed assertion in here leaves the lambda and not the whole test.
        ASSERT_TRUE(WaitUntil([&] { return running.HasEnded(); }));
    };
    run(RemoteContentLoader::LoadCatalog(Services().Content() + "/files/content/catalog_body.json"));
    run(RemoteContentLoader::LoadAsset<std::string>("Assets/Items.xml", [&](const std::string& text) {
        const Result<> read = table.Load(text);
        EXPECT_TRUE(read) << read.Why();
    }));

    const auto rows = RowsById(table);
    // Equal sizes mean that no id occurs twice in the delivered table.
    EXPECT_EQ(rows.Size(), table.DataID.size());
    ASSERT_TRUE(rows.contains("01710190"));
    for (const auto& [id, row] : rows) {
        EXPECT_EQ(SelectionPath(table.DataChildOrder[row.index]).back(), id);
        for (const std::string& child : row.childrenids) {
            ASSERT_TRUE(rows.contains(child)) << child;
            const Texts path = SelectionPath(table.DataChildOrder[rows.Find(child)->index]);
            // Checked first, because with fewer than two entries the subtraction below would wrap
            // round.
            ASSERT_GE(path.size(), 2u) << child;
            // The entry before the last is the item's group: in 01000000, 01100000, 01130010 it is
            // 01100000. An item listed as a child of two groups would fail for one of them.
            EXPECT_EQ(path[path.size() - 2], id) << child;
        }
    }
}
