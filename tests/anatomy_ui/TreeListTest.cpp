/*
 * Checks the list form of the tree: rows that open and close, checks that spread downwards,
 * selection events, and loading from a file. The fixture builds a list from a small template,
 * fills its SeriesData by hand and collects the events in news, with + for a selection and - for
 * its end.
 */
#include "anatomy_ui/diagram/TreeList.h"

#include "anatomy_ui/Components.h"
#include "engine/files/Files.h"
#include "engine/input/Input.h"
#include "tests/ui/InterfaceTest.h"

using namespace Diagram;
using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

class TreeListTest : public InterfaceTest {
protected:
    TreeListTest() {
        RegisterAnatomyUiComponents();
        const auto view = Template::Parse(R"(
            <Object size="400 600">
                <SeriesData/><Options childrenOffset="20" showCheckbox="true"/><TreeList itemTemplate="TreeListRow" container="."/>
                <VerticalLayout expandsWidth="true"/>
            </Object>)",
                                          "list");
        list = view->Instantiate<TreeList>(Scene(), &canvas->Transform());
        data = list->Object().Get<SeriesData>();
        // Each series is named by the id of its parent. The last one contains the id 1 again, so
        // the tree leads back to its own top.
        data->series = {{"Main", {{.id = "1", .name = "Bones"}, {.id = "2", .name = "Heart"}}},
                        {"1", {{.id = "11", .name = "Skull"}, {.id = "12", .name = "Femur"}}},
                        {"11", {{.id = "111", .name = "Vomer"}, {.id = "1", .name = "Bones again"}}}};
        for (Series& series : data->series) {
            for (Diagram::Data& node : series.dataList)
                node.linkedItemID = "link " + node.id;
        }
        const Handle<Options> option = list->Object().Get<Options>();
        option->itemSelectEvent.Add([this](const std::string& link) { news.push_back("+" + link); });
        option->itemDeselectEvent.Add([this](const std::string& link) { news.push_back("-" + link); });
        list->Refresh();
        TakeErrors(); // it was empty at first
    }
    // Runs a frame first, so that the widths are laid out. Depth is read from the width of the
    // offset: at 20 pixels a level, 40 pixels become two dots.
    Texts Rows() {
        Frame();
        Texts rows;
        for (const auto& row : list->Object().FindAllInChildren<TreeListItem>())
            rows.push_back(std::string(std::size_t(AsRect(&row->offset->Transform())->Width()) / 20, '.') +
                           row->nameText->Text());
        return rows;
    }
    TreeListItem& Row(std::size_t place) { return *list->Object().FindAllInChildren<TreeListItem>()[place]; }

    Handle<TreeList> list;
    Handle<SeriesData> data;
    Texts news;
};

} // namespace

TEST_F(TreeListTest, ChildrenStandIndentedBelowTheirParent) {
    EXPECT_EQ(Rows(), (Texts{"Bones", "Heart"}));
    Row(0).expend->Click();
    // The first click has already inserted the children, so place 1 is now Skull and no longer
    // Heart.
    Row(1).expend->Click();
    EXPECT_EQ(Rows(), (Texts{"Bones", ".Skull", "..Vomer", "..Bones again", ".Femur", "Heart"}));
    // This row has the id of its own ancestor. Opening it must add nothing, or the tree would grow
    // without end.
    Row(3).expend->Click(); // below itself
    EXPECT_EQ(Rows().size(), 6u);
    Row(0).collapse->Click();
    EXPECT_EQ(Rows(), (Texts{"Bones", "Heart"}));
}

TEST_F(TreeListTest, ACheckReachesAllBelow) {
    // The buttons are named for the state they show, so a click on uncheck sets the check. The
    // links come in the order of the series, and link 1 comes twice because its id stands in two
    // of them.
    Row(0).uncheck->Click();
    EXPECT_EQ(data->GetSelectedItems(), (Texts{"link 1", "link 11", "link 12", "link 111", "link 1"}));
    Row(0).check->Click();
    EXPECT_EQ(data->GetSelectedItems(), Texts());
}

TEST_F(TreeListTest, APressElsewhereDeselects) {
    Row(0).main->Click();
    Row(1).main->Click();
    // A point in the corner, away from the rows. The press alone has to end the selection, without
    // a release.
    runtime->Input().Feed({.kind = InputEvent::Kind::ButtonDown, .position = {1, 1}});
    Frame();
    EXPECT_EQ(news, (Texts{"+link 1", "-link 1", "+link 2", "-link 2"}));
}

TEST_F(TreeListTest, SeriesComeFromAFile) {
    std::filesystem::create_directories(Folder());
    // Load gets just the folder and has to find the file by itself, under a name with a space and
    // brackets.
    ASSERT_TRUE(WriteFile(Folder() / "Series (old).xml",
                          "<SeriesInfos><series><Series><id>Main</id><dataList><Data><id>01</id>"
                          "<name>Data 01</name></Data></dataList></Series></series></SeriesInfos>"));
    ASSERT_TRUE(data->Load(Folder()));
    EXPECT_EQ(data->series.at(0).dataList.at(0).name, "N01");
    // Broken off in the middle. Load has to report the failure and keep the one series read
    // before.
    ASSERT_TRUE(WriteFile(Folder() / "Series (old).xml", "<SeriesInfos><series>"));
    EXPECT_FALSE(data->Load(Folder()));
    EXPECT_EQ(data->series.size(), 1u);
}
