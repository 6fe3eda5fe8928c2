#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/SceneObject.h"
#include "engine/Template.h"
#include "engine/input/Hand.h"
#include "interaction/hands/Vit_VRInteractorController.h"
#include "interaction/pointer/ModelLock.h"
#include "tools/PointerTool.h"
#include "tools/ToolProfile.h"

#include <map>
#include <string>
#include <utility>
#include <vector>

namespace Brantor::Tools {

/// The tools for the body: which of them has the pointer, how it works at the moment, and which have left
/// something on the model. Each tool is a component of `_toolsTemplate` and looks here.
class GenericToolsManager : public Engine::Component, public Manager {
public:
    RECORD(GenericToolsManager, _toolsTemplate, _vrToolsTemplate)
    using ToolsIds = Anatomy::ToolsIds;

    /// That of the open module; null while none is open.
    static Engine::Handle<GenericToolsManager> s_Instance();

    // The open tool. Its profile takes the values over when it closes.
    ToolsIds CurrentTool = ToolsIds::none;
    float CurrentToolObjectSize = 0, CurrentToolObjectDensity = 0, CurrentToolBrushSize = 0;
    float CurrentScaleRange = 0;
    bool CurrentContinuous = false;

    /// Whoever opens one closes the one before.
    void OpenTool(ToolsIds tool);
    void CloseTool(ToolsIds tool);
    /// For the others in a room: which one the user marks parts with, and how its next marks look. Nothing
    /// while it is none of these.
    std::vector<std::pair<int, NetValues>> MarkingTool() const;
    /// For somebody who comes late: what is begun and not finished yet, and by whom.
    std::vector<std::pair<int, NetValues>> BegunWork() const;
    /// A tool on the template, whether it is open or not.
    template <class T> Engine::Handle<T> Find() const {
        return _ToolsHolder ? _ToolsHolder->FindInChildren<T>(Engine::Inactive::Include) : nullptr;
    }

    /// The right one when the module opens. The other hand doesn't work with tools.
    Engine::HandSide CurrentHand() const { return _currentHand; }
    void SwitchControllers();
    /// Null where there are no hands.
    Engine::Handle<Vit_VRInteractorController> ToolHand() const {
        return Vit_VRInteractorController::Of(_currentHand);
    }

    // For whoever leads the open tool over the model: a mouse, a finger or a hand.
    void Press(const ModelPointer& pointer);
    void Move(const ModelPointer& pointer);
    void Hold();
    void Release();

    // What a tool has left on the model.
    bool HasContent(ToolsIds tool) const;
    bool IsToolShown(ToolsIds tool) const;
    void ShowTool(ToolsIds tool, bool isShown);
    void ClearTool(ToolsIds tool);
    Engine::Event<ToolsIds, bool> OnToolShown;

    /// As the tool was when it was last closed.
    const ToolProfile& Profile(ToolsIds tool) const;
    const ToolsSettings& ToolsStartSettings() const { return _startSettings; }
    /// White for a tool that has none.
    Engine::Color ToolColor(ToolsIds tool) const;
    void SetToolColor(ToolsIds tool, const Engine::Color& color) { _ToolColors[tool] = color; }
    void SetCurrentToolColor(const Engine::Color& color) { SetToolColor(CurrentTool, color); }

    /// Those that have left something on the model.
    void SetToolInUse(ToolsIds tool);
    void RemoveToolFromUse(ToolsIds tool);
    bool AnyToolOpen() const { return !_toolsInUse.empty(); }
    Engine::Event<> OnToolsInUse;

    /// Of the view, as a video. Browsers have none.
    void ToggleRecording(bool value);

    /// Takes away everything that tools have left. Each of them listens.
    void ResetTools() { OnReset(); }
    Engine::Event<> OnReset;
    Engine::Event<ToolsIds> OnToolCleared; // by a user

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void TakePointer();
    void TakeHand(Engine::HandSide side);
    ModelPointer HandsPointer() const;
    bool TakeStep(ToolsIds id, bool isBack);
    void FollowRoom();
    void FollowRights();
    void TellBegun(ToolsIds tool) const;
    void Adopt(ToolsIds tool);
    void WriteBack(ToolsIds tool);
    Engine::Handle<PointerTool> ToolFor(ToolsIds tool) const;

    Engine::Template _toolsTemplate, _vrToolsTemplate;
    Engine::Handle<Engine::SceneObject> _ToolsHolder;
    std::vector<Engine::Handle<PointerTool>> _pointerTools; // in the holder
    Engine::Handle<PointerTool> _pressed;           // hears of the release, whatever happens meanwhile
    bool _hasBegun = false;                         // what counts only when that is let go
    std::map<ToolsIds, std::string> _begunByOthers; // the same in a room: who was the last, by his id
    ModelLock _pointerLock;                         // while this user has a tool open
    bool _hasPointer = false; // then; a tool that somebody else in the room has opened leaves it
    Engine::HandSide _currentHand = Engine::HandSide::Right;
    std::vector<Input::ActionHolder> _handActions; // of that one
    ToolsSettings _startSettings;
    std::map<ToolsIds, ToolProfile> _profiles;
    std::map<ToolsIds, Engine::Color> _ToolColors;
    std::vector<ToolsIds> _toolsInUse; // in the order of their first use
};

} // namespace Brantor::Tools
