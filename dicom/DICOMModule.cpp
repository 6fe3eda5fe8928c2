#include "dicom/DICOMModule.h"

#include "core/Platform.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "dicom/DICOMLoader.h"
#include "engine/Runtime.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>

using namespace Engine;

namespace {

constexpr struct Function {
    const char* id;
    bool isAlone;   // at most one of these is on
    int action = 0; // in rooms, while it is switched off; the next one is for on. 0: it isn't shared
    void (DICOMCullingToolsManager::*tool)(bool) = nullptr;
    bool isForHands = false; // in headsets, where these lie on a hand: one of them beside one of the others
} Functions[] = {
    {"Library", true},
    {"Colorize", true, 20},
    {"Shaders", true, 30},
    {"Slicing", true, 40, &DICOMCullingToolsManager::ToggleSliceToolMode, true},
    {"Cutoff", true, 50, &DICOMCullingToolsManager::ToggleCutoffToolMode, true},
    {"Scenes", true, 50},
    {"Presets", true, 60},
    {"Views", false, 70},
    {"Network", false},
    // Each user's own.
    {"Share", false, 0, nullptr, true},
    {"Paint", false, 0, nullptr, true},
    {"Pins", false, 0, nullptr, true},
    {"Distance", false, 0, nullptr, true},
};

bool IsOnHand(const Function& function) {
    return function.isForHands && Brantor::Platform::Current()._IsVR();
}

bool Exclude(const Function& one, const Function& other) {
    return IsOnHand(one) || IsOnHand(other) ? IsOnHand(one) && IsOnHand(other) : one.isAlone && other.isAlone;
}

} // namespace

Handle<DICOMModule> DICOMModule::Instance() { return Runtime::Current().Single<DICOMModule>(); }

Routine DICOMModule::Begin() {
    FollowAction(*this, RoomActions::Mode,
                 [this](const std::string& function, bool isOn) { Follow(function, isOn); });
    FollowAction(*this, RoomActions::Reset, [](bool) { DICOMLoader::Instance()->ResetModule(); });
    // Who can't act any more can't end what he has switched on either. Those who watch have it on, too.
    NetworkManager::Instance()->OnActingEnded.Add(*this, [](const Player&) {
        if (NetworkManager::State().isTrueMaster)
            NetworkManager::Instance()->OnWorkspaceMissed(nullptr);
    });
    co_return;
}

void DICOMModule::Follow(const std::string& function, bool isOn) {
    const Function* found = std::ranges::find(Functions, function, &Function::id);
    if (found == std::end(Functions))
        return;
    // Whoever has opened a tool tells when he ends it. Until then, its frame is seen.
    const bool endsTool = isOn && !found->tool && std::ranges::any_of(Functions, [&](const Function& other) {
                              return other.tool && IsOn(other.id) && Exclude(*found, other);
                          });
    if (!endsTool && !NetworkManager::Instance()->IsEntitled())
        Switch(function, isOn);
    if (!isOn || !found->tool)
        return;
    DICOMCullingToolsManager& cuts = *DICOMCullingToolsManager::Instance();
    (cuts.*found->tool)(true);
    (cuts.*found->tool)(IsOn(function)); // without it, the cut alone is seen
}

void DICOMModule::Switch(const std::string& function, bool isOn) {
    const Function* found = std::ranges::find(Functions, function, &Function::id);
    if (found == std::end(Functions) || isOn == IsOn(function))
        return;
    for (const Function& other : Functions) {
        if (isOn && Exclude(*found, other))
            Switch(other.id, false);
    }
    if (isOn)
        _functions.insert(function);
    else
        _functions.erase(function);
    if (found->tool)
        ((*DICOMCullingToolsManager::Instance()).*found->tool)(isOn);
    OnSwitched(function, isOn);
    if (found->tool && Brantor::Platform::Current()._IsVR())
        DICOMCullingToolsManager::Instance()->ShareTool(function == "Slicing", isOn);
    else if (found->action)
        ShareAction(RoomActions::Mode.WithSubKey(found->action + int(isOn)), function, isOn);
}

void DICOMModule::AddFunctions(WorkspaceActions& actions) const {
    for (const bool isOn : {false, true}) { // or one that ends now would take another one along
        for (const Function& function : Functions) {
            if (function.action && IsOn(function.id) == isOn)
                actions.Add(RoomActions::Mode.WithSubKey(function.action + int(isOn)), function.id, isOn);
        }
    }
}

void DICOMModule::Reset() {
    for (const Function& function : Functions)
        Switch(function.id, false);
    OnReset();
    DICOMLoader::Instance()->ResetModule();
    ShareAction(RoomActions::Reset, true);
}
