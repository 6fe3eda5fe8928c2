/*
 * Shows a series as an indented list of rows. Each change of a node or of the selection goes
 * through Refresh, which destroys the rows and builds them again from "Main" downwards. The
 * selection lives in currentItem and so survives this, while the set of unfolded ids starts empty
 * each time.
 */
#include "anatomy_ui/diagram/TreeList.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/input/Input.h"

#include <algorithm>

using namespace Engine;

namespace Diagram {

void TreeList::Refresh() {
    for (const Handle<TreeListItem>& row : itemList)
        row->Object().Destroy();
    itemList.clear();
    _unfolded.clear();
    _series = Object().Get<SeriesData>()->GetSeriesDictionary();
    const auto top = _series.find("Main");
    if (top == _series.end())
        return Log::Error("Treelist entry not found.");
    AddRows(*top->second, 0);
}

// Adds the rows depth first, so the children of an open node stand directly below it, one layer
// deeper.
void TreeList::AddRows(std::vector<Data>& nodes, int layer) {
    const Options& option = *Object().Get<Options>();
    for (Data& node : nodes) {
        const auto children = _series.find(node.id);
        const bool hasChildren = children != _series.end();
        const auto row = itemTemplate.Instantiate<TreeListItem>(Scene(), container.Get());
        row->BelongTo(*this);
        row->Show(node, hasChildren, layer, option);
        // Compared by address, so the highlight lasts as long as the series keeps its nodes in the
        // same place.
        if (&node == currentItem)
            row->background->SetColor(option.itemHighlightColor);
        itemList.push_back(row);
        // An id that was already unfolded gets a row but not its children again, which ends the
        // recursion in a series that contains itself.
        if (hasChildren && node.expend && _unfolded.insert(node.id).second)
            AddRows(*children->second, layer + 1);
    }
}

void TreeList::OnSelectItem(Data& node) {
    // The former item is deselected first, so listeners hear of its end before the new selection.
    DeselectItem();
    currentItem = &node;
    Refresh();
    Object().Get<Options>()->itemSelectEvent(node.linkedItemID);
}

void TreeList::DeselectItem() {
    if (!currentItem)
        return;
    // Clears the selection before Refresh, so that no row is highlighted, and keeps the link for
    // the event that follows.
    const std::string link = std::exchange(currentItem, nullptr)->linkedItemID;
    Refresh();
    Object().Get<Options>()->itemDeselectEvent(link);
}

void TreeList::OnExpendItem(Data& node) {
    node.expend = true;
    Refresh();
}

void TreeList::OnCollapseItem(Data& node) {
    node.expend = false;
    Refresh();
}

void TreeList::OnCheckItem(Data& node) {
    Object().Get<SeriesData>()->SetChecked(node, true);
    Refresh();
}

void TreeList::OnUncheckItem(Data& node) {
    Object().Get<SeriesData>()->SetChecked(node, false);
    Refresh();
}

void TreeList::OnUpdate(float) {
    const bool isPressed =
        std::ranges::any_of(Runtime::Current().Input().Events(), [](const InputEvent& event) {
            return event.kind == InputEvent::Kind::ButtonDown && event.button == MouseButton::Left;
        });
    // A press on the list itself is left to its rows; one elsewhere ends the selection.
    if (isPressed && !_isPointerOver)
        DeselectItem();
}

} // namespace Diagram
