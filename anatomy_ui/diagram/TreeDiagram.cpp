#include "anatomy_ui/diagram/TreeDiagram.h"

#include "core/util/LerpFunctions.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/ui/Canvas.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;

namespace Diagram {

void TreeDiagram::Init(SeriesData& series) {
    data = series;
    option = Object().Get<Options>();
    _itemHeight = UIData()._VerticalItemSize + UIData()._FingerGap; // easy to hit on every device
}

void TreeDiagram::RefreshfromReset(int mode) {
    if (!data)
        return;
    _marksLastItem = mode == 0;
    const SeriesData::Dictionary series = data->GetSeriesDictionary();
    if (!series.contains("Main"))
        Log::Error("Entry not found. There should be one series with id:\"Main\"");
    _layerList = ArrangeInLayers(series);
    int rows = 0;
    if (!_layerList.empty() && !_layerList.front().itemList.empty())
        rows = _layerList.front().itemList.back().row + _layerList.front().itemList.back().rows;
    layerContainer->SetSizeDelta(
        {float(_layerList.size()) * option->layerWidth - TreeDiagramItem::Indent, float(rows) * _itemHeight});
    _shownArea = {};
}

void TreeDiagram::ShowExpanded(const Data& node) {
    Refresh();
    RevealChildren(node);
}

void TreeDiagram::OnCollapseItem(Data& node) {
    node.expend = false;
    KeepInPlace(node);
    Refresh();
    // What fits now comes back into view.
    const Handle<ScrollView> view = Object().Get<ScrollView>();
    const Vector3 before = layerContainer->LocalPosition();
    view->SetPosition(view->Position());
    const Vector3 place = layerContainer->LocalPosition();
    layerContainer->SetLocalPosition(before);
    SlideTo(place);
}

void TreeDiagram::OnCheckItem(Data& node) {
    data->SetChecked(node, true);
    Refresh();
}

void TreeDiagram::OnUncheckItem(Data& node) {
    data->SetChecked(node, false);
    Refresh();
}

void TreeDiagram::ExpendAll(std::size_t layer, bool expend) {
    if (layer >= _layerList.size())
        return;
    for (const Node& node : _layerList[layer].itemList)
        node.data->expend = expend;
    Refresh();
}

void TreeDiagram::ShowSelected(const Data& node) {
    DeselectItem();
    currentItem = lastItem = &node;
    option->itemSelectEvent(node.linkedItemID);
    Refresh();
}

void TreeDiagram::DeselectItem() {
    if (currentItem)
        DeselectItem(*std::exchange(currentItem, nullptr));
}

void TreeDiagram::OnUpdate(float) {
    const Input& input = Runtime::Current().Input();
    Object().Get<ScrollView>()->SetEnabled(input.Touches().size() < 2); // it follows a single finger
    if (!_isPointerOver)
        return;
    if (input.WheelAxis() != 0)
        Zoom(option->zoomRate * input.WheelAxis() + 1, input.PointerPosition());
    if (input.Touches().size() == 2)
        FollowFingers(input.Touches());
}

void TreeDiagram::FollowFingers(const std::vector<Touch>& fingers) {
    const Vector2 first = fingers[0].position, second = fingers[1].position;
    const float before = glm::distance(first - fingers[0].delta, second - fingers[1].delta);
    const float now = glm::distance(first, second);
    if (before > 0 && now != before)
        Zoom(now / before, (first + second) / 2.0f);
}

void TreeDiagram::Zoom(float factor, const Vector2& pixel) {
    // Neither a fast turn of the wheel nor many may leave nothing that could become larger again.
    constexpr float LeastFactor = 0.1f, LeastScale = 0.001f, MostScale = 1000;
    const float scale = layerContainer->LocalScale().x;
    factor = std::clamp(std::max(factor, LeastFactor), LeastScale / scale, MostScale / scale);
    const std::optional<Vector2> point = PointOn(*layerContainer->ParentRect(), pixel);
    if (!point)
        return;
    const Vector2 place = layerContainer->LocalPosition();
    layerContainer->SetLocalPosition({place + (1 - factor) * (*point - place), 0});
    layerContainer->SetLocalScale(Vector3(scale * factor));
    Object().Get<ScrollView>()->OnLaidOut();
}

void TreeDiagram::RevealChildren(const Data& node) {
    constexpr float Edge = 8; // of the lines before a column
    const Rect view = AreaInView();
    const float width = option->layerWidth;
    const Node* shown = NodeOf(node);
    if (!shown || !IsActive()) // a room unfolds it for all, also where it is closed
        return;
    const int layer = shown->layer;
    const float right = float(layer + 2) * width;
    if (right <= view.Right())
        return;
    // Whole columns go, but not the node's own. On narrow screens its end stays, where it can be closed.
    const float columns = std::clamp(std::ceil((right - Edge - view.width) / width), 0.0f, float(layer));
    const float left = std::min(std::max(columns * width + Edge, right - view.width), right - width);
    const float way = (left - view.x) * layerContainer->LocalScale().x;
    SlideTo(layerContainer->LocalPosition() - Vector3(way, 0, 0));
}

void TreeDiagram::SlideTo(const Vector3& place) {
    constexpr float Duration = 0.3f;
    _sliding.Stop();
    _sliding = Start(LerpFunctions::LerpLocalPosition(layerContainer, place, Duration));
}

void TreeDiagram::KeepInPlace(const Data& node) {
    const float above = -float(NodeOf(node)->row) * _itemHeight - AreaInView().Top();
    if (above > 0)
        layerContainer->SetLocalPosition(layerContainer->LocalPosition() -
                                         Vector3(0, above * layerContainer->LocalScale().y, 0));
}

const Node* TreeDiagram::NodeOf(const Data& node) const {
    for (const TreeDiagramLayer& layer : _layerList) {
        const auto found = std::ranges::find(layer.itemList, &node, &Node::data);
        if (found != layer.itemList.end())
            return &*found;
    }
    return nullptr;
}

Rect TreeDiagram::AreaInView() const {
    const Rect view = layerContainer->ParentRect()->LocalRect();
    const float scale = layerContainer->LocalScale().x;
    const Vector2 corner = (view.Position() - Vector2(layerContainer->LocalPosition())) / scale;
    return {corner.x + TreeDiagramItem::Indent, corner.y, view.width / scale, view.height / scale};
}

std::vector<const Node*> TreeDiagram::NodesIn(const Rect& view) const {
    constexpr float LeastDistance = 4; // units; where they would be closer, some stand for all
    const float first = -view.Top() / _itemHeight, last = -view.y / _itemHeight;
    const float distance = LeastDistance / layerContainer->LocalScale().x / _itemHeight;
    std::vector<const Node*> nodes;
    for (std::size_t layer = 0; layer < _layerList.size(); ++layer) {
        const float left = float(layer) * option->layerWidth;
        if (left > view.Right() || left + 2 * option->layerWidth < view.x)
            continue; // lines reach into the next column
        const std::vector<Node>& column = _layerList[layer].itemList;
        auto node = std::ranges::partition_point(
            column, [&](const Node& at) { return float(at.row + at.rows) <= first; });
        for (float next = 0; node != column.end() && float(node->row) < last; ++node) {
            if (float(node->row) < next)
                continue;
            next = float(node->row) + distance;
            nodes.push_back(&*node);
        }
    }
    return nodes;
}

void TreeDiagram::KeepInView() {
    constexpr float Width = 100; // of a node, which begins with lines
    const float scale = layerContainer->LocalScale().x;
    const Rect view = AreaInView();
    if (WayToNode(view, Vector2(Width, _itemHeight) / scale) != Vector2(0))
        Object().Get<ScrollView>()->MoveBy(
            WayToNode(view, {std::min(option->layerWidth, view.width), _itemHeight / scale}) * scale);
}

Vector2 TreeDiagram::WayToNode(const Rect& view, const Vector2& least) const {
    std::optional<Vector2> shortest;
    const auto isShorter = [](const Vector2& way, const Vector2& than) {
        return std::pair(std::abs(way.y), std::abs(way.x)) < std::pair(std::abs(than.y), std::abs(than.x));
    };
    for (const TreeDiagramLayer& layer : _layerList) {
        for (const Node& node : layer.itemList) {
            const Vector2 size(option->layerWidth, float(node.rows) * _itemHeight);
            const Vector2 corner(float(node.layer) * size.x, -float(node.row) * _itemHeight - size.y);
            const Vector2 way =
                glm::clamp(corner, view.Position() - size + least, view.Position() + view.Size() - least) -
                corner;
            if (!shortest || isShorter(way, *shortest))
                shortest = way;
        }
    }
    return shortest.value_or(Vector2(0));
}

void TreeDiagram::OnLateUpdate(float) {
    if (_layerList.empty() || AreaInView() == _shownArea)
        return;
    KeepInView();
    const Rect view = AreaInView();
    _shownArea = view;
    const std::vector<const Node*> nodes = NodesIn(view);
    std::map<const Data*, Handle<TreeDiagramItem>> stillShown;
    for (const Node* node : nodes) {
        if (auto item = _items.extract(node->data))
            stillShown.insert(std::move(item));
    }
    for (const auto& [node, item] : _items) {
        item->Object().SetActive(false);
        _spareItems.push_back(item);
    }
    _items = std::move(stillShown);
    for (const Node* node : nodes)
        ItemOf(*node->data)
            .Show(*node, *option, _itemHeight, view.Top(), _marksLastItem ? lastItem : nullptr);
}

TreeDiagramItem& TreeDiagram::ItemOf(const Data& node) {
    Handle<TreeDiagramItem>& item = _items[&node];
    if (item)
        return *item;
    if (_spareItems.empty()) {
        item = itemTemplate.Instantiate<TreeDiagramItem>(Scene(), layerContainer.Get());
        item->BelongTo(*this);
    } else {
        item = _spareItems.back();
        _spareItems.pop_back();
        item->Object().SetActive(true);
    }
    return *item;
}

} // namespace Diagram
