#include "tools/GenericToolsManager.h"

#include "anatomy/AnatomyModule.h"
#include "core/Platform.h"
#include "core/input/InputManager.h"
#include "core/util/Gliding.h"
#include "engine/Cause.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/files/Assets.h"
#include "engine/input/Input.h"
#include "engine/input/Pointing.h"
#include "interaction/camera/CameraController.h"
#include "interaction/selection/ISelectable.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/Video360CaptureController.h"

#include <algorithm>
#include <iterator>

using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::ToolsIds;
using Brantor::Input::CallOn;
using Brantor::Input::InputManager;
using Brantor::Scheduling::Coroutines::IFeature;

namespace Brantor::Tools {

namespace {

Handle<GenericToolsManager> s_instance;

} // namespace

Handle<GenericToolsManager> GenericToolsManager::s_Instance() { return s_instance; }

void GenericToolsManager::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine GenericToolsManager::Begin() {
    const Platform& platform = Platform::Current();
    const std::string file = platform._IsVR() ? "data/ToolsSettingsVR.xml" : "data/ToolsSettings.xml";
    if (const auto settings = Runtime::Current().Assets().Read<ToolsSettings>(file))
        _startSettings = *settings;
    else
        Log::Error(settings.Why());
    const ToolsSettings& start = _startSettings;
    for (const ToolProfile& profile : {start.Growth, start.Spur, start.Pain, start.Paint, start.Dissolve}) {
        _profiles[profile.Tool] = profile;
        _ToolColors[profile.Tool] = profile.ToolColorVal;
    }
    _ToolsHolder = platform.FormOf(_toolsTemplate, _vrToolsTemplate).Instantiate(Scene());
    _pointerTools = _ToolsHolder->FindAllInChildren<PointerTool>(Inactive::Include);
    const std::vector<Handle<IFeature>> tools = _ToolsHolder->FindAllInChildren<IFeature>(Inactive::Include);
    for (const Handle<IFeature>& tool : tools)
        co_await tool->InitializeFeature();
    if (CameraController::s_Instance())
        TakePointer();
    else
        TakeHand(_currentHand);
    FollowRoom();
    AnatomyModule::Instance()->_ResetToolsUI.Add(*this, [this] { ResetTools(); });
}

Routine GenericToolsManager::End() {
    CloseTool(CurrentTool);
    const std::vector<Handle<IFeature>> tools = _ToolsHolder->FindAllInChildren<IFeature>(Inactive::Include);
    for (const Handle<IFeature>& tool : tools)
        co_await tool->DestroyFeature();
    _ToolsHolder->Destroy();
    s_instance = nullptr;
    co_await NextFrame();
}

void GenericToolsManager::TakePointer() {
    using Self = GenericToolsManager;
    InputManager::SetLeftMousePressDownAction(CallOn(*this, &Self::Press));
    InputManager::SetPointerMoveAction(CallOn(*this, &Self::Move));
    InputManager::SetLeftMouseHoldStartedAction(CallOn(*this, &Self::Hold));
    InputManager::SetLeftMousePressUpAction(CallOn(*this, &Self::Release));
    Runtime::Current().Pointing().OnFreeKey.Add(*this, [this](const InputEvent& event) {
        const Engine::Input& input = Runtime::Current().Input();
        if ((event.key == Key::Z || event.key == Key::Y) && input.IsDown(Key::Control))
            TakeStep(event.key == Key::Z && !input.IsDown(Key::Shift));
    });
}

void GenericToolsManager::TakeHand(HandSide side) {
    for (const Input::ActionHolder& action : std::exchange(_handActions, {}))
        InputManager::RemoveAction(action);
    _currentHand = side;
    const bool isRight = side == HandSide::Right;
    const auto whenAllowed = [self = Handle(this)](auto act) {
        return [self, act](const InputAction::Context&) {
            if (self && NetworkManager::Instance()->CheckNet())
                act(*self);
        };
    };
    const auto press = whenAllowed([](GenericToolsManager& tools) {
        if (tools.ToolHand() && !tools._pressed)
            tools.Press(tools.HandsPointer());
    });
    const auto pull = whenAllowed([](GenericToolsManager& tools) {
        if (tools.IsTriggerFree() && !tools._pressed)
            tools.Press(tools.HandsPointer());
    });
    const auto hold = whenAllowed([](GenericToolsManager& tools) { tools.Hold(); });
    const auto release = [self = Handle(this), side](const InputAction::Context&) {
        if (self && !TrackedHand::IsClosed(side))
            self->Release();
    };
    if (isRight)
        _handActions = {InputManager::SetSelectRightPressDownAction(press),
                        InputManager::SetSelectRightHoldAction(hold),
                        InputManager::SetSelectRightPressUpAction(release),
                        InputManager::SetTriggerRightPressDownAction(pull),
                        InputManager::SetTriggerRightHoldStartedAction(hold),
                        InputManager::SetTriggerRightPressUpAction(release)};
    else
        _handActions = {InputManager::SetSelectLeftPressDownAction(press),
                        InputManager::SetSelectLeftHoldAction(hold),
                        InputManager::SetSelectLeftPressUpAction(release),
                        InputManager::SetTriggerLeftPressDownAction(pull),
                        InputManager::SetTriggerLeftHoldStartedAction(hold),
                        InputManager::SetTriggerLeftPressUpAction(release)};
}

bool GenericToolsManager::IsTriggerFree() const {
    const Handle<Vit_VRInteractorController> hand = ToolHand();
    if (!hand || hand->Object().Get<TrackedHand>()->InterfaceHit())
        return false;
    const Handle<SceneObject> pointed = hand->Pointed();
    return !pointed || GetFrom<ISelectable>(pointed); // a part, which the open tool keeps from being selected
}

void GenericToolsManager::SwitchControllers() {
    Release();
    TakeHand(_currentHand == HandSide::Right ? HandSide::Left : HandSide::Right);
}

ModelPointer GenericToolsManager::HandsPointer() const {
    return ModelPointer(ToolHand()->Object().Get<TrackedHand>()->Ray());
}

/// Two fingers move the model: what the first one has just begun was never meant.
void GenericToolsManager::FollowFingers() {
    constexpr double Moment = 0.5; // seconds; later it is somebody's work
    if (!_pressed || Runtime::Current().Input().Touches().size() < 2)
        return;
    const Handle<PointerTool> tool = _pressed;
    const bool isMeant = Runtime::Current().Time() - _pressedAt > Moment;
    const std::string left = tool->Left();
    LetGo(isMeant || !left.empty() ? Work::Stays : Work::IsCalledOff);
    if (isMeant || left.empty())
        return;
    tool->Undo(_usedTool, TraceNames::Only(left));
    ShareAction(RoomActions::ToolStep, int(_usedTool), true, left);
}

/// A hand goes on by itself.
void GenericToolsManager::OnUpdate(float) {
    FollowFingers();
    if (_pressed && ToolHand())
        Move(HandsPointer());
    const Engine::Input& input = Runtime::Current().Input();
    if (CurrentTool != ToolsIds::none && !input.IsDown(MouseButton::Left) && input.Touches().empty())
        LockModel(ModelPointer(InputManager::s_PointerPos()));
}

/// Beside it there is nothing to mark, so one turns it, as without a tool.
bool GenericToolsManager::LockModel(const ModelPointer& pointer) {
    const bool isVR = Platform::Current()._IsVR(); // sticks turn and move it
    const bool isBeside = !isVR && Anatomy::IsMarking(CurrentTool) && !pointer.Hit();
    if (isVR)
        _pointerLock = {ModelControl::Select};
    else if (isBeside)
        _pointerLock = {ModelControl::Select, ModelControl::Move};
    else
        _pointerLock = {ModelControl::Select, ModelControl::Turn, ModelControl::Move};
    return isBeside;
}

/// Of this user's own ones, with the tool that he has used last, also when that is closed.
void GenericToolsManager::TakeStep(bool isBack) {
    const Handle<PointerTool> tool = ToolFor(_usedTool);
    const bool isHidden =
        Anatomy::IsMarking(_usedTool) && AnatomyModule::Instance()->ModelMode() != Anatomy::ModelModes::Model;
    if (!tool || isHidden || _pressed || !NetworkManager::Instance()->CheckNet())
        return;
    const std::string name =
        isBack ? tool->Undo(_usedTool, TraceNames::IsOwn) : tool->Redo(_usedTool, TraceNames::IsOwn);
    if (!name.empty())
        ShareAction(RoomActions::ToolStep, int(_usedTool), isBack, name);
}

void GenericToolsManager::Press(const ModelPointer& pointer) {
    const Handle<PointerTool> tool = ToolFor(CurrentTool);
    if (!tool || ModelLock::IsLocked(ModelControl::Interact) || (tool->IsAimed() && pointer.IsOnWindow()))
        return;
    if (LockModel(pointer))
        return;
    _pressed = tool;
    _pressedAt = Runtime::Current().Time();
    _usedTool = CurrentTool;
    Gliding::EndAll(); // the others have it there by then
    tool->PlaceTool(pointer);
    _hasBegun = tool->HasBegun();
    if (_hasBegun)
        TellBegun(CurrentTool, tool->Begun());
}

void GenericToolsManager::Move(const ModelPointer& pointer) {
    if (_pressed)
        _pressed->MoveTool(pointer);
}

void GenericToolsManager::Hold() {
    if (_pressed)
        _pressed->ContinueTool(true);
}

void GenericToolsManager::Release() { LetGo(Work::Stays); }

/// Without the rights to finish it, nothing comes of what was begun.
void GenericToolsManager::LetGo(Work work) {
    const Handle<PointerTool> tool = std::exchange(_pressed, nullptr);
    if (!tool)
        return;
    const Cause::Scope byHand(nullptr); // also where somebody else has taken the body away
    if (tool->HasBegun() && work == Work::IsCalledOff)
        tool->CallOff();
    else if (tool->HasBegun() && !NetworkManager::Instance()->IsEntitled())
        tool->GiveUp();
    else
        tool->ContinueTool(false);
    if (std::exchange(_hasBegun, false))
        TellBegun(ToolsIds::none, "");
}

void GenericToolsManager::TellBegun(ToolsIds tool, const std::string& name) const {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    if (network->CheckIfRoom() && network->IsEntitled())
        SendActionTo(nullptr, RoomActions::ToolInHand, network->Connection().UserId(), int(tool), name);
}

std::vector<std::pair<int, NetValues>> GenericToolsManager::BesideScene() const {
    std::vector<std::pair<int, NetValues>> steps;
    for (const Handle<PointerTool>& tool : _pointerTools)
        std::ranges::move(tool->BesideScene(), std::back_inserter(steps));
    const auto add = [&steps](const std::string& userId, const Begun& begun) {
        steps.emplace_back(RoomActions::ToolInHand.Key(),
                           RoomActions::ToolInHand.Named(userId, int(begun.tool), begun.name));
    };
    for (const auto& [userId, begun] : _begunByOthers)
        add(userId, begun);
    if (_hasBegun)
        add(NetworkManager::Instance()->Connection().UserId(), {CurrentTool, _pressed->Begun()});
    return steps;
}

bool GenericToolsManager::IsInOthersHand(const std::string& name) const {
    return std::ranges::any_of(_begunByOthers, [&](const auto& begun) { return begun.second.name == name; });
}

Handle<PointerTool> GenericToolsManager::ToolFor(ToolsIds id) const {
    const auto serves = [id](const Handle<PointerTool>& tool) { return tool && tool->Serves(id); };
    const auto found = std::ranges::find_if(_pointerTools, serves);
    return found == _pointerTools.end() ? nullptr : *found;
}

void GenericToolsManager::OpenTool(ToolsIds tool) {
    _usedTool = tool;
    Adopt(tool);
    LockModel(ModelPointer(InputManager::s_PointerPos()));
    if (!IsMarking(tool))
        return;
    const Color color = ToolColor(tool);
    ShareAction(RoomActions::OpenTool, int(tool));
    ShareAction(RoomActions::ToolObjectSize, CurrentToolObjectSize);
    ShareAction(RoomActions::ToolDensity, CurrentToolObjectDensity);
    ShareAction(RoomActions::ToolBrushSize, CurrentToolBrushSize);
    ShareAction(RoomActions::ToolColor, {color.r, color.g, color.b});
}

void GenericToolsManager::CloseTool(ToolsIds tool) {
    if (tool == ToolsIds::none)
        return;
    Release(); // what it has begun with the pointer ends here
    if (CurrentTool == tool)
        WriteBack(tool);
    CurrentTool = ToolsIds::none;
    _pointerLock = {};
}

bool GenericToolsManager::HasContent(ToolsIds tool) const {
    const Handle<PointerTool> found = ToolFor(tool);
    return found && found->HasContent(tool);
}

bool GenericToolsManager::IsToolShown(ToolsIds tool) const {
    const Handle<PointerTool> found = ToolFor(tool);
    return !found || found->IsContentShown(tool);
}

void GenericToolsManager::ShowTool(ToolsIds tool, bool isShown) {
    const Handle<PointerTool> found = ToolFor(tool);
    if (!found)
        return;
    found->ShowContent(tool, isShown);
    OnToolShown(tool, isShown);
}

void GenericToolsManager::ClearTool(ToolsIds tool) {
    _usedTool = tool;
    if (const Handle<PointerTool> found = ToolFor(tool))
        found->ClearContent(tool);
    OnToolCleared(tool);
}

void GenericToolsManager::Adopt(ToolsIds tool) {
    const ToolProfile& profile = Profile(tool);
    CurrentTool = tool;
    CurrentToolObjectSize = profile.ToolObjectSizeVal;
    CurrentToolObjectDensity = profile.ToolObjectDensityVal;
    CurrentToolBrushSize = profile.ToolBrushSizeVal;
    CurrentScaleRange = profile.RandomScaleRange;
    CurrentContinuous = profile.Continuous;
    SetToolColor(tool, profile.ToolColorVal);
}

void GenericToolsManager::WriteBack(ToolsIds tool) {
    ToolProfile& profile = _profiles[tool];
    profile.ToolObjectSizeVal = CurrentToolObjectSize;
    profile.ToolObjectDensityVal = CurrentToolObjectDensity;
    profile.ToolBrushSizeVal = CurrentToolBrushSize;
    profile.ToolColorVal = ToolColor(tool);
}

const ToolProfile& GenericToolsManager::Profile(ToolsIds tool) const {
    static const ToolProfile nothing;
    const auto found = _profiles.find(tool);
    return found == _profiles.end() ? nothing : found->second;
}

Color GenericToolsManager::ToolColor(ToolsIds tool) const {
    const auto found = _ToolColors.find(tool);
    return found == _ToolColors.end() ? Color() : found->second;
}

void GenericToolsManager::SetToolInUse(ToolsIds tool) {
    if (std::ranges::find(_toolsInUse, tool) != _toolsInUse.end())
        return;
    _toolsInUse.push_back(tool);
    OnToolsInUse();
}

void GenericToolsManager::RemoveToolFromUse(ToolsIds tool) {
    if (std::erase(_toolsInUse, tool) > 0)
        OnToolsInUse();
}

void GenericToolsManager::ToggleRecording(bool value) {
    Find<Anatomy::Video360CaptureController>()->ToggleVideoCapture(value);
}

/// Whoever can't finish what he has begun, here or elsewhere, has done nothing.
void GenericToolsManager::FollowRights() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->OnRoleChanged.Add(*this, [this, network] {
        if (!network->IsEntitled())
            Release();
    });
    FollowAction(*this, RoomActions::ToolInHand,
                 [this, network](const std::string& userId, int tool, const std::string& name) {
                     _begunByOthers.erase(userId);
                     const std::vector<Player> players = network->Connection().Players();
                     const bool isOther = userId != network->Connection().UserId() &&
                                          std::ranges::count(players, userId, &Player::userId) > 0;
                     if (isOther && ToolFor(ToolsIds(tool)))
                         _begunByOthers[userId] = {ToolsIds(tool), name};
                 });
    network->OnActingEnded.Add(*this, [this](const Player& player) {
        const auto begun = _begunByOthers.extract(player.userId);
        if (!begun)
            return;
        const auto& [tool, name] = begun.mapped();
        ToolFor(tool)->GiveUpOf(player.userId, name);
    });
}

void GenericToolsManager::FollowRoom() {
    FollowRights();
    FollowAction(*this, RoomActions::ToolStep, [this](int id, bool isBack, const std::string& name) {
        const auto isMeant = TraceNames::Only(name);
        if (const Handle<PointerTool> tool = ToolFor(ToolsIds(id)))
            isBack ? tool->Undo(ToolsIds(id), isMeant) : tool->Redo(ToolsIds(id), isMeant);
    });
    FollowAction(*this, RoomActions::ToolShown, [this](bool status, int tool) {
        if (tool >= 0)
            ShowTool(ToolsIds(tool), status);
    });
}

} // namespace Brantor::Tools
