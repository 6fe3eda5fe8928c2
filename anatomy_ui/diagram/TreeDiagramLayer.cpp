/*
 * Turns the dictionary of a series into the columns of the diagram. A depth-first walk from "Main"
 * gives each node its layer and row, and an open node takes the rows of its children. The nodes
 * point into the series, which has to outlive them.
 */
#include "anatomy_ui/diagram/TreeDiagramLayer.h"

#include <algorithm>
#include <unordered_set>

namespace Diagram {

namespace {

class Arrangement {
public:
    explicit Arrangement(const SeriesData::Dictionary& series) : _series(series) {}

    /// Returns the rows that it takes.
    int Place(std::vector<Data>& siblings, int layer, int firstRow) {
        if (layers.size() <= std::size_t(layer))
            layers.emplace_back();
        const std::size_t first = layers[std::size_t(layer)].itemList.size();
        int row = firstRow;
        for (Data& data : siblings) {
            // An id is placed once, so a series that leads back to itself still comes to an end.
            if (!_placed.insert(data.id).second)
                continue;
            const auto children = _series.find(data.id);
            Node node{&data, layer, row};
            node.hasChildren = children != _series.end();
            node.isFirst = row == firstRow;
            node.isLast = false;
            // Kept as an index, because the recursion may add a layer and so move the lists in
            // memory.
            const std::size_t place = layers[std::size_t(layer)].itemList.size();
            layers[std::size_t(layer)].itemList.push_back(node);
            // An open node whose children were all placed elsewhere gets 0 back and still takes
            // one row. With two closed children it takes 2, and its next sibling starts two rows
            // below it.
            if (node.hasChildren && data.expend)
                node.rows = std::max(Place(*children->second, layer + 1, row), 1);
            layers[std::size_t(layer)].itemList[place].rows = node.rows;
            row += node.rows;
        }
        // Without a new node in this call, the last one in the list would belong to another
        // parent.
        if (layers[std::size_t(layer)].itemList.size() > first)
            layers[std::size_t(layer)].itemList.back().isLast = true;
        return row - firstRow;
    }

    std::vector<TreeDiagramLayer> layers;

private:
    const SeriesData::Dictionary& _series;
    std::unordered_set<std::string_view> _placed;
};

} // namespace

std::vector<TreeDiagramLayer> ArrangeInLayers(const SeriesData::Dictionary& series) {
    Arrangement arrangement(series);
    if (const auto top = series.find("Main"); top != series.end())
        arrangement.Place(*top->second, 0, 0);
    return std::move(arrangement.layers);
}

} // namespace Diagram
