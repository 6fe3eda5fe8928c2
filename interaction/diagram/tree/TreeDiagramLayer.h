#pragma once

#include "interaction/diagram/tree/SeriesData.h"

#include <vector>

namespace Diagram {

/// Where a node stands. It has a row for each leaf that is shown below it.
struct Node {
    Data* data = nullptr;
    int layer = 0, row = 0, rows = 1;
    bool isFirst = true, isLast = true; // among those with the same parent
    bool hasChildren = false;
};

/// A column of the tree, from top to bottom. Below a node that isn't expanded it has a gap.
struct TreeDiagramLayer {
    std::vector<Node> itemList;
};

/// Each id gets one node, the first that is reached: an item may be listed twice, or below itself.
std::vector<TreeDiagramLayer> ArrangeInLayers(const SeriesData::Dictionary& series);

} // namespace Diagram
