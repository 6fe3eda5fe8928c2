#pragma once

#include "core/scheduling/IFeature.h"
#include "engine/SceneObject.h"
#include "ui/windows/UIInfoBase.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Shows the path from the body system down to the selected part, as buttons that show their whole group.
class AnatomyDataUIManager : public Engine::Tracked, public Scheduling::Coroutines::IFeature {
public:
    using Ids = std::vector<std::string>;

    static Engine::Handle<AnatomyDataUIManager> Instance();

    /// None of the callbacks is called.
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

    /// Items, from the outermost group to the selected part.
    void SetAnatomyButtons(const Ids& ids);
    void ClearAnatomyButtonsHierarchyList();
    void Paint();

private:
    Engine::SceneObject& CreateRow();

    std::vector<Engine::Handle<UIInfoBase>> _SelectedObjectDataButtonsList;
    std::vector<Engine::Handle<Engine::SceneObject>> _SelectedObjectDataHolderList; // the rows with them
};

} // namespace Brantor::Anatomy
