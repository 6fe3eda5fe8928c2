#pragma once

#include "anatomy_ui/diagram/TreeItem.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"

namespace Diagram {

/// A row of the list.
class TreeListItem : public TreeItem {
public:
    RECORD_ON(TreeItem, TreeListItem, background, offset)

    Engine::Handle<Engine::Image> background;
    Engine::Handle<Engine::LayoutElement> offset; // as wide as the row is indented

    void Show(Data& node, bool hasChildren, int layer, const Options& option);
};

} // namespace Diagram
