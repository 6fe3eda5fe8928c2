#pragma once

#include "anatomy_ui/diagram/Options.h"
#include "anatomy_ui/diagram/TreeDiagramItem.h"
#include "engine/Template.h"
#include "engine/input/Input.h"
#include "engine/input/Pointing.h"
#include "engine/ui/ScrollView.h"
#include "interaction/diagram/tree/TreeDiagramLayer.h"

#include <map>
#include <string>
#include <vector>

namespace Diagram {

/// Shows series of nodes as a tree that grows from left to right. It is dragged like any scroll
/// view; wheel and fingers make it larger and smaller. Only what is in view has objects.
class TreeDiagram : public Engine::Component,
                    public TreeView,
                    public Engine::PointerEnterHandler,
                    public Engine::PointerExitHandler {
public:
    RECORD(TreeDiagram, itemTemplate, layerContainer)

    Engine::Template itemTemplate;
    Engine::Handle<Engine::AnchoredRect> layerContainer;

    /// The user wants to see what this node stands for, or what lies below it.
    Engine::Event<Data&> OnItemChosen, OnItemExpends;

    /// What it shows.
    void Init(SeriesData& series);
    /// After the series, or the language, have changed.
    void Refresh() { RefreshfromReset(0); }
    /// In any other mode than 0 no node is marked as the last one selected.
    void RefreshfromReset(int mode);

    const std::vector<TreeDiagramLayer>& LayerList() const { return _layerList; }
    void OnSelectItem(Data& node) override { OnItemChosen(node); }
    void OnExpendItem(Data& node) override { OnItemExpends(node); }
    void OnCollapseItem(Data& node) override;
    void OnCheckItem(Data& node) override;
    void OnUncheckItem(Data& node) override;
    /// All nodes of a column.
    void ExpendAll(std::size_t layer, bool expend);

    /// After it has been unfolded.
    void ShowExpanded(const Data& node);
    void ShowSelected(const Data& node);
    void DeselectItem();
    /// Only tells that this one is no longer selected.
    void DeselectItem(const Data& lastItem) { option->itemDeselectEvent(lastItem.linkedItemID); }

    void OnPointerEnter(const Engine::PointerEvent& event) override { _isPointerOver = true; }
    void OnPointerExit(const Engine::PointerEvent& event) override { _isPointerOver = false; }

protected:
    void OnUpdate(float seconds) override;
    void OnLateUpdate(float seconds) override;
    void OnDisabled() override { _isPointerOver = false; }

private:
    /// Two of them make it larger and smaller.
    void FollowFingers(const std::vector<Engine::Touch>& fingers);
    /// The point under this pixel stays where it is.
    void Zoom(float factor, const Engine::Vector2& pixel);
    /// Slides to the children's column if it is out of view.
    void RevealChildren(const Data& node);
    void SlideTo(const Engine::Vector3& place);
    /// One that is about to close stands beside its children, who may have been scrolled a long way.
    void KeepInPlace(const Data& node);
    /// Null while it lies below one that is closed.
    const Node* NodeOf(const Data& node) const;
    /// However far it has been pushed aside, one can take hold of a node. Where the columns in view have none
    /// any more, another column comes.
    void KeepInView();
    /// Until so much of any node is in view; sideways, if that is enough.
    Engine::Vector2 WayToNode(const Engine::Rect& view, const Engine::Vector2& least) const;

    Engine::Rect AreaInView() const;
    std::vector<const Node*> NodesIn(const Engine::Rect& view) const;
    TreeDiagramItem& ItemOf(const Data& node);

    Engine::Handle<SeriesData> data;
    Engine::Handle<Options> option;
    std::vector<TreeDiagramLayer> _layerList;
    float _itemHeight = 0;
    bool _isPointerOver = false, _marksLastItem = true;

    std::map<const Data*, Engine::Handle<TreeDiagramItem>> _items;
    std::vector<Engine::Handle<TreeDiagramItem>> _spareItems;
    Engine::Rect _shownArea; // what they were placed for; empty when they need to be placed anew

    const Data *currentItem = nullptr, *lastItem = nullptr;
    Engine::Running _sliding;
};

} // namespace Diagram
