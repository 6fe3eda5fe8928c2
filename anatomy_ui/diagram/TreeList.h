#pragma once

#include "anatomy_ui/diagram/TreeListItem.h"
#include "engine/Template.h"
#include "engine/input/Pointing.h"

#include <string>
#include <unordered_set>
#include <vector>

namespace Diagram {

/// Shows the series on its object as a list, with the children indented below their parent.
class TreeList : public Engine::Component,
                 public TreeView,
                 public Engine::PointerEnterHandler,
                 public Engine::PointerExitHandler {
public:
    RECORD(TreeList, itemTemplate, container)

    Engine::Template itemTemplate;
    Engine::Handle<Engine::AnchoredRect> container;

    /// After the series have changed.
    void Refresh();

    void OnSelectItem(Data& node) override;
    void OnExpendItem(Data& node) override;
    void OnCollapseItem(Data& node) override;
    void OnCheckItem(Data& node) override;
    void OnUncheckItem(Data& node) override;
    void DeselectItem();

    void OnPointerEnter(const Engine::PointerEvent& event) override { _isPointerOver = true; }
    void OnPointerExit(const Engine::PointerEvent& event) override { _isPointerOver = false; }

protected:
    void OnEnabled() override { Refresh(); }
    /// A press elsewhere deselects.
    void OnUpdate(float seconds) override;

private:
    void AddRows(std::vector<Data>& nodes, int layer);

    SeriesData::Dictionary _series;
    std::unordered_set<std::string> _unfolded; // an item may lie below itself
    std::vector<Engine::Handle<TreeListItem>> itemList;
    const Data* currentItem = nullptr;
    bool _isPointerOver = false;
};

} // namespace Diagram
