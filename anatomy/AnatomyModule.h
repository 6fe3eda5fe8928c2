#pragma once

#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"

#include <string>

namespace Brantor::Anatomy {

/// What the model holder shows: the body, an action, a microscopic model, the tree of names, or nothing.
enum class ModelModes { Model, Action, Micro, Diagram, None };
ENUMERATION(ModelModes, Model, Action, Micro, Diagram, None)
/// Which of the windows that choose parts is open.
enum class CheckModes { System, Regional, Topographic, Microscopic };
ENUMERATION(CheckModes, System, Regional, Topographic, Microscopic)

/// The anatomy module while it is open: what the model shows, and news of that for all who follow it.
class AnatomyModule : public Engine::Tracked {
public:
    /// Null while the module isn't open.
    static Engine::Handle<AnatomyModule> Instance();
    /// Where the body systems stand below the model holder: the body's middle is the holder's place.
    static constexpr Engine::Vector3 _ModelOffset{0, -0.9f, 0};

    AnatomyModule(Engine::SceneObject& modelHolder, ModelModes mode);

    Engine::Handle<Engine::SceneObject> _ModelHolder;
    bool _InitializationFinished = false;

    /// While one reads the names of regions or of the tree, nothing is selected.
    static bool MaySelect();

    ModelModes ModelMode() const { return _modelMode; }
    /// In place of the body.
    bool ShowsAnotherModel() const {
        return _modelMode != ModelModes::Model && _modelMode != ModelModes::None;
    }
    void ChangeModelMode(ModelModes modelMode, Engine::Action<> onComplete = {});
    CheckModes CheckMode() const { return _checkMode; }
    void SetCheckMode(CheckModes checkMode);
    /// The skeleton alone, as after the start.
    void ResetAnatomy();

    /// This function's window only chooses what is seen of the whole body.
    static bool OnlyChoosesParts(const std::string& function) {
        return function == "Systems" || function == "Regional";
    }
    /// The function of the menu that decides what the model shows: "Systems", "Regional", "Topographic",
    /// "Microscopic", "Actions" or "Diagram"; empty for none.
    const std::string& Function() const { return _function; }
    /// The one of the body, of actions or of microscopic models.
    void SetModelModeAndNotifyUI(ModelModes mode);

    // What a user does. The others in the room see it too, and what they do comes the same way.
    void FunctionsListener(const std::string& Mode, bool status);
    /// The user has closed a function's window and opened no other. Where he hasn't chosen anything of
    /// another model, the body comes back, with the window that was open before.
    void ReturnFromNothing();
    /// To be seen in the present mode.
    bool IsAnythingChosen() const;
    // Somebody else has done so. Who may act himself keeps the window in which he works, where both only
    // choose what is seen of the body.
    void FollowFunction(const std::string& function, bool isOn);
    /// He sees what the function shows, and has closed its window.
    void FollowWithoutWindow(const std::string& function);
    /// Nothing happens when this user may not do that to the others.
    void ResetForAll();

    Engine::Event<ModelModes> OnModeLeaves; // with the old one, before anything else comes
    Engine::Event<ModelModes> _OnModeChange;
    Engine::Event<CheckModes> OnCheckModeSet; // also to the same one again
    Engine::Event<const std::string&, bool> OnFunctionSwitched;
    Engine::Event<> _ResetToolsUI;
    Engine::Event<> OnModelReset; // it goes back to where it stood at the start

private:
    struct ModelFunction;
    static const ModelFunction Functions[];

    void FollowRoom();
    void Show(const ModelFunction& function);
    void ShowWithoutWindow(const std::string& function);
    bool KeepsWindowInsteadOf(const std::string& function) const;

    ModelModes _modelMode;
    CheckModes _checkMode = CheckModes::System;
    std::string _function;
    std::string _bodyFunction = "Systems"; // the last one of the body; none: he had closed it
};

} // namespace Brantor::Anatomy
