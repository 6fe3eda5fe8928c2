#pragma once

#include "anatomy/AnatomyModule.h"
#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Template.h"
#include "modules/UserControls.h"

#include <memory>
#include <string>

namespace Brantor::Anatomy {

class PartState;

/// The root of the anatomy module: starts everything that belongs to it in order, and stops everything again.
class AnatomyModuleManager : public Engine::Component, public Manager {
public:
    RECORD(AnatomyModuleManager, _vrModelHolder, _pcModelHolder)

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void OpenModule();
    Engine::Routine StartManagers();
    Engine::Routine StartModel();
    Engine::Routine ConnectManagers();
    void FinishStart();
    /// A piece of a microscopic model has no state.
    void AssignPartSelectionScript(Engine::SceneObject& object, const std::string& id,
                                   Engine::Handle<PartState> partState, bool isSubPart);
    /// Nothing is there to be turned or moved.
    static bool IsEmpty();

    Engine::Template _vrModelHolder, _pcModelHolder;
    std::unique_ptr<AnatomyModule> _module;
    UserControls _controls;
};

} // namespace Brantor::Anatomy
