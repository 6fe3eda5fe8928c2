#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "interaction/diagram/tree/SeriesData.h"

#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// The diagram: a tree of all names of the body. The user unfolds it and chooses a part, which is shown
/// alone.
class DiagramManager : public Engine::Tracked, public Manager {
public:
    /// Each opening of the module has its own.
    static Engine::Handle<DiagramManager> s_Instance();

    std::vector<std::string> _IdsToRemove; // items that nobody shall see
    /// Empty until the diagram is first shown or unfolded; later it is as the user left it.
    Diagram::SeriesData& Tree() const { return *_tree; }
    /// As it is unfolded now, the first with this name in the column furthest to the right that has one.
    Diagram::Data* Find(const std::string& name) const;
    /// That was chosen last and is still shown; null for none.
    const Diagram::Data* ShownItem() const;

    // What a user does. The others in the room see it too, and what they do comes the same way.
    void Expand(Diagram::Data& node);
    /// While the module shows the diagram. A part that is there already stays as the user has turned it.
    void ShowItem(const Diagram::Data& node);

    Engine::Event<> OnTreeMade;
    Engine::Event<Diagram::Data&> OnExpanded;
    Engine::Event<const Diagram::Data&> OnSelected;
    /// Gets the item's id. Comes also for one without a model, such as a group.
    Engine::Event<const std::string&> OnItemShown;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void FollowRoom();
    /// By its id, if the sender names one, wherever it is in the tree.
    Diagram::Data* FindSent(const std::string& name, const std::optional<std::string>& id);
    void InitializeDiagram();
    /// What was shown when the diagram was left comes back with it, but on phones, where it would hide the
    /// tree.
    void SelectDiagramMode();
    void DeleteAndCacheDiagramItem();
    void Spawn(const std::string& partId);

    Engine::Handle<Diagram::SeriesData> _tree;
    const Diagram::Data* _lastItem = nullptr; // that was selected
    std::string _CachedPart;                  // that was shown when the diagram was left
};

} // namespace Brantor::Anatomy
