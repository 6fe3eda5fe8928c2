/*
 * Fills a reusable diagram node with the data of one Node: its place, its lines, its buttons, its
 * name and the mark of the last selection. Show has to run first, because it sets the data and the
 * interactable state that CheckObjectExists reads. What that check finds in the scene goes into
 * FindToFocus, which is shared by the whole class.
 */
#include "anatomy_ui/diagram/TreeDiagramItem.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/ItemIds.h"
#include "interaction/diagram/tree/BodySeries.h"
#include "ui/factory/ElementParts.h"
#include "ui/themes/ThemeManager.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace Diagram {

Handle<SceneObject> TreeDiagramItem::FindToFocus;

void TreeDiagramItem::OnCreated() {
    const auto paint = [this](const UITheme& theme) {
        for (const Button& button : {main, expend, collapse})
            button->SetColors(theme._ButtonColors);
    };
    paint(ThemeManager::Instance()->_CurrentTheme);
    ThemeManager::Instance()->AddThemeAction(*this, paint);
}

void TreeDiagramItem::Show(const Node& node, const Options& option, float height, float top,
                           const Data* last) {
    Place(node, option.layerWidth, height, top);
    ShowState(*node.data, node.hasChildren, option);
    // Nodes with children can be unfolded but not selected, and CheckObjectExists uses this state
    // to skip them.
    main->SetInteractable(!node.hasChildren);
    const std::string name = NameOf(*node.data);
    // The mark goes by name and not by address, so two leaves with the same name are both marked.
    _Chosen->Object().SetActive(!node.hasChildren && last && name == NameOf(*last));
    ShowName(name, node.hasChildren);
}

void TreeDiagramItem::CheckObjectExists() {
    if (!main || !main->IsInteractable())
        return;
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    const std::string part = PartIdOf(_data->id);
    // A part that the body lacks hides the node and leaves FindToFocus as it was.
    if (body->_partInfos.contains(part))
        FindToFocus = body->SpawnedObject(part);
    else
        Object().SetActive(false);
}

void TreeDiagramItem::Place(const Node& node, float width, float height, float top) {
    AnchoredRect& area = *AsRect(&Transform());
    const Vector2 place(float(node.layer) * width - Indent, -float(node.row) * height);
    area.SetAnchoredPosition(place);
    area.SetSizeDelta({width, float(node.rows) * height});
    // With height 40, row 0 and 3 rows, a top of -50 gives head = 50, while -100 is clamped to 80,
    // the last row.
    const float head = std::clamp(place.y - top, 0.0f, float(node.rows - 1) * height);
    _Head->SetAnchoredPosition({0, -head});
    _Head->SetHeight(height);

    const float middle = head + height / 2;
    const bool hasParent = node.layer > 0;
    rear->Object().SetActive(node.hasChildren && node.data->expend);
    front->Object().SetActive(hasParent);
    front_up->Object().SetActive(hasParent && !node.isFirst);
    // The lines to the siblings meet at the middle of the head, wherever it has moved: with head =
    // 50 and height 40 that is 70 below the upper edge.
    front_up->SetHeight(middle);
    front_down->Object().SetActive(hasParent && !node.isLast);
    front_down->SetOffsetMax({front_down->OffsetMax().x, -middle});
}

void TreeDiagramItem::ShowName(const std::string& name, bool isBesideIcon) {
    constexpr float Icon = 32, Edge = 12;
    AnchoredRect& mask = *nameText->Area().ParentRect();
    const float right = isBesideIcon ? -Icon : -Edge;
    // An unchanged name with an unchanged edge returns here, so LetScroll is not called again for
    // it.
    if (name == nameText->Text() && mask.OffsetMax().x == right)
        return;
    mask.SetOffsetMax({right, mask.OffsetMax().y});
    nameText->SetText(name);
    ElementParts::LetScroll(nameText);
}

} // namespace Diagram
