#pragma once

#include "anatomy_ui/diagram/TreeDiagram.h"

#include <string>
#include <vector>

/// Makes the tree of all names of the body, and shows what the user chooses in it: that part alone.
class DiagramManager : public Engine::Component {
public:
    RECORD(DiagramManager, treeDiagram, _IdsToRemove)

    static Engine::Handle<DiagramManager> s_Instance();

    Engine::Handle<Diagram::TreeDiagram> treeDiagram;
    std::vector<std::string> _IdsToRemove; // items that nobody shall see

    /// Gets the item's id. Comes also for one without a model, such as a group.
    Engine::Event<const std::string&> OnItemShown;

    /// The first time; later the tree is as the user left it.
    void InitializeDiagram();

    /// While the module shows the diagram. A part that is there already stays as the user has turned it.
    void ShowItem(const Diagram::Data& node);

    /// What was shown when the diagram was left comes back with it, but on phones, where it would hide the
    /// tree.
    void SelectDiagramMode();
    void DeleteAndCacheDiagramItem();

protected:
    void OnCreated() override;

private:
    void Spawn(const std::string& partId);

    std::string _CachedPart; // that was shown when the diagram was left
};
