#pragma once

#include "anatomy_ui/diagram/Options.h"
#include "anatomy_ui/diagram/TreeDiagramLayer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

#include <string>

namespace Diagram {

class TreeDiagram;

/// A node of the diagram as long as it is in view; then it becomes another one.
class TreeDiagramItem : public Engine::Component {
public:
    using Part = Engine::Handle<Engine::SceneObject>;
    using Button = Engine::Handle<Engine::Button>;
    RECORD(TreeDiagramItem, nameText, statusText, background, main, expend, collapse, check, uncheck,
           toggleSlot, rear, front, front_up, front_down, _Head, _Chosen)

    Engine::Handle<Engine::Label> nameText, statusText;
    Engine::Handle<Engine::Image> background;
    Button main, expend, collapse, check, uncheck;
    Part toggleSlot;                            // for the two before
    Part rear, front, front_up, front_down;     // lines to the children, the parent and the siblings
    Engine::Handle<Engine::AnchoredRect> _Head; // all but the lines to the siblings
    Part _Chosen;                               // shown on the node that was selected last

    Engine::Handle<TreeDiagram> linkedTreeDiagram;

    /// `top`: the upper end of what is in view, in the tree. Above it only lines go on: a node moves down
    /// beside those of its children that are seen.
    void Show(const Node& node, const Options& option, float height, float top);

protected:
    void OnCreated() override;

private:
    void ShowName(const std::string& name, bool isBesideIcon);

    Data* _data = nullptr;
};

} // namespace Diagram
