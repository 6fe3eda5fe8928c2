#include "anatomy_ui/diagram/TreeItem.h"

using namespace Engine;

namespace Diagram {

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
    if (!colors.empty())
        statusText->SetColor(colors[std::size_t(node.statusColorIndex) % colors.size()]);
}

} // namespace Diagram
