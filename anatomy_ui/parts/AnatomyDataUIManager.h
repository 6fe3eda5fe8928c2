#pragma once

#include "anatomy_ui/parts/SetTargetOnMultiSelection.h"
#include "core/scheduling/Manager.h"
#include "engine/OrderedMap.h"
#include "engine/SceneObject.h"
#include "ui/windows/UIInfoBase.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Shows the path from the body system down to the selected part, as buttons that show their whole group, and
/// the list of several selected parts.
class AnatomyDataUIManager : public Engine::Tracked, public Manager {
public:
    using Ids = std::vector<std::string>;

    static Engine::Handle<AnatomyDataUIManager> Instance();

    /// Items, from the outermost group to the selected part.
    void SetAnatomyButtons(const Ids& ids);
    void ClearAnatomyButtonsHierarchyList();
    /// A part has joined the selected ones, or left them.
    void CreateMultiSelectButton(const std::string& partId);
    void DestroyMultiselectButton(const std::string& partId);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    /// A selected part in the list of several.
    struct Selected {
        Engine::Handle<ItemToggleInfo> button;
        Engine::Handle<SetTargetOnMultiSelection> line;
    };

    Engine::SceneObject& CreateRow();
    void FitLines();
    void ShowWhetherPointedOut(const std::string& partId);

    Engine::OrderedMap<std::string, Selected> _MultiselectButtons;
    std::vector<Engine::Handle<Engine::SceneObject>> _SelectedObjectDataHolderList; // the rows with them
    Ids _path;
    float _room = 0, _roomOfLines = 0; // now, and when they were broken
};

} // namespace Brantor::Anatomy
