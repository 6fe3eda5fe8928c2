/*
 * Checks how a table of items with children becomes a tree diagram. GenerateSeries turns the table
 * and the top ids into a flat list of series, one for each parent; ArrangeInLayers then places the
 * nodes that are open into columns and rows. Both results are printed as text, so a whole
 * arrangement can be compared with one string.
 */
#include "interaction/diagram/tree/BodySeries.h"
#include "interaction/diagram/tree/TreeDiagramLayer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

using namespace Diagram;
using Ids = std::vector<std::string>;

namespace {

/// With an item that lists itself, one that stands twice, one that leads back to where it lies, and some that
/// the table lacks.
Engine::OrderedMap<std::string, ChildrenDataIdsList> Items() {
    // The entry for femur has no child but itself and apex has none, so neither gets a series.
    // Heart and valves contain each other, which would go round forever if a series were made
    // again for an item already done.
    const std::pair<const char*, Ids> rows[] = {{"bones", {"bones", "skull", "femur", "femur", "lost"}},
                                                {"skull", {"frontal", "nasal", "vomer", "maxilla"}},
                                                {"heart", {"valves", "apex"}},
                                                {"valves", {"mitral", "heart"}},
                                                {"femur", {"femur"}},
                                                {"apex", {}}};
    Engine::OrderedMap<std::string, ChildrenDataIdsList> items;
    for (const auto& [id, children] : rows)
        items[id] = {.dataname = "The " + std::string(id), .childrenids = children};
    return items;
}

// The second id is missing from the table, so the top level has to cope with unknown ids as well.
const Ids Systems{"bones", "gone", "heart"};

std::string Shown(const std::vector<Series>& series) {
    std::ostringstream text;
    for (const Series& each : series) {
        text << each.id << ':';
        for (const Data& node : each.dataList)
            text << ' ' << node.id;
        text << '\n';
    }
    return text.str();
}

/// A column a line: each node with its first row and the rows that it takes, and lines to the siblings above
/// and below.
std::string Shown(const std::vector<TreeDiagramLayer>& layers) {
    // A ^ stands for a sibling above and a v for one below. So "^gonev 1+1" is a node between two
    // others that begins at row 1 and takes one row.
    std::ostringstream text;
    for (const TreeDiagramLayer& layer : layers) {
        for (const Node& node : layer.itemList)
            text << (node.isFirst ? "" : "^") << node.data->id << (node.isLast ? "" : "v") << ' ' << node.row
                 << '+' << node.rows << (&node == &layer.itemList.back() ? "\n" : ", ");
    }
    return text.str();
}

} // namespace

TEST(TreeOfNames, EachItemWithOthersBelowItHasASeries) {
    // Not const, because GenerateSeries may change the table it is given, as the next test checks.
    auto items = Items();
    const std::vector<Series> series = GenerateSeries(items, Systems, {});
    EXPECT_EQ(Shown(series), "Main: bones gone heart\n"
                             "bones: skull femur femur lost\n"
                             "skull: frontal nasal vomer maxilla\n"
                             "heart: valves apex\n"
                             "valves: mitral heart\n");
    EXPECT_EQ(series[0].dataList[0].name, "The bones");
    EXPECT_EQ(series[0].dataList[1].name, "Missing ID : gone");
    EXPECT_EQ(series[1].dataList[3].name, "Missing ID : lost");
}

TEST(TreeOfNames, WhatNobodyShallSeeGoesFromTheTableToo) {
    auto items = Items();
    // With valves and apex hidden, heart has no child left and loses its series, yet it stays in
    // the main one.
    const std::vector<Series> series = GenerateSeries(items, Systems, {"skull", "gone", "valves", "apex"});
    EXPECT_EQ(Shown(series), "Main: bones heart\nbones: femur femur lost\n");
    EXPECT_EQ(items.Find("bones")->childrenids, (Ids{"bones", "femur", "femur", "lost"}));
}

TEST(TreeOfNames, ChildrenStandBesideTheirParentAndMakeRoomForThemselves) {
    // A parent takes as many rows as its open children together, and at least one. With bones and
    // skull open, skull takes 4, femur and lost 1 each, so bones takes 6 and gone begins at row 6.
    // The second femur gets no node, nor does heart below valves, which would lead back to its own
    // parent.
    const struct {
        Ids open;
        const char* layers;
    } cases[] = {
        {{}, "bonesv 0+1, ^gonev 1+1, ^heart 2+1\n"},
        {{"heart"}, "bonesv 0+1, ^gonev 1+1, ^heart 2+2\nvalvesv 2+1, ^apex 3+1\n"},
        {{"bones", "heart"},
         "bonesv 0+3, ^gonev 3+1, ^heart 4+2\nskullv 0+1, ^femurv 1+1, ^lost 2+1, valvesv 4+1, ^apex 5+1\n"},
        {{"bones", "skull"},
         "bonesv 0+6, ^gonev 6+1, ^heart 7+1\nskullv 0+4, ^femurv 4+1, ^lost 5+1\n"
         "frontalv 0+1, ^nasalv 1+1, ^vomerv 2+1, ^maxilla 3+1\n"},
        {{"skull"}, "bonesv 0+1, ^gonev 1+1, ^heart 2+1\n"}, // waits below one that is closed
        {{"heart", "valves"}, "bonesv 0+1, ^gonev 1+1, ^heart 2+2\nvalvesv 2+1, ^apex 3+1\nmitral 2+1\n"},
    };
    for (const auto& [open, expected] : cases) {
        auto items = Items();
        SeriesData data;
        data.series = GenerateSeries(items, Systems, {});
        for (Series& series : data.series) {
            // The mark goes to each node with that id, in whatever series it stands.
            for (Data& node : series.dataList)
                node.expend = std::ranges::find(open, node.id) != open.end();
        }
        EXPECT_EQ(Shown(ArrangeInLayers(data.GetSeriesDictionary())), expected);
    }
}
