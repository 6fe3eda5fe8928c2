#include "anatomy_ui/diagram/TreeDiagramItem.h"

#include "anatomy/ItemIds.h"
#include "anatomy_ui/diagram/TreeDiagram.h"
#include "ui/factory/ElementParts.h"
#include "ui/themes/ThemeManager.h"

#include <algorithm>

using namespace Engine;

namespace Diagram {

void TreeDiagramItem::OnCreated() {
    const struct {
        const Button& button;
        void (TreeDiagram::*use)(Data&);
    } buttons[] = {{main, &TreeDiagram::OnSelect},
                   {expend, &TreeDiagram::OnExpendItem},
                   {collapse, &TreeDiagram::OnCollapseItem},
                   {check, &TreeDiagram::OnCheckItem},
                   {uncheck, &TreeDiagram::OnUncheckItem}};
    for (const auto& [button, use] : buttons)
        button->OnClicked.Add(*this, [this, use] { ((*linkedTreeDiagram).*use)(*_data); });
    const auto paint = [this](const UITheme& theme) {
        for (const Button& button : {main, expend, collapse})
            button->SetColors(theme._ButtonColors);
    };
    paint(ThemeManager::Instance()->_CurrentTheme);
    ThemeManager::Instance()->AddThemeAction(*this, paint);
}

void TreeDiagramItem::Show(const Node& node, const Options& option, float height, float top) {
    _data = node.data;
    AnchoredRect& area = *AsRect(&Transform());
    const Vector2 place(float(node.layer) * option.layerWidth, -float(node.row) * height);
    area.SetAnchoredPosition(place);
    area.SetSizeDelta({option.layerWidth, float(node.rows) * height});
    const float head = std::clamp(place.y - top, 0.0f, float(node.rows - 1) * height);
    _Head->SetAnchoredPosition({0, -head});
    _Head->SetHeight(height);

    const bool isOpen = node.hasChildren && _data->expend;
    rear->SetActive(isOpen);
    front->SetActive(node.layer > 0);
    front_up->SetActive(!node.isFirst && node.layer > 0);
    AsRect(&front_up->Transform())->SetHeight(head + height / 2);
    front_down->SetActive(!node.isLast && node.layer > 0);
    AsRect(&front_down->Transform())
        ->SetOffsetMax({AsRect(&front_down->Transform())->OffsetMax().x, -head - height / 2});

    main->SetInteractable(!node.hasChildren);
    expend->Object().SetActive(node.hasChildren && !isOpen);
    collapse->Object().SetActive(isOpen);
    toggleSlot->SetActive(option.showCheckbox);
    check->Object().SetActive(_data->check);
    uncheck->Object().SetActive(!_data->check);
    statusText->Object().SetActive(option.showStatus);
    statusText->SetText(_data->status);
    if (!option.statusColor.empty())
        statusText->SetColor(
            option.statusColor[std::size_t(_data->statusColorIndex) % option.statusColor.size()]);
    const std::string name = TreeDiagram::NameOf(*_data);
    _Chosen->SetActive(!node.hasChildren && name == linkedTreeDiagram->LastItemName());
    ShowName(name, node.hasChildren);
}

void TreeDiagramItem::ShowName(const std::string& name, bool isBesideIcon) {
    constexpr float Icon = 32, Edge = 12;
    AnchoredRect& mask = *nameText->Area().ParentRect();
    const float right = isBesideIcon ? -Icon : -Edge;
    if (name == nameText->Text() && mask.OffsetMax().x == right)
        return;
    mask.SetOffsetMax({right, mask.OffsetMax().y});
    nameText->SetText(name);
    ElementParts::LetScroll(nameText);
}

} // namespace Diagram
