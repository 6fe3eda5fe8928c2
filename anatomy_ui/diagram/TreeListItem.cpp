/*
 * Fills a row from its node and indents it: offset 20 on layer 2 gives 40, layer 0 none.
 */
#include "anatomy_ui/diagram/TreeListItem.h"

namespace Diagram {

void TreeListItem::Show(Data& node, bool hasChildren, int layer, const Options& option) {
    ShowState(node, hasChildren, option);
    nameText->SetText(node.name);
    offset->SetPreferred({option.childrenOffset * float(layer), 0});
}

} // namespace Diagram
