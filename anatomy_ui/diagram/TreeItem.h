#pragma once

#include "anatomy_ui/diagram/Options.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "interaction/diagram/SeriesData.h"

namespace Diagram {

/// What the nodes of all views of a tree have in common.
class TreeItem : public Engine::Component {
public:
    using Button = Engine::Handle<Engine::Button>;
    RECORD(TreeItem, nameText, statusText, expend, collapse, check, uncheck, toggleSlot)

    Engine::Handle<Engine::Label> nameText, statusText;
    Button expend, collapse, check, uncheck;
    Engine::Handle<Engine::SceneObject> toggleSlot; // for the last two

protected:
    /// Its view's operation gets the node that is shown then.
    template <class View>
    void Bind(const Button& button, const Engine::Handle<View>& view, void (View::*use)(Data&)) {
        button->OnClicked.Add(*this, [this, &view, use] { ((*view).*use)(*_data); });
    }
    void ShowState(Data& node, bool hasChildren, const Options& option);

    Data* _data = nullptr;
};

} // namespace Diagram
