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

/// The tools for the body: which of them has this user's pointer, how it works at the moment, and which have
/// left something on the model. Each tool is a component of `_toolsTemplate` and looks here. What the others
/// in a room have in hand changes nothing of that.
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
    /// For somebody who comes late: what no scene tells of the tools, as actions behind the scene.
    std::vector<std::pair<int, NetValues>> BesideScene() const;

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

    /// Somebody else in the room is still making what has this name.
    bool IsInOthersHand(const std::string& name) const;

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
    /// While a tool is open. Says whether the pointer means the model all the same.
    bool LockModel(const ModelPointer& pointer);
    void TakeHand(Engine::HandSide side);
    /// It has no window to press there, and nothing to carry.
    bool IsTriggerFree() const;
    ModelPointer HandsPointer() const;
    void TakeStep(bool isBack);
    void FollowFingers();
    enum class Work { Stays, IsCalledOff };
    /// What the pointer holds.
    void LetGo(Work work);
    void FollowRoom();
    void FollowRights();
    void TellBegun(ToolsIds tool, const std::string& name) const;
    void Adopt(ToolsIds tool);
    void WriteBack(ToolsIds tool);
    Engine::Handle<PointerTool> ToolFor(ToolsIds tool) const;

    Engine::Template _toolsTemplate, _vrToolsTemplate;
    Engine::Handle<Engine::SceneObject> _ToolsHolder;
    std::vector<Engine::Handle<PointerTool>> _pointerTools; // in the holder
    Engine::Handle<PointerTool> _pressed; // hears of the release, whatever happens meanwhile
    ToolsIds _usedTool = ToolsIds::none;  // last
    double _pressedAt = 0;                // time
    bool _hasBegun = false;               // what counts only when that is let go
    struct Begun {
        ToolsIds tool = ToolsIds::none;
        std::string name;
    };
    std::map<std::string, Begun> _begunByOthers; // the same in a room, by their ids
    ModelLock _pointerLock;                      // while a tool is open
    Engine::HandSide _currentHand = Engine::HandSide::Right;
    std::vector<Input::ActionHolder> _handActions; // of that one
    ToolsSettings _startSettings;
    std::map<ToolsIds, ToolProfile> _profiles;
    std::map<ToolsIds, Engine::Color> _ToolColors;
    std::vector<ToolsIds> _toolsInUse; // in the order of their first use
};

} // namespace Brantor::Tools
