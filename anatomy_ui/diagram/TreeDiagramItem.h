#pragma once

#include "anatomy_ui/diagram/TreeItem.h"
#include "engine/AnchoredRect.h"
#include "interaction/diagram/tree/TreeDiagramLayer.h"

#include <string>

namespace Diagram {

/// A node of the diagram as long as it is in view; then it becomes another one.
class TreeDiagramItem : public TreeItem {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(TreeItem, TreeDiagramItem, rear, front, front_up, front_down, _Head, _Chosen)

    static constexpr float Indent = 20;     // empty before the lines, and left out before the first column
    Rect rear, front, front_up, front_down; // lines to the children, the parent and the siblings
    Rect _Head;                             // all but the lines to the siblings
    Rect _Chosen;                           // shown on the node that was selected last

    /// `top`: the upper end of what is in view, in the tree. Above it only lines go on: a node moves down
    /// beside those of its children that are seen. `last`: the node that was selected last, if there is any.
    void Show(const Node& node, const Options& option, float height, float top, const Data* last);

    /// Of a node that can be selected: finds what it stands for in the scene, and hides it if the body has no
    /// such part.
    void CheckObjectExists();
    static Engine::Handle<Engine::SceneObject> FindToFocus; // the last one that was found

protected:
    void OnCreated() override;

private:
    void Place(const Node& node, float width, float height, float top);
    void ShowName(const std::string& name, bool isBesideIcon);
};

} // namespace Diagram
