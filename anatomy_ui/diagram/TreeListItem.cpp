#include "anatomy_ui/diagram/TreeListItem.h"

#include "anatomy_ui/diagram/TreeList.h"

namespace Diagram {

void TreeListItem::OnCreated() {
    Bind(main, linkedTreeList, &TreeList::OnSelectItem);
    Bind(expend, linkedTreeList, &TreeList::OnExpendItem);
    Bind(collapse, linkedTreeList, &TreeList::OnCollapseItem);
    Bind(uncheck, linkedTreeList, &TreeList::OnCheckItem); // an empty box
    Bind(check, linkedTreeList, &TreeList::OnUncheckItem);
}

void TreeListItem::Show(Data& node, bool hasChildren, int layer, const Options& option) {
    ShowState(node, hasChildren, option);
    nameText->SetText(node.name);
    offset->SetPreferred({option.childrenOffset * float(layer), 0});
}

} // namespace Diagram
