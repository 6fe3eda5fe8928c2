#include "anatomy/ActionLists.h"
#include "engine/files/Files.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(ActionLists, TheTreeKeepsTheOrderOfFirstAppearance) {
    ActionDataIndexing actions;
    ASSERT_TRUE(actions.LoadXMLFromString(
        "<ItemsData><DataNameID><string>A</string><string>B</string><string>C</string><string>D</string>"
        "</DataNameID><DataCategory><int>2</int><int>0</int><int>2</int><int>2</int></DataCategory>"
        "<DataSubCategorie><int>5</int><int>5</int><int>1</int><int>5</int></DataSubCategorie>"
        "<DataChildSubCategorie><int>7</int><int>7</int><int>7</int><int>7</int></DataChildSubCategorie>"
        "</ItemsData>"));
    const AnimationDataStructure tree = AnimationDataStructure::Of(actions);
    ASSERT_EQ(tree._cat.size(), 2u);
    EXPECT_EQ(tree._cat[0].Main, "2");
    ASSERT_EQ(tree._cat[0]._Cat.size(), 2u);
    EXPECT_EQ(tree._cat[0]._Cat[0].MainCategoriesIndex, 5);
    EXPECT_EQ(tree._cat[0]._Cat[0].SubCategories[0].AnimationIDs, (std::vector<std::string>{"A", "D"}));
    EXPECT_EQ(tree._cat[1]._Cat[0].SubCategories[0].AnimationIDs, std::vector<std::string>{"B"});

    EXPECT_FALSE(actions.LoadXMLFromString("<Other/>"));
    EXPECT_EQ(actions.DataNameID.size(), 4u);
}

TEST(ActionLists, ExportedColumnsComeFromAFileAndLeaveTheRest) {
    const TemporaryFolder folder;
    ASSERT_TRUE(Engine::WriteFile(folder / "List",
                                  "<ItemsData><Animation_ID><string>X</string></Animation_ID><DataID>"
                                  "<string>A</string></DataID><DataCategory><int>2</int></DataCategory>"
                                  "</ItemsData>"));
    ExportsAnimationsCameraPosition list;
    list.Animation_ID = {"kept"};
    list.DataOrder = {"old"};
    ASSERT_TRUE(list.Load(folder / "List"));
    EXPECT_EQ(list.DataID, std::vector<std::string>{"A"});
    EXPECT_EQ(list.DataCategory, std::vector<std::int32_t>{2});
    EXPECT_TRUE(list.DataOrder.empty());
    EXPECT_EQ(list.Animation_ID, std::vector<std::string>{"kept"});
    DataHolderCategories names;
    EXPECT_FALSE(names.Load(folder / "List"));
    EXPECT_FALSE(names.Load(folder / "none"));
}
