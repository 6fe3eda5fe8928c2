/*
 * Connects the buttons of a node with the view it belongs to, and shows the node's state on them.
 * The buttons look up the node when they are clicked, so ShowState can give the item another node
 * without connecting them again.
 */
#include "anatomy_ui/diagram/TreeItem.h"

#include <utility>

using namespace Engine;

namespace Diagram {

// To be called once for each item, as every call adds further handlers. The view is held by
// reference and has to outlive them.
void TreeItem::BelongTo(TreeView& view) {
    const std::pair<Button, void (TreeView::*)(Data&)> uses[] = {
        {main, &TreeView::OnSelectItem},       {expend, &TreeView::OnExpendItem},
        {collapse, &TreeView::OnCollapseItem}, {uncheck, &TreeView::OnCheckItem}, // an empty box
        {check, &TreeView::OnUncheckItem},
    };
    for (const auto& [button, use] : uses)
        button->OnClicked.Add(*this, [this, &view, use] { (view.*use)(*_data); });
}

void TreeItem::ShowState(Data& node, bool hasChildren, const Options& option) {
    _data = &node;
    expend->Object().SetActive(hasChildren && !node.expend);
    collapse->Object().SetActive(hasChildren && node.expend);
    toggleSlot->SetActive(option.showCheckbox);
    check->Object().SetActive(node.check);
    uncheck->Object().SetActive(!node.check);
    statusText->Object().SetActive(option.showStatus);
    statusText->SetText(node.status);
    const std::vector<Color>& colors = option.statusColor;
    // The index wraps around: with 3 colours, index 4 takes colours[1]. An empty list is excluded
    // above, as the remainder by 0 is undefined.
    if (!colors.empty())
        statusText->SetColor(colors[std::size_t(node.statusColorIndex) % colors.size()]);
}

} // namespace Diagram
