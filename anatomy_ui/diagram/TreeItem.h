#pragma once

#include "anatomy_ui/diagram/Options.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "interaction/diagram/tree/SeriesData.h"

namespace Diagram {

/// A view of a tree, as the buttons of its nodes know it.
class TreeView {
public:
    virtual ~TreeView() = default;
    virtual void OnSelectItem(Data& node) = 0;
    virtual void OnExpendItem(Data& node) = 0;
    virtual void OnCollapseItem(Data& node) = 0;
    virtual void OnCheckItem(Data& node) = 0;
    virtual void OnUncheckItem(Data& node) = 0;
};

/// What the nodes of all views of a tree have in common.
class TreeItem : public Engine::Component {
public:
    using Button = Engine::Handle<Engine::Button>;
    RECORD(TreeItem, main, nameText, statusText, expend, collapse, check, uncheck, toggleSlot)

    Engine::Handle<Engine::Label> nameText, statusText;
    Button main; // selects it
    Button expend, collapse, check, uncheck;
    Engine::Handle<Engine::SceneObject> toggleSlot; // for the last two

    /// Its buttons ask this view, which it belongs to.
    void BelongTo(TreeView& view);

protected:
    void ShowState(Data& node, bool hasChildren, const Options& option);

    Data* _data = nullptr;
};

} // namespace Diagram
