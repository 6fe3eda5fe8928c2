#include "tools/GenericToolsManager.h"

#include "anatomy/AnatomyModule.h"
#include "core/Platform.h"
#include "core/input/InputManager.h"
#include "core/util/Gliding.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/files/Assets.h"
#include "engine/input/Input.h"
#include "engine/input/Pointing.h"
#include "interaction/camera/CameraController.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/Video360CaptureController.h"

#include <algorithm>

using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::ToolsIds;
using Brantor::Input::CallOn;
using Brantor::Input::InputManager;
using Brantor::Scheduling::Coroutines::IFeature;

namespace Brantor::Tools {

namespace {

Handle<GenericToolsManager> s_instance;

float Within(const ArtifactToolSettingsValues& range, float value) {
    return std::clamp(value, range.MinValue, range.MaxValue);
}

/// Taken back, or done again.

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
        const bool isBack = event.key == Key::Z, isWanted = isBack || event.key == Key::Y;
        if (isWanted && _hasPointer && Runtime::Current().Input().IsDown(Key::Control) &&
            TakeStep(CurrentTool, isBack))
            ShareAction(RoomActions::ToolStep, int(CurrentTool), isBack);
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
        if (tools.ToolHand())
            tools.Press(tools.HandsPointer());
    });
    const auto hold = whenAllowed([](GenericToolsManager& tools) { tools.Hold(); });
    _handActions = {
        isRight ? InputManager::SetSelectRightPressDownAction(press)
                : InputManager::SetSelectLeftPressDownAction(press),
        isRight ? InputManager::SetSelectRightHoldAction(hold) : InputManager::SetSelectLeftHoldAction(hold),
        isRight ? InputManager::SetSelectRightPressUpAction(CallOn(*this, &GenericToolsManager::Release))
                : InputManager::SetSelectLeftPressUpAction(CallOn(*this, &GenericToolsManager::Release))};
}

void GenericToolsManager::SwitchControllers() {
    Release();
    TakeHand(_currentHand == HandSide::Right ? HandSide::Left : HandSide::Right);
}

ModelPointer GenericToolsManager::HandsPointer() const {
    return ModelPointer(ToolHand()->Object().Get<TrackedHand>()->Ray());
}

/// A hand goes on by itself.
void GenericToolsManager::OnUpdate(float) {
    if (_pressed && ToolHand())
        Move(HandsPointer());
}

bool GenericToolsManager::TakeStep(ToolsIds id, bool isBack) {
    const Handle<PointerTool> tool = ToolFor(id);
    if (tool)
        isBack ? tool->Undo(id) : tool->Redo(id);
    return bool(tool);
}

void GenericToolsManager::Press(const ModelPointer& pointer) {
    const Handle<PointerTool> tool = ToolFor(CurrentTool);
    if (!tool || !_hasPointer || ModelLock::IsLocked(ModelControl::Interact) ||
        (tool->IsAimed() && pointer.IsOnWindow()))
        return;
    _pressed = tool;
    Gliding::EndAll(); // the others have it there by then
    tool->PlaceTool(pointer);
    _begunByOthers.erase(CurrentTool);
    _hasBegun = tool->HasBegun();
    if (_hasBegun)
        TellBegun(CurrentTool);
}

void GenericToolsManager::Move(const ModelPointer& pointer) {
    if (_pressed)
        _pressed->MoveTool(pointer);
}

void GenericToolsManager::Hold() {
    if (_pressed)
        _pressed->ContinueTool(true);
}

/// Without the rights to finish it, nothing comes of what was begun.
void GenericToolsManager::Release() {
    const Handle<PointerTool> tool = std::exchange(_pressed, nullptr);
    if (!tool)
        return;
    if (tool->HasBegun() && !NetworkManager::Instance()->IsEntitled())
        tool->GiveUp();
    else
        tool->ContinueTool(false);
    if (std::exchange(_hasBegun, false))
        TellBegun(ToolsIds::none);
}

void GenericToolsManager::TellBegun(ToolsIds tool) const {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    if (network->CheckIfRoom() && network->IsEntitled())
        SendActionTo(nullptr, RoomActions::ToolInHand, network->Connection().UserId(), int(tool));
}

std::vector<std::pair<int, NetValues>> GenericToolsManager::BegunWork() const {
    std::vector<std::pair<int, NetValues>> begun;
    const auto add = [&begun](const std::string& userId, ToolsIds tool) {
        begun.emplace_back(RoomActions::ToolInHand.Key(), RoomActions::ToolInHand.Named(userId, int(tool)));
    };
    for (const auto& [tool, userId] : _begunByOthers)
        add(userId, tool);
    if (_hasBegun)
        add(NetworkManager::Instance()->Connection().UserId(), CurrentTool);
    return begun;
}

Handle<PointerTool> GenericToolsManager::ToolFor(ToolsIds id) const {
    const auto serves = [id](const Handle<PointerTool>& tool) { return tool && tool->Serves(id); };
    const auto found = std::ranges::find_if(_pointerTools, serves);
    return found == _pointerTools.end() ? nullptr : *found;
}

void GenericToolsManager::OpenTool(ToolsIds tool) {
    Adopt(tool);
    _pointerLock = {ModelControl::Select, ModelControl::Turn, ModelControl::Move};
    _hasPointer = true;
    for (const auto& [key, values] : MarkingTool())
        ShareValues(key, values);
}

std::vector<std::pair<int, NetValues>> GenericToolsManager::MarkingTool() const {
    using namespace RoomActions;
    if (!IsMarking(CurrentTool))
        return {};
    const Color color = ToolColor(CurrentTool);
    const auto say = [](const auto& action, const auto& value) {
        return std::pair(action.Key(), action.Named(value));
    };
    return {say(RoomActions::OpenTool, int(CurrentTool)), say(ToolObjectSize, CurrentToolObjectSize),
            say(ToolDensity, CurrentToolObjectDensity), say(ToolBrushSize, CurrentToolBrushSize),
            say(RoomActions::ToolColor, Vector3(color.r, color.g, color.b))};
}

void GenericToolsManager::CloseTool(ToolsIds tool) {
    if (tool == ToolsIds::none)
        return;
    Release(); // what it has begun with the pointer ends here
    if (CurrentTool == tool)
        WriteBack(tool);
    CurrentTool = ToolsIds::none;
    _pointerLock = {};
    _hasPointer = false;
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
                 [this, network](const std::string& userId, std::int32_t tool) {
                     std::erase_if(_begunByOthers, [&](const auto& begun) { return begun.second == userId; });
                     const std::vector<Player> players = network->Connection().Players();
                     if (ToolFor(ToolsIds(tool)) && std::ranges::count(players, userId, &Player::userId) > 0)
                         _begunByOthers[ToolsIds(tool)] = userId;
                 });
    network->OnActingEnded.Add(*this, [this](const Player& player) {
        std::erase_if(_begunByOthers, [&](const auto& begun) {
            if (begun.second != player.userId)
                return false;
            ToolFor(begun.first)->GiveUp();
            return true;
        });
    });
}

void GenericToolsManager::FollowRoom() {
    FollowRights();
    FollowAction(*this, RoomActions::ToolStep, [this](std::int32_t tool, bool isBack) {
        if (tool >= 0)
            TakeStep(ToolsIds(tool), isBack);
    });
    // The tool works as the sender's does, but leaves the pointer to whoever sits here.
    FollowAction(*this, RoomActions::OpenTool, [this](std::int32_t tool) {
        if (IsMarking(ToolsIds(tool)))
            Adopt(ToolsIds(tool));
    });
    FollowAction(*this, RoomActions::ToolShown, [this](bool status, std::int32_t tool) {
        if (tool >= 0)
            ShowTool(ToolsIds(tool), status);
    });
    FollowAction(*this, RoomActions::ToolObjectSize,
                 [this](float size) { CurrentToolObjectSize = Within(Profile(CurrentTool).Size(), size); });
    FollowAction(*this, RoomActions::ToolDensity, [this](float apart) {
        CurrentToolObjectDensity = Within(Profile(CurrentTool).Density(), apart);
    });
    FollowAction(*this, RoomActions::ToolBrushSize,
                 [this](float size) { CurrentToolBrushSize = Within(Profile(CurrentTool).Brush(), size); });
    FollowAction(*this, RoomActions::ToolColor, [this](const Vector3& color) {
        const Vector3 shown = glm::clamp(color, 0.0f, 1.0f);
        SetCurrentToolColor(Color{shown.x, shown.y, shown.z, 1});
    });
}

} // namespace Brantor::Tools
