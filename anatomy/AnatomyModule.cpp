/*
 * Decides what the open module shows, and keeps the menu, the model and the room in step. A user's
 * choice enters at FunctionsListener or ReturnFromNothing, somebody else's at FollowFunction or
 * FollowWithoutWindow. What is chosen is a row of Functions, which Show turns into a check mode
 * and a model mode; ChangeModelMode then puts the old model away before it asks for the next. The
 * open function can be empty while its model is still shown, so function and model mode are kept
 * apart.
 */
#include "anatomy/AnatomyModule.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy/Topographic.h"
#include "engine/Runtime.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>
#include <optional>

using namespace Engine;

namespace Brantor::Anatomy {

// One row of the menu. Where there is no check mode, the last one stays in force.
struct AnatomyModule::ModelFunction {
    const char* id;
    ModelModes model;
    std::optional<CheckModes> check;
    int action; // in rooms, while it is switched off; the next one is for on
};

// Several rows share a model mode: from "Systems" to "Regional" only the check mode changes, and
// ChangeModelMode returns at once.
const AnatomyModule::ModelFunction AnatomyModule::Functions[] = {
    {"Systems", ModelModes::Model, CheckModes::System, 10},
    {"Regional", ModelModes::Model, CheckModes::Regional, 30},
    {"Topographic", ModelModes::Model, CheckModes::Topographic, 20},
    {"Microscopic", ModelModes::Micro, CheckModes::Microscopic, 40},
    {"Actions", ModelModes::Action, {}, 50},
    {"Diagram", ModelModes::Diagram, {}, 10},
};

namespace {

struct Open : Tracked {
    Handle<AnatomyModule> module;
};

Handle<AnatomyModule>& TheOpenOne() { return Runtime::Current().Single<Open>()->module; }

} // namespace

Handle<AnatomyModule> AnatomyModule::Instance() { return TheOpenOne(); }

// Neither test covers the other: "Topographic" runs in the body's own model mode, and the tree can
// stay after its window is closed, when Function() is empty.
bool AnatomyModule::MaySelect() {
    const Handle<AnatomyModule> module = Instance();
    return !module || (module->Function() != "Topographic" && module->ModelMode() != ModelModes::Diagram);
}

AnatomyModule::AnatomyModule(SceneObject& modelHolder, ModelModes mode)
    : _ModelHolder(modelHolder), _modelMode(mode) {
    TheOpenOne() = this;
    FollowRoom();
}

void AnatomyModule::FollowRoom() {
    FollowAction(*this, RoomActions::Mode,
                 [this](const std::string& mode, bool status) { FollowFunction(mode, status); });
    FollowAction(*this, RoomActions::ModeAlone,
                 [this](const std::string& mode, bool) { FollowWithoutWindow(mode); });
    // Only the listeners are told here. The mode itself stays until a function is followed.
    FollowAction(*this, RoomActions::BodyLeft, [this] {
        if (_modelMode == ModelModes::Model)
            OnModeLeaves(_modelMode);
    });
    // Layers and views go back too, so that all have the same again.
    FollowAction(*this, RoomActions::Reset, [this](bool) { ResetAnatomy(); });
}

// Unknown names are ignored, and so is a switch to the state that is there already. With "Systems"
// open, "Regional" on first comes through here as "Systems" off; listeners and the room hear of
// both, in that order.
void AnatomyModule::FunctionsListener(const std::string& Mode, bool status) {
    const auto* function = std::ranges::find(Functions, Mode, &ModelFunction::id);
    if (function == std::end(Functions) || status == (_function == function->id))
        return;
    // The copy keeps the argument apart from _function, which the inner call empties. That call
    // passes false, so it goes no deeper.
    if (status && !_function.empty())
        FunctionsListener(std::string(_function), false);
    _function = status ? function->id : "";
    // Closing doesn't touch this, so ReturnFromNothing still knows it after a visit to another
    // model.
    if (status && function->model == ModelModes::Model)
        _bodyFunction = function->id;
    // Switching off leaves the model as it stands.
    if (status)
        Show(*function);
    OnFunctionSwitched(function->id, status);
    // For "Regional" this gives 31 when on and 30 when off.
    ShareAction(RoomActions::Mode.WithSubKey(function->action + int(status)), function->id, status);
}

// Changes the model as a choice in the menu would, but leaves no function open.
void AnatomyModule::ShowWithoutWindow(const std::string& id) {
    const auto* function = std::ranges::find(Functions, id, &ModelFunction::id);
    if (function == std::end(Functions))
        return;
    // When none is open, the empty name matches no row and nothing happens.
    FunctionsListener(std::string(_function), false);
    // Forgotten, so that a later return to the body opens no window either.
    if (function->model == ModelModes::Model)
        _bodyFunction.clear();
    Show(*function);
    // Told as off because its window is closed, though the room gets the number for on.
    OnFunctionSwitched(function->id, false);
    ShareAction(RoomActions::ModeAlone.WithSubKey(function->action + 1), function->id, true);
}

// Example: with "Regional" open the user goes to "Microscopic" and closes it without a choice;
// _bodyFunction is still "Regional", which is switched on again. Had he closed the body's window
// before, "Systems" would be shown without one. With something chosen, that model stays.
void AnatomyModule::ReturnFromNothing() {
    if (!_function.empty())
        return;
    if (_modelMode == ModelModes::Model)
        _bodyFunction.clear();
    else if (!IsAnythingChosen() && _bodyFunction.empty())
        ShowWithoutWindow("Systems");
    else if (!IsAnythingChosen())
        FunctionsListener(std::string(_bodyFunction), true);
}

bool AnatomyModule::IsAnythingChosen() const {
    switch (_modelMode) {
    case ModelModes::Action:
        return !ActionsManager::Instance()->_CachedActionId().empty();
    case ModelModes::Micro:
        return !MicroscopicManager::Instance()->CachedMicroscopicId().empty();
    case ModelModes::Diagram:
        return false; // its parts stand beside it, at the screen's edge
    // The body and the empty holder count as chosen, so ReturnFromNothing never replaces them.
    default:
        return true;
    }
}

// All four conditions must hold. Somebody else's "Regional" is passed over by an entitled user who
// works in "Systems", but his "Actions" is followed, as it needs another model.
bool AnatomyModule::KeepsWindowInsteadOf(const std::string& function) const {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    const bool isOwn = network->Actor() == network->Connection().UserId(); // done once more
    const bool isWholeBody = _modelMode == ModelModes::Model && _checkMode != CheckModes::Topographic;
    return !isOwn && network->IsEntitled() && isWholeBody && OnlyChoosesParts(function);
}

void AnatomyModule::FollowFunction(const std::string& function, bool isOn) {
    if (!KeepsWindowInsteadOf(function))
        FunctionsListener(function, isOn);
}

void AnatomyModule::FollowWithoutWindow(const std::string& function) {
    if (!KeepsWindowInsteadOf(function))
        ShowWithoutWindow(function);
}

void AnatomyModule::Show(const ModelFunction& function) {
    // The function is recorded and announced all the same; only the model is left alone.
    if (!_InitializationFinished) // the first one is no user's choice
        return;
    if (function.check)
        SetCheckMode(*function.check);
    ChangeModelMode(function.model, CoverUntilDone());
    if (function.check == CheckModes::Topographic)
        Topographic::Instance()->CacheSpawnedParts();
}

// Goes through the menu, so windows and room follow. For the tree and for none nothing happens,
// nor when the function is open already.
void AnatomyModule::SetModelModeAndNotifyUI(ModelModes mode) {
    if (mode == ModelModes::Model)
        FunctionsListener("Systems", true);
    else if (mode == ModelModes::Action)
        FunctionsListener("Actions", true);
    else if (mode == ModelModes::Micro)
        FunctionsListener("Microscopic", true);
}

// The reset is shared first, because its result tells whether this user may do it at all.
void AnatomyModule::ResetForAll() {
    if (!ShareAction(RoomActions::Reset, true))
        return;
    // Those who may only watch can have chosen another one for themselves.
    ShareAction(RoomActions::Gender, SystemsManager::Instance()->SystemGender() == Gender::MALE);
    ResetAnatomy();
}

// The order matters: listeners hear of the leaving while the old model is still there, and the old
// one is put away before the next is asked for. A completion that runs at once, as for the tree,
// still sees the old mode.
void AnatomyModule::ChangeModelMode(ModelModes modelMode, Action<> onComplete) {
    if (modelMode == _modelMode)
        return onComplete();
    if (_modelMode == ModelModes::Model)
        ShareAction(RoomActions::BodyLeft);
    OnModeLeaves(_modelMode);
    if (_modelMode == ModelModes::Model)
        AnatomyDataManager::Instance()->DeleteAndCacheSpawnedParts();
    else if (_modelMode == ModelModes::Micro)
        MicroscopicManager::Instance()->DeleteAndCacheAllMicroscopic();
    else if (_modelMode == ModelModes::Action)
        ActionsManager::Instance()->DeleteAndCacheActions();
    if (modelMode == ModelModes::Model)
        AnatomyDataManager::Instance()->SelectModelMode(onComplete);
    else if (modelMode == ModelModes::Micro)
        MicroscopicManager::Instance()->SelectMicroscopicMode(onComplete);
    else if (modelMode == ModelModes::Action)
        ActionsManager::Instance()->SelectActionMode(onComplete);
    else
        onComplete();
    _modelMode = modelMode; // those above still see the old one
    _OnModeChange(modelMode);
}

void AnatomyModule::SetCheckMode(CheckModes checkMode) {
    _checkMode = checkMode;
    OnCheckModeSet(checkMode);
}

// The kept parts are cleared before the mode changes; otherwise the return to the body would bring
// them back.
void AnatomyModule::ResetAnatomy() {
    RegionalManager::Instance()->ResetRegional();
    LoadingUIManager::Instance()->EnableLoadingScreen(true);
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    systems->_SystemLock = false; // else nothing would come back
    AnatomyDataManager::Instance()->DeleteAndClearCachedSpawnedParts();
    MicroscopicManager::Instance()->DeleteAndResetCache();
    ActionsManager::Instance()->DeleteAndResetCache();
    _ResetToolsUI();
    SetModelModeAndNotifyUI(ModelModes::Model);
    ChangeModelMode(ModelModes::Model); // also where the menu has said so all the time
    OnModelReset();
    systems->SetSubSystemsOutlineActive(systems->_SkinOutlineIsOn()); // it went with the parts
    LoadingUIManager::Instance()->EnableLoadingScreen(true);          // the mode may have taken it away
    // The loading screen goes only when this system reports that it is done.
    systems->EnableSystem(true, "S01", [] { LoadingUIManager::Instance()->EnableLoadingScreen(false); });
    systems->ResetMuscleLevel();
}

} // namespace Brantor::Anatomy
