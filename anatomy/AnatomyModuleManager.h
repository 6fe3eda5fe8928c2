#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/Template.h"

#include <string>

class ModelTransformInteractionControllerNonVrBase;
class PivotController;

namespace Brantor::Anatomy {

class PartState;

/// What the model holder shows: the body, an action, a microscopic model, the tree of names, or nothing.
enum class ModelModes { Model, Action, Micro, Diagram, None };
ENUMERATION(ModelModes, Model, Action, Micro, Diagram, None)
/// Which of the windows that choose parts is open.
enum class CheckModes { System, Regional, Topographic, Microscopic };
ENUMERATION(CheckModes, System, Regional, Topographic, Microscopic)

/// The anatomy module: starts everything that belongs to it in order, switches between what the model shows,
/// and stops everything again.
class AnatomyModuleManager : public Engine::Component, public Manager {
public:
    RECORD(AnatomyModuleManager, _vrModelHolder, _pcModelHolder, _mobileModelHolder)

    /// Null while the module isn't open.
    static Engine::Handle<AnatomyModuleManager> Instance();
    /// Where the body systems stand below the model holder: the body's middle is the holder's place.
    static constexpr Engine::Vector3 _ModelOffset{0, -0.9f, 0};

    Engine::Handle<Engine::SceneObject> _PlayerController, _ModelHolder;
    Engine::Handle<ModelTransformInteractionControllerNonVrBase> ModelTransformInteractionControllerNonVrBase;
    Engine::Handle<PivotController> _PivotController() const { return _pivotController; }

    Engine::Action<> _OnSelectionData;          // fills the windows for what is selected
    Engine::Event<> _OnSelectionChangePartTool; // after it
    Engine::Action<> _ClosePartToolsPanel;
    Engine::Event<ModelModes> _OnModeChange;
    Engine::Action<ModelModes> SetModelModeAndNotifyUI; // through the menu, so that it shows the mode
    Engine::Event<> _ResetToolsUI;
    bool _InitializationFinished = false;

    ModelModes ModelMode() const { return _modelMode; }
    void ChangeModelMode(ModelModes modelMode, Engine::Action<> onComplete = {});
    CheckModes CheckMode() const { return _checkMode; }
    void SetCheckMode(CheckModes checkMode) { _checkMode = checkMode; }

    void ResetAnatomy();
    /// The reset of another one in the room: muscle layers and merged views stay.
    void ShowSkeletonAlone();
    void ResetModelHolder(bool isHardReset, Engine::Action<> onComplete = {});
    // Around a look at single parts.
    void CacheModelHolderAndCameraPos();
    void ApplyModelHolderAndCameraPos();

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateModelHolder();
    Engine::Routine StartPlayerController();
    Engine::Routine StopPlayerController();
    Engine::Routine StartManagers();
    Engine::Routine StartModel();
    Engine::Routine StartModelTransform();
    Engine::Routine StopModelTransform();
    Engine::Routine ConnectManagers();
    void FinishStart();
    void AssignPartSelectionScript(Engine::SceneObject& object, const std::string& id, PartState& partState,
                                   bool isSubPart);
    void PutAway(ModelModes shown);
    /// Nothing is there to be turned or moved.
    static bool IsEmpty();

    Engine::Template _vrModelHolder, _pcModelHolder, _mobileModelHolder;
    Engine::Handle<PivotController> _pivotController;
    ModelModes _modelMode = ModelModes::Model;
    CheckModes _checkMode = CheckModes::System;
    Engine::Vector3 _ModelHolderPos{0}, _ModelHolderRot{0}, _CameraZoomPos{0};
};

} // namespace Brantor::Anatomy
