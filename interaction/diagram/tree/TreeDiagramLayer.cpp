/*
 * Turns the lists of nodes into columns with row numbers, depth first from the series "Main". An
 * expanded node shares its first row with the first child placed below it, and its next sibling
 * starts after all the rows that its children took. Ids that have been placed are skipped, which
 * also ends cycles.
 */
#include "interaction/diagram/tree/TreeDiagramLayer.h"

#include <algorithm>
#include <string_view>
#include <unordered_set>

namespace Diagram {

namespace {

class Arrangement {
public:
    explicit Arrangement(const SeriesData::Dictionary& series) : _series(series) {}

    /// Returns the rows that they take.
    int Place(std::vector<Data>& siblings, std::size_t layer, int firstRow) {
        if (layers.size() <= layer)
            layers.emplace_back();
        // Looked up anew at each use, since the recursion may add layers and so move the vectors.
        const auto column = [&]() -> std::vector<Node>& { return layers[layer].itemList; };
        int row = firstRow;
        for (Data& data : siblings) {
            if (!_placed.insert(data.id).second)
                continue;
            // The last node in this column is the sibling before, as the recursion fills only
            // deeper layers.
            if (row > firstRow)
                column().back().isLast = false;
            const auto children = _series.find(data.id);
            const bool hasChildren = children != _series.end();
            column().push_back({&data, int(layer), row, 1, row == firstRow, true, hasChildren});
            // If an expanded node in row 2 has three leaves, they take rows 2 to 4, Place returns
            // 3, and the next sibling gets row 5.
            const int rows = hasChildren && data.expend ? Place(*children->second, layer + 1, row) : 1;
            column().back().rows = std::max(rows, 1); // all below it may stand elsewhere
            row += column().back().rows;
        }
        return row - firstRow;
    }

    std::vector<TreeDiagramLayer> layers;

private:
    const SeriesData::Dictionary& _series;
    // Views of the ids in the nodes themselves, so the lists must not change while they are
    // arranged.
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
